/*
 * Searches the logs for the rows of one viewer and answers with one page of them. A cheap look at
 * the text of a line decides whether it is parsed at all, and exact tests on the parsed row then
 * decide whether it counts.
 */
import type { MetricsEventRow } from '#shared/contract/viewerMetrics.ts';
import { toText } from '#shared/settings/rules.ts';
import { LARGE_PIECE_BYTES, readPieces } from '../../../../lib/linePieces.ts';
import { listEventLogs, readRow } from '../eventLog.ts';
import { withAmounts } from '../rowEvent.ts';
import { knowPeople, type PeopleNames } from '../whoIsNoViewer.ts';

/** Plain, so that it reaches other threads. */
export interface HistoryQuestion {
  folder: string;
  /** Empty for all. */
  platform: string;
  /** The viewer's ids, and the names in lower case under which rows without an id are theirs. */
  viewerNames: readonly string[];
  ids: readonly string[];
  from: number;
  to: number;
  channel: string;
  limit: number;
  offset: number;
  names: PeopleNames;
}

/**
 * The text as it stands inside a line of JSON, without the quotes around it: a name with a quote
 * in it is searched with the backslash before it.
 */
const asWritten = (text: string) => JSON.stringify(text).slice(1, -1);

/** All that one viewer did, the newest first. */
export async function userHistory(question: HistoryQuestion) {
  const { folder, platform, viewerNames, ids, channel, limit, offset, names } = question;
  const { isSimulatorRow } = knowPeople(names);
  const named = viewerNames.map(asWritten);
  const known = ids.map(asWritten);
  /** Spares most lines the parsing. */
  const mayBeTheirs = (line: string) => {
    // May let too much through, such as a message that mentions the name; `isTheirs` settles it.
    // Names are compared in lower case, ids as they are.
    const lower = line.toLowerCase();
    return named.some(name => lower.includes(name)) || known.some(id => line.includes(id));
  };
  // A row with an id is judged by that alone, so somebody else who bore the same name stays out.
  const isTheirs = ({ u, id }: MetricsEventRow) =>
    toText(id) ? ids.includes(toText(id)) : viewerNames.includes(toText(u).toLowerCase());
  const isWanted = (row: MetricsEventRow) =>
    isTheirs(row) &&
    (!platform || row.p === platform) &&
    (!channel || !row.s || row.s === channel) &&
    !isSimulatorRow(row);

  const found: MetricsEventRow[] = [];
  let scanned = 0;
  for (const path of await listEventLogs(folder, { from: 0, to: Number.POSITIVE_INFINITY })) {
    for await (const piece of readPieces(path, LARGE_PIECE_BYTES)) {
      for (const line of piece.toString().split('\n')) {
        if (!line.trim()) continue;
        scanned++;
        const row = mayBeTheirs(line) ? readRow(line, question) : null;
        if (row && isWanted(row)) found.push(row);
      }
    }
  }
  // Newest first rests on the order in which the rows were read, as nothing is sorted. Of five
  // rows, offset 2 and limit 2 give the third and then the second; `total` stays 5.
  const messages = found.reverse().slice(offset, offset + limit);
  return {
    messages: messages.map(row => (row.t === 'chat' ? row : withAmounts(row))),
    total: found.length,
    scanned,
  };
}
