import { entryOf } from '../../lib/maps.ts';
import { createTimers } from '../../lib/timers.ts';

/** As the bot's settings keep it for a platform. */
export interface RateLimitRule {
  maxMessages?: number;
  perSeconds?: number;
  queueMax?: number;
  onDrop?: string;
}
export interface EffectiveRate {
  maxMessages: number;
  windowMs: number;
  /** 0: any number may wait. */
  queueMax: number;
  onDrop: 'oldest' | 'newest';
}

/** A post costs YouTube units that every copy of the app shares, the ones that chat is read with included. */
const YOUTUBE_MIN_GAP_SEC = 60;
/** Twitch blocks an account that posts more than 100 messages in 30 seconds. */
const twitchMinSeconds = (messages: number) => Math.ceil((messages * 30) / 100);
/** Clocks and platforms don't agree to the millisecond. */
const CUSHION_MS = 10;

const atLeast = (least: number, value: unknown, otherwise: number) =>
  Math.max(least, Number(value) || otherwise);

/** Null: no limit. */
export function effectiveRate(platform: string, rule: RateLimitRule | undefined): EffectiveRate | null {
  if (!rule?.maxMessages || !rule.perSeconds) return null;
  let maxMessages = atLeast(1, rule.maxMessages, 1);
  let seconds = atLeast(0.1, rule.perSeconds, 1);
  if (platform === 'youtube') {
    maxMessages = 1;
    seconds = Math.max(YOUTUBE_MIN_GAP_SEC, seconds);
  }
  if (platform === 'twitch') seconds = Math.max(twitchMinSeconds(maxMessages), seconds);
  return {
    maxMessages,
    windowMs: Math.max(100, seconds * 1000),
    queueMax: atLeast(0, rule.queueMax, 0),
    onDrop: rule.onDrop === 'oldest' ? 'oldest' : 'newest',
  };
}

interface Waiting {
  release: () => void;
  drop: (reason: Error) => void;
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
export function createSendLimits(ruleOf: (platform: string) => RateLimitRule | undefined) {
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
    /** Ends when it is this message's turn; fails with the reason when the message is dropped instead. */
    async slot(platform: string): Promise<void> {
      const rate = effectiveRate(platform, ruleOf(platform));
      if (!rate) return;
      const lane = laneOf(platform);
      if (rate.queueMax && lane.queue.length >= rate.queueMax) {
        if (rate.onDrop === 'newest') throw new Error(`dropped (queue full, max ${rate.queueMax})`);
        lane.queue.shift()?.drop(new Error('dropped (queue full, evicted)'));
      }
      await new Promise<void>((resolve, reject) => {
        lane.queue.push({ release: resolve, drop: reject });
        drain(platform);
      });
    },
    /** After every attempt, failed ones too: a connector that keeps failing can't get round the limit. */
    markSent(platform: string) {
      const lane = laneOf(platform);
      lane.granted.shift();
      if (effectiveRate(platform, ruleOf(platform))) lane.sent.push(Date.now());
    },
    stop: timers.stop,
  };
}
export type SendLimits = ReturnType<typeof createSendLimits>;
