/*
 * Writes the start and end of a saved stream as one short text.
 */
import type { SavedChatLog } from '#shared/contract/chatLog.ts';
import { formatDate, formatTime } from '../../i18n/index.ts';

/** "1/31/2026 8:00 PM–10:15 PM". */
export function streamTime({ startedAt, endedAt }: Pick<SavedChatLog, 'startedAt' | 'endedAt'>) {
  if (!startedAt) return '—';
  // An end that isn't later than the start is left out.
  const end = endedAt > startedAt ? `–${formatTime(endedAt)}` : '';
  return `${formatDate(startedAt)} ${formatTime(startedAt)}${end}`;
}
