/*
 * Checks when the view count of a stream's video is taken as final, against a fake Twitch and a
 * clock that the tests move by hand. Each test builds its own session with follow, changes the
 * twitch object it returns to play a new count or an outage, and calls lookAfter with the hours
 * since the stream's end. The session and the shared settled list then show what came of it.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { StreamSession } from '#shared/contract/streamAnalytics.ts';
import { keeperIn } from '../../../../test/keeper.ts';
import { newUserData } from '../../../../test/store.ts';
import { createSessionBook, readSession } from './savedStreams.ts';
import { createVideoViews } from './videoViews.ts';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const START = Date.UTC(2026, 0, 31, 18);
const END = START + 2 * HOUR;

let home: ReturnType<typeof newUserData>;
/**
 * Shared by the tests of this file, so it is emptied before each one. It holds the final counts in
 * the order in which onSettled reported them.
 */
const settled: (number | null)[] = [];

beforeEach(() => {
  home = newUserData();
  settled.length = 0;
  // Fakes the date alone. Real timers and promises go on working, so the awaited file and poll
  // work can finish.
  vi.useFakeTimers({ toFake: ['Date'], now: END });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => home.remove());

/** Twitch with one video of the stream, and every quarter of an hour a look at it. */
function follow(session: Partial<StreamSession> = {}) {
  // A real book in a fresh folder, so that the polls read back what earlier polls stored.
  const book = createSessionBook(keeperIn(home.userData), home.userData);
  book.add(readSession({ id: 1, platform: 'twitch', startedAt: START, endedAt: END, ...session }));
  // It joined for the last quarter of an hour.
  const twitch = { views: 120, createdAt: END - 15 * MINUTE, isDown: false };
  const { pollVodSettlement } = createVideoViews({
    book,
    userId: () => '100',
    onSettled: ({ finalViewCount }) => void settled.push(finalViewCount),
    async askTwitch(path) {
      // A thrown error stands for no connection, which has to be told apart from an answer without
      // videos.
      if (twitch.isDown) throw new Error('ENOTFOUND');
      const video = {
        id: '7',
        created_at: new Date(twitch.createdAt).toISOString(),
        view_count: twitch.views,
      };
      const isWanted = path.includes('type=archive') || path.includes('id=7');
      return { status: 200, body: { data: isWanted ? [video] : [] } };
    },
  });
  // Whole hours come 200 ms late and fractions on the dot. From 6 to 6.25 hours that is 200 ms
  // less than a quarter of an hour, which has to count as a full interval all the same.
  const lookAfter = (hours: number) => {
    // Timers are never exact.
    vi.setSystemTime(END + hours * HOUR + (hours % 1 ? 0 : 200));
    return pollVodSettlement();
  };
  return { twitch, lookAfter, session: () => book.find(1)! };
}

it('waits until the views of a stream stand still', async () => {
  const { twitch, lookAfter, session } = follow();
  expect(await lookAfter(5)).toEqual({ polled: 0, settled: 0 });
  expect(await lookAfter(6)).toEqual({ polled: 1, settled: 0 });
  twitch.views = 130;
  await lookAfter(6.25);
  twitch.isDown = true;
  await lookAfter(6.5);
  twitch.isDown = false;
  expect(await lookAfter(6.75)).toEqual({ polled: 1, settled: 1 });
  expect(session()).toMatchObject({ vodId: '7', vodFinalState: 'settled', finalViewCount: 130 });
  expect(await lookAfter(7)).toEqual({ polled: 0, settled: 0 });
  expect(settled).toEqual([130]);
});

it.each([
  ['has no video', { createdAt: END + 12 * MINUTE }, { vodFinalState: 'no_vod', finalViewCount: null }],
  ['never rests', {}, { vodFinalState: 'settled', finalViewCount: 120 }],
])('gives up after a day on a stream that %s', async (_, differs, expected) => {
  const { twitch, lookAfter, session } = follow();
  Object.assign(twitch, differs);
  await lookAfter(6);
  // Past 24 hours a complete answer is the last one, whatever it says. The video made 12 minutes
  // after the end doesn't belong to the stream, so that case ends without a count.
  await lookAfter(24.5);
  expect(session()).toMatchObject(expected);
});

// At 60 hours the failed question counts as polled but closes nothing. A quarter of an hour later
// the first count that arrives is final at once, without 30 minutes of standing still.
it('asks once after a day without the app, and again where Twitch can’t be reached', async () => {
  const { twitch, lookAfter, session } = follow();
  twitch.isDown = true;
  expect(await lookAfter(60)).toEqual({ polled: 1, settled: 0 });
  twitch.isDown = false;
  expect(await lookAfter(60.25)).toEqual({ polled: 1, settled: 1 });
  expect(session()).toMatchObject({ vodFinalState: 'settled', finalViewCount: 120 });
});

it('asks nobody about a stream of another platform', async () => {
  const { lookAfter, session } = follow({ platform: 'kick' });
  expect(await lookAfter(6)).toEqual({ polled: 0, settled: 0 });
  // The session is closed without a call of onSettled, so the list stays empty.
  expect([session().vodFinalState, settled]).toEqual(['no_vod', []]);
});
