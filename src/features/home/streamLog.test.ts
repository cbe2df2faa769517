/*
 * Runs the stream log end to end without a window: open() gives createStreamLog a small Page whose
 * frames come from the test, and hands back say and streams to send them. Each test then reads the
 * lists and the counts that those frames left behind. Time is part of the input, as a line's
 * minute and a row's stream both depend on the clock. The last test checks leftOf, which works on
 * plain rows and needs no page.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { ShownMessage } from '#shared/contract/hub.ts';
import type { Frame, FrameType } from '#shared/contract/index.ts';
import { normalize } from '../../../desktop/platforms/normalize.ts';
import type { Page } from '../../live/index.tsx';
import { createSlices } from '../../live/slice.ts';
import { type Live, START } from '../../live/values.ts';
import { leftOf } from './chat/useFrozen.ts';
import { createStreamLog } from './streamLog.ts';

const MINUTE = 60_000;

beforeEach(() => {
  // Only Date is faked, so it stands still until a test moves it, and lines sent in a row share
  // one second.
  vi.useFakeTimers({ now: 1.8e12, toFake: ['Date'] });
  // Drawing at once leaves nothing waiting for a frame when an expectation reads the lists.
  vi.stubGlobal('requestAnimationFrame', (draw: () => void) => draw());
});

function open() {
  const listeners: [FrameType, (frame: Frame) => void][] = [];
  let lastId = 0;
  const log = createStreamLog({
    live: createSlices<Live>(START, draw => draw()),
    // Ids rise from 1, because isOfStream tells streams apart by comparing them.
    nextId: () => ++lastId,
    // Listeners are kept in the order of registration and called in it, which the log relies on:
    // the start of a stream must be heard before the rows, and the totals after them.
    onFrame: (type: FrameType, listener: (frame: Frame) => void) => void listeners.push([type, listener]),
  } as unknown as Page);
  function send(type: FrameType, fields: object) {
    for (const [wanted, listener] of listeners) if (wanted === type) listener({ type, ...fields } as Frame);
  }
  let lastNumber = 0;
  return {
    log,
    send,
    // The given fields come last and so can replace the defaults, while the rising number keeps
    // equal texts apart as messages.
    say: (user: string, fields: object = {}) =>
      send('chat', {
        message: normalize({
          platform: 'twitch',
          user,
          text: 'hi',
          timestamp: Date.now(),
          _serverMsgId: ++lastNumber,
          ...fields,
        } as ShownMessage),
      }),
    streams: (startedAt: number, live = true) =>
      send('liveState', {
        liveState: {
          stream: {
            phase: live ? 'live' : 'ended',
            startedAt,
            endedAt: live ? 0 : Date.now(),
            brokeOff: false,
          },
        },
      }),
  };
}

test('counts go on where the list has no more room, and begin anew with the next stream', () => {
  const { log, say, streams } = open();
  const { counts } = log;
  streams(1);
  // With the line after the loop this makes 401 lines, of which the list keeps 300. Of the three
  // events, the reward goes to the redeems, the gifted sub counts for nobody, and the follow is
  // the one supporter.
  for (let times = 0; times < 400; times++) say(times % 4 === 0 ? 'Ann' : `viewer ${times}`);
  say('ann ');
  say('Ben', { kind: 'event', type: 'reward', rewardTitle: ' Hydrate ' });
  say('Cat', { kind: 'event', type: 'sub', isGift: true });
  say('Dan', { kind: 'event', type: 'follow' });
  expect(log.chat.now()).toHaveLength(300);
  expect([counts.lines(), counts.linesPerMinute(), counts.supporters()]).toEqual([401, 401, 1]);
  expect(counts.redeems()).toEqual([['Hydrate', 1]]);

  // The same start again is no new stream, so the 401 stay. The minute is empty, though: a line
  // exactly 60 seconds old no longer counts.
  streams(1, false);
  vi.setSystemTime(Date.now() + MINUTE);
  streams(1);
  expect([counts.linesPerMinute(), counts.platforms()]).toEqual([0, [['twitch', 401]]]);
  streams(1, false);
  vi.setSystemTime(Date.now() + 4 * MINUTE);
  streams(Date.now());
  expect([counts.platforms(), counts.supporters()]).toEqual([[], 0]);
  say('Cat', { kind: 'event', type: 'follow' });
  // The list keeps both streams' supporters.
  expect(log.support.now().map(counts.isOfStream)).toEqual([false, false, true]);
});

test('a window that opens late counts all that was said and given, as the app tells', () => {
  const { log, say, send } = open();
  const hello = (supporters: number, twitch: number, Hydrate: number) =>
    send('hello', { config: { streamTotals: { supporters, lines: { twitch }, redeems: { Hydrate } } } });
  // Totals and own counts are not added up; the higher one wins. 33 redeems and one heard make 34,
  // and the second hello, which also says 34, leaves it there.
  hello(1492, 8000, 33);
  say('Dan', { kind: 'event', type: 'reward', rewardTitle: 'Hydrate' });
  say('Dan');
  // The connection was lost for a moment.
  hello(1493, 8004, 34);
  const { counts } = log;
  expect([counts.supporters(), counts.platforms(), counts.redeems()]).toEqual([
    1493,
    [['twitch', 8004]],
    [['Hydrate', 34]],
  ]);
});

test('a stream has what came since it began, and nothing of the private test before it', () => {
  const { log, say, streams } = open();
  say('Dan', { kind: 'event', type: 'follow' });
  say('Dan');
  // Dan wrote a minute before the start and drops out; Eve followed five seconds after it and is
  // kept, although the start became known only later.
  const startedAt = Date.now() + MINUTE;
  vi.setSystemTime(startedAt + 5000);
  say('Eve', { kind: 'event', type: 'follow' });
  // The app hears of it from the platform.
  streams(startedAt);
  say('Eve');
  expect([log.counts.supporters(), log.counts.platforms()]).toEqual([1, [['twitch', 1]]]);
});

test('what somebody paid to say stands in the chat, and is no line in the counts', () => {
  const { log, say } = open();
  say('Ann');
  say('Wilma', { kind: 'event', type: 'tip', value: '$7.00', text: 'hi Berta' });
  // These words come as a line, too.
  say('Ben', { kind: 'event', type: 'reward', rewardTitle: 'Hydrate', text: 'drink!' });
  say('Cat', { kind: 'event', type: 'cheer', bits: 100, text: 'gg' });
  say('Dan', { kind: 'event', type: 'follow', text: '' });
  expect(log.chat.now().map(({ user }) => user)).toEqual(['Ann', 'Wilma']);
  expect([log.counts.lines(), log.counts.platforms()]).toEqual([1, [['twitch', 1]]]);
});

// Row 4 is gone while the older row 3 still stands, so it was taken off. Rows 1 and 2 are older
// than all that is left, so they were pushed out and stay.
test('a frozen list keeps what newer lines push out, and not what a moderator took off', () => {
  const rows = [1, 2, 3, 4, 5].map(id => ({ id }) as never);
  expect(leftOf(rows.slice(0, 4), [rows[2]!, rows[4]!], true)).toEqual([rows[0], rows[1], rows[2]]);
  // A new line may come together with the news that all others were cleared.
  expect(leftOf(rows.slice(0, 4), [rows[4]!], false)).toEqual([]);
});
