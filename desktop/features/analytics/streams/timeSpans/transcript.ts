/*
 * Picks chat and event rows out of a stream window and hands them on as lists or as plain text.
 * The list functions share firstRows, which reads the pieces of piecesOf in order and stops once
 * it has enough. transcriptText reads the same pieces itself, so that it can yield text while the
 * rest is still unread.
 */
import type { Sentiment, SentimentRow, TranscriptRow } from '#shared/contract/streamAnalytics.ts';
import type { MetricsEventRow } from '#shared/contract/viewerMetrics.ts';
import { plainWords } from '#shared/platforms/kickEmotes.ts';
import { toText } from '#shared/settings/rules.ts';
import { withAmounts } from '../../viewers/rowEvent.ts';
import { classifySentiment } from '../sentiment.ts';
import { isChat, piecesOf, type StreamWindow } from './rows.ts';

/**
 * An empty id becomes undefined, so a row without one carries no empty userId.
 */
const sayingOf = ({ at, p, u, id, text = '' }: MetricsEventRow): TranscriptRow => ({
  at,
  platform: p,
  user: u,
  userId: toText(id) || undefined,
  text,
});

interface Filter {
  /** Empty for all. */
  platform: string;
  limit: number;
}

/** The first rows of a window that `pick` answers with something, the oldest first. */
async function firstRows<T>(
  window: StreamWindow,
  { platform, limit }: Filter,
  pick: (row: MetricsEventRow) => T | null,
) {
  const found: T[] = [];
  for await (const rows of piecesOf(window, platform)) {
    found.push(...rows.map(pick).filter(row => row !== null));
    // Leaving the loop also ends the generator, so later pieces are not read. The last piece may
    // overshoot the limit, which is why the result is cut below.
    if (found.length >= limit) break;
  }
  return found.slice(0, limit);
}

/** `types`: null for all. */
export const eventsList = (window: StreamWindow, filter: Filter, types: readonly string[] | null) =>
  firstRows(window, filter, row =>
    !isChat(row) && (!types || types.includes(row.t ?? '')) ? withAmounts(row) : null,
  );

export const transcript = (window: StreamWindow, filter: Filter) =>
  firstRows(window, filter, row => (isChat(row) ? sayingOf(row) : null));

/** Nobody begins a line in another one's name. */
const oneLine = (text: string) => text.replace(/\s*[\n\r\u2028\u2029]\s*/g, ' ');
/**
 * In UTC, without fractions: 2026-01-31T18:00:00.000Z reads "2026-01-31 18:00:00".
 */
const time = (at: number) => new Date(at).toISOString().slice(0, 19).replace('T', ' ');

/** The same as a text to read, in pieces as long as somebody wants more. */
export async function* transcriptText(window: StreamWindow, { platform, limit }: Filter) {
  // Counts down across pieces. With a limit of 5 and pieces of 3 and 4 messages, the first yields
  // 3 lines and the second 2.
  let left = limit;
  for await (const rows of piecesOf(window, platform)) {
    const said = rows.filter(isChat).slice(0, left);
    left -= said.length;
    const lines = said.map(
      ({ at, p, u, text }) =>
        `${oneLine(`[${time(at)}] ${p || '?'} ${u || '?'}: ${plainWords({ platform: p, text })}`)}\n`,
    );
    if (lines.length > 0) yield lines.join('');
    if (left === 0) return;
  }
}

/** `label`: null for all. */
export const sentimentMessages = (window: StreamWindow, filter: Filter, label: Sentiment | null) =>
  firstRows(window, filter, (row): SentimentRow | null => {
    // Without text there is no mood to classify, so such a row is left out even when every label
    // is wanted.
    if (!isChat(row) || !row.text) return null;
    const { label: sentiment, pos, neg } = classifySentiment(row.text);
    return !label || sentiment === label ? { ...sayingOf(row), sentiment, pos, neg } : null;
  });
