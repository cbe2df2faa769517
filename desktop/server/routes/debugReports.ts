import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { own, toNumber, toText } from '#shared/settings/rules.ts';
import { createThread } from '../../lib/thread/index.ts';

/** A quick revoke after a request is the strongest sign that the search picked the wrong song. */
const WRONG_PICK_MS = 30_000;

type Query = Record<string, string | undefined>;
export type Entry = Record<string, unknown>;

const lower = (value: unknown) => toText(value).trim().toLowerCase();
export const contains = (value: unknown, part: string | undefined) => lower(value).includes(lower(part));
export const isFrom = (since: string | undefined) => (entry: Entry) =>
  !since || toNumber(entry.at) >= (toNumber(since) || 0);

/** How many there are of each kind. */
function tally(values: unknown[]) {
  const counts = new Map<string, number>();
  for (const value of values) counts.set(String(value), (counts.get(String(value)) ?? 0) + 1);
  return Object.fromEntries(counts);
}

export function musicAudit(entries: Entry[], { user, outcome, since }: Query) {
  const found = entries.filter(
    entry => contains(entry.user, user) && (!lower(outcome) || lower(entry.outcome) === lower(outcome)),
  );
  const queued = new Map<string, Entry>();
  const likelyWrongPicks = entries.flatMap(entry => {
    const request = JSON.stringify([entry.user, entry.track]);
    if (entry.outcome === 'queued') queued.set(request, entry);
    if (entry.outcome !== 'revoke' || !(toNumber(entry.ageMs) <= WRONG_PICK_MS)) return [];
    const { user: by, track, artist, ageMs } = entry;
    return [{ user: by, query: queued.get(request)?.query ?? null, track, artist, revokedAfterMs: ageMs }];
  });
  const shown = found.filter(isFrom(since));
  return {
    count: shown.length,
    total: entries.length,
    summary: tally(entries.map(entry => entry.outcome || 'unknown')),
    likelyWrongPicks,
    entries: shown,
  };
}

export function gifterDecisions(entries: Entry[], { user, decision }: Query) {
  const found = entries.filter(
    entry => contains(entry.user, user) && (!lower(decision) || lower(entry.decision) === lower(decision)),
  );
  return {
    count: found.length,
    total: entries.length,
    summary: tally(entries.map(entry => entry.decision || 'UNKNOWN')),
    entries: found,
  };
}

/** Which sign-ins are loaded; never a token. */
export function signInSummary(slice: object) {
  const tokens = own(slice, 'tokens');
  const user = own(slice, 'user');
  const names = ['display_name', 'login', 'title', 'handle'].map(name => own(user, name));
  return {
    hasTokens: Boolean(own(tokens, 'access_token')),
    hasRefreshToken: Boolean(own(tokens, 'refresh_token')),
    obtainedAt: own(tokens, 'obtained_at') ?? null,
    expiresIn: own(tokens, 'expires_in') ?? null,
    scope: own(tokens, 'scope') ?? null,
    userPresent: Boolean(user),
    userLabel: names.find(Boolean) ?? null,
  };
}

export function lastChats(ring: readonly object[], { platform, user, limit }: Query) {
  const found = ring.filter(
    entry =>
      (!platform || lower(own(entry, 'platform')) === lower(platform)) && contains(own(entry, 'user'), user),
  );
  const most = Math.min(100, Math.max(1, Math.trunc(toNumber(limit ?? '')) || 100));
  const messages = found.slice(-most);
  return { count: messages.length, total: ring.length, messages };
}

export interface DecodedTypes {
  getDecodedTypeLog?: (filter: { user: string; typeName: string; since: number }) => Entry[];
  getDecodedTypeStats?: () => { handledTypes: string[] };
}
interface Logs {
  dir: () => string | null;
  pathFor: (channel: string) => string | null;
}

/** A busy day's log has a hundred megabytes. */
async function readDay(path: string, query: Query): Promise<Entry[]> {
  const thread = createThread<typeof import('./decodedLog.thread.ts')>(
    new URL('./decodedLog.thread.ts', import.meta.url),
  );
  try {
    return await thread.run('findDecoded', path, query);
  } finally {
    void thread.stop();
  }
}

/** Every TikTok message type that was decoded, from this run's memory and from the day's file. */
export async function decodedTypes(query: Query, tiktok: DecodedTypes, logs: Logs) {
  const { user = '', type = '', since = '' } = query;
  const date = query.date?.trim() ?? '';
  const filter = { user, typeName: type, since: toNumber(since) || 0 };
  const memory = tiktok.getDecodedTypeLog?.(filter) ?? [];

  const dir = logs.dir();
  const day = dir && /^\d{4}-\d{2}-\d{2}$/.test(date) ? join(dir, `tiktok-decoded-${date}.jsonl`) : null;
  let fileSource = dir && (day ?? logs.pathFor('tiktok-decoded'));
  let file: Entry[] = [];
  try {
    if (fileSource && existsSync(fileSource)) file = await readDay(fileSource, query);
  } catch (error) {
    fileSource = `read failed: ${(error as Error).message}`;
  }

  // The log keeps what memory has too: the first of the same wins.
  const known = new Map<string, Entry>();
  for (const entry of [...memory, ...file]) {
    const key = JSON.stringify([entry.at, entry.typeName, entry.user]);
    if (!known.has(key)) known.set(key, entry);
  }
  const entries = [...known.values()].sort((a, b) => toNumber(a.at) - toNumber(b.at));
  const counts = tally(entries.map(entry => entry.typeName));
  const handledTypes = tiktok.getDecodedTypeStats?.().handledTypes ?? [];
  const unhandledTypes = Object.keys(counts).filter(name => !handledTypes.includes(name));
  return {
    summary: { counts, handledTypes, unhandledTypes },
    memCount: memory.length,
    fileCount: file.length,
    fileSource,
    count: entries.length,
    entries,
  };
}
