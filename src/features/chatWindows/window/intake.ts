import type { ShownMessage } from '#shared/contract/hub.ts';
import { writtenWith } from '#shared/eventWords.ts';
import type { PlatformEvent } from '#shared/records.ts';
import type { ChatWindow } from '#shared/settings/chatWindows.ts';
import type { Settings } from '#shared/settings/index.ts';
import { type ShownKind, shownKind } from '#shared/shownKind.ts';
import { viewerList } from '#shared/viewerNames.ts';
import { isEvent } from '../../../live/chat/list.ts';

/** All others have a switch of their own. */
const SHARED_SWITCHES: Partial<Record<ShownKind, string>> = {
  gift_sub: 'gift',
  member_milestone: 'member',
  gift_received: 'member',
};

/** Whether the window shows this kind of event: a platform's own switch wins. */
export function eventAllowed(
  { showEvents, eventTypes, eventTypesByPlatform }: ChatWindow,
  event: PlatformEvent,
) {
  if (!showEvents) return false;
  const kind = shownKind(event);
  const name = SHARED_SWITCHES[kind] ?? (kind === 'other' ? event.type : kind);
  return eventTypesByPlatform?.[event.platform]?.[name] ?? eventTypes[name] ?? true;
}

const ACTIVITY: Readonly<Record<string, readonly ShownKind[]>> = {
  twitch: ['join'],
  tiktok: ['join', 'follow', 'like'],
};
/** They come by the dozen: each is shown for a moment, and never fills the list. */
const isActivity = (event: PlatformEvent) => ACTIVITY[event.platform]?.includes(shownKind(event)) ?? false;

interface Deps {
  /** Shows a card for a supporter. False when the streamer wants none for this event. */
  showSupporter: (message: ShownMessage, settings: Settings['giftAlertOverlay']) => boolean;
  showActivity: (event: PlatformEvent) => void;
}

/** Says what becomes a row of the chat, and shows what doesn't. `missed`: it came before the page was there. */
export const createIntake =
  ({ showSupporter, showActivity }: Deps) =>
  (
    message: ShownMessage,
    window: ChatWindow,
    gifts: Settings['giftAlertOverlay'],
    missed: boolean,
  ): boolean => {
    if (!isEvent(message)) return true;
    const isHidden = viewerList(window.hiddenUsers)(message);
    // The window's own switches never stop a supporter's card. What they wrote is read in the chat.
    const hasCard = !missed && !isHidden && showSupporter(message, gifts);
    if (hasCard && !writtenWith(message)) return false;
    // Fifty gifted subs would be fifty rows. The giver's card says it all.
    if (message.eventClass === 'sub_gift_received' && !gifts.showGiftRecipients) return false;
    if (!eventAllowed(window, message)) return false;
    if (!isActivity(message)) return true;
    if (!missed && !isHidden) showActivity(message);
    return false;
  };
