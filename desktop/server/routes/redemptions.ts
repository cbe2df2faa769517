/*
 * Lists the channel point redemptions that still wait on Twitch, and completes or refunds single
 * ones. Listing takes two rounds: first the rewards this app may manage, then, for each reward
 * that uses the queue, its unfulfilled redemptions, merged into one list with the oldest first.
 * Settling goes through `settle`, whose refusals are turned into answers for the page.
 */
import type { PendingRedemption, TwitchReward } from '#shared/contract/twitch.ts';
import { isNumber, isObject, itemsOf, own, toText } from '#shared/settings/rules.ts';
import { REWARDS, TwitchRefusal } from '../../adapters/index.ts';
import type { TwitchAuth } from '../../connectors/twitchAuth.ts';
import type { TwitchSignIns } from '../../signIns/index.ts';
import { type Route, reply } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';

interface Deps {
  ground: Pick<Ground, 'store' | 't'>;
  twitch: Pick<TwitchSignIns, 'clientId'>;
  auth: Pick<TwitchAuth, 'helix'>;
  /** Fails with Twitch's own words. */
  settle(redemption: { redemptionId: string; rewardId: string; status: string }): Promise<unknown>;
}

const rowsOf = (body: unknown) => itemsOf(own(body, 'data'));

function readRedemption(row: unknown, reward: TwitchReward): PendingRedemption {
  // What the redemption itself cost comes first, then the reward's present price, then 0. If a
  // viewer paid 500 and the reward costs 700 by now, 500 is shown; a cost of 0 also stands, as it
  // is a number.
  const cost = [own(own(row, 'reward'), 'cost'), reward.cost].find(isNumber) ?? 0;
  // The login name steps in where the display name is empty. A time that can't be parsed becomes
  // 0, which sorts that redemption to the front of the list.
  return {
    id: toText(own(row, 'id')),
    rewardId: reward.id,
    rewardTitle: reward.title,
    cost,
    user: toText(own(row, 'user_name')) || toText(own(row, 'user_login')),
    userInput: toText(own(row, 'user_input')),
    redeemedAt: Date.parse(toText(own(row, 'redeemed_at'))) || 0,
  };
}

/**
 * What viewers redeemed and still wait for. Twitch shows an app only the redemptions of its own rewards, and of those
 * that skip the queue nothing ever waits.
 */
export function mountRedemptionRoutes(route: Route, { ground, twitch, auth, settle }: Deps) {
  const { store, t } = ground;

  route('GET /api/twitch/redemptions', async ({ res }) => {
    const { tokens, user } = store.twitchAuth;
    if (!tokens?.access_token || !user?.user_id) return reply(400, { error: t('Twitch is not connected') });
    // Adds the broadcaster's id to each question, as Twitch wants it for rewards and redemptions
    // alike.
    const ask = (path: string, query: Record<string, string>) => {
      const search = new URLSearchParams({ broadcaster_id: user.user_id, ...query });
      return auth.helix(twitch.clientId(), tokens.access_token, `${path}?${search}`);
    };

    const { status, body } = await ask(REWARDS, { only_manageable_rewards: 'true' });
    // Without the rewards there is nothing to go on with, so Twitch's status is passed to the
    // page, with its message where it sent one.
    if (status >= 400) {
      return reply(status, { error: toText(own(body, 'message')) || `Twitch answered ${status}` });
    }
    const managed = rowsOf(body).filter(isObject) as unknown as TwitchReward[];
    // With five managed rewards of which two skip the queue, three are asked about, and the counts
    // in the answer are 5, 3 and 2.
    const queued = managed.filter(reward => !reward.should_redemptions_skip_request_queue);
    const failedRewards: string[] = [];
    const pending = await Promise.all(
      queued.map(async reward => {
        // Asks for a single page of up to 50 per reward, so `pending` can hold fewer than are
        // really waiting.
        const query = { reward_id: reward.id, status: 'UNFULFILLED', first: '50' };
        const answer = await ask(`${REWARDS}/redemptions`, query);
        // A refusal for one reward doesn't spoil the rest: its title is noted, so the page can
        // tell an incomplete list from an empty queue.
        if (answer.status >= 400) failedRewards.push(reward.title);
        return rowsOf(answer.body).map(row => readRedemption(row, reward));
      }),
    );
    res.set('Cache-Control', 'no-store');
    return {
      ok: true,
      pending: pending.flat().sort((a, b) => a.redeemedAt - b.redeemedAt),
      managedRewards: managed.length,
      queuedRewards: queued.length,
      skippingRewards: managed.length - queued.length,
      failedRewards,
    };
  });

  route('POST /api/twitch/redemptions/:id', async ({ params, body }) => {
    // Twitch writes these states in capitals, so `fulfilled` from a page becomes `FULFILLED`.
    const status = toText(body.status).toUpperCase();
    try {
      await settle({ redemptionId: params.id, rewardId: toText(body.rewardId), status });
      return { ok: true, status };
    } catch (error) {
      // Only a 404 from Twitch itself means that the redemption no longer waits, which is answered
      // as a conflict. Other errors go back as 400 with their own message.
      if (!(error instanceof TwitchRefusal) || error.status !== 404) {
        return reply(400, { error: (error as Error).message });
      }
      return reply(409, {
        error: t('That redemption was already completed or refunded somewhere else.'),
      });
    }
  });
}
