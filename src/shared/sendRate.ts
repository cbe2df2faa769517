import type { RateLimitRule } from './settings/sendaroBot/index.ts';

/** How fast the bot may really post, whatever the streamer saved. */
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
const atLeast = (least: number, value: unknown, otherwise: number) =>
  Math.max(least, Number(value) || otherwise);

/** What the platform itself allows. Null: as fast as anybody types. */
export function platformRate(platform: string): Pick<EffectiveRate, 'maxMessages' | 'windowMs'> | null {
  if (platform === 'youtube') return { maxMessages: 1, windowMs: YOUTUBE_MIN_GAP_SEC * 1000 };
  return platform === 'twitch' ? { maxMessages: 100, windowMs: 30_000 } : null;
}

/** Null: no limit. */
export function effectiveRate(
  platform: string,
  rule: Partial<RateLimitRule> | undefined,
): EffectiveRate | null {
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
