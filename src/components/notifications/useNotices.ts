import { useCallback, useEffect, useRef, useState } from 'react';
import type { NoticeCategory, NotificationEntry } from '#shared/contract/notifications.ts';
import { isList, own, toNumber } from '#shared/settings/rules.ts';
import { useFrame } from '../../app/state/index.tsx';
import { t } from '../../i18n/index.ts';
import { apiRequest } from '../../services/api.ts';
import { toast } from '../layers/toast.ts';

const ASK_EVERY_MS = 60_000;
const MOST = '50';

const quiet = () => {};

/** Calls `load` at once, every minute, and whenever the server tells of a change. */
function useNoticeNews(load: () => void) {
  useEffect(() => {
    load();
    const timer = setInterval(load, ASK_EVERY_MS);
    return () => clearInterval(timer);
  }, [load]);
  useFrame('notification', load);
  useFrame('notification:update', load);
  useFrame('notification:bulk', load);
}

/** Notices that nobody has read, of one category or of all. */
export function useUnreadCount(category?: NoticeCategory) {
  const [count, setCount] = useState(0);
  const load = useCallback(() => {
    apiRequest('GET /api/notifications', { query: { limit: '1' } }).then(
      ({ unreadCount, unreadByCategory }) => setCount(category ? unreadByCategory[category] : unreadCount),
      quiet,
    );
  }, [category]);
  useNoticeNews(load);
  useFrame('hello', ({ config }) => {
    const unread = toNumber(own(config.notificationsUnread, category ?? 'total'));
    if (Number.isFinite(unread)) setCount(unread);
  });
  return count;
}

const asRead = (row: NotificationEntry) => ({ ...row, readAt: row.readAt || Date.now() });

/** The rows of the bell, and what can be done with them. */
export function useNotices() {
  const [rows, setRows] = useState<readonly NotificationEntry[]>([]);
  const [unread, setUnread] = useState(0);
  const asked = useRef(0);

  const load = useCallback(() => {
    asked.current += 1;
    const mine = asked.current;
    apiRequest('GET /api/notifications', { query: { limit: MOST } }).then(answer => {
      // A slow answer may be older than the one that came after it.
      if (mine !== asked.current) return;
      setRows(answer.notifications);
      setUnread(answer.unreadCount);
    }, quiet);
  }, []);

  const put = (next: NotificationEntry, isNew = false) =>
    setRows(old => {
      if (old.some(({ id }) => id === next.id)) return old.map(row => (row.id === next.id ? next : row));
      return isNew ? [next, ...old] : old;
    });
  useFrame('notification', ({ notification }) => put(notification, true));
  useFrame('notification:update', ({ notification }) => put(notification));
  useFrame('hello', ({ config }) => {
    if (isList(config.notifications)) setRows(config.notifications as NotificationEntry[]);
    const total = toNumber(own(config.notificationsUnread, 'total'));
    if (Number.isFinite(total)) setUnread(total);
  });
  useNoticeNews(load);

  return {
    rows: rows.filter(({ dismissedAt }) => !dismissedAt),
    unread,

    read(row: NotificationEntry) {
      if (row.readAt) return;
      put(asRead(row));
      setUnread(Math.max(0, unread - 1));
      apiRequest('POST /api/notifications/:id/read', { params: { id: String(row.id) } }).catch(quiet);
    },
    dismiss(row: NotificationEntry) {
      put({ ...asRead(row), dismissedAt: Date.now() });
      apiRequest('POST /api/notifications/:id/dismiss', { params: { id: String(row.id) } }).then(load, load);
    },
    readAll() {
      setRows(rows.map(asRead));
      setUnread(0);
      apiRequest('POST /api/notifications/mark-all-read', { body: {} }).catch(quiet);
    },
    async clear() {
      try {
        await apiRequest('POST /api/notifications/clear');
        setRows([]);
        setUnread(0);
      } catch {
        toast.error(t("Couldn't clear them. Try again."));
      }
    },
  };
}
