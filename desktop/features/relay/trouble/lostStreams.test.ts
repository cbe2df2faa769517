/*
 * Runs the stream follower together with the real alerts on a mocked clock and collects what the
 * streamer would read. Tests change the shared state between looks; the gate, the feed and the OBS
 * link all read from it. A look hands over only what was told since the one before.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import type { Feed } from '#shared/relay/destinations.ts';
import { t, tp } from '../../../../src/i18n/node.ts';
import { createAlerts } from './alerts.ts';
import { createLostStreams } from './lostStreams.ts';

/**
 * Longer than the one second that a hold must last before it is told, so a hold that begins just
 * before one look is told at the next.
 */
const LOOK_MS = 2000;

/** A stream whose picture comes and goes, and what the streamer is told of it. */
function watch() {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const told: string[] = [];
  // A heldSince of 0 means that nothing is held: the gate is public and the feed online.
  const state = { heldSince: 0, isLinked: true };
  const alerts = createAlerts({
    broadcast() {},
    emit() {},
    notifications: {
      add({ title, body, link }) {
        expect(link).toEqual({ tab: 'home' });
        told.push(`${title}: ${body}`);
        return null;
      },
      resolveByKey(key) {
        told.push(`${key} is over`);
        return null;
      },
    },
    t,
  });
  // Drops whatever was told while the alerts were being created.
  told.splice(0);
  const streams = createLostStreams({
    gate: { phase: () => (state.heldSince ? 'held' : 'public'), heldSince: () => state.heldSince },
    alerts,
    reports: { follow() {} },
    now: () => ({
      feeds: { main: { online: !state.heldSince, holdingSince: state.heldSince } },
      destinations: [{ state: 'live' }],
      ingestApp: 'obs',
      source: 'obs',
      holdMs: 5 * 60_000,
    }),
    destinations: () =>
      (['main', 'vertical'] as Feed[]).map(feed => ({
        platform: feed === 'main' ? 'twitch' : 'tiktok',
        name: '',
        enabled: true,
        feed,
      })),
    obs: { isConnected: () => state.isLinked, elsewhere: () => '' },
    t,
    tp,
  } as never);
  return {
    state,
    streams,
    look() {
      // The clock moves on after the look, so the time that passes counts for the next one.
      streams.follow();
      vi.advanceTimersByTime(LOOK_MS);
      return told.splice(0);
    },
  };
}

test.each([
  ['closed or crashed', false],
  ['dropped', true],
])('viewers who wait for an OBS that %s are told of once, and no more once it is back', (what, isOpen) => {
  const { state, look } = watch();
  look();
  [state.heldSince, state.isLinked] = [Date.now(), isOpen];
  // An ordinary end may be told only now.
  expect(look()).toEqual([]);
  // The hold is 2000 ms old by now. The link was last seen 4 seconds ago, within the 60 that make
  // it a crash; with the link still open, it is a drop.
  expect(look()).toEqual([`OBS ${what}: Viewers see your BRB screen, and wait up to 5 minutes.`]);
  expect(look()).toEqual([]);
  state.heldSince = 0;
  expect(look()).toEqual(['local:held is over']);
});

test('viewers who were sent home are told of once, on whichever platforms they were', () => {
  const { state, streams, look } = watch();
  state.heldSince = Date.now();
  // The first look comes too early and the second tells of the hold; both are emptied here so that
  // the last one shows the end alone.
  look();
  look();
  streams.holdOver(['main', 'vertical']);
  expect(look()).toEqual(["Your stream ended: Your stream didn't come back, so it ended on Twitch, TikTok."]);
});
