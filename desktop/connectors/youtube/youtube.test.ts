/*
 * Drives a followed YouTube session through whole evenings on fake time and compares what comes
 * out: the lines shown, the last status and the units spent. A test sets up its world through
 * follow, changes that world or speaks in it, moves the clock with pass and then looks at the
 * result. Nothing polls or retries unless pass runs, so the order of speaking, passing and
 * expecting is part of each scenario. The latest world's end is kept in a shared variable for the
 * cleanup.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { apiId } from '../../../test/services/youtube.ts';
import { type Followed, followYoutube } from '../../../test/youtubeChat.ts';

const SECOND = 1000;
const MINUTE = 60 * SECOND;
/**
 * The async form also lets promise callbacks run between timers, without which a loop that awaits
 * its answers would stall after the first one.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/**
 * Replaced by follow, so that the cleanup ends the world of the test that has just run. A second
 * follow in one test would leave the first one running.
 */
let end = async () => {};
beforeEach(() => {
  // Has to come before follow, since the session and its world read the clock as soon as they are
  // made.
  vi.useFakeTimers({ now: Date.parse('2026-06-01T18:00:00Z') });
});
afterEach(() => end());

function follow(...options: Parameters<typeof followYoutube>) {
  const followed = followYoutube(...options);
  end = followed.end;
  return followed;
}
test('a stream that only YouTube tells of is found soon once another platform is live', async () => {
  const { goLive, elsewhere, last } = follow();
  await pass(30 * MINUTE);
  // Nothing calls lookNow here, so the other platform being live is the only hint that a broadcast
  // may be near.
  elsewhere.isLive = true;
  goLive();
  await pass(MINUTE);
  expect(last()?.state).toBe('connected');
});

test('an evening with hiccups, a new broadcast and one without chat brings every line once', async () => {
  const { goLive, say, now, youtube, lines, units, last } = follow();
  const said: string[] = [];
  // Says a line every 10 seconds, six a minute, and notes each one in said for the comparison at
  // the end.
  async function talk(minutes: number) {
    for (let minute = 0; minute < minutes; minute++) {
      for (let second = 0; second < 60; second += 10) {
        said.push(`line ${said.length}`);
        say('Ann', said.at(-1)!);
        await pass(10 * SECOND);
      }
    }
  }

  await pass(20 * MINUTE);
  expect(last()).toMatchObject({ state: 'waiting_for_broadcast' });

  const first = goLive();
  youtube.setSending(true);
  youtube.lookNow();
  await talk(60);
  expect(last()).toMatchObject({ state: 'connected', liveChatId: `chat-${first.id}`, backup: true });
  for (const seconds of [20, 45, 90]) {
    now.offline = true;
    // The loop in talk rounds up to whole minutes: 20 seconds give 0.83 and one round, 45 give
    // 1.25 and two, 90 give exactly 2. Lines are spoken during the outage too, and must arrive
    // afterwards.
    await talk(seconds / 60 + 0.5);
    now.offline = false;
    await talk(30);
  }

  first.live = false;
  await pass(3 * MINUTE);
  expect(last()?.state).not.toBe('connected');
  const second = goLive();
  await talk(60);
  expect(youtube.currentChat()).toMatchObject({ broadcastId: second.id, startedAt: second.startedAt });

  second.live = false;
  // Live, but with its chat turned off. The session has to report that and still keep looking,
  // because the chat is turned on three hours later and its lines are expected.
  const silent = goLive({ chatOn: false });
  await pass(180 * MINUTE);
  expect(last()).toMatchObject({ state: 'error', error: expect.stringContaining('no chat') });
  silent.chatOn = true;
  await talk(10);

  // Comparing the whole list catches a lost line, a repeated one and a wrong order alike.
  expect(lines()).toEqual(said);
  // Out of 10,000 a day.
  expect(units()).toBeLessThanOrEqual(10);
});

