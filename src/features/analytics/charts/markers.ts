import type { TimelineRow } from '#shared/contract/streamAnalytics.ts';
import { clamp } from '#shared/settings/rules.ts';
import { tp } from '../../../i18n/index.ts';
import { MINUTE } from '../formats.ts';
import { supportOf } from '../stream.ts';
import { peakOf } from './scale.ts';

export interface Marker {
  kind: 'chats' | 'support' | 'follows';
  /** Which row it stands at. */
  index: number;
  text: string;
}

/** A minute of which the stream's own record tells. */
export interface BusiestMinute {
  /** Since the stream began. */
  at: number;
  chats: number;
}

/** The minute may begin at the end of one piece: what was written in it stands in the busiest that it touches. */
function pieceOf({ at }: BusiestMinute, rows: readonly TimelineRow[], bucketMs: number) {
  const [first, last] = [at, at + MINUTE - 1].map(time =>
    clamp(Math.floor(time / bucketMs), 0, rows.length - 1),
  ) as [number, number];
  return first + peakOf(rows.slice(first, last + 1).map(({ chats }) => chats));
}

const LEAST = 2;
/** Closer labels would cover each other. */
const LEAST_SHARE = 0.22;

/** The moments that a streamer would want to see again. Without a `busiest` minute, that of the busiest piece is about right. */
export function markersOf(
  rows: readonly TimelineRow[],
  bucketMs: number,
  busiest: BusiestMinute | null = null,
): Marker[] {
  const minutes = Math.max(1, bucketMs / MINUTE);
  const measures: [Marker['kind'], (row: TimelineRow) => number, (count: number) => string][] = [
    [
      'chats',
      ({ chats }) => Math.round(chats / minutes),
      count => tp(count, 'Busiest: {count} chat a minute', 'Busiest: {count} chats a minute'),
    ],
    ['support', supportOf, count => tp(count, '{count} gift at once', 'Most gifts: {count}')],
    ['follows', ({ follows }) => follows, count => tp(count, '{count} follow', '{count} follows in a row')],
  ];
  const kept: Marker[] = [];
  for (const [kind, count, say] of measures) {
    const values = rows.map(count);
    const known = kind === 'chats' ? busiest : null;
    const index = known
      ? pieceOf(known, rows, bucketMs)
      : peakOf(kind === 'chats' ? rows.map(({ chats }) => chats) : values);
    const value = known?.chats ?? values[index] ?? 0;
    const isFree = kept.every(other => Math.abs(other.index - index) / (rows.length - 1) >= LEAST_SHARE);
    if (value >= LEAST && isFree) kept.push({ kind, index, text: say(value) });
  }
  return kept;
}
