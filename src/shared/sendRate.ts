import { getPlatform } from './platforms/list.ts';
import type { RateLimitRule } from './settings/sendaroBot/index.ts';

interface Rate {
  maxMessages: number;
  windowMs: number;
}
/** How fast the bot may really post, whatever the streamer saved. */
export interface EffectiveRate extends Rate {
  /** 0: any number may wait. */
  queueMax: number;
  onDrop: 'oldest' | 'newest';
}

const atLeast = (least: number, value: unknown, otherwise: number) =>
  Math.max(least, Number(value) || otherwise);

/** What the platform itself takes. Null: as much as anybody types. */
export function platformRate(platform: string): Rate | null {
  const { lines, seconds } = getPlatform(platform)?.fastest ?? {};
  return lines && seconds ? { maxMessages: lines, windowMs: seconds * 1000 } : null;
}

/** Null: no limit. */
export function effectiveRate(
  platform: string,
  rule: Partial<RateLimitRule> | undefined,
): EffectiveRate | null {
  if (!rule?.maxMessages || !rule.perSeconds) return null;
  const { lines, seconds } = getPlatform(platform)?.fastest ?? {
    lines: Number.POSITIVE_INFINITY,
    seconds: 0,
  };
  const maxMessages = Math.min(lines, atLeast(1, rule.maxMessages, 1));
  const leastSeconds = Math.ceil((maxMessages * seconds) / lines);
  const perSeconds = Math.max(leastSeconds, atLeast(0.1, rule.perSeconds, 1));
  return {
    maxMessages,
    windowMs: Math.max(100, perSeconds * 1000),
    queueMax: atLeast(0, rule.queueMax, 0),
    onDrop: rule.onDrop === 'oldest' ? 'oldest' : 'newest',
  };
}
