/*
 * Makes, reads, changes, deletes and adopts the Twitch reward for song requests, and keeps the
 * music settings in step with it. A handler checks that an account is signed in, asks Twitch, and
 * then saves what Twitch answered, so a refused change leaves the settings as they were. Creating
 * and adopting both end in `keep`. A lookup or update that finds the reward gone marks it missing
 * and leaves its id and text in place, so it can be made anew; deleting clears the link.
 */
import type { TwitchReward } from '#shared/contract/twitch.ts';
import { expandRewardPrompt } from '#shared/music/rewardPrompt.ts';
import { cut, own, toNumber, toText } from '#shared/settings/rules.ts';
import { type HelixReward, newReward, rewardChange, rewardPath } from '../../adapters/index.ts';
import { isGone, type Music } from '../../features/music/index.ts';
import { messageOf } from '../../lib/messageOf.ts';
import { type Route, reply } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';
import { rewardRefused, rewardsOf } from './rewardAnswers.ts';

/**
 * Limits the template as typed. With its placeholders filled in, the text can come out longer.
 */
const TEMPLATE_MAX = 500;
const USUAL_COST = 500;

interface Deps extends Pick<Ground, 'store' | 'hub' | 'viewerWords' | 't'> {
  helixReward: HelixReward;
  sync: Music['reward'];
}

/**
 * Gives an empty string when there is no colour, so that the `||` chains below go on to the next
 * source.
 */
const colorOf = (reward: TwitchReward | undefined) => toText(reward?.background_color);

