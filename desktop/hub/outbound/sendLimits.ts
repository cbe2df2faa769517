import { type EffectiveRate, effectiveRate, platformRate } from '#shared/sendRate.ts';
import type { RateLimitRule } from '#shared/settings/sendaroBot/index.ts';
import { entryOf } from '../../lib/maps.ts';
import { createTimers } from '../../lib/timers.ts';

/** Clocks and platforms don't agree to the millisecond. */
const CUSHION_MS = 10;
/** How many of a group may wait: neither a viewer nor a raid can fill the queue and silence the bot for all others. */
const GROUP_MAX = 3;
/** Of what may go in a window, so much is a viewer's without more ado. What else they ask for yields to all others. */
const GROUP_SHARE = 0.25;
/** So much of a window may be filled with what nobody waits for: an answer is to find room at once. */
const UNASKED_SHARE = 0.75;
/** And so much of what a platform takes in an hour: of YouTube's few lines a day, the bot would soon have none left. */
const HOURLY_SHARE = 1 / 6;
const HOUR_MS = 3_600_000;
/** No saved limit looks further back. */
const LONGEST_WINDOW_MS = 600_000;

/** What a message tells of itself while it waits. */
interface Turn {
  /** The streamer sends it by hand: it waits for the platform alone, and for nothing that the bot says. */
  isAhead?: boolean;
  /** The answer to what the streamer sent: it comes right behind, and waits for nothing else that the bot says. */
  isAnswer?: boolean;
  /** Nobody waits for it: it leaves its turn, and its place, to everything else. */
  yields?: boolean;
  /** What it has in common with others. */
  group?: string;
  /** Nobody wants it any more. */
  isPast?(): boolean;
}
interface Waiting extends Turn {
  release: () => void;
  drop: (reason: Error) => void;
}
interface Lane {
  /** When slots were given to sends that have not ended yet. */
  granted: number[];
  /** When sends ended. */
  sent: number[];
  /** When the last ones came that nobody waited for. No clock here can be put back. */
  unasked: number[];
  /** The groups of the last ones, by the same clock. */
  grouped: { group: string; at: number }[];
  /** By `rankOf`. */
  queue: Waiting[];
  wakeUp: (() => void) | null;
}
type Rate = Pick<EffectiveRate, 'maxMessages' | 'windowMs'>;

/** Held by the platform alone. */
const isUrgent = ({ isAhead, isAnswer }: Turn) => Boolean(isAhead || isAnswer);

function rankOf({ isAhead, isAnswer, yields }: Turn) {
  if (isAhead) return 0;
  if (isAnswer) return 1;
  return yields ? 3 : 2;
}

/** Dropped since nobody wants it any more: nothing has failed. */
export class NoLongerWanted extends Error {}

