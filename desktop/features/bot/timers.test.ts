/*
 * Runs the bot's timers on a fake clock against a stubbed chat. `save` stores timers, `pass` lets
 * minutes go by and returns what was posted meanwhile, and the variables below feed the stubs:
 * `answers` what a post returns, `stats` and `stream` what is on. The timers are created once per
 * test and read these anew, so a test changes a value and lets time pass. The odd quarter minutes
 * leave room for the timers' next look.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { PostChatResult } from '#shared/contract/bot.ts';
import type { Settings } from '#shared/settings/index.ts';
import { type BotTimer, sendaroBot } from '#shared/settings/sendaroBot/index.ts';
import { event, line } from '../../../test/hub.ts';
import type { Store } from '../../store/index.ts';
import { type BotTimers, createBotTimers } from './timers.ts';

const MINUTE = 60_000;
let bot: Settings['sendaroBot'];
let timers: BotTimers;
let posted: string[];
/**
 * By platform. One without an entry accepts the post, and a promise keeps a post under way.
 */
let answers: Record<string, PostChatResult | Promise<PostChatResult>>;
let stats: { gameName?: string };
let stream: ReturnType<typeof liveOn> | null;
/** Of the last post, whether anybody still wants it. */
let isPast: (() => boolean) | undefined;

const liveOn = (platform: string, category = '') => ({
  platforms: { [platform]: { startedAt: 1, endedAt: 0 } },
  category,
});

// The fake clock must be in place before the timers are created and applied, or they would run on
// the real one.
beforeEach(() => {
  vi.useFakeTimers();
  bot = structuredClone(sendaroBot.defaults);
  bot.platforms = { twitch: true };
  posted = [];
  answers = {};
  stats = {};
  stream = null;
  timers = createBotTimers({
    store: { settings: { sendaroBot: bot } } as Store,
    postChat: async (platform, text, { account, ...meta }) => {
      isPast = meta.isPast;
      posted.push([platform, text, account].filter(Boolean).join(' '));
      return answers[platform] ?? { ok: true };
    },
    render: async template => template,
    stream: () => stream,
    twitchStats: () => stats,
    t: text => text,
  });
  timers.apply();
});
afterEach(() => {
  timers.stop();
  vi.useRealTimers();
});

function save(...list: Partial<BotTimer>[]) {
  // Goes through the settings' own check, which fills in what a test leaves out. Ids follow the
  // position, so saving a list again changes the same timers instead of making new ones.
  bot.timers = sendaroBot({
    timers: list.map((timer, index) => ({ id: `t${index}`, messages: ['a'], minChatLines: 0, ...timer })),
  })!.timers!;
}
/** What was posted in so many minutes. */
async function pass(minutes: number) {
  // The async variant also lets awaited posts and renders finish between the ticks.
  await vi.advanceTimersByTimeAsync(minutes * MINUTE);
  return posted.splice(0);
}

it('waits its time, and until people have chatted', async () => {
  save({ offsetMin: 5, minChatLines: 2, account: 'broadcaster' });
  timers.noteChat(line());
  expect(await pass(6)).toEqual([]);
  timers.noteChat(event('follow'));
  timers.noteChat(line({ automatedEcho: true }));
  timers.noteChat(line({ automatedEcho: false, sentTo: ['twitch', 'kick'] }));
  timers.noteChat(line());
  // The time is long up, but the follow, the echo and the line with `sentTo` don't count as chat.
  // One more line from a viewer is enough, and the post follows within a quarter minute.
  expect(await pass(5)).toEqual([]);
  timers.noteChat(line());
  expect(await pass(0.25)).toEqual(['twitch a broadcaster']);
  expect(isPast!()).toBe(false);
  // Putting the PC's clock back silences nobody.
  vi.setSystemTime(0);
  for (let lines = 0; lines < 2; lines++) timers.noteChat(line());
  expect(await pass(10)).toEqual(['twitch a broadcaster']);
  // `isPast` reads the settings when it is called, so a post that still waits its turn learns that
  // its timer was switched off.
  bot.timers[0]!.enabled = false;
  expect(isPast!()).toBe(true);
  bot.timers[0]!.enabled = true;
  bot.enabled = false;
  expect(await pass(60)).toEqual([]);
});

