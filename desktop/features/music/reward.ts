import type { Words } from '#shared/amountWords.ts';
import { expandRewardPrompt } from '#shared/music/rewardPrompt.ts';
import { takesRedeems } from '#shared/music/rules.ts';
import type { Settings } from '#shared/settings/index.ts';
import { itemsOf, own, toNumber } from '#shared/settings/rules.ts';
import { type HelixReward, rewardPath, TwitchRefusal } from '../../adapters/index.ts';
import { messageOf } from '../../lib/messageOf.ts';
import { oneAfterAnother } from '../../lib/oneAfterAnother.ts';
import type { Store } from '../../store/index.ts';

interface Deps {
  store: Pick<Store, 'settings' | 'updateSettings' | 'twitchAuth'>;
  helixReward: HelixReward;
  /** Not while Spotify asks to wait, or nobody is signed in there: a redeem could only be refunded. */
  canServe: () => boolean;
  broadcastSettings: () => void;
  viewerWords: Pick<Words, 't'>;
}

/** Twitch no longer has it. A sign-in that ran out says nothing about the reward. */
export const isGone = (error: unknown) => error instanceof TwitchRefusal && error.status === 404;

/** Keeps the reward on Twitch as the app can serve it. Only one that the app made lets it. */
export function createRewardSync({ store, helixReward, canServe, broadcastSettings, viewerWords }: Deps) {
  /** Once: nothing more is asked of Twitch until the streamer has made or chosen another one. */
  function markMissing(noticedBy: string) {
    const { redeemRewardId, redeemManaged, redeemMissing } = store.settings.music;
    if (!redeemRewardId || !redeemManaged || redeemMissing) return;
    console.warn(`[music] the song request reward ${redeemRewardId} is gone from Twitch (${noticedBy})`);
    store.updateSettings({ music: { redeemMissing: true } });
    broadcastSettings();
  }

  /** What it costs is needed to make it anew, once it is gone. */
  function noteCost(answer: unknown) {
    const cost = toNumber(own(itemsOf(own(answer, 'data'))[0], 'cost')) || 0;
    if (cost > 0 && cost !== store.settings.music.redeemRewardCost) {
      store.updateSettings({ music: { redeemRewardCost: cost } });
    }
  }

  function sync(what: string, changeFor: (music: Settings['music']) => object | null) {
    const push = oneAfterAnother(async () => {
      const { music } = store.settings;
      const { redeemRewardId: id, redeemManaged, redeemMissing } = music;
      const { user } = store.twitchAuth;
      if (!id || !redeemManaged || redeemMissing || !user) return;
      const change = changeFor(music);
      if (!change) return;
      try {
        noteCost(await helixReward('PATCH', rewardPath(user.user_id, { id }), change));
      } catch (error) {
        if (isGone(error)) markMissing(what);
        throw error;
      }
    });
    /** By itself: only the log hears of a failure. */
    const inBackground = () =>
      push().catch(error =>
        console.warn(`[music] ${what} of the song request reward failed:`, messageOf(error)),
      );
    return { push, inBackground };
  }

  const pause = sync('pause sync', music => {
    const isOn = takesRedeems(music) && canServe();
    const hides = music.redeemHideWhenPaused;
    return {
      is_paused: !hides && !isOn,
      is_enabled: !hides || isOn,
      // The app's own cooldown counts accepted requests only.
      is_global_cooldown_enabled: false,
    };
  });

  return {
    markMissing,
    /** The streamer may have renamed it on Twitch, and viewers are sent to it by its name. */
    noteTitle(rewardId: unknown, title: string) {
      const { redeemManaged, redeemRewardId, redeemRewardTitle } = store.settings.music;
      if (!redeemManaged || rewardId !== redeemRewardId || !title || title === redeemRewardTitle) return;
      store.updateSettings({ music: { redeemRewardTitle: title } });
      broadcastSettings();
    },
    /** Viewers can redeem it only while their request can be served. */
    syncPause: pause.inBackground,
    /** The same for a streamer who waits for it: fails with Twitch's refusal. */
    pushState: pause.push,
    /** Its text names what is blocked. One that was written on Twitch is left alone. */
    syncPrompt: sync('prompt sync', music => {
      const prompt = expandRewardPrompt(music.redeemRewardPrompt, music, viewerWords);
      return prompt ? { prompt } : null;
    }).inBackground,
  };
}
