/*
 * Hands frames straight to the listeners that the feed registers, and reads its rows back as
 * texts. The small page made in open holds just the settings, a counter for ids and the map of
 * listeners. Lines carry rising server numbers, by which the feed tells what a new connection has
 * to bring, so the order in which a test makes them matters.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { HelloConfig, ShownMessage } from '#shared/contract/hub.ts';
import type { Frame, FrameType } from '#shared/contract/index.ts';
import { createFeed } from './feed.ts';
import type { Page } from './page.ts';
import { createSlices } from './slice.ts';
import { type Live, START } from './values.ts';

beforeEach(() => {
  // Never calls back: the tests read rows.now(), which doesn't wait for a drawing.
  vi.stubGlobal('requestAnimationFrame', () => {});
});

let lastNumber = 0;
const line = (text: string, fields: object = {}) =>
  ({ platform: 'twitch', user: 'Ann', text, _serverMsgId: ++lastNumber, ...fields }) as ShownMessage;

function open(options: { startsEmpty?: true } = {}) {
  const listeners = new Map<FrameType, (frame: Frame) => void>();
  let lastId = 0;
  const live = createSlices<Live>(START, draw => draw());
  const feed = createFeed(
    {
      live,
      nextId: () => ++lastId,
      onFrame(type, listener) {
        listeners.set(type, listener as (frame: Frame) => void);
        return () => {};
      },
    } as Pick<Page, 'live' | 'nextId' | 'onFrame'>,
    {
      limit: ({ maxMessages }) => maxMessages,
      takes: ({ user }, { mutedUsers }) => !mutedUsers.includes(user!),
      ...options,
    },
  );
  const send = (type: FrameType, fields: object) => listeners.get(type)!({ type, ...fields } as Frame);
  return {
    live,
    feed,
    send,
    hello: (config: Partial<Record<keyof HelloConfig, unknown>>) => send('hello', { config }),
    say: (...messages: ShownMessage[]) => {
      for (const message of messages) send('chat', { message });
    },
    texts: () => feed.rows.now().map(({ text }) => text),
  };
}

test('what was said before is judged by the settings that come with it', () => {
  const { hello, texts } = open();
  const recentChat = [line('1'), line('2'), line('spam', { user: 'Bob' }), line('3')];
  // Limit and muted names must come from this very frame, as live.settings is unchanged here. Bob
  // is left out before rows are counted.
  hello({ recentChat, settings: { maxMessages: 2, mutedUsers: ['Bob'] } });
  expect(texts()).toEqual(['2', '3']);
});

test('a raid pushes out nothing that somebody reads, further back', () => {
  const { live, feed, say, texts } = open();
  live.settings.change(settings => ({ ...settings, maxMessages: 2 }));
  say(line('question'), line('1'));
  feed.hold(true);
  // While held, up to 1000 rows stay whatever the limit of 2 says; letting go cuts the list at
  // once.
  say(line('2'), line('3'));
  expect(texts()).toEqual(['question', '1', '2', '3']);
  feed.hold(false);
  expect(texts()).toEqual(['2', '3']);
});

test('a lost connection costs no line and brings none twice, and what was removed meanwhile goes', () => {
  const { hello, say, texts } = open({ startsEmpty: true });
  const [before, slur, fine, missed] = ['before', 'slur', 'fine', 'missed'].map(text => line(text));
  hello({ recentChat: [before] });
  expect(texts()).toEqual([]);
  say(slur!, fine!);
  // After 0, the list speaks for every number above it, so slur, which it lacks, goes. The line
  // "before" was noted by the first hello though it wasn't shown, so it doesn't come now.
  hello({ recentChat: [before, fine, missed], recentChatAfter: 0 });
  expect(texts()).toEqual(['fine', 'missed']);
});

test('an own line that comes back from every platform is one row, also after it was hidden', () => {
  const { feed, hello, say, texts } = open();
  const copy = (platform: string) => line('Welcome!', { platform, echoGroup: 'g' });
  hello({ recentChat: [copy('twitch'), copy('kick')] });
  expect(feed.rows.now()).toMatchObject([{ echoPlatforms: ['kick'] }]);
  feed.hide(feed.rows.now()[0]!.id);
  // The group is remembered apart from the rows, so this is known as a copy though its row is
  // gone.
  say(copy('youtube'));
  expect(texts()).toEqual([]);
});

test('only from the third line within a second on is it a rush', () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const { feed, say } = open();
  // Each line is compared with the one two before it: the fourth comes 600 ms after the second, a
  // rush, and the last 1100 ms after the fourth, which is none.
  for (const wait of [0, 5000, 300, 300, 300, 800]) {
    vi.setSystemTime(Date.now() + wait);
    say(line('hi'));
  }
  vi.useRealTimers();
  expect(feed.rows.now().map(({ _inRush }) => _inRush)).toEqual([false, false, false, true, true, false]);
});
