/*
 * Gives server frames to the page's handlers one at a time and checks what ends up in the live
 * slices: chat rows, alerts, music and the clearing mark. The open helper builds slices and
 * handlers of its own on each call, so one test can hold two pages side by side. What onChat gets
 * is collected in heard, apart from the rows, as a message can be heard without getting a row of
 * its own. Fake timers let a test step over the time that rows need to leave.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { HelloConfig, ShownMessage } from '#shared/contract/hub.ts';
import type { Frame } from '#shared/contract/index.ts';
import type { StreamPhase } from '#shared/live.ts';
import type { Settings } from '#shared/settings/index.ts';
import { normalize } from '../../desktop/platforms/normalize.ts';
import { overlayFilter, shownPlatforms } from './chat/filters.ts';
import { groupedLines } from './chat/groupedLines.ts';
import { createFrameHandlers } from './frames.ts';
import { createSlices } from './slice.ts';
import { type Live, START } from './values.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

/**
 * Shared by the tests and rising: a line made later has the higher number, whatever its place in a
 * list.
 */
let lastNumber = 0;
const line = (fields: object = {}) =>
  ({ platform: 'twitch', user: 'Ann', text: 'hi', _serverMsgId: ++lastNumber, ...fields }) as ShownMessage;
/**
 * It has no text, so that texts() falls back to its type and value.
 */
const event = (type: string, fields: object = {}) =>
  normalize(line({ kind: 'event', type, text: undefined, ...fields }));

function open(settings: Partial<Settings> = {}) {
  const live = createSlices<Live>(START, draw => draw());
  // The handlers get this through look(); live.settings keeps its START values.
  const look = { ...START.settings, ...settings };
  const heard: ShownMessage[] = [];
  let lastId = 0;
  const handlers = createFrameHandlers({
    live,
    look: () => look,
    platforms: () => null,
    isSeen: overlayFilter(look, null),
    nextId: () => ++lastId,
    onChat: message => heard.push(message),
    onSettings: () => {},
    onOwnedSettings: () => {},
  });
  const send = <Type extends Frame['type']>(type: Type, fields: object) =>
    (handlers[type] as (frame: object) => void)({ type, ...fields });
  return {
    live,
    heard,
    send,
    say: (...messages: ShownMessage[]) => {
      for (const message of messages) send('chat', { message });
    },
    hello: (...recentChat: ShownMessage[]) =>
      send('hello', { config: { recentChat } as Partial<HelloConfig> }),
    // An event without a value ends in a blank, hence "raid " and "clip " in the tests.
    texts: () => live.chat.now().map(row => row.text ?? `${row.type} ${row.value ?? ''}`),
  };
}

test('a new connection brings exactly the lines that were missed', () => {
  const { say, hello, texts } = open({ maxMessages: 50 });
  const raid = event('raid');
  const [one, two, three, four] = ['1', '2', '3', '4'].map(text => line({ text })) as ShownMessage[];
  // The raid was there before the page and gets no row, unlike one that comes while the page is
  // open.
  hello(raid, one!);
  expect(texts()).toEqual(['1']);
  say(two!);
  // The made-up line is created last, so its number is above that of "4" behind it, and "4" must
  // come through all the same. It gets no row itself.
  hello(one!, two!, three!, line({ text: 'test', simulated: true }), four!);
  expect(texts()).toEqual(['1', '2', '3', '4']);
  hello(one!, two!, three!, four!);
  expect(texts()).toHaveLength(4);
});

test('a new stream begins without the chat of the last one, on open pages and on new ones', () => {
  const night = line({ text: 'gn everyone', timestamp: 1000 });
  const state = (phase: StreamPhase, startedAt: number) => ({ liveState: { stream: { phase, startedAt } } });
  const { say, send, texts } = open({ maxMessages: 50 });
  // Both rows below are later than this start of 900, so they belong to the stream that has ended.
  send('liveState', state('ended', 900));
  say(night, event('raid', { timestamp: 1100 }));
  // A private test is no stream.
  for (const phase of ['connecting', 'private'] as const) send('liveState', state(phase, 5000));
  expect(texts()).toEqual(['gn everyone', 'raid ']);
  // The start moves from 900 to 5000, and the rows of 1000 and 1100 go.
  send('liveState', state('live', 5000));
  expect(texts()).toEqual([]);
  // The clocks of platforms may be a little behind.
  const first = line({ text: 'hello', timestamp: 4990 });
  say(first);
  // The same start told again must clear nothing, though the line is 10 ms older than it.
  send('liveState', state('live', 5000));
  expect(texts()).toEqual(['hello']);

  const later = open({ maxMessages: 50 });
  const recentChat = [night, line({ text: 'hi', timestamp: 5001 })];
  // Chat and stream state come in one frame here: the line of 1000 is from before the start and
  // stays out, that of 5001 is shown.
  later.send('hello', { config: { recentChat, ...state('live', 5000) } });
  expect(later.texts()).toEqual(['hi']);
});

