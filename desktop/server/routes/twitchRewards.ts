/*
 * Lists, creates, changes and deletes a channel's rewards through Twitch's Helix API. Each handler
 * first takes the signed-in user from the store and answers 400 without one, since the user id is
 * part of the request path. Listing calls Helix directly and reads the status itself, while the
 * other three go through helixReward and handle refusals as thrown errors. A rename is also
 * carried into the saved music settings.
 */
import { own, toText } from '#shared/settings/rules.ts';
import {
  type HelixReward,
  newReward,
  rewardChange,
  rewardPath,
  TwitchRefusal,
} from '../../adapters/index.ts';
import type { TwitchAuth } from '../../connectors/twitchAuth.ts';
import type { TwitchSignIns } from '../../signIns/index.ts';
import { type Route, reply } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';
import { rewardRefused, rewardsOf } from './rewardAnswers.ts';

interface Deps {
  ground: Pick<Ground, 'store' | 'hub' | 't'>;
  twitch: Pick<TwitchSignIns, 'clientId'>;
  auth: Pick<TwitchAuth, 'helix'>;
  helixReward: HelixReward;
}

/** Twitch's words for a reward that another app or the streamer's own dashboard made. */
const MADE_ELSEWHERE = /NOT_MANAGEABLE|must match the client ID used to create/i;

/** Channel-point rewards. Twitch lets the app change only those that it made itself. */
export function mountTwitchRewardRoutes(route: Route, { ground, twitch, auth, helixReward }: Deps) {
  const { store, hub, t } = ground;

  const notConnected = () => reply(400, { error: t('Twitch not connected') });

  route('GET /api/twitch/rewards', async () => {
    const { tokens, user } = store.twitchAuth;
    if (!tokens?.access_token || !user?.user_id) {
      return reply(400, { error: t('Twitch not connected'), needs: 'connect' });
    }
    // The filter is appended with &, so rewardPath has to return an address that already has a
    // query.
    const path = rewardPath(user.user_id);
    const ask = (address: string) => auth.helix(twitch.clientId(), tokens.access_token, address);
    const [manageable, all] = await Promise.all([ask(`${path}&only_manageable_rewards=true`), ask(path)]);
    // One refusal fails the whole list, so the page doesn't get half of it. If both calls are
    // refused, the answer for the manageable ones is told, as it stands first.
    const refused = [manageable, all].find(({ status }) => status >= 400);
    if (refused) {
      const error = toText(own(refused.body, 'message')) || `HTTP ${refused.status}`;
      return reply(refused.status, { error });
    }
    return { manageable: rewardsOf(manageable.body), all: rewardsOf(all.body) };
  });

  route('POST /api/twitch/rewards', async ({ body }) => {
    const { user } = store.twitchAuth;
    if (!user?.user_id) return notConnected();
    try {
      const [reward] = rewardsOf(await helixReward('POST', rewardPath(user.user_id), newReward(body)));
      if (!reward?.id) return reply(502, { error: t('Twitch did not return a reward id') });
      return { ok: true, reward };
    } catch (error) {
      return rewardRefused(error);
    }
  });

  route('PATCH /api/twitch/rewards/:id', async ({ params, body }) => {
    const { user } = store.twitchAuth;
    if (!user?.user_id) return notConnected();
    const change = rewardChange(body);
    // An empty change is turned down here, before any request goes to Twitch.
    if (Object.keys(change).length === 0) return reply(400, { error: t('No fields to update') });
    try {
      // An empty list from Twitch becomes null, so the answer still carries a reward field.
      const [reward = null] = rewardsOf(await helixReward('PATCH', rewardPath(user.user_id, params), change));
      if (reward?.title && reward.id === store.settings.music.redeemRewardId) {
        // Viewers are sent to it by its name.
        store.updateSettings({ music: { redeemRewardTitle: reward.title } });
        // Comes after the store update, so that what is sent out has the new title.
        hub.broadcastSettings();
      }
      return { ok: true, reward };
    } catch (error) {
      // Told apart by the message text and not by status. Anything that doesn't match goes to the
      // general refusal answer.
      if (!MADE_ELSEWHERE.test((error as Error).message)) return rewardRefused(error);
      return reply(403, {
        error: t(
          'Twitch only lets us update rewards we created. Create a new managed reward instead, or rename/delete the existing one in your dashboard.',
        ),
      });
    }
  });

  route('DELETE /api/twitch/rewards/:id', async ({ params }) => {
    const { user } = store.twitchAuth;
    if (!user?.user_id) return notConnected();
    try {
      // A 404 counts as done, so deleting the same reward twice answers ok both times. Other
      // failures are thrown on to the router.
      await helixReward('DELETE', rewardPath(user.user_id, params));
    } catch (error) {
      // Gone already.
      if (!(error instanceof TwitchRefusal) || error.status !== 404) throw error;
    }
    return { ok: true };
  });
}