test('a stream that runs already is joined and not told again, and waking up misses nothing', async () => {
  const { say, lines, wakeUp, units } = follow({
    // The broadcast and its old line exist before the session does. That line is a minute old and
    // must not turn up in the list below.
    before(world) {
      world.goLive({ startedAt: Date.now() - 60 * MINUTE });
      world.say('Ann', 'long ago', { at: Date.now() - MINUTE });
    },
  });
  say('Ann', 'while the app connects');
  await pass(10 * SECOND);
  say('Ann', 'now');
  await pass(10 * SECOND);
  // Spoken before wakeUp and without any time passing, so it can only arrive if the renewed
  // reading goes back far enough to pick it up.
  say('Ann', 'while the PC sleeps');
  wakeUp();
  await pass(10 * SECOND);
  expect(lines()).toEqual(['while the app connects', 'now', 'while the PC sleeps']);
  expect(units()).toBe(1);
});

test('a clock that is put back before the stream costs none of its lines, and the bot can post at once', async () => {
  const { goLive, say, youtube, lines } = follow();
  await pass(10 * MINUTE);
  // The clock goes from 18:10 back to 16:10, so the stream starts at 16:20, which looks earlier
  // than the moment the session began. Comparing those two times alone would take its first line
  // for an old one.
  vi.setSystemTime(Date.now() - 120 * MINUTE);
  await pass(10 * MINUTE);
  goLive();
  say('Ann', 'first');
  await pass(3 * MINUTE);
  // Posting throws while no chat id is known, so this also proves that the Data API has named the
  // chat within those three minutes.
  await youtube.sendMessage('hi');
  await pass(10 * SECOND);
  expect(lines()).toEqual(['first', 'hi']);
});

// Each row holds the end of the title, a switch that turns the trouble on or off, the error that
// posting must give meanwhile, and the most units the hour may cost.
test.each<[string, (all: Followed, on: boolean) => void, RegExp, number]>([
  [
    'is out of order',
    ({ now }, on) => (now.failing = path => (on && path.endsWith('/liveBroadcasts') ? 500 : 0)),
    /status 500/,
    15,
  ],
  ['has no units left', ({ state }, on) => (state.usedUp = on), /daily limit is used up/, 6],
  ['refuses the login', ({ login }, on) => (login.works = !on), /login/, 0],
])('chat goes on while the API %s, and posting works once it can', async (_, trouble, why, cost) => {
  const all = follow();
  const { goLive, say, youtube, lines, last, units } = all;
  await pass(MINUTE);
  // Switched on before the broadcast starts, so the session can't have learned the chat id
  // earlier.
  trouble(all, true);
  const before = units();
  const { id } = goLive();
  say('Ann', 'first');
  await pass(MINUTE);
  say('Ann', 'hello');
  await pass(60 * MINUTE);
  expect(lines()).toEqual(['first', 'hello']);
  // Connected without a chat id: the lines come from the website, while only the Data API could
  // give the id that posting needs.
  expect(last()).toMatchObject({ state: 'connected', broadcastId: id, liveChatId: null });
  await expect(youtube.sendMessage('hi')).rejects.toThrow(why);
  expect(units() - before).toBeLessThanOrEqual(cost);

  trouble(all, false);
  // The longest wait between two tries.
  await pass(19 * MINUTE);
  expect(last()).toMatchObject({ state: 'connected', liveChatId: `chat-${id}` });
  await youtube.sendMessage('hi');
  await pass(10 * SECOND);
  expect(lines()).toEqual(['first', 'hello', 'hi']);
});

test('a stream that starts here is found at once, whatever stands ready beside it', async () => {
  const { goLive, youtube, last } = follow({ before: ({ state }) => (state.standing = true) });
  await pass(20 * MINUTE);
  // The standing broadcast has a chat of its own but sends nothing, so it must not pass for a
  // stream that is on.
  expect(last()).toMatchObject({ state: 'waiting_for_broadcast' });
  const { id } = goLive();
  youtube.lookNow();
  await pass(5 * SECOND);
  expect(last()).toMatchObject({ state: 'connected', broadcastId: id });
});

