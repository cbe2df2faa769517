import { useEffect } from 'react';
import type { NotificationEntry } from '#shared/contract/notifications.ts';
import { own, toNumber } from '#shared/settings/rules.ts';
import { apiRequest } from '../../../services/api.ts';
import type { Stream } from '../stream.ts';

const isAbout = ({ link }: NotificationEntry, ids: readonly number[]) =>
  ids.includes(toNumber(own(link, 'sessionId')));

async function readNotices(ids: readonly number[]) {
  const { notifications } = await apiRequest('GET /api/notifications', {
    query: { limit: '100', unread: '1' },
  });
  const due = notifications.filter(notice => isAbout(notice, ids));
  await Promise.all(
    due.map(({ id }) => apiRequest('POST /api/notifications/:id/read', { params: { id: String(id) } })),
  );
}

/** Whoever looks at a stream has read what the bell tells of it. */
export function useReadNotices(stream: Stream | null) {
  const ids = (stream?.parts ?? [stream?.id ?? 0]).join();
  useEffect(() => {
    // The bell keeps them unread, and no more is lost.
    if (ids !== '0') readNotices(ids.split(',').map(Number)).catch(() => {});
  }, [ids]);
}
