/*
 * Runs `createPrivateTest` against a made-up relay on fake timers, so that minutes of waiting pass
 * at once. `openScreen` holds the relay's status and notes each start and stop that is asked for.
 * The tests hand in statuses with `see` or `run`, let time go by with `pass`, then compare what
 * was asked and the last state heard. The last one needs no relay: it checks `canFixAll` alone.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { FullRelayStatus } from '#shared/contract/relay.ts';
import { canFixAll } from './outcome.ts';
import { createPrivateTest, type PrivateTestState } from './privateTest.ts';

// `Date.now()` is faked too, so the pause between two starts is measured on the same clock that
// `pass` moves.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const OFF = { online: false, holdingSince: 0 };

/** A relay that takes every test and says what it does. */
function openScreen(fields: object = {}) {
  // Stays undefined until the first `onChange`, hence the `state()?.` in the tests.
  let seen: PrivateTestState | undefined;
  const asked: string[] = [];
  let isRefusing = false;
  let status = {
    enabled: true,
    testHold: false,
    obsCheck: null,
    destinations: [],
    feeds: { main: OFF, vertical: OFF },
    ...fields,
  };
  const own = createPrivateTest({
    async start() {
      // Noted before the refusal, so `starts()` counts refused starts as well.
      asked.push('start');
      if (isRefusing) return null;
      const obsCheck = { state: 'waiting', startedAt: Date.now() };
      status = { ...status, testHold: true, obsCheck: obsCheck as never };
      // The status arrives before `begin` goes on after its `await`. At that moment `isStarting`
      // is still true, so no second start is planned.
      queueMicrotask(() => see());
      return { status } as never;
    },
    stop: () => void asked.push('stop'),
    onChange: state => {
      seen = state;
    },
  });
  // What is left out keeps its last value: a test that ends a hold must set `testHold` to false
  // itself.
  const see = (next: object = {}) => {
    status = { ...status, ...next };
    own.see(status as unknown as FullRelayStatus);
  };
  return {
    own,
    asked,
    see,
    starts: () => asked.filter(what => what === 'start').length,
    state: () => seen,
    // The run lasts 180,000 ms from now, which is what an 'expired' one adds to `vainMs`.
    run: (state: string) => see({ obsCheck: { state, startedAt: Date.now(), until: Date.now() + 180_000 } }),
    refuse: (refusing: boolean) => {
      isRefusing = refusing;
    },
    // The async version also lets promises settle. `pass(0)` is enough for the first start, whose
    // delay is 0.
    pass: (ms: number) => vi.advanceTimersByTimeAsync(ms),
  };
}
const ONLINE = { feeds: { main: { ...OFF, online: true }, vertical: OFF } };

test('a test waits from the first moment, and again after each that nothing came to, but not for ever', async () => {
  const { see, run, pass, starts, state, own } = openScreen();
  see();
  await pass(0);
  expect(starts()).toBe(1);
  // The first start and seven repeats make 8. The eighth expiry finds the limit reached and sets
  // the failure, with 1,440,000 ms waited in vain.
  for (let time = 1; time <= 8; time++) {
    run('expired');
    await pass(180_000);
  }
  expect(starts()).toBe(8);
  expect(state()).toMatchObject({ vainMs: 8 * 180_000, failure: expect.stringMatching(/^Nothing arrived/) });
  await own.again();
  expect([starts(), state()?.failure]).toEqual([9, '']);
});

test('whoever streams and changes settings again and again is never told that nothing came', async () => {
  const { see, run, pass, starts, state } = openScreen();
  see();
  await pass(0);
  // Twelve rounds go past the limit of 8 on purpose: each stream sets the count back to 0, so the
  // first start and 12 more make 13.
  for (let time = 1; time <= 12; time++) {
    see(ONLINE);
    run('done');
    see({ feeds: { main: OFF, vertical: OFF }, testHold: false });
    await pass(10_000);
  }
  expect([starts(), state()?.failure]).toEqual([13, '']);
});

/**
 * The platform has to be enabled, or `isOnAir` passes over it. 'waiting' is not on air by itself:
 * that case also needs the stream coming in and the relay enabled.
 */
const to = (state: string) => ({ destinations: [{ enabled: true, state }] });
test.each([
  ['live', { ...ONLINE, ...to('live') }],
  ['reconnecting', to('reconnecting')],
  ['held on the BRB screen', { feeds: { main: { ...OFF, holdingSince: 1 }, vertical: OFF } }],
  ['about to connect', { ...ONLINE, ...to('waiting') }],
])('nothing is asked for while a platform is %s', async (_, fields) => {
  const { see, pass, starts } = openScreen(fields);
  see();
  await pass(60_000);
  expect(starts()).toBe(0);
});

test('a test waits on when its screen is left; one that only follows a finished test does not', async () => {
  const waiting = openScreen();
  waiting.see();
  await waiting.pass(0);
  waiting.own.leave();
  expect(waiting.asked).toEqual(['start']);

  const again = openScreen();
  again.see();
  await again.pass(0);
  again.see(ONLINE);
  again.run('done');
  again.see({ feeds: { main: OFF, vertical: OFF }, testHold: false });
  await again.pass(10_000);
  again.own.leave();
  expect(again.asked).toEqual(['start', 'start', 'stop']);

  // A stream is coming in, but the run is 'checking' and not 'waiting', so leaving must not stop
  // it.
  const reading = openScreen(ONLINE);
  reading.run('checking');
  reading.own.leave();
  expect(reading.asked).toEqual([]);
});

test('a refused start waits for the streamer', async () => {
  const { see, refuse, pass, starts, state, own } = openScreen();
  refuse(true);
  see();
  // A whole minute brings no second try, because a failure blocks planning until `again` clears
  // it.
  await pass(60_000);
  expect([starts(), state()?.failure]).toEqual([1, expect.stringMatching(/Press Wait again/)]);
  refuse(false);
  await own.again();
  expect(state()).toMatchObject({ failure: '', isStarting: false });
});

test('only what has a button is said to be changed in OBS', () => {
  const found = (...ids: string[]) =>
    ({
      feeds: { main: { items: ids.map(id => ({ id, level: id === 'bitrate' ? 'warn' : 'fix' })) } },
    }) as never;
  // `bitrate` is only a warning, so it needs no button. `keyint` has one, `codec` has none, and
  // that alone makes the second answer false.
  expect([
    canFixAll(found('keyint', 'bitrate'), ['keyint', 'bitrate']),
    canFixAll(found('codec', 'bitrate'), ['bitrate']),
  ]).toEqual([true, false]);
});
