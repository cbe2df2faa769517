/*
 * Plays chat lines and Twitch events into the polls under a fake clock, and checks the votes, the
 * results and the events that are emitted. `setUp` builds the polls on the test's own folder and
 * loads what an earlier `setUp` of the same test saved there, which is how a restart is played;
 * `stop` and then `saveAll` come before it. `wait` moves the clock and the timers together, so a
 * poll's length and the eight seconds of its result pass at once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { PollState } from '#shared/contract/polls.ts';
import type { ChatLine } from '#shared/records.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { line } from '../../../../test/hub.ts';
import { keeperIn, saveAll } from '../../../../test/keeper.ts';
import { newUserData } from '../../../../test/store.ts';
import { normalize } from '../../../platforms/index.ts';
import { createPolls } from './index.ts';

let home: ReturnType<typeof newUserData>;
beforeEach(() => {
  vi.useFakeTimers();
  home = newUserData();
});
afterEach(() => {
  vi.useRealTimers();
  home.remove();
});
const wait = (seconds: number) => vi.advanceTimersByTime(seconds * 1000);

function setUp(settings: Partial<typeof DEFAULTS.settings.polls> = {}) {
  const told: object[] = [];
  const frames: PollState[] = [];
  const polls = createPolls({
    store: { settings: { ...DEFAULTS.settings, polls: { ...DEFAULTS.settings.polls, ...settings } } },
    keeper: keeperIn(home.userData),
    // The board sends the same object each time and changes it later, so without a copy every
    // frame would show the last state.
    broadcast: (_, state) => void frames.push(structuredClone(state) as PollState),
    emit: event => void told.push(event),
    t: text => text,
    personOf: viewer => (viewer === 'kick:7' ? 'youtube:UCa' : viewer),
  });
  polls.start();
  return {
    ...polls,
    frames,
    told: () => told.splice(0),
    begin: (more = {}) => polls.startChatPoll({ options: ['Red', ' Blue ', '', 'Green'], ...more }),
    say: (text: string, from: Partial<ChatLine> = {}) =>
      polls.processChat(normalize(line({ text, ...from }))),
    votes: () => polls.getState().chatPoll?.options.map(({ votes }) => votes),
  };
}

test.each([
  ['both', [2, 12, 2]],
  ['number', [1, 11, 0]],
  ['command', [1, 1, 2]],
])('with vote mode "%s", only votes count', async (voteMode, expected) => {
  const { begin, say, votes, stop } = setUp({ voteMode });
  begin();
  const texts = ' 1 |2|!vote 2|!VOTE  3 please|!vote 3|!vote 10|!vote|4|9|2nd|12|!vote 4|２'.split('|');
  // As the poll on screen writes them, and what only looks like one.
  texts.push(...'2.|2!|#2|2️⃣|２。|2番|②|2번|(2)|!vote #1|<3|:3|3?|2.5|2 2|3:0'.split('|'));
  // Each text comes from another viewer, or they would all move one single vote about.
  for (const [index, text] of texts.entries()) say(text, { userId: String(index) });
  // Number mode finds eleven votes for 2: the plain "2", the full-width one, and nine in the
  // styles of the second list. "!vote 2" is the twelfth when both count.
  expect(votes()).toEqual(expected);
  await stop();
});

test('every viewer has one vote, whatever they are called', async () => {
  const { begin, say, votes, frames, stop } = setUp();
  begin();
  const youtube = { platform: 'youtube', user: 'Ann' } as const;
  say('1', { ...youtube, youtubeChannelId: 'UCa' });
  say('1', { ...youtube, youtubeChannelId: 'UCb' });
  say('1', { ...youtube, youtubeChannelId: 'UCb', user: 'Ann again' });
  for (const user of ['constructor', '__proto__', 'Constructor']) say('2', { platform: 'tiktok', user });
  // A new display name does not make the second channel a new voter, and the TikTok names that
  // differ only in case share one vote.
  expect(votes()).toEqual([2, 2, 0]);
  say('3', { ...youtube, youtubeChannelId: 'UCa' });
  expect(votes()).toEqual([1, 2, 1]);
  // The streamer has told that they are the same person.
  say('1', { platform: 'kick', userId: '7' });
  // `personOf` turns this Kick viewer into channel UCa, so the vote moves from 3 back to 1 and the
  // total stays 4.
  expect(votes()).toEqual([2, 2, 0]);
  expect(frames.at(-1)?.chatPoll?.totalVotes).toBe(4);
  await stop();

  const strict = setUp();
  // Ends a poll that may have been loaded from the same folder, as `begin` would be refused while
  // it runs.
  strict.endChatPoll();
  strict.begin({ allowChangeVote: false });
  for (const text of ['1', '2']) strict.say(text);
  expect(strict.votes()).toEqual([1, 0, 0]);
  await strict.stop();
});

test('a poll ends by itself, tells its winner, and leaves the stream a moment later', async () => {
  const { begin, say, told, endChatPoll, getState, stop } = setUp();
  expect(begin({ options: ['Alone', ' '] })).toEqual({ ok: false, error: 'need at least 2 options' });
  begin({ durationSec: 5, question: ' ' });
  expect(begin()).toEqual({ ok: false, error: 'a chat poll is already running', isBusy: true });
  // One vote each for Green and Blue: the tie goes to Blue, which stands first in the list.
  say('3', { userId: '1' });
  say('2', { userId: '2' });
  // Five seconds are below the shortest length, so the poll runs for ten: nothing yet at 9.9, the
  // end at 10.
  wait(9.9);
  expect(told()).toEqual([]);
  wait(0.1);
  expect(told()).toEqual([
    {
      type: 'poll_ended',
      platform: 'poll',
      question: 'Vote now!',
      winnerLabel: 'Blue',
      winnerVotes: 1,
      totalVotes: 2,
      endReason: 'timer',
    },
  ]);
  say('1', { userId: '3' });
  expect(getState().chatPoll).toMatchObject({ status: 'ended', totalVotes: 2, winnerLabel: 'Blue' });
  wait(7);
  begin();
  // This passes the eighth second after the first poll's end. Its result would be taken away now,
  // but another poll stands in its place and stays.
  wait(2);
  expect(getState().chatPoll?.status).toBe('active');
  expect([endChatPoll('action'), endChatPoll()]).toEqual([true, false]);
  expect(told()).toMatchObject([{ winnerLabel: '', endReason: 'action' }]);
  wait(8);
  expect(getState().chatPoll).toBeNull();
  await stop();
});

test('a running poll goes on after a restart, with every vote and its end', async () => {
  const first = setUp();
  first.begin({ durationSec: 60 });
  first.say('2', { userId: '7' });
  first.stop();
  await saveAll();
  wait(30);
  const second = setUp();
  second.say('2', { userId: '7' });
  second.say('1', { userId: '8' });
  expect(second.votes()).toEqual([1, 1, 0]);
  second.stop();
  await saveAll();
  wait(40);
  const third = setUp();
  // The poll's 60 seconds were over 10 seconds ago. Its end still comes by a timer, with a delay
  // of 0, which needs this step to fire.
  wait(0);
  expect(third.told()).toMatchObject([{ type: 'poll_ended', totalVotes: 2, endReason: 'timer' }]);
  third.stop();
  await saveAll();
  expect(setUp().getState().chatPoll).toBeNull();
});

test('follows Twitch’s polls and predictions, and believes each end once', async () => {
  const { onTwitchEvent: hear, getState, told, stop } = setUp();
  const choices = [
    { id: 'a', title: 'Yes', votes: 3 },
    { id: 'b', title: 'No', votes: 3 },
  ];
  const poll = { id: 'p1', title: 'Again?', choices, ends_at: '2026-01-01T00:00:00Z' };
  hear('channel.poll.begin', { ...poll, choices: choices.map(({ votes: _, ...choice }) => choice) });
  expect(getState().twitchPoll).toMatchObject({ status: 'active', options: [{ votes: 0 }, { votes: 0 }] });
  hear('channel.poll.end', { ...poll, status: 'terminated' });
  expect(getState().twitchPoll).toMatchObject({ status: 'ended', winnerLabel: 'Yes', endsAt: 1767225600000 });
  wait(8);
  // This id has ended once already, so neither a second end nor a late progress brings the poll
  // back on screen.
  hear('channel.poll.end', { ...poll, status: 'archived' });
  hear('channel.poll.progress', poll);
  expect(getState().twitchPoll).toBeNull();
  expect(told()).toMatchObject([
    { type: 'twitch_poll_ended', winnerLabel: 'Yes', winnerVotes: 3, totalVotes: 6 },
  ]);

  const span = { started_at: '2026-01-01T00:00:00Z', ends_at: '2026-01-01T00:02:00Z' };
  hear('channel.poll.begin', { ...poll, ...span, id: 'p2' });
  wait(100);
  hear('channel.poll.progress', { ...poll, ...span, id: 'p2' });
  // Two minutes of length and one of grace make 180 seconds from the begin; the progress event in
  // between does not start them anew.
  wait(79);
  expect(getState().twitchPoll?.id).toBe('p2');
  // Its end fell into a lost connection.
  wait(1);
  expect([getState().twitchPoll, told()]).toEqual([null, []]);

  const outcomes = [
    { id: 'a', title: 'Win', users: 2, channel_points: 500, color: 'blue' },
    { id: 'b', title: 'Lose', color: 'pink' },
  ];
  const prediction = { id: 'q1', title: 'Win?', outcomes };
  hear('channel.prediction.progress', { ...prediction, id: 'q0', status: 'LOCKED' });
  expect([getState().twitchPrediction?.status, told()]).toEqual(['locked', []]);
  hear('channel.prediction.lock', prediction);
  expect(getState().twitchPrediction).toMatchObject({
    status: 'locked',
    options: [{ votes: 2, points: 500, color: 'BLUE' }, { color: 'PINK' }],
  });
  hear('channel.prediction.end', { ...prediction, winning_outcome_id: 'b', status: 'resolved' });
  // Needs an id of its own, as q1 has ended. Without a winning outcome the label is empty.
  hear('channel.prediction.end', { ...prediction, id: 'q2', winning_outcome_id: null, status: 'canceled' });
  expect(told()).toMatchObject([
    { type: 'twitch_prediction_locked', totalVotes: 2 },
    { type: 'twitch_prediction_ended', winnerLabel: 'Lose' },
    { type: 'twitch_prediction_ended', winnerLabel: '' },
  ]);
  await stop();
});