it('counts each chat for itself, and leaves a quiet one alone', async () => {
  bot.platforms = { twitch: true, kick: true, youtube: true };
  save({ minChatLines: 5, intervalMin: 10 });
  await pass(0.25);
  const write = (platform: 'twitch' | 'kick', count: number) => {
    for (let lines = 0; lines < count; lines++) timers.noteChat(line({ platform }));
  };
  write('twitch', 5);
  write('kick', 4);
  // Twitch has its five lines, Kick only four, so the timer posts in one of the two chats.
  expect(await pass(10)).toEqual(['twitch a']);
  write('kick', 1);
  write('twitch', 4);
  // Kick's fifth line is in, but the post on Twitch began a new wait of ten minutes for the whole
  // timer; Kick gets its post when that ends.
  expect(await pass(9)).toEqual([]);
  expect(await pass(1)).toEqual(['kick a']);
  expect(await pass(20)).toEqual([]);
  // Twitch had four lines since its last post. The fifth brings the post at once, as the wait
  // ended long ago.
  write('twitch', 1);
  expect(await pass(0.25)).toEqual(['twitch a']);
});

it('posts in no chat without a stream while one runs elsewhere', async () => {
  bot.platforms = { twitch: true, kick: true };
  save({ intervalMin: 10 });
  expect(await pass(10.25)).toEqual(['twitch a', 'kick a']);
  stream = liveOn('twitch');
  expect(await pass(10)).toEqual(['twitch a']);
  // A new line shows that somebody is in Kick's chat, so it is posted to again although the stream
  // runs on Twitch alone.
  timers.noteChat(line({ platform: 'kick' }));
  expect(await pass(10)).toEqual(['twitch a', 'kick a']);
});

it('waits for its first post as long as it is told, and anew only for another interval', async () => {
  save({ offsetMin: 1, intervalMin: 10 }, { messages: ['b'], intervalMin: 10 });
  // No gap between timers, so that neither delays the other and the times below are their own.
  bot.timerSpacingSec = 0;
  expect(await pass(1.25)).toEqual(['twitch a']);
  expect(await pass(5)).toEqual([]);
  timers.apply();
  // The first timer keeps its interval and thus its wait: posted at 1.25, it is due at 11.25, now
  // with the new text. The second has another interval and starts over at 6.25, which makes it due
  // about three minutes later.
  save({ offsetMin: 1, intervalMin: 10, messages: ['c'] }, { messages: ['b'], intervalMin: 3 });
  expect(await pass(3.25)).toEqual(['twitch b']);
  expect(await pass(1.75)).toEqual(['twitch c']);
});

it('goes on with its wait where it was switched off, alone or with the bot', async () => {
  save({ intervalMin: 10 }, { messages: ['b'], intervalMin: 15 });
  await pass(5.25);
  bot.enabled = false;
  expect(await pass(60)).toEqual([]);
  bot.enabled = true;
  // About five of the ten minutes were over before the hour off, which adds nothing. The post
  // comes once the other five have passed.
  expect(await pass(4.5)).toEqual([]);
  expect(await pass(1)).toEqual(['twitch a']);
  bot.timers[1]!.enabled = false;
  expect(await pass(9)).toEqual([]);
  bot.timers[1]!.enabled = true;
  // The second timer had some ten of its 15 minutes behind it when it was switched off, so four to
  // five remain.
  expect(await pass(4)).toEqual(['twitch a']);
  expect(await pass(1)).toEqual(['twitch b']);
});

