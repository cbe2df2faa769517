/*
 * Runs changed and then ended against one stubbed OBS and counts the sessions closed. An OBS on
 * this PC that sends nothing, with no feed online, ends the private test; one on another PC proves
 * nothing, so the test goes on.
 */
import { expect, test } from 'vitest';
import { createObsMoments } from './moments.ts';

const NOBODY = { online: false };

test.each([
  ['', true],
  ['192.168.1.20:4455', false],
])('a private test whose line broke, and an idle OBS at "%s": it is over, %s', async (elsewhere, isOver) => {
  let ends = 0;
  const moments = createObsMoments({
    gate: { isPrivate: () => true },
    engine: {
      channel: { status: () => ({ feeds: { main: NOBODY, vertical: NOBODY } }) },
      endSession: () => void ends++,
      isTurnedAway: () => false,
    },
    feeder: { catchUp: async () => {}, noteOpened() {}, readTarget: async () => {} },
    obs: {
      isConnected: () => true,
      elsewhere: () => elsewhere,
      output: { known: () => null },
      getStreamStatus: async () => ({ outputActive: false, outputReconnecting: false }),
    },
    // With protection off, follow never needs output.read, which this stub lacks.
    inForce: () => ({ enabled: true, protection: false, ingestApp: 'obs' }),
    isVideoOn: () => false,
    onFormat() {},
    publish() {},
  } as never);
  await moments.changed();
  expect(ends > 0).toBe(isOver);
  // With an address set, ended skips its own endSession as well.
  await moments.ended();
  expect(ends > 0).toBe(isOver);
});