test('what was removed while the connection was away leaves the page', () => {
  const { say, send, texts, live } = open({ maxMessages: 50 });
  const [old, slur, fine, raid] = [
    ...['old', 'slur', 'fine'].map(text => line({ text })),
    event('raid'),
  ] as ShownMessage[];
  // The list speaks for numbers above that of old. So old stays without being in it, while slur,
  // which is above and not in it, goes.
  const comeBack = (...recentChat: ShownMessage[]) =>
    send('hello', { config: { recentChat, recentChatAfter: old!._serverMsgId } });
  say(old!, slur!, fine!, raid!);
  comeBack(fine!, raid!);
  expect(texts()).toEqual(['old', 'fine', 'raid ']);
  // An empty list takes away what is above that number, and the raid's alert with it.
  comeBack();
  expect(texts()).toEqual(['old']);
  expect(live.alerts.now()).toEqual([]);
});

test('music that ended while the connection was away leaves the page', () => {
  const { send, live } = open();
  send('nowplaying', { nowplaying: { current: null, queue: [] } });
  send('hello', { config: { nowplaying: null } });
  expect(live.nowPlaying.now()).toBeNull();
});

test('a line with fragments of any kind can be drawn', () => {
  const { live, send } = open();
  const emote = { type: 'emote', text: 'Kappa', url: '/kappa.png' };
  // Null and "x" are no objects and are dropped; a text that is an object becomes an empty one,
  // and the emote stays as it was.
  send('chat', { message: line({ fragments: [null, 'x', { type: 'text', text: {} }, emote] }) });
  expect(live.chat.now()[0]?.fragments).toEqual([{ type: 'text', text: '' }, emote]);
});

test('gifts of one burst are one row with their sum, and each of them is heard', () => {
  const { say, live, heard } = open();
  const rose = (fields = {}) =>
    event('gift', { platform: 'tiktok', giftName: 'Rose', value: 'Rose', ...fields });
  // 1 + 5 + 1 gives 7 in two bumps: the name is matched without regard to case, and the hat in
  // between doesn't end the burst.
  say(rose(), rose({ repeatCount: 5, user: 'ANN' }), rose({ giftName: 'Hat' }), rose());
  expect(live.chat.now()).toMatchObject([
    { giftName: 'Rose', repeatCount: 7, bumpSeq: 2 },
    { giftName: 'Hat' },
  ]);
  expect(heard).toHaveLength(4);
  vi.advanceTimersByTime(20_001);
  // The burst is over by now, so this rose starts a third row and leaves the sum of 7 alone.
  say(rose());
  expect(live.chat.now()).toHaveLength(3);
});

test('two viewers of one name share no row', () => {
  const { say, live } = open();
  const from = (userId: string) => ({ platform: 'tiktok', userId });
  const said = (userId: string) => normalize(line({ ...from(userId), timestamp: 1 }));
  const rose = (userId: string) => event('gift', { ...from(userId), giftName: 'Rose' });
  // They share the name Ann, so the userId has to keep them apart: just the second line joins the
  // one above it, and the two roses stay two rows.
  say(said('1'), said('1'), said('2'), rose('1'), rose('2'));
  const rows = groupedLines(live.chat.now(), START.settings, null, new Set());
  expect(rows.map(({ isGrouped }) => isGrouped)).toEqual([false, true, false, false, false]);
});

test('an alert is kept though the chat shows no such events, and a copy of an own line only adds its platform', () => {
  const { say, live, texts } = open({ events: { follow: false } });
  say(event('follow'));
  say(line({ text: 'Welcome!', echoGroup: 'g', echoPlatforms: ['twitch'] }));
  // A copy makes no second row; its platform is put behind those that the first one already lists.
  say(line({ text: 'Welcome!', echoGroup: 'g', platform: 'kick' }));
  expect(live.alerts.now()).toHaveLength(1);
  expect(texts()).toEqual(['Welcome!']);
  expect(live.chat.now()[0]!.echoPlatforms).toEqual(['twitch', 'kick']);
});