/** The one reward by which viewers ask for songs: made here, since Twitch lets an app refund only its own. */
export function mountMusicRewardRoutes(
  route: Route,
  { store, hub, viewerWords, t, helixReward, sync }: Deps,
) {
  // Empty while nobody is signed in, which the handlers use as their check for a connection.
  const userId = () => store.twitchAuth.user?.user_id ?? '';
  const notConnected = () => reply(400, { error: t('Twitch not connected') });

  function save(music: object) {
    store.updateSettings({ music });
    // Open pages learn of the new settings through this.
    hub.broadcastSettings();
  }
  /** From now on the app looks after this one. */
  function keep(reward: TwitchReward, sent: { title?: string; color?: string; prompt?: string } = {}) {
    // Read before `save`, which overwrites the id that is compared next.
    const { redeemRewardId, redeemRewardTitle, redeemRewardBg, redeemRewardPrompt } = store.settings.music;
    // That of another reward would be written over its own.
    const known = reward.id === redeemRewardId ? redeemRewardPrompt : '';
    // What Twitch answered comes first, then what was sent, then what was saved. For the prompt an
    // empty text that was sent counts too, because `??` passes over undefined and null only.
    save({
      redeemRewardId: reward.id,
      redeemRewardTitle: reward.title || (sent.title ?? redeemRewardTitle),
      redeemRewardBg: colorOf(reward) || (sent.color ?? redeemRewardBg),
      redeemRewardCost: reward.cost,
      redeemRewardPrompt: sent.prompt ?? known,
      redeemMatch: 'id',
      redeemManaged: true,
      redeemMissing: false,
    });
    // Not waited for: the reward is already saved, and the answer need not hang on its pause
    // state.
    void sync.syncPause();
    return { ok: true, reward } as const;
  }

  route('POST /api/music/redeem-reward/create', async ({ body }) => {
    if (!userId()) return reply(400, { error: t('Connect Twitch in Platforms first, then try again.') });
    // `viewerWords` supplies what viewers read, and `t` what the streamer reads. Empty texts and a
    // cost of 0 fall back to the usual ones.
    const fields = newReward({
      title: toText(body.title).trim() || viewerWords.t('Song Request'),
      cost: toNumber(body.cost) || USUAL_COST,
      prompt: toText(body.prompt) || viewerWords.t("Type a song name: I'll queue it on Spotify"),
      backgroundColor: body.backgroundColor,
      requireInput: true,
      // The app's own cooldown counts accepted requests only.
      globalCooldownSec: 0,
    });
    try {
      const response = await helixReward('POST', rewardPath(userId()), fields);
      const [reward] = rewardsOf(response);
      // Later calls address the reward by its id, so without one nothing is saved.
      if (!reward?.id) return reply(502, { error: t('Twitch did not return a reward id'), response });
      const { redeemMissing, redeemRewardPrompt } = store.settings.music;
      // A reward made anew has another id, and `keep` would drop the old template. It is handed
      // over only if the earlier reward was marked missing; otherwise the spread adds nothing.
      return keep(reward, {
        title: fields.title,
        color: fields.background_color ?? '',
        // The same one, made anew.
        ...(redeemMissing && { prompt: redeemRewardPrompt }),
      });
    } catch (error) {
      // Twitch does not allow two rewards with one title. That case gets a 409 that says how to go
      // on, and other errors go to `rewardRefused`.
      if (!/duplicate/i.test(messageOf(error))) return rewardRefused(error);
      return reply(409, {
        error: t(
          'You already have a reward with this name on Twitch. Pick it under Existing reward, or rename it on Twitch, then try again.',
        ),
      });
    }
  });

  route('GET /api/music/redeem-reward/current', async () => {
    const { redeemRewardId: id, redeemManaged, redeemRewardPrompt } = store.settings.music;
    if (!userId()) return notConnected();
    if (!id) return reply(404, { error: t('No reward configured') });
    // Twitch can limit the answer to rewards this app created. For one it does not manage the
    // limit must be off, or the reward would not be found.
    const path = rewardPath(userId(), { id, only_manageable_rewards: String(redeemManaged) });
    const answer = await helixReward('GET', path).catch(error => {
      // Turned into an empty answer, so that both ways of not finding the reward end at
      // `markMissing` below. Other errors are passed on.
      if (isGone(error)) return null;
      throw error;
    });
    const [reward] = rewardsOf(answer);
    if (reward) {
      // The cost may have been changed on Twitch in the meantime.
      if (redeemManaged && reward.cost) store.updateSettings({ music: { redeemRewardCost: reward.cost } });
      return { ok: true, reward, promptTemplate: redeemRewardPrompt };
    }
    sync.markMissing('reward lookup');
    return reply(404, { error: t('Reward not found on Twitch') });
  });

  route('POST /api/music/redeem-reward/update', async ({ body }) => {
    const { music } = store.settings;
    if (!userId()) return notConnected();
    if (!music.redeemRewardId || !music.redeemManaged) {
      return reply(400, { error: t('No managed reward: create one first') });
    }
    const { title, cost, prompt, backgroundColor } = body;
    // Undefined means "leave the prompt alone", while an empty text is a real change that clears
    // it.
    const template = prompt === undefined ? undefined : cut(toText(prompt), TEMPLATE_MAX);
    const change = rewardChange({
      ...(title !== undefined && { title }),
      ...(cost !== undefined && { cost }),
      ...(template !== undefined && { prompt: expandRewardPrompt(template, music, viewerWords) }),
      backgroundColor,
    });
    if (Object.keys(change).length === 0) return reply(400, { error: t('No fields to update') });
    try {
      const path = rewardPath(userId(), { id: music.redeemRewardId });
      const [reward] = rewardsOf(await helixReward('PATCH', path, change));
      // The template is saved as typed and not as sent: "No {BlockedGenres}" may go out as "No
      // metal", but it has to be filled in again when the genres change.
      save({
        redeemRewardTitle: reward?.title || toText(own(change, 'title')) || music.redeemRewardTitle,
        redeemRewardBg: colorOf(reward) || toText(own(change, 'background_color')) || music.redeemRewardBg,
        ...(reward?.cost && { redeemRewardCost: reward.cost }),
        ...(template !== undefined && { redeemRewardPrompt: template }),
      });
      return { ok: true, reward: reward ?? ({} as TwitchReward) };
    } catch (error) {
      if (!isGone(error)) return rewardRefused(error);
      sync.markMissing('reward update');
      return reply(404, { error: t('Your song request reward was removed on Twitch.') });
    }
  });

  route('POST /api/music/redeem-reward/delete', async () => {
    const id = store.settings.music.redeemRewardId;
    // Title, colour and cost stay in the settings; only the link and its template go.
    const forget = () =>
      save({ redeemRewardId: '', redeemRewardPrompt: '', redeemManaged: false, redeemMissing: false });
    // Without an id or an account Twitch cannot be asked, so only the app's own link is dropped
    // and nothing is deleted on Twitch.
    if (!id || !userId()) {
      forget();
      return { ok: true, cleared: true } as const;
    }
    try {
      await helixReward('DELETE', rewardPath(userId(), { id }));
    } catch (error) {
      // Gone already is what was wanted. After another error the throw skips `forget`, so the id
      // is still there for the next try.
      if (!isGone(error)) throw error;
    }
    forget();
    return { ok: true };
  });

  route('POST /api/music/redeem-reward/sync', async () => {
    try {
      // Waited for, unlike the sync in `keep`, because whoever asked wants to hear of a refusal.
      await sync.pushState();
      return { ok: true };
    } catch (error) {
      if (!isGone(error)) return rewardRefused(error);
      return reply(404, { error: t('Your song request reward was removed on Twitch.') });
    }
  });

  // The limit comes after the spread, so a caller's query cannot lift it.
  const ownRewards = async (query: Record<string, string> = {}) =>
    rewardsOf(await helixReward('GET', rewardPath(userId(), { ...query, only_manageable_rewards: 'true' })));

  route('GET /api/music/redeem-reward/list', async () =>
    userId() ? { ok: true, rewards: await ownRewards() } : notConnected(),
  );

  route('POST /api/music/redeem-reward/adopt', async ({ body }) => {
    const id = toText(body.id).trim();
    if (!userId()) return notConnected();
    if (!id) return reply(400, { error: t('Missing reward id') });
    const rewards = await ownRewards({ id }).catch(error => {
      if (isGone(error)) return [];
      throw error;
    });
    // Only rewards that the app may manage come back from Twitch, so one made elsewhere ends in
    // the 404 even if its id exists.
    const reward = rewards.find(one => one.id === id);
    if (!reward) return reply(404, { error: t('Reward not found or not managed by this app') });
    return keep(reward);
  });
}
