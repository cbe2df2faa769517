import { createContext, useContext, useSyncExternalStore } from 'react';
import { verbatim } from '#shared/msg.ts';
import type { ConnectionStatus } from '#shared/records.ts';
import type { Settings } from '#shared/settings/index.ts';
import { clamp } from '#shared/settings/rules.ts';
import { isEvent, isSupporter } from '../../../live/chat/list.ts';
import { createEditingPage } from '../../../live/editing.ts';
import { createFeed } from '../../../live/feed.ts';
import { createSlices, type Derived } from '../../../live/slice.ts';
import { postJson } from '../../../services/api.ts';
import { createGiftStack, type GiftCard } from '../../alerts/gifts/index.ts';
import { type Activity, createActivitySlot, createLikeTally, LEAVE_MS } from '../cards/activity.ts';
import { useWindowSection, type WindowKey } from '../settings/section.ts';
import { UNLISTED } from '../unlisted.ts';
import { startsClickThrough } from './address.ts';
import { deletionNote } from './deletionNote.ts';
import { createIntake } from './intake.ts';
import { createMouse } from './mouse.ts';

/** Without scrollback: more than ever fit. */
const ROWS_TO_SHOW = 80;

/** Of chats that have no list of who is there: who writes there shows in them. */
const LINES_TO_KNOW = 200;

/** A card leaves for a moment before it is gone, and comes back when its viewer does the same again. */
const cardSettings = (gifts: Settings['giftAlertOverlay']) => ({
  ...gifts,
  durationMs: (gifts.durationMs || 6000) + LEAVE_MS,
  maxVisible: gifts.maxVisible || 3,
  coalesceWindowMs: Number.POSITIVE_INFINITY,
  chimeEnabled: false,
});

/** A page that shows every chat to the streamer. */
export function createChatWindow(section: WindowKey) {
  const page = createEditingPage();
  const slices = createSlices({ cards: [] as readonly GiftCard[], activity: null as Activity | null });

  const gifts = createGiftStack({ draw: cards => slices.cards.change(() => cards), chime() {} });
  const showActivity = createActivitySlot(activity => slices.activity.change(() => activity));
  const isEnough = createLikeTally();
  const takes = createIntake({
    showSupporter: (message, settings) => gifts.showGift(message, cardSettings(settings)),
    showActivity: event => (event.type !== 'like' || isEnough(event)) && showActivity(event),
  });

  const isOff: Parameters<typeof createFeed>[1]['isOff'] = ({ platform }, settings) =>
    settings[section].platforms[platform] !== true;
  const feed = createFeed(page, {
    limit(settings) {
      const { scrollbackEnabled, scrollbackMax } = settings[section];
      return scrollbackEnabled ? clamp(scrollbackMax, 20, 2000) : ROWS_TO_SHOW;
    },
    isOff,
    takes: (message, settings, missed) =>
      takes(message, settings[section], settings.giftAlertOverlay, missed),
    instead: deletionNote,
  });

  /** Most of them are a card for a moment, and never a row. */
  const support = createFeed(page, { limit: () => ROWS_TO_SHOW, isOff, takes: isSupporter }).rows;

  const unlistedChat = createFeed(page, {
    limit: () => LINES_TO_KNOW,
    takes: message => UNLISTED.includes(message.platform) && !isEvent(message),
  }).rows;

  const everConnected = new Set<string>();
  const note = ({ platform, state }: ConnectionStatus) => {
    if (state === 'connected') everConnected.add(platform);
  };
  page.onFrame('hello', ({ config }) => Object.values(config.connStatus ?? {}).forEach(note));
  page.onFrame('status', ({ status }) => note(status));

  const { isPinned } = createSlices({ isPinned: !startsClickThrough });
  const mouse = createMouse({
    startsPinned: !startsClickThrough,
    tell: interactive => postJson('POST /api/vr/interactive', { body: { interactive } }),
    draw: isPinned.set,
  });

  return { section, page, feed, support, unlistedChat, everConnected, mouse, isPinned, ...slices };
}
export type ChatWindow = ReturnType<typeof createChatWindow>;

export const ChatWindowContext = createContext<ChatWindow | null>(null);

export function useChatWindow() {
  const window = useContext(ChatWindowContext);
  if (!window) throw new Error(verbatim('This component is drawn outside of a chat window.'));
  return window;
}

/** One of the window's own live values. */
export const useShown = <Value>({ subscribe, shown }: Omit<Derived<Value>, 'now'>) =>
  useSyncExternalStore(subscribe, shown);

/** How the window looks, and a way to change that. */
export const useWindowSettings = () => useWindowSection(useChatWindow().section);