test('one line of the streamer for all chats stays one row, also after its time and on a new page', () => {
  const copy = (platform: string) => line({ text: 'Thanks!', echoGroup: 'g', platform });
  const { say, hello, texts } = open({ maxMessages: 1 });
  say(copy('twitch'), line());
  vi.advanceTimersByTime(5000);
  // The first copy has left the list of one row, so there is nothing to add this to, and still no
  // new row may come.
  say(copy('youtube'));
  expect(texts()).toEqual(['hi']);
  const late = open({ maxMessages: 5 });
  late.hello(copy('twitch'), line(), copy('kick'));
  expect(late.texts()).toEqual(['Thanks!', 'hi']);
  // The row's own platform, twitch, isn't listed, just that of the copy.
  expect(late.live.chat.now()[0]!.echoPlatforms).toEqual(['kick']);
  // This copy has a new number and would pass for a missed line if the group weren't remembered.
  hello(copy('kick'));
  expect(texts()).toEqual(['hi']);
});

test('viewers see what no switch names, but not what happens to the stream itself', () => {
  const { say, texts } = open({ events: { member: false } });
  // With member off, the milestone gets no row either; clip has no switch here and is shown.
  say(
    event('clip'),
    event('member_milestone', { platform: 'youtube' }),
    event('stream_online'),
    event('mod_delete', { value: 3 }),
  );
  expect(texts()).toEqual(['clip ']);
});

test('a platform that is off stays out of the overlay, unless the address of a source names it', () => {
  const platforms = { ...START.settings.platforms, kick: false };
  expect(shownPlatforms({ platforms }, null)?.has('kick')).toBe(false);
  expect(shownPlatforms({ platforms }, null)?.has('twitch')).toBe(true);
  // The named set wins over the switch: kick is off and shown all the same.
  expect(shownPlatforms({ platforms }, new Set(['kick']))).toEqual(new Set(['kick']));
  // Null stands for no restriction, which differs from an empty set.
  expect(shownPlatforms(START.settings, null)).toBeNull();
});

test('what the streamer has hidden makes no sound', () => {
  const { say, heard, texts } = open({ mutedUsers: ['Nightbot'], redeemHiddenTitles: ['Hydrate'] });
  // Both the name and the title are written in another case than in the settings, and must match
  // anyway.
  say(line({ user: 'nightbot' }), event('reward', { rewardTitle: 'hydrate' }), line({ text: 'hello' }));
  expect(heard.map(({ text }) => text)).toEqual(['hello']);
  expect(texts()).toEqual(['hello']);
});

test('a full list lets its oldest row leave with an animation, or at once', () => {
  const moving = open({ maxMessages: 2, exitAnimateDuration: 500 });
  moving.say(line({ text: '1' }), line({ text: '2' }), line({ text: '3' }));
  // The third line makes three rows for a limit of 2: the oldest is marked and stays until its 500
  // ms are over.
  expect(moving.live.chat.now().map(row => Boolean(row.exiting))).toEqual([true, false, false]);
  vi.advanceTimersByTime(520);
  expect(moving.texts()).toEqual(['2', '3']);

  const still = open({ maxMessages: 2, exitAnimateEnabled: false });
  still.say(line({ text: '1' }), line({ text: '2' }), line({ text: '3' }));
  expect(still.texts()).toEqual(['2', '3']);
});

test.each([
  ['one message, though its sender is named too', { msgId: 'a', userId: '7' }, ['b', 'other']],
  ['all that one viewer wrote', { msgId: null, userId: '7' }, ['other']],
  ['the chat of a platform', { all: true, msgId: null, userId: null }, ['other']],
  ['nobody, when the removal names nothing', { msgId: null, userId: null }, ['a', 'b', 'other']],
])('a moderator removes %s', (_, removal, left) => {
  const { say, send, texts } = open();
  // The ids are numbers here and text in the removals, so 7 has to match "7".
  say(line({ text: 'a', messageId: 'a', userId: 7 }), line({ text: 'b', messageId: 'b', userId: 7 }));
  // The same userId on another platform is somebody else, so this line survives each of the cases.
  say(line({ text: 'other', platform: 'kick', userId: 7 }));
  // The case comes last in the spread, so that its own all: true replaces the false.
  send('chatRemove', { platform: 'twitch', all: false, ...removal });
  expect(texts()).toEqual(left);
});

test('locked tests take away what was made up, and nothing of the viewers', () => {
  const { say, send, texts } = open();
  say(line({ text: 'real' }), line({ text: 'made up', simulated: true }), line({ text: 'too' }));
  send('clearTests', {});
  expect(texts()).toEqual(['real', 'too']);
});

test('a cleared chat keeps what is written while its rows fade', () => {
  const { say, send, live, texts } = open();
  say(line({ text: 'old' }), event('raid'));
  send('clear', {});
  expect(live.clearing.now()).toBe(true);
  // Written while the old rows still fade: when they are taken off after 420 ms, this one must not
  // go with them.
  say(line({ text: 'new' }));
  vi.advanceTimersByTime(420);
  expect(texts()).toEqual(['new']);
  expect(live.alerts.now()).toEqual([]);
  expect(live.clearing.now()).toBe(false);
});
