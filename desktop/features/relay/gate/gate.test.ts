/*
 * Plays whole evenings of a stream against the pure gate functions and checks the phase of the
 * main feed at the end. Each evening keeps its own gate and clock, and its steps return the
 * evening itself, so that a row of a table reads as a chain of events. The chains run while the
 * tables are built, before the first test starts; the tests then read or extend them.
 */
import { expect, test } from 'vitest';
import type { Feed } from '#shared/relay/destinations.ts';
import { type GateEvent, nextGate, openGate, phaseOf } from './gate.ts';

const MINUTE = 60_000;
const BOTH: readonly Feed[] = ['main', 'vertical'];

/** A main feed with disconnect protection: without the program, the clip is there. */
function openEvening() {
  let gate = openGate();
  // The clock starts far above 0, because the gate reads a 0 in heldSince and endToldAt as "not
  // set".
  let at = 1_000_000;
  const tell = (event: GateEvent) => {
    gate = nextGate(gate, event);
  };
  // Time moves on before the look, so `ms` is the gap since the last event. The vertical feed is
  // never online here; whatever is private or over follows from the main feed alone.
  function look(online: boolean, live: boolean, ms: number) {
    at += ms;
    const feeds = { main: { ready: true, online }, vertical: { ready: true, online: false } };
    tell({ type: 'seen', feeds, live: live ? ['main'] : [], holdMs: 5 * MINUTE, at });
    return evening;
  }
  const evening = {
    test: (isLive = false) => {
      tell({ type: 'test', until: at + 3 * MINUTE, isLive });
      return evening;
    },
    streams: ({ live = false, ms = 2000 } = {}) => look(true, live, ms),
    isGone: (ms = 2000) => look(false, false, ms),
    hears: (event: GateEvent) => {
      tell(event);
      return evening;
    },
    // Leaves the clock where it is. The next look comes 2 seconds later by default, well inside
    // the 15 seconds in which a told end counts.
    stops: () => evening.hears({ type: 'stopped', feeds: BOTH, at }),
    phase: () => phaseOf(gate, 'main'),
  };
  return evening;
}
const RESET: GateEvent = { type: 'reset' };
const GO_LIVE: GateEvent = { type: 'goLive' };
/**
 * With `isComing` false, this only clears the wait; a gate that a stream has already made private
 * stays private.
 */
const TESTED: GateEvent = { type: 'tested', isComing: false };

test.each<[string, ReturnType<typeof openEvening>, string]>([
  ['a test that waits', openEvening().test().streams(), 'private'],
  ['a test over a stream that went nowhere', openEvening().streams().test(), 'private'],
  ['a check of a stream that platforms have', openEvening().streams({ live: true }).test(true), 'public'],
  ['a test that is cancelled', openEvening().test().hears(TESTED).streams(), 'public'],
  [
    'a test that is cancelled while its stream begins',
    openEvening().test().hears({ type: 'tested', isComing: true }).streams(),
    'private',
  ],
  [
    'a test that nothing came to in its time',
    openEvening()
      .test()
      .isGone(4 * MINUTE)
      .streams(),
    'public',
  ],
  ['a line that broke', openEvening().test().streams().hears(TESTED).isGone().streams(), 'private'],
  [
    'a line that broke for longer than the next test waits',
    openEvening()
      .test()
      .streams()
      .isGone()
      .test()
      .isGone(9 * MINUTE)
      .streams(),
    'private',
  ],
  ['a media server that crashed', openEvening().test().streams().hears(RESET).streams(), 'private'],
  ['"Go live"', openEvening().test().streams().hears(GO_LIVE).streams(), 'public'],
  ['an end, told first', openEvening().test().streams().hears(TESTED).stops().isGone().streams(), 'public'],
  ['an end, seen first', openEvening().test().streams().hears(TESTED).isGone().stops().streams(), 'public'],
  [
    'an end that was none',
    openEvening().test().streams().hears(TESTED).stops().streams({ ms: 20_000 }).isGone().streams(),
    'private',
  ],
])('after %s, the stream is %s', (_, evening, phase) => {
  expect(evening.phase()).toBe(phase);
});

// Each row gets one more look without a stream, 2 seconds later. Only a feed that a platform had,
// with no test and no end told, goes on as held.
test.each<[string, ReturnType<typeof openEvening>, string]>([
  ['one that platforms had', openEvening().streams({ live: true }), 'held'],
  ['one that went nowhere', openEvening().streams(), 'off'],
  ['a test', openEvening().test().streams(), 'off'],
  ['one that the streamer ended', openEvening().streams({ live: true }).stops(), 'off'],
  ['one that became public', openEvening().test().streams().hears(GO_LIVE).streams({ live: true }), 'held'],
])('of the streams that break off, %s is %s', (_, evening, phase) => {
  expect(evening.isGone().phase()).toBe(phase);
});

// The hold counts from the first look without the stream: after 4 minutes it stands, and at
// exactly 5 it is over, since the limit itself is excluded. A test drops a held feed at once, and
// cancelling that test doesn't bring the clip back.
test('a hold ends with its time, and a test that begins in it takes the clip from the platforms', () => {
  const evening = openEvening().streams({ live: true }).isGone();
  expect(evening.isGone(4 * MINUTE).phase()).toBe('held');
  expect(evening.isGone(MINUTE).phase()).toBe('off');
  const tested = openEvening().streams({ live: true }).isGone().test().hears(TESTED);
  expect([tested.phase(), tested.isGone().phase()]).toEqual(['off', 'off']);
});
