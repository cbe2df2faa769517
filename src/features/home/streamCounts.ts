import { isLineOfStream, redeemedTitle, type StreamTotals } from '#shared/streamTotals.ts';
import type { FeedRow } from '../../live/feed.ts';

const SECONDS = 60;

/** How lively a stream is, whatever the lists have room for. */
export function createStreamCounts() {
  const platforms = new Map<string, number>();
  const redeems = new Map<string, number>();
  /** Lines in each of the last seconds, at the second's place in a minute. */
  const recent = Array.from({ length: SECONDS }, () => ({ second: 0, count: 0 }));
  let lines = 0;
  let supporters = 0;
  /** The list of supporters goes on over several streams. */
  let firstOfStream = 0;
  let startedAt = 0;

  /** What came while the page was open was heard at once, whatever the platform's clock says. */
  const isEarlier = ({ _backfill, _cameAt, timestamp }: FeedRow) =>
    ((_backfill ? Number(timestamp) : _cameAt) || 0) < startedAt;
  const isPast = (row: FeedRow) => row._backfill === true && isEarlier(row);

  const add = (counts: Map<string, number>, key: string) => void counts.set(key, (counts.get(key) ?? 0) + 1);

  /** The app has counted all, and this window what it was there for: a connection may have been away. */
  function hear(counts: Map<string, number>, told: Record<string, number>) {
    for (const [key, count] of Object.entries(told)) counts.set(key, Math.max(counts.get(key) ?? 0, count));
  }

  function countLine(row: FeedRow) {
    if (isLineOfStream(row)) add(platforms, row.platform);
  }
  function countSupport(row: FeedRow) {
    firstOfStream = Math.min(firstOfStream, row.id);
    const title = redeemedTitle(row);
    if (title) add(redeems, title);
    else supporters += 1;
  }

  return {
    /** Also those that a test has made. */
    lines: () => lines,
    supporters: () => supporters,
    /** By platform, the busiest first. */
    platforms: () => [...platforms].sort(([, one], [, other]) => other - one),
    redeems: () => [...redeems].sort(([, one], [, other]) => other - one),

    addLine(row: FeedRow) {
      lines += 1;
      if (!isPast(row)) countLine(row);
      if (!isLineOfStream(row)) return;
      const second = Math.floor((Number(row.timestamp) || Date.now()) / 1000);
      const slot = recent[second % SECONDS]!;
      if (slot.second < second) Object.assign(slot, { second, count: 0 });
      if (slot.second === second) slot.count += 1;
    },
    isOfStream: ({ id }: FeedRow) => id >= firstOfStream,
    addSupport(row: FeedRow) {
      if (!isPast(row)) countSupport(row);
    },

    /** A window that opens late gets only the newest of what was said and given. */
    hearTotals(totals: StreamTotals | null) {
      if (!totals) return;
      supporters = Math.max(supporters, totals.supporters);
      hear(platforms, totals.lines);
      hear(redeems, totals.redeems);
    },

    linesPerMinute() {
      const start = Math.floor(Date.now() / 1000) - SECONDS;
      return recent.reduce((sum, { second, count }) => sum + (second > start ? count : 0), 0);
    },
    /** Another stream began at that time. What came since then, ahead of the news, is its own. */
    begin(at: number, said: readonly FeedRow[], support: readonly FeedRow[]) {
      for (const counts of [platforms, redeems]) counts.clear();
      supporters = 0;
      firstOfStream = Number.POSITIVE_INFINITY;
      startedAt = at;
      for (const row of said) if (!isEarlier(row)) countLine(row);
      for (const row of support) if (!isEarlier(row)) countSupport(row);
    },
  };
}
