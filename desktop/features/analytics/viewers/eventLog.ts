import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import type { MetricsEventRow } from '#shared/contract/viewerMetrics.ts';
import { isNumber, isObject, isText, toText } from '#shared/settings/rules.ts';
import { orElse } from '../../../lib/guard.ts';
import type { Keeper } from '../../../lib/keeper.ts';
import { readPieces } from '../../../lib/linePieces.ts';

const MONTH_FILE = /^events-(\d{4})-(\d\d)\.jsonl$/;

/** Both ends included. */
export interface Window {
  from: number;
  to: number;
}

const monthOf = (at: number) => new Date(at).toISOString().slice(0, 7);

function boundsOf(name: string) {
  const [, year, month] = MONTH_FILE.exec(name) ?? [];
  return year
    ? { from: Date.UTC(Number(year), Number(month) - 1), until: Date.UTC(Number(year), Number(month)) }
    : null;
}

/** The months that may hold rows of the window, the oldest first. Only files that exist are ever looked at. */
export async function listEventLogs(folder: string, { from, to }: Window) {
  const names = await readdir(folder).catch(() => []);
  return names
    .filter(name => {
      const month = boundsOf(name);
      return month !== null && month.until > from && month.from <= to;
    })
    .sort()
    .map(name => join(folder, name));
}

/** Rows begin with their time, so that most of a month is passed over unread. */
function isOutside(line: string, { from, to }: Window) {
  const at = line.startsWith('{"at":') ? Number.parseInt(line.slice(6, 22), 10) : from;
  return at < from || at > to;
}

const parse = (text: string): unknown => JSON.parse(text);
/** Whatever else stands in the file was damaged or written by a stranger. */
const isRow = (row: unknown): row is MetricsEventRow =>
  isObject(row) && isNumber(row.at) && row.at > 0 && [row.k, row.p, row.u].every(isText);
/** Old versions logged what tests had made up. */
const isIn = ({ at, simulated }: MetricsEventRow, { from, to }: Window) =>
  at >= from && at <= to && !simulated;

/** Older ones bear the names of their platforms: gifted subscriptions, told as "5x", were gifts without a name. */
function renamed(row: MetricsEventRow): MetricsEventRow {
  const { t, p, v, gn } = row;
  if (t === 'kofi_tip') return { ...row, t: 'tip' };
  const isGiftedSubs = t === 'gift' && p !== 'tiktok' && !gn && /^\d+x$/.test(toText(v));
  return isGiftedSubs ? { ...row, t: 'gift_sub' } : row;
}

/** Null for what is no row of the window. */
export function readRow(line: string, window: Window): MetricsEventRow | null {
  const row = orElse(null, () => parse(line));
  return isRow(row) && isIn(row, window) ? renamed(row) : null;
}

/** `broken`: lines that no row could be read from. */
function rowsIn(piece: Buffer, window: Window) {
  const wanted = piece
    .toString()
    .split('\n')
    .filter(line => line.trim() && !isOutside(line, window));
  const read =
    // All at once is much faster, unless one of them is broken.
    orElse(null, () => parse(`[${wanted.join(',')}]`) as unknown[]) ??
    wanted.map(line => orElse(null, () => parse(line)));
  const rows = read.filter(isRow);
  return {
    rows: rows.filter(row => isIn(row, window)).map(renamed),
    broken: read.length - rows.length,
  };
}

export async function* readMonth(path: string, window: Window) {
  for await (const piece of readPieces(path)) yield rowsIn(piece, window);
}

/** The rows of a window as they were written. Reading ends when whoever asks has enough. */
export async function* readRows(folder: string, window: Window): AsyncGenerator<MetricsEventRow[]> {
  for (const path of await listEventLogs(folder, window)) {
    for await (const { rows } of readMonth(path, window)) yield rows;
  }
}

/** The monthly files that every row is appended to. */
export function createEventLog(keeper: Keeper, folder: string) {
  const lines = keeper.lines({ area: 'metrics', subject: 'streams' });
  let path: string | null = null;

  return {
    append(row: MetricsEventRow) {
      path = join(folder, `events-${monthOf(row.at)}.jsonl`);
      lines.append(path, JSON.stringify(row));
    },
    /** This month's file; null before the first row. */
    path: () => path,
    written: lines.written,
  };
}
