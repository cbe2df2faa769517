/*
 * Keeps the notices and their unread count in step with the server, for the bell and for other
 * places that show just a number. Both hooks load over the API and load again on the same news: a
 * connection, a poll and three kinds of frames. The bell's hook also puts rows from frames into
 * its list at once, and shows most actions before the server has answered. A later load replaces
 * such guesses with the server's own state.
 */
import { useCallback, useState } from 'react';
import type { NoticeCategory, NotificationEntry } from '#shared/contract/notifications.ts';
import { own, toNumber } from '#shared/settings/rules.ts';
import { t } from '../../i18n/index.ts';
import { useAskWhenConnected, useFrame } from '../../live/index.tsx';
import { apiRequest } from '../../services/api.ts';
import { say } from '../../services/say.ts';
import { toast } from '../../services/toast.ts';
import { useAnswer } from '../../services/useAnswer.ts';
import { usePoll } from '../../services/usePoll.ts';

const ASK_EVERY_MS = 60_000;
const MOST = '50';

const quiet = () => {};

/** Calls `load` with each connection, every minute, and whenever the server tells of a change. */
function useNoticeNews(load: () => void) {
  useAskWhenConnected(load);
  usePoll(load, ASK_EVERY_MS, { atOnce: false });
  useFrame('notification', load);
  useFrame('notification:update', load);
  useFrame('notification:bulk', load);
}

/** Notices that nobody has read, of one category or of all. */
export function useUnreadCount(category?: NoticeCategory) {
  const [count, setCount] = useState(0);
  const load = useCallback(() => {
    // One row is asked for because just the counts in the answer are used. A failed request leaves
    // the old count standing until the next news.
    apiRequest('GET /api/notifications', { query: { limit: '1' } }).then(
      ({ unreadCount, unreadByCategory }) => setCount(category ? unreadByCategory[category] : unreadCount),
      quiet,
    );
  }, [category]);
  useNoticeNews(load);
  // The greeting of a connection carries counts too, so the number can show before the request is
  // answered. A value that isn't a finite number is passed over.
  useFrame('hello', ({ config }) => {
    const unread = toNumber(own(config.notificationsUnread, category ?? 'total'));
    if (Number.isFinite(unread)) setCount(unread);
  });
  return count;
}

const NONE = { rows: [] as NotificationEntry[], unread: 0 };
/**
 * A row that was read before keeps its first time.
 */
const asRead = (row: NotificationEntry) => ({ ...row, readAt: row.readAt || Date.now() });

/** The rows of the bell, and what can be done with them. */
export function useNotices() {
  const { value, ask, set, change } = useAnswer(async () => {
    const { notifications, unreadCount } = await apiRequest('GET /api/notifications', {
      query: { limit: MOST },
    });
    return { rows: notifications, unread: unreadCount };
  });
  const { rows, unread } = value ?? NONE;
  useNoticeNews(ask);

  // Replaces the row with the same id in its place. An unknown one goes to the top if it is new:
  // with rows 1 and 2, a new 3 gives 3, 1, 2, while an update of 3 changes nothing. The unread
  // count is left alone here.
  const put = (next: NotificationEntry, isNew = false) =>
    change(old => {
      const known = old.rows.some(({ id }) => id === next.id);
      const others = old.rows.map(row => (row.id === next.id ? next : row));
      return { ...old, rows: isNew && !known ? [next, ...others] : others };
    });
  useFrame('notification', ({ notification }) => {
    put(notification, true);
    say(`${notification.title} ${notification.body}`);
  });
  useFrame('notification:update', ({ notification }) => put(notification));

  return {
    rows: rows.filter(({ dismissedAt }) => !dismissedAt),
    unread,
    ask,

    read(row: NotificationEntry) {
      if (row.readAt) return;
      put(asRead(row));
      // The count may already be 0 when an older row is read, and must not fall to -1.
      change(old => ({ ...old, unread: Math.max(0, old.unread - 1) }));
      apiRequest('POST /api/notifications/:id/read', { params: { id: String(row.id) } }).catch(quiet);
    },
    dismiss(row: NotificationEntry) {
      put({ ...asRead(row), dismissedAt: Date.now() });
      // Asks again after success and failure alike: the count gets corrected, and a row whose
      // dismissal failed comes back.
      apiRequest('POST /api/notifications/:id/dismiss', { params: { id: String(row.id) } }).then(ask, ask);
    },
    readAll() {
      change(old => ({ rows: old.rows.map(asRead), unread: 0 }));
      apiRequest('POST /api/notifications/mark-all-read', { body: {} }).catch(quiet);
    },
    // Unlike the other actions this waits for the server, so a failure leaves the list as it was.
    async clear() {
      try {
        await apiRequest('POST /api/notifications/clear');
        set(NONE);
      } catch {
        toast.error(t("Couldn't clear them. Try again."));
      }
    },
  };
}
