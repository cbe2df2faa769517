import { beforeEach, expect, test, vi } from 'vitest';
import type { ShownMessage } from '#shared/contract/hub.ts';
import type { Frame, FrameType } from '#shared/contract/index.ts';
import type { ObsStreamStatus } from '#shared/contract/obs.ts';
import type { Page } from '../../live/index.tsx';
import { createSlices } from '../../live/slice.ts';
import { type Live, START } from '../../live/values.ts';
import { leftOf } from './chat/useFrozen.ts';
import { createStreamLog } from './streamLog.ts';
import { toldLength } from './streamTimes.ts';

const MINUTE = 60_000;

beforeEach(() => {
  vi.useFakeTimers({ now: 1.8e12, toFake: ['Date'] });
  vi.stubGlobal('requestAnimationFrame', (draw: () => void) => draw());
});

function open() {
  const listeners: [FrameType, (frame: Frame) => void][] = [];
  let lastId = 0;
  const log = createStreamLog({
    live: createSlices<Live>(START, draw => draw()),
    nextId: () => ++lastId,
    onFrame: (type: FrameType, listener: (frame: Frame) => void) => void listeners.push([type, listener]),
  } as unknown as Page);
  function send(type: FrameType, fields: object) {
    for (const [wanted, listener] of listeners) if (wanted === type) listener({ type, ...fields } as Frame);
  }
  let lastNumber = 0;
  return {
    log,
    send,
    say: (user: string, fields: object = {}) =>
      send('chat', {
        message: {
          ...{ platform: 'twitch', user, text: 'hi', timestamp: Date.now(), _serverMsgId: ++lastNumber },
          ...fields,
        } as ShownMessage,
      }),
    streams: (startedAt: number, live = true) =>
      send('liveState', {
        liveState: {
          platforms: { twitch: { live } },
          session: { active: startedAt > 0, startedAt },
        },
      }),
  };
}

test('counts go on where the list has no more room, and begin anew with the next stream', () => {
  const { log, say, streams } = open();
  const { counts } = log;
  streams(1);
  for (let times = 0; times < 400; times++) say(times % 4 === 0 ? 'Ann' : `viewer ${times}`);
  say('ann ');
  say('Ben', { kind: 'event', type: 'reward', rewardTitle: ' Hydrate ' });
  say('Cat', { kind: 'event', type: 'sub', eventClass: 'sub_gift_received' });
  expect(log.chat.now()).toHaveLength(300);
  expect([counts.lines(), counts.linesPerMinute(), counts.supporters()]).toEqual([401, 401, 1]);
  expect(counts.topChatters(2)).toMatchObject([{ user: 'Ann', count: 101 }, { count: 1 }]);
  expect(counts.redeems()).toEqual([['Hydrate', 1]]);

  streams(1, false);
  vi.setSystemTime(Date.now() + MINUTE);
  streams(1);
  expect([counts.linesPerMinute(), counts.topChatters(1)]).toEqual([0, [expect.anything()]]);
  streams(0, false);
  vi.setSystemTime(Date.now() + 4 * MINUTE);
  streams(2);
  expect([counts.topChatters(1), counts.supporters()]).toEqual([[], 0]);
  say('Cat', { kind: 'event', type: 'follow' });
  // The list keeps both streams' supporters.
  expect(log.support.now().map(counts.isOfStream)).toEqual([false, true]);
});

test('a stream that ended while nobody looked has its true end and length', () => {
  const { log, streams } = open();
  const { times } = log;
  streams(1);
  times.note(true, 10 * MINUTE);
  vi.setSystemTime(Date.now() + 20 * MINUTE);
  streams(1, false);
  const at = Date.now();
  vi.setSystemTime(at + 60 * MINUTE);
  times.note(false, 0);
  expect(times.ended.now()).toEqual({ at, ms: 30 * MINUTE });
});

test('OBS that counts anew within the same session goes on with the stream', () => {
  const now = Date.now();
  const obs = (minutes: number, active = true) =>
    ({ active, durationMs: minutes * MINUTE, updatedAt: now - 1000 }) as ObsStreamStatus;
  expect(toldLength(obs(2), now - 90 * MINUTE, now)).toBe(90 * MINUTE);
  // The app was opened in the middle of it.
  expect(toldLength(obs(60), now - MINUTE, now)).toBe(60 * MINUTE + 1000);
  // It began as a private test.
  expect(toldLength(obs(60), 0, now, { testedUntil: now - MINUTE })).toBe(MINUTE);
  // A phone streams, and the app was started anew meanwhile.
  expect(toldLength(null, now - MINUTE, now, { fedSince: now - 60 * MINUTE })).toBe(60 * MINUTE);
  expect(toldLength(obs(0), 0, now)).toBe(0);
  expect(toldLength(obs(5, false), 0, now)).toBe(0);
});

test('a frozen list keeps what newer lines push out, and not what a moderator took off', () => {
  const rows = [1, 2, 3, 4, 5].map(id => ({ id }) as never);
  expect(leftOf(rows.slice(0, 4), [rows[2]!, rows[4]!])).toEqual([rows[0], rows[1], rows[2]]);
  expect(leftOf(rows, [])).toEqual([]);
});
