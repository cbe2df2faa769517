/*
 * Plays hours of a stream against a pretend YouTube on fake timers, and checks how the Data API
 * reading delivers chat, spends units and gets over trouble. `begin` sets up a live broadcast and
 * starts following it; each test then alters the pretend world's state, lets time pass, and
 * compares messages, statuses and units.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { followYoutube } from '../../../test/youtubeChat.ts';

const MINUTE = 60_000;
/**
 * The async form also lets promises settle between timers, which the reading loop needs to go on
 * from one step to the next.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

beforeEach(() => {
  vi.useFakeTimers({ now: Date.parse('2026-06-01T18:00:00Z') });
});
let followed: ReturnType<typeof followYoutube>;
afterEach(() => followed.end());

const begin = () => {
  followed = followYoutube({
    freeFirst: false,
    before(world) {
      world.goLive();
      // Written before the following starts, so it belongs to the chat's past and must not turn up
      // in the messages below.
      world.say('Ann', 'long ago');
    },
  });
  return followed;
};

test('chat comes down one connection, and from the website while there are no units', async () => {
  const { say, state, lines, messages, last, statuses, units } = begin();
  await pass(5000);
  say('Ann', 'streamed', { sticker: 'owl' });
  await pass(60 * MINUTE);
  expect(messages).toMatchObject([{ text: 'streamed', giftImageUrl: 'https://pictures.test/owl.png' }]);
  expect(last()).toMatchObject({ state: 'connected', liveChatId: expect.stringContaining('chat-') });
  // The total is still 11 after an hour, so an open connection costs nothing for the time it
  // lasts.
  expect(units()).toBe(1 + 5 + 5);

  state.usedUp = true;
  await pass(10_000);
  say('Ann', 'read');
  await pass(10 * MINUTE);
  expect(statuses.some(({ reason }) => reason === 'quotaExceeded')).toBe(true);
  // The website now supplies the chat: still connected, but with no live chat id.
  expect(last()).toMatchObject({ state: 'connected', liveChatId: null, backup: true });

  state.usedUp = false;
  await pass(15 * MINUTE);
  say('Ann', 'streamed again');
  await pass(MINUTE);
  expect(lines()).toEqual(['streamed', 'read', 'streamed again']);
  expect(last()).toMatchObject({ state: 'connected', liveChatId: expect.stringContaining('chat-') });
});

test('each gift of a row counts once, however often the row is told', async () => {
  const { say, messages } = begin();
  await pass(5000);
  const { number } = say('Ann', 'Star', { gift: { jewels: 10 } });
  await pass(5000);
  // The row was first told as one gift, 10 coins. The first 4 adds the three missing ones, 30
  // coins; the repeated 4 and the late 3 add nothing.
  for (const combo of [4, 4, 3]) say('Ann', 'Star', { number, gift: { jewels: 10, combo } });
  await pass(5000);
  expect(messages).toMatchObject([
    { type: 'virtual_gift', giftName: 'Star', repeatCount: 1, coins: 10, value: '1x Star' },
    { type: 'virtual_gift', repeatCount: 3, coins: 30, giftImageUrl: 'https://pictures.test/gift.png' },
  ]);
});

test('without the connection it asks every few seconds, and an ended chat is no refused sign-in', async () => {
  const { say, state, lines, statuses, goLive } = begin();
  // The minute that follows leaves time for two failed connections, after which the reading
  // changes over to polling.
  state.streamsBroken = true;
  await pass(MINUTE);
  for (const text of ['one', 'two', 'three']) {
    say('Ann', text);
    await pass(3000);
  }
  expect(lines()).toEqual(['one', 'two', 'three']);

  state.broadcasts[0]!.live = false;
  await pass(MINUTE);
  expect(statuses.some(({ state }) => state === 'ended')).toBe(true);
  goLive();
  await pass(MINUTE);
  say('Ann', 'four');
  await pass(5000);
  expect(lines().at(-1)).toBe('four');
});

test('a login that stays refused is asked for once more and then left alone', async () => {
  const { state, login, last, wakeUp, units } = begin();
  await pass(5000);
  state.tokens.clear();
  // Neither the old login nor a renewed one works now, so the refusal lasts.
  login.renews = false;
  state.streamsBroken = true;
  await pass(10 * MINUTE);
  expect(last()).toMatchObject({ state: 'error', error: 'Invalid Credentials' });
  const spent = units();
  wakeUp();
  await pass(60 * MINUTE);
  // Neither the wake-up nor another hour led to a request that costs units.
  expect(units()).toBe(spent);
});