// Each row gives the privacy of the stream and whether the Data API can tell of broadcasts when it
// starts.
test.each([
  ['public', true],
  ['public', false],
  ['unlisted', true],
])('what was paid in the waiting room of a stream that is %s counts once (API: %s)', async (privacy, api) => {
  const { goLive, say, beginSending, now, restart, messages, statuses } = follow();
  const planned = goLive({ live: false, planned: true, privacy });
  const wait = (author: string, text: string, more = {}) => say(author, text, more, planned);
  wait('Ann', 'first!');
  wait('Bo', 'for luck', { paid: '$50.00' });
  await pass(20 * MINUTE);
  // The member joins while the app is restarting, so this one has to be found again afterwards
  // rather than heard as it happens.
  await restart(async () => void wait('Cid', 'Night Owls', { joins: true }));
  wait('Di', '', { gifts: 10 });
  await pass(40 * MINUTE);
  // An hour of waiting shows nothing yet, not even what was paid: it is held back until the stream
  // begins.
  expect(messages).toEqual([]);

  if (!api) now.failing = path => (path.endsWith('/liveBroadcasts') ? 500 : 0);
  beginSending();
  await pass(5 * SECOND);
  const startedAt = Date.now();
  Object.assign(planned, { live: true, planned: false, startedAt });
  wait('Ann', 'hello');
  const seen = () => messages.map(({ user, type = 'chat' }) => `${user}: ${type}`);
  // Ann's "first!" from the waiting room is missing on purpose. Only what was paid, joined or
  // gifted there is carried over, ahead of the first line of the stream itself.
  const all = ['Bo: superchat', 'Cid: member', 'Di: gift', 'Ann: chat'];
  await pass(2 * MINUTE);
  expect(seen()).toEqual(all);
  // What came in before the start is dated no earlier than the start, so that it counts towards
  // this stream.
  expect(messages.every(({ timestamp = 0 }) => timestamp >= startedAt)).toBe(true);
  const opened = statuses.find(({ state }) => state === 'connected');
  // Only the Data API tells the start here, so without it the time stays 0 for unknown.
  expect(opened).toMatchObject({ live: true, startedAt: api ? startedAt : 0 });

  // A further restart reads the same chat again, and what was already counted must not come twice.
  await restart(() => pass(MINUTE));
  await pass(MINUTE);
  expect(seen()).toEqual(all);
});

test('an unlisted stream is found within two minutes of its start on this PC, for four questions', async () => {
  const { goLive, beginSending, last, units } = follow();
  await pass(30 * MINUTE);
  const before = units();
  beginSending();
  await pass(80 * SECOND);
  // The stream appears 80 seconds after sending began and has to be connected 40 seconds later,
  // which makes the two minutes of the title.
  goLive({ privacy: 'unlisted' });
  await pass(40 * SECOND);
  expect(last()).toMatchObject({ state: 'connected' });
  // "None" takes a second question, after the channel's standing broadcast.
  expect(units() - before).toBeLessThanOrEqual(8);
});

test('nothing cuts the rest short that YouTube asks for', async () => {
  const { state, youtube, wakeUp, units, last } = follow();
  state.usedUp = true;
  await pass(MINUTE);
  expect(last()).toMatchObject({ state: 'error', reason: 'quotaExceeded' });
  const spent = units();
  // With the minute before the loop this comes to 14 minutes, still inside the 15 that restAfter
  // gives for used-up units. A longer loop would run into the next regular try, and the units
  // would differ.
  for (let minute = 0; minute < 13; minute++) {
    wakeUp();
    youtube.lookNow();
    await pass(MINUTE);
  }
  expect(units()).toBe(spent);
});

test('a private stream has no chat to read, says so, and can still be posted to', async () => {
  const { goLive, youtube, last, units } = follow();
  youtube.setSending(true);
  await pass(MINUTE);
  const { messages } = goLive({ hidden: true });
  await pass(60 * MINUTE);
  expect(last()).toMatchObject({ state: 'error', error: expect.stringContaining("isn't private") });
  await youtube.sendMessage('hi');
  // Counted at the receiving end, since a private chat can't be read back through lines.
  expect(messages).toHaveLength(1);
  expect(units()).toBeLessThanOrEqual(2 + 5 + 50);
});

