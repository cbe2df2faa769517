/*
 * Changes channel-point rewards and settles their redemptions on Twitch. An update finds the
 * reward by id or by title, turns the patch into a body that holds only what was given, and sends
 * it if anything is left. Bad input is thrown as a plain error before the changing request, while
 * Twitch's refusals come from the shared `call`.
 */
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { own, toNumber, toText } from '#shared/settings/rules.ts';
import type { Acting } from './acting.ts';

export const REWARDS = '/channel_points/custom_rewards';
const CHANNEL = ['broadcaster_id'] as const;
const OTHER_APP = msg(
  'Twitch only lets the app that made "{title}" change it, and another app or bot made this one. Change it on Twitch, or make a new reward in Sendaro.',
);

const SWITCHES = [
  'is_enabled',
  'is_paused',
  'is_user_input_required',
  'should_redemptions_skip_request_queue',
] as const;
/** Each limit with its switch. */
const LIMITS = {
  max_per_stream: 'is_max_per_stream_enabled',
  max_per_user_per_stream: 'is_max_per_user_per_stream_enabled',
  global_cooldown_seconds: 'is_global_cooldown_enabled',
} as const;

/** In Twitch's own names. What is missing or null stays as it is; 0 lifts a limit. */
export type RewardPatch = { cost?: unknown } & {
  [Field in (typeof SWITCHES)[number] | keyof typeof LIMITS]?: unknown;
};

function wholeOf(name: string, value: unknown) {
  // Rounding down comes before the check: "7.9" gives 7, 0.5 gives 0, and -0.5 gives -1 and is
  // refused.
  const number = Math.floor(toNumber(value));
  if (!Number.isFinite(number) || number < 0) throw new Error(`invalid ${name}: ${value}`);
  return number;
}

function rewardBody(patch: RewardPatch) {
  // False and 0 count as given; testing for truth instead would make it impossible to switch
  // something off or lift a limit.
  const given = (name: keyof RewardPatch) => patch[name] !== undefined && patch[name] !== null;
  const body: Record<string, number | boolean> = {};
  if (given('cost')) body.cost = wholeOf('cost', patch.cost);
  for (const name of SWITCHES) if (given(name)) body[name] = Boolean(patch[name]);
  for (const [name, onOff] of Object.entries(LIMITS) as [keyof typeof LIMITS, string][]) {
    if (!given(name)) continue;
    // A limit of 60 sends its switch as true and the value 60. A limit of 0 sends the switch as
    // false and the value 1.
    const most = wholeOf(name, patch[name]);
    body[onOff] = most > 0;
    // Twitch wants a value even for a limit that is off.
    body[name] = Math.max(1, most);
  }
  return body;
}

interface Redemption {
  redemptionId: string;
  rewardId: string;
  /** "CANCELED" gives the points back. */
  status: string;
}

interface RewardUpdate {
  rewardId?: string;
  /** Looked up where no id is given. */
  rewardTitle?: string;
  patch: RewardPatch;
}

/** Channel-point rewards. Twitch lets an app change only those that it made. */
export function createRewards({ acting: { call }, t }: { acting: Acting; t: Translate }) {
  async function findRewardByTitle(title: string): Promise<unknown> {
    // Titles are compared without outer blanks and regardless of case, so " hydrate" finds
    // "Hydrate". A blank title finds nothing and sends no request.
    const key = (text: unknown) => toText(text).trim().toLowerCase();
    if (!key(title)) return null;
    const rewards = await call(`GET ${REWARDS}`, {
      me: CHANNEL,
      query: { only_manageable_rewards: 'true' },
      failure: 'list rewards failed',
    });
    return rewards.find(reward => key(own(reward, 'title')) === key(title)) ?? null;
  }

  async function idOf(title: string) {
    const id = toText(own(await findRewardByTitle(title), 'id'));
    if (id) return id;
    const error = new Error(`reward not found (or not manageable by this app): "${title}"`);
    // The code lets callers tell a missing reward from a refusal by Twitch.
    throw Object.assign(error, { code: 'reward_not_found' });
  }

  return {
    findRewardByTitle,

    async updateRedemptionStatus({ redemptionId, rewardId, status }: Redemption) {
      if (!redemptionId) throw new Error('missing redemptionId');
      if (!rewardId) throw new Error('missing rewardId');
      // Checked before anything is sent, and case counts: "canceled" is refused.
      if (status !== 'FULFILLED' && status !== 'CANCELED') throw new Error(`invalid status: ${status}`);
      await call(`PATCH ${REWARDS}/redemptions`, {
        me: CHANNEL,
        query: { reward_id: rewardId, id: redemptionId },
        json: { status },
        failure: 'updateRedemptionStatus failed',
      });
      return true;
    },

    async updateReward({ rewardId = '', rewardTitle = '', patch }: RewardUpdate) {
      if (!rewardId && !rewardTitle) throw new Error('updateReward: need rewardId or rewardTitle');
      // The title is looked up before the patch is read, so an unknown title fails even with an
      // empty patch.
      const id = rewardId || (await idOf(rewardTitle));
      const json = rewardBody(patch);
      // A patch such as `{ cost: null }` leaves nothing to change, so no PATCH is sent and `noop`
      // says so.
      if (Object.keys(json).length === 0) return { ok: true, noop: true } as const;
      // A 403 here is put down to the reward belonging to another app. The words name the title
      // or, where only an id was given, the id.
      const [reward] = await call(`PATCH ${REWARDS}`, {
        me: CHANNEL,
        query: { id },
        json,
        failure: 'updateReward failed',
        words: { 403: t(OTHER_APP, { title: rewardTitle || id }) },
      });
      return { ok: true, reward } as const;
    },
  };
}
