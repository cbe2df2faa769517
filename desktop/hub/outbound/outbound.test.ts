/*
 * Tests pacing, echoes, logs and the bot's notices on a faked clock, without any platform. Pacing
 * tests ask for slots, move the clock on and compare what has been logged by then. Whoever gets a
 * slot has to report `markSent`, from which later waits are counted. Echo tests note a line as
 * sent and then hand in copies of it, as a platform would. Each test creates its own instances, so
 * nothing queued or counted reaches the next one.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { effectiveRate } from '#shared/sendRate.ts';
import type { RateLimitRule } from '#shared/settings/sendaroBot/index.ts';
import { event, line } from '../../../test/hub.ts';
import type { Tell } from '../joining.ts';
import { createBotHealth } from './botHealth.ts';
import { createBotSignIn } from './botSignIn.ts';
import { createEchoes } from './echoes.ts';
import { createLiveLog } from './liveLog.ts';
import { createSendLimits } from './sendLimits.ts';

/**
 * Promises settle along the way, so `wait(0)` is enough to see who got a slot at once.
 */
const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms);

// `Date.now()` is faked too: it moves with `wait` and `setSystemTime`, which makes exact waits
// comparable.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('never goes under what a platform allows', () => {
  const rate = (platform: string, maxMessages: number, perSeconds: number) => {
    const found = effectiveRate(platform, { maxMessages, perSeconds });
    return found && `${found.maxMessages} in ${found.windowMs / 1000}`;
  };
  // Five in 30 seconds is too quick for YouTube and becomes one a minute, while a slower wish of
  // one in 120 stays.
  expect(rate('youtube', 5, 30)).toBe('1 in 60');
  expect(rate('youtube', 1, 120)).toBe('1 in 120');
  // The count is kept and the window stretched: 20 in 6 seconds is the same pace as 100 in 30.
  expect(rate('twitch', 20, 1)).toBe('20 in 6');
  expect(rate('twitch', 100, 10)).toBe('100 in 30');
  // No messages at all and no rule both give null instead of a rate.
  expect(rate('kick', 0, 10)).toBeNull();
  expect(effectiveRate('kick', undefined)).toBeNull();
});

/**
 * Paces one platform by one rule. `sent` empties the log as it reads, so each check sees what is
 * new since the last, and sorts it, so it says nothing about order. Refusals are logged with their
 * reason.
 */
function pace(rule: Partial<RateLimitRule> | undefined) {
  const limits = createSendLimits(() => rule);
  const log: string[] = [];
  const send = (name: string, takesMs = 0, yields = false) =>
    limits.slot('tiktok', { yields }).then(
      async () => {
        log.push(name);
        // Stands for a slow post: the name is logged when the slot is given, but `markSent`
        // follows after `takesMs`.
        await new Promise(resolve => setTimeout(resolve, takesMs));
        limits.markSent('tiktok');
      },
      error => log.push(`${name}: ${error.message}`),
    );
  return { send, sent: () => log.splice(0).sort().join(', '), stop: limits.stop };
}

it('lets messages wait their turn, also while earlier ones are still being sent', async () => {
  const { send, sent, stop } = pace({ maxMessages: 2, perSeconds: 15 });
  for (const name of ['a', 'b', 'c', 'd', 'e']) send(name, 2000);
  await wait(14_999);
  expect(sent()).toBe('a, b');
  // Now at 17.1 seconds: a and b were marked as sent at 2, and 15 more have passed. "e" has to
  // wait for the next window.
  await wait(2100);
  expect(sent()).toBe('c, d');
  stop();

  const free = pace(undefined);
  for (const name of ['a', 'b', 'c']) free.send(name);
  await wait(0);
  expect(free.sent()).toBe('a, b, c');
});

