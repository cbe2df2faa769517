import type { PlatformEvent } from '#shared/records.ts';
import type { Settings } from '#shared/settings/index.ts';
import type { Switches } from '#shared/settings/rules.ts';

/** Events that thank somebody. */
export const ALERT_EVENT_TYPES: ReadonlySet<string> = new Set([
  ...['sub', 'gift', 'raid', 'cheer', 'tip', 'kofi_tip', 'superchat', 'member', 'reward', 'follow'],
]);

/** Whether the streamer shows this kind of event. */
export function eventPasses({ type, platform, eventClass, isGift }: PlatformEvent, events?: Switches) {
  if (!events) return true;
  if (platform === 'tiktok' && type === 'gift' && events.tiktok_gift === false) return false;
  const isReceiver = eventClass === 'sub_gift_received' || (type === 'sub' && isGift);
  if (isReceiver && !events.gift_recipient) return false;
  return Boolean(events[type]);
}

/** Joins have a switch for each platform; those without one show none. */
export const joinPasses = (settings: Settings, platform: string) =>
  (settings as Record<string, unknown>)[`${platform}ShowJoins`] === true;

/** The platforms that a chat profile or the page's address names; null shows every one. */
export function shownPlatforms({ platforms }: { platforms?: unknown }, only: ReadonlySet<string> | null) {
  if (!Array.isArray(platforms) || platforms.length === 0) return only;
  return new Set(platforms.map(platform => String(platform).toLowerCase()));
}