/** Paces what the app posts, one lane per platform, so that no platform filters or punishes it. */
export function createSendLimits(ruleOf: (platform: string) => Partial<RateLimitRule> | undefined) {
  const lanes = new Map<string, Lane>();
  const timers = createTimers();
  const laneOf = (platform: string) =>
    entryOf<string, Lane>(lanes, platform, () => ({
      granted: [],
      sent: [],
      unasked: [],
      grouped: [],
      queue: [],
      wakeUp: null,
    }));
  const rateOf = (platform: string) => effectiveRate(platform, ruleOf(platform));

  /** When the sends of this window went. Times ahead of now come from before the PC's clock was put back. */
  function timesIn({ granted, sent }: Lane, windowMs: number) {
    const now = Date.now();
    // A send that hangs must not block its lane for good.
    return [...granted, ...sent].filter(at => at > now - windowMs && at <= now).sort((a, b) => a - b);
  }

  /** Milliseconds until the next message may go. */
  function waitOf(lane: Lane, rate: Rate | null, yields = false) {
    if (!rate) return 0;
    const most = yields ? Math.ceil(rate.maxMessages * UNASKED_SHARE) : rate.maxMessages;
    const last = timesIn(lane, rate.windowMs).at(-most);
    return last === undefined ? 0 : Math.max(5, last + rate.windowMs - Date.now() + CUSHION_MS);
  }

  function isTalkative(platform: string) {
    const rate = platformRate(platform);
    if (!rate) return false;
    const lane = laneOf(platform);
    const now = performance.now();
    lane.unasked = lane.unasked.filter(at => at > now - HOUR_MS);
    return lane.unasked.length >= (HOUR_MS / rate.windowMs) * rate.maxMessages * HOURLY_SHARE;
  }

  /** Notes one more of this group. */
  function asksForMuch(lane: Lane, group: string, { maxMessages, windowMs }: Rate) {
    const at = performance.now();
    lane.grouped = [...lane.grouped.filter(one => one.at > at - windowMs), { group, at }];
    const count = lane.grouped.filter(one => one.group === group).length;
    return count > Math.max(1, maxMessages * GROUP_SHARE);
  }

  function takeBack({ queue }: Lane) {
    for (const past of queue.filter(one => one.isPast?.())) {
      queue.splice(queue.indexOf(past), 1);
      past.drop(new NoLongerWanted('dropped (no longer wanted)'));
    }
  }

  function drain(platform: string) {
    const lane = laneOf(platform);
    lane.wakeUp?.();
    lane.wakeUp = null;
    takeBack(lane);
    for (let next = lane.queue[0]; next; next = lane.queue[0]) {
      const rate = rateOf(platform);
      const wait = waitOf(lane, isUrgent(next) ? rate && platformRate(platform) : rate, next.yields);
      if (wait > 0) {
        lane.wakeUp = timers.after(wait, () => drain(platform));
        return;
      }
      if (rate) lane.granted.push(Date.now());
      lane.queue.shift()?.release();
    }
  }

  return {
    /** Ends when it is this message's turn; fails with the reason when the message is dropped instead. */
    async slot(platform: string, turn: Turn = {}): Promise<void> {
      const rate = rateOf(platform);
      if (!rate) return;
      const lane = laneOf(platform);
      takeBack(lane);
      const { queue } = lane;
      const { group, yields } = turn;
      const isUnasked = yields && !isUrgent(turn);
      if (isUnasked && isTalkative(platform)) throw new Error('dropped (kept for answers)');
      const waiting = queue.filter(one => !isUrgent(one));
      if (group && waiting.filter(one => one.group === group).length >= GROUP_MAX) {
        throw new Error(`dropped (${GROUP_MAX} like it are waiting)`);
      }
      if (!isUrgent(turn) && rate.queueMax && waiting.length >= rate.queueMax) {
        const evicted =
          (!yields && waiting.findLast(one => one.yields)) ||
          (rate.onDrop === 'oldest' && waiting.find(one => one.yields || !yields));
        if (!evicted) throw new Error(`dropped (queue full, max ${rate.queueMax})`);
        queue.splice(queue.indexOf(evicted), 1);
        evicted.drop(new Error('dropped (queue full, evicted)'));
      }
      if (isUnasked) lane.unasked.push(performance.now());
      const isMuch = !isUrgent(turn) && group !== undefined && asksForMuch(lane, group, rate);
      const next: Turn = { ...turn, yields: yields || isMuch };
      await new Promise<void>((resolve, reject) => {
        const place = queue.filter(one => rankOf(one) <= rankOf(next)).length;
        queue.splice(place, 0, { ...next, release: resolve, drop: reject });
        drain(platform);
      });
    },
    /** After every attempt, failed ones too: a connector that keeps failing can't get round the limit. */
    markSent(platform: string) {
      const lane = laneOf(platform);
      lane.granted.shift();
      if (rateOf(platform)) lane.sent.push(Date.now());
      lane.sent = timesIn({ ...lane, granted: [] }, LONGEST_WINDOW_MS);
    },
    /** At once, since it may be wanted again in a moment: whoever switches the bot off and on has had enough of it. */
    dropPast() {
      for (const lane of lanes.values()) takeBack(lane);
    },
    /** By platform, the milliseconds until what the streamer sends now would go. */
    waits() {
      const waits: Record<string, number> = {};
      for (const [platform, lane] of lanes) {
        const rate = rateOf(platform) && platformRate(platform);
        if (!rate) continue;
        const now = Date.now();
        const times = timesIn(lane, rate.windowMs);
        // Those that wait already go first.
        for (let ahead = lane.queue.filter(one => one.isAhead).length; ahead >= 0; ahead -= 1) {
          const before = times.at(-rate.maxMessages) ?? 0;
          times.push(Math.max(now, before + rate.windowMs));
        }
        if (times.at(-1)! > now) waits[platform] = times.at(-1)! - now;
      }
      return waits;
    },
    stop: timers.stop,
  };
}
