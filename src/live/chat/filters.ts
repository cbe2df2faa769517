import type { ShownMessage } from '#shared/contract/hub.ts';
import { isTypeOff } from '#shared/eventSwitches.ts';
import { platformIds } from '#shared/platforms/list.ts';
import type { PlatformEvent } from '#shared/records.ts';
import type { Settings } from '#shared/settings/index.ts';
import { own, type Switches } from '#shared/settings/rules.ts';
import { type ShownKind, shownKind } from '#shared/shownKind.ts';
import { viewerList } from '#shared/viewerNames.ts';
import { isEvent } from './list.ts';

/** The streamer's switch for each kind. Null for what happens to the stream itself, and is nothing that a viewer did. */
const SWITCHES: Record<ShownKind, string | null> = {
  follow: 'follow',
  sub: 'sub',
  member: 'member',
  member_milestone: 'member',
  gift_received: 'gift_recipient',
  gift_sub: 'gift',
  gift: 'tiktok_gift',
  tip: 'tip',
  kofi_tip: 'tip',
  cheer: 'cheer',
  superchat: 'superchat',
  raid: 'raid',
  reward: 'reward',
  share: 'share',
  like: 'like',
  join: 'join',
  clip: 'clip',
  live: null,
  stream_online: null,
  stream_offline: null,
  ad_break: null,
  mod_delete: null,
  other: '',
};

/** Whether viewers see this kind of event. */
function eventPasses(event: PlatformEvent, events: Switches) {
  const name = event.eventClass === 'sub_gift_received' ? 'gift_recipient' : SWITCHES[shownKind(event)];
  return name !== null && !isTypeOff(events, name || event.type);
}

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
