import { isEvent, isSaid } from '../../live/chat/list.ts';
import { createFeed } from '../../live/feed.ts';
import type { Page } from '../../live/index.tsx';

/** What the widgets list: chat, and events since the page was opened. */
export function createDockLists(page: Page) {
  return {
    chat: createFeed(page, {
      limit: ({ docks }) => Math.max(1, docks.chatMaxMessages),
      takes: isSaid,
    }),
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
  };
}
export type DockLists = ReturnType<typeof createDockLists>;