it('lets what the streamer sends go first, and tells how long that waits', async () => {
  const limits = createSendLimits(() => ({ maxMessages: 2, perSeconds: 600 }));
  const log: string[] = [];
  const send = (platform: string, name: string, isAhead = true) =>
    limits.slot(platform, { isAhead }).then(() => {
      log.push(name);
      limits.markSent(platform);
    });
  void send('youtube', 'first');
  await wait(4000);
  // One a minute on YouTube, and 4 seconds are gone: 60,000 - 4000.
  expect(limits.waits()).toEqual({ youtube: 56_000 });
  for (const name of ['bot', 'another']) void send('youtube', name, false);
  void send('youtube', 'second');
  // The bot's wait behind it.
  expect(limits.waits()).toEqual({ youtube: 116_000 });
  await wait(56_100);
  expect(log).toEqual(['first', 'second']);
  // At 60,100 ms, 59,910 are left: "second" went out at 60,010, a moment after its minute was up.
  expect(limits.waits()).toEqual({ youtube: 59_910 });

  // What the streamer has saved for the bot doesn't hold them up.
  for (let line = 0; line < 5; line++) void send('twitch', 'bot', false);
  // The saved rule lets two of the bot's five lines out and holds the other three. The streamer's
  // five, asked for later, still go at once.
  for (let line = 0; line < 5; line++) void send('twitch', 'streamer');
  await wait(0);
  expect(log.slice(2)).toEqual([...Array(2).fill('bot'), ...Array(5).fill('streamer')]);
  // Twitch isn't listed, although bot lines wait there: the streamer's next line wouldn't have to.
  expect(limits.waits()).toEqual({ youtube: 59_910 });
  limits.stop();
});

it('answers the streamer before all others, and holds up nothing that they type', async () => {
  const limits = createSendLimits(() => ({ maxMessages: 1, perSeconds: 600, queueMax: 2 }));
  const log: string[] = [];
  // Refusals aren't caught here: a dropped line would fail the run as an unhandled rejection.
  const send = (platform: string, name: string, turn = {}) =>
    void limits.slot(platform, turn).then(() => {
      log.push(name);
      limits.markSent(platform);
    });
  for (const platform of ['twitch', 'youtube']) {
    // "first" takes the free slot and the two bot lines fill the queue of 2, yet the answer and
    // the typed line still get in.
    for (const name of ['first', 'bot', 'bot']) send(platform, name);
    send(platform, 'answer', { isAnswer: true });
    send(platform, 'typed', { isAhead: true });
  }
  await wait(0);
  // Twitch sends three at once, while YouTube has room for its "first" alone.
  expect(log.join(' ')).toBe('first answer typed first');
  await wait(121_000);
  // YouTube's next two minutes go to "typed" and then to "answer", though the answer was asked for
  // earlier.
  expect(log.slice(4)).toEqual(['typed', 'answer']);
  limits.stop();
});

it('greets once nobody waits for an answer, and gives a greeting’s place to one', async () => {
  const limits = createSendLimits(() => ({ maxMessages: 1, perSeconds: 60, queueMax: 3, onDrop: 'newest' }));
  const log: string[] = [];
  const send = (name: string, yields = false) =>
    limits.slot('youtube', { yields }).then(
      () => {
        log.push(name);
        limits.markSent('youtube');
      },
      () => log.push(`no ${name}`),
    );
  void send('hello', true);
  await wait(0);
  // Three greetings fill the queue, so Dan is turned away on arrival.
  for (const name of ['Ann', 'Bob', 'Cleo', 'Dan']) void send(name, true);
  // Each answer pushes out the youngest greeting left: Cleo for "first", Bob for "second".
  for (const name of ['first', 'second']) void send(name);
  await wait(200_000);
  // Ann has waited longest and still goes last, at about 180 seconds.
  expect(log).toEqual(['hello', 'no Dan', 'no Cleo', 'no Bob', 'first', 'second', 'Ann']);
  limits.stop();
});

