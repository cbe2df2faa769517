/*
 * Cancels a private test through endTest(false) and checks what the channel is told: isComing is
 * false when no feed is online, and true when one is or when the question fails.
 */
import { expect, test } from 'vitest';
import type { Feed } from '#shared/relay/destinations.ts';
import type { GateEvent } from './gate.ts';
import { createPrivateTest } from './privateTest.ts';

const nobody = async () => false;

test.each<[string, (feed: Feed) => Promise<boolean>, boolean]>([
  ['nobody streams', nobody, false],
  ['the vertical canvas begins to stream', async feed => feed === 'vertical', true],
  ['the media server is too busy to say', () => Promise.reject(new Error('timeout')), true],
])('a test that is cancelled while %s', async (_, isOnline, isComing) => {
  const told: GateEvent[] = [];
  const { endTest } = createPrivateTest({
    gate: { isPrivate: () => true },
    engine: {
      channel: { tell: (event: GateEvent) => told.push(event) },
      isOnline,
      status: () => ({ running: true }),
    } as never,
    tools: { arePresent: () => true },
    isEnabled: () => true,
    isLive: () => false,
    t: text => text,
  });
  await endTest(false);
  // Comparing the whole list also catches a second event.
  expect(told).toEqual([{ type: 'tested', isComing }]);
});
