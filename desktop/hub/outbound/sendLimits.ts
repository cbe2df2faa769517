import { type EffectiveRate, effectiveRate } from '#shared/sendRate.ts';
import type { RateLimitRule } from '#shared/settings/sendaroBot/index.ts';
import { entryOf } from '../../lib/maps.ts';
import { createTimers } from '../../lib/timers.ts';

/** Clocks and platforms don't agree to the millisecond. */
const CUSHION_MS = 10;
/** How many of a group may wait: neither a viewer nor a raid can fill the queue and silence the bot for all others. */
const GROUP_MAX = 3;

interface Waiting {
  release: () => void;
  drop: (reason: Error) => void;
  group: string | undefined;
}
interface Lane {
  /** When slots were given to sends that have not ended yet. */
  granted: number[];
  /** When sends ended. */
  sent: number[];
  queue: Waiting[];
  wakeUp: (() => void) | null;
}

/** Paces what the app posts, one lane per platform, so that no platform filters or punishes it. */
export function createSendLimits(ruleOf: (platform: string) => Partial<RateLimitRule> | undefined) {
  const lanes = new Map<string, Lane>();
  const timers = createTimers();
  const laneOf = (platform: string) =>
    entryOf<string, Lane>(lanes, platform, () => ({ granted: [], sent: [], queue: [], wakeUp: null }));

  /** Milliseconds until the next message may go. */
  function waitOf(lane: Lane, { maxMessages, windowMs }: EffectiveRate) {
    const now = Date.now();
    // Times ahead of now come from before the PC's clock was put back: waiting for them could take hours.
    const inWindow = (at: number) => at > now - windowMs && at <= now;
    lane.sent = lane.sent.filter(inWindow);
    // A send that hangs must not block its lane for good.
    lane.granted = lane.granted.filter(inWindow);
    const times = [...lane.granted, ...lane.sent];
    return times.length < maxMessages ? 0 : Math.max(5, Math.min(...times) + windowMs - now + CUSHION_MS);
  }

  function drain(platform: string) {
    const lane = laneOf(platform);
    while (lane.queue.length > 0 && !lane.wakeUp) {
      const rate = effectiveRate(platform, ruleOf(platform));
      const wait = rate ? waitOf(lane, rate) : 0;
      if (wait === 0) {
        if (rate) lane.granted.push(Date.now());
        lane.queue.shift()?.release();
      } else {
        lane.wakeUp = timers.after(wait, () => {
          lane.wakeUp = null;
          drain(platform);
        });
      }
    }
  }

  return {
    /**
     * Ends when it is this message's turn; fails with the reason when the message is dropped instead. `group`: what it
     * has in common with others.
     */
    async slot(platform: string, group?: string): Promise<void> {
      const rate = effectiveRate(platform, ruleOf(platform));
      if (!rate) return;
      const lane = laneOf(platform);
      if (group && lane.queue.filter(waiting => waiting.group === group).length >= GROUP_MAX) {
        throw new Error(`dropped (${GROUP_MAX} like it are waiting)`);
      }
      if (rate.queueMax && lane.queue.length >= rate.queueMax) {
        if (rate.onDrop === 'newest') throw new Error(`dropped (queue full, max ${rate.queueMax})`);
        lane.queue.shift()?.drop(new Error('dropped (queue full, evicted)'));
      }
      await new Promise<void>((resolve, reject) => {
        lane.queue.push({ release: resolve, drop: reject, group });
        drain(platform);
      });
    },
    /** After every attempt, failed ones too: a connector that keeps failing can't get round the limit. */
    markSent(platform: string) {
      const lane = laneOf(platform);
      lane.granted.shift();
      if (effectiveRate(platform, ruleOf(platform))) lane.sent.push(Date.now());
    },
    /** By platform, the milliseconds until a message that came now would go. */
    waits() {
      const waits: Record<string, number> = {};
      for (const [platform, lane] of lanes) {
        const rate = effectiveRate(platform, ruleOf(platform));
        if (!rate) continue;
        const now = Date.now();
        const times = [...lane.granted, ...lane.sent].filter(at => at > now - rate.windowMs && at <= now);
        times.sort((one, other) => one - other);
        // Those that wait already go first.
        for (let ahead = lane.queue.length; ahead >= 0; ahead -= 1) {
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