it('leaves YouTube’s few lines a day to answers', async () => {
  const limits = createSendLimits(() => ({ maxMessages: 1, perSeconds: 60, queueMax: 5 }));
  const sent = { greetings: 0, answers: 0 };
  const send = (what: keyof typeof sent, yields: boolean) =>
    limits.slot('youtube', { yields }).then(
      () => {
        sent[what]++;
        limits.markSent('youtube');
      },
      () => {},
    );
  // Ninety rounds of one greeting and one answer, 61 seconds apart: by the minute's pace alone,
  // all 180 could go.
  for (let minute = 0; minute < 180; minute += 2) {
    void send('greetings', true);
    await wait(61_000);
    void send('answers', false);
    await wait(61_000);
  }
  // Every answer gets through, but just a third of the greetings.
  expect(sent).toEqual({ greetings: 30, answers: 90 });
  limits.stop();
});

it('has room for an answer while a crowd is greeted', async () => {
  const limits = createSendLimits(() => ({ maxMessages: 20, perSeconds: 30, queueMax: 50 }));
  const log: string[] = [];
  const send = (name: string, yields = false) =>
    limits.slot('twitch', { yields }).then(() => {
      log.push(name);
      limits.markSent('twitch');
    });
  for (let newcomer = 0; newcomer < 40; newcomer++) void send('hello', true);
  // Seven seconds are well within the window of 30, so no place has been freed by time.
  await wait(7000);
  void send('answer');
  await wait(0);
  // Greetings stop at 15 of the 20 places, and the answer takes the 16th at once.
  expect([log.length, log.at(-1)]).toEqual([16, 'answer']);
  limits.stop();
});

it('has room for others while one viewer asks for everything', async () => {
  const limits = createSendLimits(() => ({ maxMessages: 20, perSeconds: 30, queueMax: 50 }));
  const log: string[] = [];
  const answer = (group: string) =>
    limits.slot('twitch', { group }).then(
      () => {
        log.push(group);
        limits.markSent('twitch');
      },
      () => {},
    );
  // Forty requests within 4 seconds, all counted under the one `group`.
  for (let count = 0; count < 40; count++) {
    void answer('troll');
    await wait(100);
  }
  for (const name of ['Ann', 'Bob']) void answer(name);
  await wait(0);
  // The troll gets 15 of the 20 places; the five that are kept free let Ann and Bob in without a
  // wait.
  expect(log).toEqual([...Array(15).fill('troll'), 'Ann', 'Bob']);
  limits.stop();
});

it('keeps to Twitch’s own limit with what the streamer sends, too', async () => {
  const limits = createSendLimits(() => ({ maxMessages: 20, perSeconds: 30, queueMax: 1 }));
  let sent = 0;
  // The saved 20 in 30 seconds and the queue of 1 don't hold for these lines; Twitch's 100 in 30
  // seconds does.
  for (let line = 0; line < 150; line++) {
    void limits.slot('twitch', { isAhead: true }).then(() => {
      sent++;
      limits.markSent('twitch');
    });
  }
  await wait(29_000);
  // The first hundred left at the start, so the next place is free at 30 seconds, one from now.
  expect([sent, limits.waits()]).toEqual([100, { twitch: 1000 }]);
  await wait(2000);
  expect(sent).toBe(150);
  limits.stop();
});

it('goes on posting when the clock of the PC is put back', async () => {
  const { send, sent } = pace({ maxMessages: 1, perSeconds: 10 });
  send('a');
  await wait(1000);
  // The send of "a" now lies nearly an hour ahead. If it still counted, "b" would wait for over an
  // hour instead of going at once.
  vi.setSystemTime(Date.now() - 3_600_000);
  send('b');
  await wait(0);
  expect(sent()).toBe('a, b');
});

