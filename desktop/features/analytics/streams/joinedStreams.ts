import type { Away, SessionCounts, StreamListRow, StreamSession } from '#shared/contract/streamAnalytics.ts';
import { isNumber, own } from '#shared/settings/rules.ts';
import { entryOf, keepNewest } from '../../../lib/maps.ts';
import { createTally } from './streamCounts.ts';

const JOIN_GAP_MS = 15 * 60_000;
const TINY_MS = 2 * 60_000;
const TINY_CHATS = 5;
const CACHED_MAX = 200;
/** Of the newest sessions, what was joined is counted anew. The logs of years would keep the page waiting. */
const COUNTED_MAX = 200;

/** A restart of the app or of OBS is no new stream. The oldest come first; one that runs always stands alone. */
export function groupForJoin(sessions: readonly StreamSession[]) {
  const groups: StreamSession[][] = [];
  for (const session of sessions) {
    const group = groups.at(-1);
    const before = group?.at(-1);
    const goesOn = before && !before.isLive && !session.isLive;
    if (group && goesOn && session.startedAt - before.endedAt < JOIN_GAP_MS) group.push(session);
    else groups.push([session]);
  }
  return groups;
}

type Span = Pick<StreamSession, 'startedAt' | 'endedAt' | 'chats' | 'isLive'>;
const isTiny = ({ startedAt, endedAt, chats, isLive }: Span) =>
  !isLive && endedAt - startedAt < TINY_MS && chats < TINY_CHATS;

function sumOf<T extends Record<string, number>>(counts: readonly T[]): T {
  const sum = { ...counts[0]! };
  for (const one of counts.slice(1)) {
    for (const name of Object.keys(sum) as (keyof T)[]) sum[name] = (sum[name]! + one[name]!) as T[keyof T];
  }
  return sum;
}

/** Of one part alone. */
const NOT_ADDED = ['uniqueChatters', 'gapBucketsSec', 'longestGapMs', 'longestGapAt'];
const ADDED = Object.entries(createTally().result()).flatMap(([name, count]) =>
  isNumber(count) && !NOT_ADDED.includes(name) ? [name] : [],
);
const addedUp = (parts: readonly StreamSession[]): Partial<SessionCounts> => ({
  ...sumOf(parts.map(part => Object.fromEntries(ADDED.map(name => [name, Number(own(part, name)) || 0])))),
  chatsByPlatform: parts.reduce<Record<string, number>>((sum, { chatsByPlatform }) => {
    for (const [platform, chats] of Object.entries(chatsByPlatform)) {
      sum[platform] = (sum[platform] ?? 0) + chats;
    }
    return sum;
  }, {}),
});

/** When real streams ran, the newest first. One that runs ends now. */
export const streamSpans = (sessions: readonly StreamSession[]) =>
  groupForJoin(sessions)
    .map(group => ({
      startedAt: group[0]!.startedAt,
      endedAt: group.at(-1)!.endedAt || Date.now(),
      chats: group.reduce((sum, { chats }) => sum + chats, 0),
      isLive: group[0]!.isLive,
    }))
    .filter(span => !isTiny(span))
    .reverse();

interface Deps {
  /** Counts what happened from the first of several sessions to the end of the last. */
  countSpan: (from: number, to: number, away: readonly Away[]) => Promise<SessionCounts>;
  /** The one channel that counts; empty when all do. */
  channel: () => string;
}

/** The streams as the streamer thinks of them. */
export function createStreamList({ countSpan, channel }: Deps) {
  /** Only what the logs say: a summary or a view count comes later. */
  const counted = new Map<string, Promise<SessionCounts>>();

  async function countAnew(parts: readonly StreamSession[]) {
    const [first, last] = [parts[0]!, parts.at(-1)!];
    const key = `${parts.map(({ id }) => id).join(',')}:${last.endedAt}:${channel()}`;
    const between = parts
      .slice(1)
      .map(({ startedAt }, index) => ({ from: parts[index]!.endedAt, to: startedAt }));
    const away = [...parts.flatMap(part => part.away ?? []), ...between];
    const counting = entryOf(counted, key, () => countSpan(first.startedAt, last.endedAt, away));
    keepNewest(counted, CACHED_MAX);
    return counting.catch(() => {
      counted.delete(key);
      return null;
    });
  }

  async function joinParts(parts: StreamSession[], isOld: boolean): Promise<Omit<StreamListRow, 'tiny'>> {
    const [first, last] = [parts[0]!, parts.at(-1)!];
    const main = parts.reduce((most, one) => (one.chats > most.chats ? one : most));
    const counts = isOld ? addedUp(parts) : await countAnew(parts);
    return {
      ...main,
      ...counts,
      // The logs of chat don't hold them.
      modActions: sumOf(parts.map(({ modActions }) => modActions)),
      platforms: [...new Set(parts.flatMap(({ platforms = [] }) => platforms))],
      startedAt: first.startedAt,
      endedAt: last.endedAt,
      parts: parts.map(({ id }) => id),
      synthetic: true,
    };
  }

  return async (sessions: readonly StreamSession[]): Promise<StreamListRow[]> => {
    const old = new Set(sessions.slice(0, -COUNTED_MAX));
    const rows = await Promise.all(
      groupForJoin(sessions).map(group =>
        group.length > 1 ? joinParts(group, old.has(group.at(-1)!)) : group[0]!,
      ),
    );
    return rows.map(row => ({ ...row, tiny: isTiny(row) })).reverse();
  };
}
