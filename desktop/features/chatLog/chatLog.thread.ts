import { access } from 'node:fs/promises';
import { searchLetters } from '#shared/searchLetters.ts';
import { isObject, type Members, toNumber, toText } from '#shared/settings/rules.ts';
import { orElse } from '../../lib/guard.ts';
import { LARGE_PIECE_BYTES, readPieces } from '../../lib/linePieces.ts';

/** Reads saved chat in a thread of its own: a long stream fills hundreds of megabytes. */

export interface Wanted {
  /** Empty for all. */
  kind: string;
  /** In a text or a name; empty for all. */
  q: string;
  offset: number;
  limit: number;
}

/** The lines of a file in pieces. None where there is no file; one that can't be read fails. */
async function* linesOf(path: string) {
  const isThere = await access(path).then(
    () => true,
    error => {
      if (error.code === 'ENOENT') return false;
      throw error;
    },
  );
  if (!isThere) return;
  for await (const piece of readPieces(path, LARGE_PIECE_BYTES)) yield piece.toString().split('\n');
}

const parse = (line: string): Members | null => {
  const row: unknown = line && orElse(null, () => JSON.parse(line));
  return isObject(row) ? row : null;
};

const ASCII = /^[\0-\x7F]*$/;

/**
 * Whether a line is wanted. Most are passed over unparsed: what they hold stands in them as it is typed. Where accents or
 * emoji have to be looked through, what was said alone is read faster than the whole line.
 */
function createFilter({ kind, q }: Pick<Wanted, 'kind' | 'q'>) {
  const sought = searchLetters(q.trim());
  const isPlain = !/["\\\p{Cc}]/u.test(sought);
  return (line: string) => {
    if (!line || (sought && isPlain && ASCII.test(line) && !searchLetters(line).includes(sought)))
      return false;
    const row = parse(line);
    if (!row || (kind && (row.kind ?? 'chat') !== kind)) return false;
    const said = `${toText(row.text)}\n${toText(row.userName || row.user)}`;
    return searchLetters(said).includes(sought);
  };
}

/** The answer to a page as JSON in pieces: what is found goes out as it stands in the file. */
export async function* search(path: string, streamId: string, { offset, limit, ...filter }: Wanted) {
  const isWanted = createFilter(filter);
  const encoder = new TextEncoder();
  let matched = 0;
  let count = 0;
  let written = '{"rows":[';
  for await (const lines of linesOf(path)) {
    for (const line of lines) {
      if (!isWanted(line)) continue;
      matched++;
      if (matched <= offset || count === limit) continue;
      written += (count > 0 ? ',' : '') + line;
      count++;
    }
    if (!written) continue;
    yield encoder.encode(written);
    written = '';
  }
  yield encoder.encode(`${written}],${JSON.stringify({ streamId, count, matched }).slice(1)}`);
}

const AT_ONCE = 500;

/** What viewers wrote, in pieces that chat doesn't wait for. */
export async function* chatOf(path: string) {
  for await (const lines of linesOf(path)) {
    const rows = lines.map(parse).filter(row => row !== null && (row.kind ?? 'chat') === 'chat') as Members[];
    for (let at = 0; at < rows.length; at += AT_ONCE) yield rows.slice(at, at + AT_ONCE);
  }
}

/** What a log's index would say of it. */
export async function describe(path: string) {
  const found = { channel: '', startedAt: 0, endedAt: 0, platforms: [] as string[], count: 0 };
  const platforms = new Set<string>();
  for await (const lines of linesOf(path)) {
    for (const line of lines) {
      if (!line) continue;
      found.count++;
      const row = parse(line);
      if (!row) continue;
      const at = toNumber(row.at) || toNumber(row.timestamp) || 0;
      if (at && (!found.startedAt || at < found.startedAt)) found.startedAt = at;
      found.endedAt = Math.max(found.endedAt, at);
      if (row.platform) platforms.add(toText(row.platform));
      found.channel ||= toText(row.streamChannel);
    }
  }
  return { ...found, platforms: [...platforms] };
}