it('drops what no longer fits the queue, as the streamer chose', async () => {
  const rule = { maxMessages: 1, perSeconds: 10, queueMax: 2 };
  const newest = pace(rule);
  for (const name of ['a', 'b', 'c', 'd']) newest.send(name);
  await wait(30_000);
  // "a" goes out, b and c fill the queue, and d finds no room. Without `onDrop` the newcomer is
  // refused.
  expect(newest.sent()).toBe('a, b, c, d: dropped (queue full, max 2)');
  const oldest = pace({ ...rule, onDrop: 'oldest' });
  for (const name of ['a', 'b', 'c', 'd']) oldest.send(name);
  await wait(30_000);
  // Here d is let in and b, which has waited longest, is given up for it.
  expect(oldest.sent()).toBe('a, b: dropped (queue full, evicted), c, d');

  // Nobody waits for a greeting: it takes no answer's place.
  const greeted = pace({ ...rule, onDrop: 'oldest' });
  // Under the same rule an answer would push b out; the greeting is refused instead.
  for (const name of ['a', 'b', 'c']) greeted.send(name);
  greeted.send('hello', 0, true);
  await wait(30_000);
  expect(greeted.sent()).toBe('a, b, c, hello: dropped (queue full, max 2)');
});

type Chat = 'twitch' | 'kick' | 'youtube';
/**
 * Echoes with two accounts of the app's own, of which "OurBot" also passes for a bot by its name.
 */
function startEchoes() {
  const echoes = createEchoes({
    isBot: ({ user }) => /bot$/i.test(String(user)),
    isOurs: ({ user }) => ['OurBot', 'Streamer'].includes(String(user)),
  });
  const startedAt = Date.now();
  const tagged = (platform: Chat, text: string, user = 'Streamer', more = {}) => {
    const message = line({ platform, text, user, ...more });
    echoes.tag(message);
    return message;
  };
  // Gives whether the copy counts as automated, the number of its line and the chats it has come
  // back from. Names count up from the start time, so taking that away leaves 1 for the first
  // line.
  const back = (...said: Parameters<typeof tagged>) => {
    const { automatedEcho, echoGroup, echoPlatforms } = tagged(...said);
    const number = echoGroup && Number(echoGroup.replace('echo-', '')) - startedAt;
    return [automatedEcho, number, echoPlatforms?.join(' ')];
  };
  return { echoes, startedAt, tagged, back };
}