test('a connection made anew misses nothing, and a key that was taken back is renewed at once', async () => {
  const { goLive, say, state, reconnect, youtube, lines } = follow();
  goLive();
  await pass(MINUTE);
  say('Ann', 'one');
  await pass(10 * SECOND);
  say('Ann', 'two');
  // The key is now refused, so the post below gets through only because withToken asks for a fresh
  // one after a 401 and sends again.
  state.tokens.delete('access-0');
  reconnect();
  await pass(10 * SECOND);
  say('Ann', 'three');
  await youtube.sendMessage('four');
  await pass(10 * SECOND);
  expect(lines()).toEqual(['one', 'two', 'three', 'four']);
});

test('what was written and paid while the app restarted is shown, once, and nothing of another stream', async () => {
  const { goLive, say, restart, lines } = follow();
  goLive();
  await pass(MINUTE);
  say('Ann', 'one');
  await pass(10 * SECOND);
  await restart(async () => {
    say('Bo', 'meanwhile');
    await pass(2 * MINUTE);
  });
  await pass(MINUTE);
  say('Ann', 'two');
  await pass(10 * SECOND);
  expect(lines()).toEqual(['one', 'meanwhile', 'two']);
  // An older version has shown and counted it.
  await restart(
    async () => {
      say('Bo', 'heard by the older one');
      await pass(2 * MINUTE);
    },
    { isOlder: true },
  );
  await pass(MINUTE);
  expect(lines()).toEqual(['one', 'meanwhile', 'two']);
  // A stream may run for days.
  await restart(async () => {
    say('Bo', 'hours ago');
    await pass(5 * 60 * MINUTE);
    say('Bo', 'just now');
  });
  await pass(MINUTE);
  // The list keeps growing across restarts: three lines stand before this one, and four before the
  // next check. The line from five hours ago is left out, the recent one isn't.
  expect(lines().slice(3)).toEqual(['just now']);
  // Another stream is another chat.
  await restart(async () => {
    goLive();
    say('Ann', 'before the app came back');
    await pass(2 * MINUTE);
  });
  await pass(MINUTE);
  expect(lines().slice(4)).toEqual([]);
});

test.each([5, -5])(
  'a PC whose clock is %s minutes ahead loses no line, and knows how old each is',
  async ahead => {
    const { now, goLive, say, lines, messages } = follow();
    now.aheadMs = ahead * MINUTE;
    await pass(10 * SECOND);
    // With the PC 5 minutes ahead, 18:00:10 here is 17:55:10 at YouTube; with -5 it is 18:05:10
    // there.
    const atYoutube = () => Date.now() - now.aheadMs;
    goLive({ startedAt: atYoutube() });
    const saidAt = Date.now();
    say('Ann', 'while the app looks', { at: atYoutube() });
    await pass(2 * MINUTE);
    say('Ann', 'now', { at: atYoutube() });
    await pass(10 * SECOND);
    expect(lines()).toEqual(['while the app looks', 'now']);
    // Services tell the time in whole seconds.
    expect(Math.abs(messages[0]!.timestamp! - saidAt)).toBeLessThanOrEqual(SECOND);
  },
);

test('a message is deleted by the id that the Data API gave it, and never another one', async () => {
  const { goLive, say, youtube, messages } = follow();
  const broadcast = goLive();
  await pass(MINUTE);
  // The same words at the same moment by two people: only the author tells them apart.
  const said = [say('Ann', 'first'), say('Bo', 'first')];
  await pass(10 * SECOND);
  said.push(say('Ann', 'second'));
  await pass(10 * SECOND);
  const apiIdOf = (index: number) => youtube.apiMessageId(String(messages[index]!.msgId), 'access-0');
  expect(await apiIdOf(0)).toBe(apiId(said[0]!, broadcast));
  expect(await apiIdOf(2)).toBe(apiId(said[2]!, broadcast));

  // The Data API lists only the newest ones.
  broadcast.messages.splice(0, 2);
  // Ann's "second" is still listed, but 10 seconds away and so beyond the 3 that apiMessageId
  // allows. It must give back the id it was handed rather than the id of that other message.
  expect(await apiIdOf(0)).toBe(messages[0]!.msgId);
});
