/*
 * Checks when a cancelled private test is really reported as over. A fake engine records what the
 * channel is told, while each test swaps the answers about who streams and whether the media
 * server runs. The gate says private throughout, so that settling has to ask about every feed.
 */
import { beforeEach, expect, test } from 'vitest';
import type { Feed } from '#shared/relay/destinations.ts';
import type { GateEvent } from './gate.ts';
import { createPrivateTest } from './privateTest.ts';

let told: GateEvent[];
let isOnline: (feed: Feed) => Promise<boolean>;
let running: boolean;
let relay: ReturnType<typeof createPrivateTest>;

beforeEach(() => {
  [told, running] = [[], true];
  relay = createPrivateTest({
    gate: { isPrivate: () => true },
    engine: {
      channel: { tell: (event: GateEvent) => told.push(event) },
      // Reads the variable at the time of the call, so a test can change the answer after the
      // relay was made.
      isOnline: (feed: Feed) => isOnline(feed),
      status: () => ({ running }),
    } as never,
    tools: { arePresent: () => true },
    isEnabled: () => true,
    isLive: () => false,
    t: text => text,
  });
});
const nobody = async () => false;
/**
 * A rejected look means "unknown", which is not the same as nobody streaming.
 */
const silence = () => Promise.reject(new Error('timeout'));
const tested = (isComing: boolean) => ({ type: 'tested', isComing });

test.each<[string, (feed: Feed) => Promise<boolean>, boolean]>([
  ['nobody streams', nobody, false],
  ['the vertical canvas begins to stream', async feed => feed === 'vertical', true],
])('a test that is cancelled while %s', async (_, look, isComing) => {
  isOnline = look;
  await relay.endTest(false);
  expect(told).toEqual([tested(isComing)]);
});

test('a cancelled test stands until the media server can say who streams, or is gone', async () => {
  isOnline = silence;
  await relay.endTest(false);
  await relay.settle();
  expect(told).toEqual([]);
  isOnline = nobody;
  await relay.settle();
  // The second settle finds nothing left to end, so the event is told once.
  await relay.settle();
  expect(told).toEqual([tested(false)]);

  isOnline = silence;
  await relay.endTest(false);
  running = false;
  await relay.settle();
  expect(told).toEqual([tested(false), tested(false)]);
});

// Both beginTest and "Go live" drop the pending end. If they didn't, a late "tested" would follow
// and cut the new test's wait short.
test('a cancelled test that still stands takes neither the next one nor "Go live" along', async () => {
  isOnline = silence;
  await relay.endTest(false);
  relay.beginTest(5);
  isOnline = nobody;
  await relay.settle();
  isOnline = silence;
  await relay.endTest(false);
  await relay.endTest(true);
  isOnline = nobody;
  await relay.settle();
  expect(told.map(({ type }) => type)).toEqual(['test', 'goLive']);
});