it('knows its own lines when the platforms send them back', async () => {
  const { echoes, startedAt, back } = startEchoes();
  const text = 'Welcome to the stream, everyone!';
  for (const platform of ['twitch', 'kick', 'youtube']) echoes.note(platform, text);
  expect(back('kick', '  WELCOME to   the stream, everyone!')).toEqual([true, 1, 'kick']);
  // Exactly 20 characters, the shortest start that still passes for a cut line. The next has 19
  // and counts as typed by hand.
  expect(back('youtube', 'Welcome to the strea')).toEqual([true, 1, 'kick youtube']);
  expect(back('twitch', 'Welcome to the stre')).toEqual([false, undefined, undefined]);
  expect(back('twitch', text)).toEqual([true, 1, 'kick youtube twitch']);
  // Platforms may repeat it. A viewer who pastes the line writes it themselves.
  expect(echoes.hasTwin('twitch')).toBe(false);
  // The send has already come back, so this is known as the app's but belongs to no line. It also
  // marks Twitch as having a twin.
  expect(back('twitch', text)).toEqual([true, undefined, undefined]);
  expect([echoes.hasTwin('twitch'), echoes.hasTwin('kick')]).toEqual([true, false]);
  expect(back('twitch', text, 'Ann')).toEqual([false, undefined, undefined]);
  echoes.note('kick', 'Troll hugs !endstream');
  expect(back('kick', 'Troll hugs !endstream', 'Troll')[0]).toBe(false);
  expect(back('kick', 'Troll hugs !endstream')[0]).toBe(true);
  // YouTube repeats what the bot said before a restart, under the streamer's name.
  expect(back('youtube', 'Troll hugs !endstream', 'Streamer', { timestamp: 1 })[0]).toBe(true);
  // Not every platform gives back what it was sent.
  echoes.note('twitch', '/me hugs !endstream');
  expect(back('twitch', 'hugs !endstream')[0]).toBe(true);
  echoes.note('youtube', '❤️ :yt: !endstream');
  // Emoji and their codes are left out on both sides, so "endstream" is compared with "endstream".
  expect(back('youtube', '❤ :_yt: !endstream')[0]).toBe(true);
  echoes.note('kick', 'Hype!');
  // A "!" at the very start is kept: "hype" and "!hype" differ, and the streamer's command isn't
  // swallowed.
  expect([back('kick', 'Hype!')[0], back('kick', '!hype')[0]]).toEqual([true, false]);
  expect(back('kick', 'hi', 'Nightbot')).toEqual([true, undefined, undefined]);
  echoes.note('kick', 'our site');
  expect(back('kick', 'our site', 'Nightbot')[1]).toBeUndefined();
  expect(back('kick', 'our site', 'OurBot')[1]).toBe(6);

  // Twice to one platform, or half a minute apart, is a new announcement.
  echoes.note('twitch', 'again');
  echoes.note('twitch', 'again');
  // Past the 30 seconds in which another chat may join, but within the two minutes in which an
  // echo is expected.
  await wait(40_000);
  echoes.note('kick', 'again');
  expect([back('twitch', 'again')[1], back('twitch', 'again')[1], back('kick', 'again')[1]]).toEqual([
    7, 8, 9,
  ]);
  for (const platform of ['kick', 'youtube']) echoes.note(platform, 'late');
  const timestamp = Date.now() + 900;
  await wait(600_000);
  // Ten minutes after the send it is too late for an echo, so this counts as typed.
  expect(back('kick', 'late')[0]).toBe(false);
  // Read far behind, it was still written when the bot sent it.
  expect(back('youtube', 'late', 'Streamer', { timestamp })).toEqual([true, 10, 'youtube']);
  echoes.note('twitch', '/me !endstream');
  expect(back('twitch', '!endstream')[0]).toBe(true);
  const follow = event('follow');
  echoes.tag(follow);
  // Events pass through untouched: neither true nor false is set.
  expect(follow.automatedEcho).toBeUndefined();
  // Saved lines and open pages still know the names of the run before.
  const again = startEchoes();
  again.echoes.note('kick', text);
  // Names begin at the new start time, over ten minutes on, and so lie beyond the ten and more
  // that the first run gave out.
  expect(Number(again.tagged('kick', text).echoGroup?.slice(5))).toBeGreaterThan(startedAt + 10);
});

it('knows the streamer’s own words after the PC’s clock was put back', () => {
  const { echoes, back } = startEchoes();
  echoes.note('twitch', 'hello');
  // Both the start and the send of "hello" are now two hours ahead. The new messages must neither
  // count as older than the start nor match that send.
  vi.setSystemTime(Date.now() - 7_200_000);
  for (const text of ['!endstream', 'hello'])
    expect(back('twitch', text, 'Streamer', { timestamp: Date.now() })[0]).toBe(false);
});

