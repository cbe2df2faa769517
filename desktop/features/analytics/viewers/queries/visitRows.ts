import type { DeletedStream } from '#shared/contract/streamAnalytics.ts';
import type { MetricsEventRow } from '#shared/contract/viewerMetrics.ts';
import { toText } from '#shared/settings/rules.ts';
import { LARGE_PIECE_BYTES, readPieces } from '../../../../lib/linePieces.ts';
import { listEventLogs, readRow } from '../eventLog.ts';
import { userKey } from '../row.ts';
import { isNobody, knowPeople, type PeopleNames } from '../whoIsNoViewer.ts';
import { createCrowd } from './crowd.ts';
import { createPlainType, type Head, readHead } from './plainRows.ts';

/** Plain, so that it reaches other threads. */
export interface RowFilter {
  folder: string;
  from: number;
  to: number;
  /** Names and ids to leave out, in lower case. */
  exclude: readonly string[];
  /** In lower case; empty for every channel. Rows that name none are the streamer's own. */
  channel: string;
  names: PeopleNames;
  /** What happened then is left out. */
  without?: readonly DeletedStream[];
}

/** Somebody of the window, with room for what the counters remember of them. */
export interface Somebody {
  isLeftOut: boolean;
  /** One of many without a name. */
  isNobody: boolean;
  isOwnOrBot: boolean;
  /** Stands for every plain row of theirs. */
  plain: MetricsEventRow;
  isCounted: boolean;
  isChatter: boolean;
  hasWritten: boolean;
  bucket: number;
}

export type Visit = (row: MetricsEventRow, who: Somebody) => void;

const LINE_END = 10;

/** Shows the rows of a window to all who count something in them. */
export async function visitRows(filter: RowFilter, visits: readonly Visit[]) {
  const { folder, from, to, exclude, channel, names, without = [] } = filter;
  const people = knowPeople(names);
  const excluded = new Set(exclude);
  const crowd = createCrowd();
  const seen: Somebody[] = [];
  const head: Head = { at: 0, keyFrom: 0, keyTo: 0 };
  const plainTypeAt = createPlainType(channel);

  function numberOf(key: string) {
    const bytes = Buffer.from(key);
    return crowd.numberOf(bytes, 0, bytes.length);
  }
  function meet(row: MetricsEventRow): Somebody {
    const { at, k, p, u, id } = row;
    const plain = { at, k, p, u, id };
    return {
      isLeftOut:
        people.isSimulatorRow(row) || excluded.has(u.toLowerCase()) || excluded.has(toText(id).toLowerCase()),
      isNobody: isNobody(u, toText(id)),
      isOwnOrBot: people.isOwnOrBotRow(plain),
      plain,
      isCounted: false,
      isChatter: false,
      hasWritten: false,
      bucket: -1,
    };
  }

  /** Whoever was only known by name before is counted with those rows already. */
  function meetAgain(row: MetricsEventRow): Somebody {
    const who = meet(row);
    const named = row.id ? seen[numberOf(userKey(row.p, row.u, ''))] : undefined;
    if (named && !named.plain.id) {
      who.isCounted = named.isCounted;
      who.isChatter = named.isChatter;
    }
    return who;
  }

  // Mostly none or few, and one look tells of many rows.
  const gaps = without.filter(({ startedAt, endedAt }) => endedAt >= from && startedAt <= to);
  let gap = gaps[0];
  const isIn = (at: number, span: DeletedStream) => at >= span.startedAt && at <= span.endedAt;
  function isDeleted(at: number) {
    if (!gap) return false;
    if (!isIn(at, gap)) gap = gaps.find(span => isIn(at, span)) ?? gap;
    return isIn(at, gap);
  }

  function show(row: MetricsEventRow, who: Somebody) {
    if (who.isLeftOut || isDeleted(row.at)) return;
    for (const visit of visits) visit(row, who);
  }

  function showParsed(line: string) {
    const row = readRow(line, filter);
    if (!row || (channel && row.s && row.s !== channel)) return;
    const number = numberOf(row.k);
    let who = seen[number];
    // Behind a name that old tests bore somebody real may come.
    if (!who || (who.isLeftOut && row.real)) who = seen[number] = meetAgain(row);
    show(row, who);
  }

  for (const path of await listEventLogs(folder, filter)) {
    for await (const piece of readPieces(path, LARGE_PIECE_BYTES)) {
      for (let start = 0, end = 0; start < piece.length; start = end + 1) {
        end = piece.indexOf(LINE_END, start);
        if (end < 0) end = piece.length;
        const isOurs = readHead(head, piece, start);
        if (isOurs && (head.at < from || head.at > to)) continue;
        const who = isOurs ? seen[crowd.numberOf(piece, head.keyFrom, head.keyTo)] : undefined;
        const type = who && plainTypeAt(piece, head.keyTo, end);
        if (who && type && !who.isLeftOut) {
          who.plain.at = head.at;
          who.plain.t = type;
          show(who.plain, who);
        } else showParsed(piece.toString('utf8', start, end));
      }
    }
  }
}