it('keeps any two timers apart', async () => {
  save({}, { messages: ['b'] });
  bot.timerSpacingSec = 300;
  // Both are due at 10.25. The first posts, and the second has to keep 300 seconds away, until
  // 15.25.
  expect(await pass(10.25)).toEqual(['twitch a']);
  expect(await pass(4.75)).toEqual([]);
  expect(await pass(0.25)).toEqual(['twitch b']);
});

it('posts only where the stream fits, and each message once a stream', async () => {
  save({
    onlyWhenLive: true,
    games: ['Chess '],
    noRepeatPerStream: true,
    messages: ['a', 'b'],
    intervalMin: 1,
  });
  stats.gameName = 'chess';
  // The game fits, whatever its case and spaces, but nothing is live yet.
  expect(await pass(5)).toEqual([]);
  stream = liveOn('twitch');
  // Ten minutes would do for ten posts; after two, each message has had its turn in this stream.
  // `onStreamOnline` begins the list anew.
  expect(await pass(10)).toEqual(['twitch a', 'twitch b']);
  timers.onStreamOnline();
  expect(await pass(1)).toEqual(['twitch a']);
  // Twitch still says what was played there last.
  bot.platforms = { kick: true };
  timers.onStreamOnline();
  // The category of the running stream decides, and not the "chess" that `stats` still holds.
  stream = liveOn('kick', 'Music');
  timers.noteChat(line({ platform: 'kick' }));
  expect(await pass(5)).toEqual([]);
  stream = liveOn('kick', 'Chess');
  expect(await pass(1)).toEqual(['kick a']);
});

it('posts at once when asked to, and says why when it can’t', async () => {
  save({ messages: ['a', 'b'], noRepeatPerStream: true, enabled: false }, { messages: [] });
  // Asked for by hand, a timer posts even while switched off, and goes back to its first message
  // although none may repeat in a stream.
  for (const text of ['a', 'b', 'a']) {
    expect(await timers.fireNow('t0')).toEqual({ ok: true });
    expect(posted.pop()).toBe(`twitch ${text}`);
  }
  // Whoever has tried it switches it on.
  bot.timers[0]!.enabled = true;
  expect(isPast!()).toBe(false);
  const errorOf = async (id = 't0') => (await timers.fireNow(id)).error;
  expect(await errorOf('gone')).toBe("This timer isn't saved yet. Try again in a moment.");
  expect(await errorOf('t1')).toBe('This timer has no message to post. Add one under Messages.');
  bot.platforms = { twitch: true, tiktok: true };
  answers = { tiktok: { ok: false, error: 'TikTok can’t' }, twitch: { ok: false, notSignedIn: true } };
  // TikTok can't be posted to and Twitch isn't signed in, so the advice is to sign in somewhere.
  // An actual failure on Twitch is told instead, as below.
  expect(await errorOf()).toContain('sign in to Twitch, Kick or YouTube');
  answers.twitch = { ok: false, error: 'rate limit' };
  expect(await errorOf()).toBe('rate limit');
  // Kick accepts, and one chat that took the post makes the whole a success, despite the failure
  // on Twitch.
  bot.platforms.kick = true;
  expect(await timers.fireNow('t0')).toEqual({ ok: true });
  // TikTok was on all along but isn't tried beside other platforms. Its own refusal is told when
  // it is the only one on.
  expect(posted.join()).not.toContain('tiktok');
  bot.platforms = { tiktok: true };
  expect(await errorOf()).toBe('TikTok can’t');
  bot.platforms = { twitch: false };
  expect(await errorOf()).toContain('The bot is off on every platform.');
});

it('starts the next wait before it posts, however long a post takes', async () => {
  save({ intervalMin: 1 });
  await pass(0.25);
  const { promise, resolve } = Promise.withResolvers<PostChatResult>();
  // This post stays open until the end of the test. If the next wait began only after it, the
  // timer would still look due in the 45 seconds below and post again.
  answers.twitch = promise;
  expect(await pass(1)).toEqual(['twitch a']);
  expect(await pass(0.75)).toEqual([]);
  resolve({ ok: true });
});