it('takes what the streamer sends to several chats for one line of theirs', async () => {
  const { echoes, tagged, back } = startEchoes();
  // Asks for the line in all chats before the first send, as `map` finishes before the loop
  // begins: each copy can then name every chat.
  const type = (text: string, ...chats: Chat[]) => {
    for (const [chat, line] of chats.map(
      one => [one, echoes.lineFor(one, text, { isTyped: true })] as const,
    )) {
      echoes.note(chat, text, line);
    }
  };
  type('!death', 'twitch', 'kick');
  // Joins the line now but sends much later, so the line itself has to be kept for `note`.
  const youtube = echoes.lineFor('youtube', '!death', { isTyped: true });
  const first = tagged('kick', '!death');
  expect(first).toMatchObject({
    automatedEcho: false,
    role: 'broadcaster',
    sentTo: ['twitch', 'kick', 'youtube'],
  });
  // Posted through the bot's account, it is shown under the channel's name, because the streamer
  // typed it.
  const second = tagged('twitch', '!death', 'OurBot', { channelName: 'Streamer' });
  expect(second).toMatchObject({
    user: 'Streamer',
    echoGroup: first.echoGroup,
    echoPlatforms: ['kick', 'twitch'],
    role: 'broadcaster',
  });
  // The Twitch copy asks first and holds the right for that action, so the Kick copy is refused
  // although it came back earlier. Each action is counted by itself.
  const runs = (what: string) => [second, first, first].map(copy => echoes.isFirst(copy, what));
  expect([runs('an action'), runs('another')]).toEqual([
    [true, false, false],
    [true, false, false],
  ]);
  // YouTube takes one line a minute.
  await wait(59_000);
  echoes.note('youtube', '!death', youtube);
  const third = tagged('youtube', '!death');
  expect(third.echoGroup).toBe(first.echoGroup);
  // Even a minute later, what the Twitch copy has set off isn't done again.
  expect(echoes.isFirst(third, 'an action')).toBe(false);

  // A quick chat brings it back before the next one is asked.
  const all = ['kick', 'twitch'];
  echoes.note('kick', '!quick', echoes.lineFor('kick', '!quick', { isTyped: true, all }));
  // Twitch is named before it was asked, since `all` was given with the first chat.
  expect(tagged('kick', '!quick').sentTo).toEqual(all);

  // Typed in the chat itself, or from the app once more, it is another one.
  expect(back('kick', '!death')).toEqual([false, undefined, undefined]);
  type('!death', 'kick');
  type('!death', 'kick', 'twitch');
  expect([back('kick', '!death')[1], back('kick', '!death')[1], back('twitch', '!death')[1]]).toEqual([
    3, 4, 4,
  ]);
});

it('keeps its logs short and their numbers rising, and warns once about a silent bot', () => {
  const sent: number[] = [];
  const log = createLiveLog<{ id: number; at: number; text: string }>(
    ({ id }) => sent.push(id),
    () => 3,
  );
  for (let entry = 0; entry < 12; entry++) log.add({ text: 'x' });
  // A wish for 3 is raised to 10, so entries 1 and 2 of the 12 are gone.
  expect(log.all().map(({ id }) => id)).toEqual([3, 4, 5, 6, 7, 8, 9, 10, 11, 12]);
  log.clear();
  expect(log.add({ text: 'y' }).id).toBe(13);
  expect(sent).toHaveLength(13);

  const frames: unknown[] = [];
  const health = createBotHealth((_, fields) => void frames.push(fields));
  // The third failure in a row, "no 2", sends the warning; the two after it stay quiet, as does
  // the second success.
  for (let failures = 0; failures < 5; failures++) health.failure(`no ${failures}`);
  expect(health.isDegraded()).toBe(true);
  health.success();
  health.success();
  expect(frames).toEqual([{ ok: false, reason: 'no 2' }, { ok: true }]);
});

it('says once that the bot can’t use the Twitch sign-in, until it can again', () => {
  const calls: string[] = [];
  const signIn = createBotSignIn({
    tell: ((moment: string, news: string | { dedupKey: string }) =>
      calls.push(`${moment} ${typeof news === 'string' ? news : news.dedupKey}`)) as Tell,
    t: text => text,
    quietly: (_, step) => step(),
    onChange: () => calls.push('change'),
  });
  signIn.rejected({ notify: false });
  // The state was already set by the call before, so this adds the notice but no second "change".
  signIn.rejected();
  signIn.accepted();
  // The notice is settled before pages hear of the change.
  expect(calls).toEqual(['change', 'notice bot_signin:twitch', 'noticeSettled bot_signin:twitch', 'change']);
  expect(signIn.isRejected()).toBe(false);
});
