import { expandRewardPrompt } from '#shared/music/rewardPrompt.ts';
import { takesRedeems } from '#shared/music/rules.ts';
import type { Settings } from '#shared/settings/index.ts';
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
}

/** Twitch no longer has it. A sign-in that ran out says nothing about the reward. */
export const isGone = (error: unknown) => error instanceof TwitchRefusal && error.status === 404;

/** Keeps the reward on Twitch as the app can serve it. Only one that the app made lets it. */
export function createRewardSync({ store, helixReward, canServe, broadcastSettings }: Deps) {
  /** Once: nothing more is asked of Twitch until the streamer has made or chosen another one. */
  function markMissing(noticedBy: string) {
    const { redeemRewardId, redeemManaged, redeemMissing } = store.settings.music;
    if (!redeemRewardId || !redeemManaged || redeemMissing) return;
    console.warn(`[music] the song request reward ${redeemRewardId} is gone from Twitch (${noticedBy})`);
    store.updateSettings({ music: { redeemMissing: true } });
    broadcastSettings();
  }

  const sync = (what: string, changeFor: (music: Settings['music']) => object | null) =>
    oneAfterAnother(async () => {
      const { music } = store.settings;
      const { redeemRewardId: id, redeemManaged, redeemMissing } = music;
      const { user } = store.twitchAuth;
      if (!id || !redeemManaged || redeemMissing || !user) return;
      const change = changeFor(music);
      if (!change) return;
      try {
        await helixReward('PATCH', rewardPath(user.user_id, { id }), change);
      } catch (error) {
        if (isGone(error)) markMissing(what);
        else console.warn(`[music] ${what} of the song request reward failed:`, messageOf(error));
      }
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
    syncPause: sync('pause sync', music => {
      const isOn = takesRedeems(music) && canServe();
      const hides = music.redeemHideWhenPaused;
      return {
        is_paused: !hides && !isOn,
        is_enabled: !hides || isOn,
        // The app's own cooldown counts accepted requests only.
        is_global_cooldown_enabled: false,
      };
    }),
    /** Its text names what is blocked. One that was written on Twitch is left alone. */
    syncPrompt: sync('prompt sync', music => {
      const prompt = expandRewardPrompt(music.redeemRewardPrompt, music);
      return prompt ? { prompt } : null;
    }),
  };
}
