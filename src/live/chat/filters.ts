import type { ShownMessage } from '#shared/contract/hub.ts';
import { isTypeOff } from '#shared/eventSwitches.ts';
import { platformIds } from '#shared/platforms/list.ts';
import type { PlatformEvent } from '#shared/records.ts';
import type { Settings } from '#shared/settings/index.ts';
import { own, type Switches } from '#shared/settings/rules.ts';
import { viewerList } from '#shared/viewerNames.ts';
import { isEvent } from './list.ts';

/** Events that thank somebody. */
export const ALERT_EVENT_TYPES: ReadonlySet<string> = new Set([
  ...[
    'sub',
    'gift',
    'virtual_gift',
    'raid',
    'cheer',
    'tip',
    'kofi_tip',
    'superchat',
    'member',
    'member_milestone',
    'reward',
    'follow',
  ],
]);

/** The switch of the streamer that an event stands under. */
function switchOf({ type, platform, eventClass, isGift }: PlatformEvent) {
  if (eventClass === 'sub_gift_received' || (type === 'sub' && isGift)) return 'gift_recipient';
  if (type === 'member_milestone') return 'member';
  const isVirtual = type === 'virtual_gift' || (platform === 'tiktok' && type === 'gift');
  return isVirtual ? 'tiktok_gift' : type;
}

/** What happens to the stream itself, and is nothing that a viewer did. */
const BEHIND_THE_SCENES = new Set(['stream_online', 'stream_offline', 'live', 'ad_break', 'mod_delete']);

/** Whether viewers see this kind of event. */
const eventPasses = (event: PlatformEvent, events: Switches) =>
  !BEHIND_THE_SCENES.has(event.type) && !isTypeOff(events, switchOf(event));

/** Joins have a switch for each platform; those without one show none. */
export const joinPasses = (settings: Settings, platform: string) =>
  (settings as Record<string, unknown>)[`${platform}ShowJoins`] === true;

/**
 * The platforms that a chat profile or the page's address names, else those that the streamer has left on; null shows
 * every one.
 */
export function shownPlatforms({ platforms }: { platforms?: unknown }, only: ReadonlySet<string> | null) {
  if (Array.isArray(platforms) && platforms.length > 0)
    return new Set(platforms.map(platform => String(platform).toLowerCase()));
  const isOff = (id: string) => own(platforms, id) === false;
  return only ?? (platformIds().some(isOff) ? new Set<string>(platformIds().filter(id => !isOff(id))) : null);
}

/** A title as lists compare it. */
export const tidy = (text: unknown) =>
  String(text ?? '')
    .trim()
    .replace(/^@/, '')
    .toLowerCase();
export const tidySet = (texts: readonly string[]) => new Set(texts.map(tidy).filter(Boolean));

type Platforms = ReadonlySet<string> | null;

/** What the streamer lets viewers see: nothing of muted viewers, no hidden rewards, and the chosen kinds of events. */
export function overlayFilter(settings: Settings, platforms: Platforms) {
  const isMuted = viewerList(settings.mutedUsers);
  const hiddenTitles = tidySet(settings.redeemHiddenTitles);
  return (message: ShownMessage) => {
    const { platform, rewardTitle } = message;
    if (isMuted(message) || (platforms && platform && !platforms.has(platform))) return false;
    if (!isEvent(message) || message.type === 'join') return true;
    const isReward = platform === 'twitch' && message.type === 'reward';
    return !(isReward && hiddenTitles.has(tidy(rewardTitle))) && eventPasses(message, settings.events);
  };
}

/** Events may stand above the chat alone. */
export const isInChat = ({ showAlerts, eventDisplayMode }: Settings, message: ShownMessage) =>
  !isEvent(message) || message.type === 'join' || (showAlerts && eventDisplayMode !== 'overlay');

/** The same for the chat itself. */
export function chatFilter(settings: Settings, platforms: Platforms) {
  const isSeen = overlayFilter(settings, platforms);
  return (message: ShownMessage) => isInChat(settings, message) && isSeen(message);
}
