import { isEvent, isSaid } from '../../live/chat/list.ts';
import { createFeed } from '../../live/feed.ts';
import type { JoinItem, Page } from '../../live/index.tsx';
import { createSlices } from '../../live/slice.ts';

const MOST_JOINS = 12;

/** What the widgets list: chat, events since the page was opened, and who has joined on TikTok. */
export function createDockLists(page: Page) {
  const { joins } = createSlices({ joins: { total: 0, newest: [] as readonly JoinItem[] } });
  page.onFrame('chat', ({ message }) => {
    const { user, avatarUrl } = message;
    if (!isEvent(message) || message.platform !== 'tiktok' || message.type !== 'join') return;
    const join = { id: page.nextId(), user: String(user ?? ''), avatarUrl: (avatarUrl as string) ?? null };
    joins.change(({ total, newest }) => ({
      total: total + 1,
      newest: [join, ...newest].slice(0, MOST_JOINS),
    }));
  });
  return {
    chat: createFeed(page, {
      limit: ({ docks }) => Math.max(1, docks.chatMaxMessages),
      takes: isSaid,
    }).rows,
    events: createFeed(page, {
      startsEmpty: true,
      limit: ({ docks }) => Math.max(1, docks.alertsMaxHistory),
      // Likes are events too: many a second, they would push out every follow. So would fifty who were given a sub.
      takes: message =>
        isEvent(message) &&
        message.type !== 'like' &&
        message.eventClass !== 'sub_gift_received' &&
        !(message.platform === 'tiktok' && message.type === 'join'),
    }).rows,
    joins,
  };
}
export type DockLists = ReturnType<typeof createDockLists>;
