import { effectiveRate } from '#shared/sendRate.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import type { RateLimitRule } from '#shared/settings/sendaroBot/index.ts';
import type { BotSettings } from '../useBot.ts';

const { rateLimits: usual } = DEFAULTS.settings.sendaroBot;

export const hasRate = (platform: string) => Object.hasOwn(usual, platform);

/** What the bot keeps to in a chat: the saved limit, never faster than the platform allows. */
export function rateOf(saved: BotSettings['rateLimits'], platform: string): RateLimitRule {
  const rule = { ...usual[platform]!, ...saved[platform] };
  const { maxMessages = rule.maxMessages, windowMs = rule.perSeconds * 1000 } =
    effectiveRate(platform, rule) ?? {};
  return { ...rule, maxMessages, perSeconds: windowMs / 1000 };
}

/** The limit as it is saved after a change: one below the floor is raised along with it. */
export const withRate = (
  saved: BotSettings['rateLimits'],
  platform: string,
  change: Partial<RateLimitRule>,
) => rateOf({ [platform]: { ...rateOf(saved, platform), ...change } }, platform);

/** The least number of seconds that the platform allows for so many messages. */
export const leastSeconds = (platform: string, maxMessages: number) =>
  rateOf({ [platform]: { ...usual[platform]!, maxMessages, perSeconds: 1 } }, platform).perSeconds;
