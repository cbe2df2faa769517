/*
 * Checks the cohort counts, the list of lapsed viewers and the joining of sessions against made-up
 * data. One viewer list serves the whole first case, and `asked` varies just the number of streams
 * and their starts, which switches between windows in days and windows in streams. The second case
 * builds its sessions in minutes and needs no viewers.
 */
import { expect, it } from 'vitest';
import { mkUser } from '../viewers/viewerStats.ts';
import { getCohorts, getLapsedViewers } from './cohorts.ts';
import { streamSpans } from './joinedStreams.ts';
import { readSession } from './savedStreams.ts';

const DAY = 86_400_000;
const NOW = 100 * DAY;
const MINUTE = 60_000;

/** Name, first and last chat in days ago, chats, gifts, and when they were last there. */
const viewers = [
  ...([
    ['new', 2, 1, 1, 0],
    ['returning', 10, 1, 5, 0],
    ['loyal', 60, 0, 5, 0],
  ] as const),
  ...([
    ['gone', 60, 20, 10, 2],
    ['talkative', 60, 20, 18, 0],
    ['guest', 60, 20, 2, 9],
  ] as const),
  ...([
    ['long gone', 90, 40, 99, 0],
    ['silent', 1, 1, 0, 5],
    ['bot', 90, 0, 999, 0],
    ['watching', 60, 20, 9, 0, 1],
  ] as const),
].map(([user, first, last, chats, gifts, seen = last]) => ({
  ...mkUser('twitch', user, ''),
  firstSeen: NOW - 95 * DAY,
  lastSeen: NOW - seen * DAY,
  chats,
  gifts,
  ...(chats > 0 && { firstChat: NOW - first * DAY, lastChat: NOW - last * DAY }),
}));

const asked = (streams: number, starts: number[] = []) => ({
  asOf: NOW,
  windowMs: 7 * DAY,
  streams,
  starts,
  viewers,
  isViewer: ({ user }: { user: string }) => user !== 'bot',
});

it('tells newcomers from regulars, and who stayed away', () => {
  // The recent window begins 7 days ago and the one before it 14 days ago. 'guest' wrote too
  // little to lapse, 'long gone' is past 30 days, and 'watching' was seen yesterday.
  const counts = { newCount: 1, returningCount: 1, loyalCount: 1, lapsedCount: 2 };
  expect(getCohorts(asked(0))).toMatchObject({ ...counts, streams: 0 });
  // Two streams are all there were: nobody before them can be told apart.
  const starts = [NOW - DAY, NOW - 15 * DAY];
  // The window now begins 15 days ago and nothing bounds it further back, so 'long gone' lapses
  // too.
  expect(getCohorts(asked(3, starts))).toMatchObject({
    newCount: 2,
    returningCount: 1,
    loyalCount: 0,
    lapsedCount: 3,
    streams: 2,
  });
  const { rows, regulars } = getLapsedViewers(asked(0), 5);
  // 'gone' weighs 10 + 5 × 2 = 20, 'talkative' 18.
  expect(rows.map(({ user, daysSince }) => [user, daysSince])).toEqual([
    ['gone', 20],
    ['talkative', 20],
  ]);
  expect(regulars).toBe(6);
  // After two streams, nobody can have missed three.
  expect([1, 2, 3].map(streams => getLapsedViewers(asked(streams, starts), 5).isEarly)).toEqual([
    false,
    true,
    true,
  ]);
});

it('counts a stream once, whatever tore it apart, and no try that went nowhere', () => {
  const session = (id: number, from: number, to: number, chats = 9) =>
    readSession({ id, startedAt: from * MINUTE, endedAt: to * MINUTE, chats });
  // Sessions 1 and 2 join across 10 minutes. Session 3 comes 20 minutes later and is too small to
  // stay. Sessions 4 and 5 are tiny alone but span 7 minutes together.
  const sessions = [
    session(1, 0, 30),
    session(2, 40, 90),
    session(3, 110, 111, 4),
    session(4, 200, 201, 2),
    session(5, 206, 207, 2),
    { ...session(6, 208, 0, 0), endedAt: 0, isLive: true as const },
  ];
  expect(streamSpans(sessions).map(({ startedAt }) => startedAt / MINUTE)).toEqual([208, 200, 0]);
});
