/*
 * Runs the liveness store, the reconnect watch and the wake-up helper on fake timers, with no real
 * waiting. Hooks write short words into lists, and the tests compare those lists, so the order of
 * the calls is checked along with their number. Time is mostly stepped to just before a limit and
 * then over it, which pins the limit to the millisecond. Each test builds its own objects, but
 * steps within a test build on each other and can't be reordered.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createLiveEventGate } from './liveEventGate.ts';
import { createLiveness } from './liveness.ts';
import { createReconnectWatch } from './reconnectWatch.ts';
import { createWake } from './wake.ts';

const MINUTE = 60_000;

// The clock stands still unless a test moves it, which is why startedAt can be compared with
// Date.now() exactly.
beforeEach(() => void vi.useFakeTimers({ now: 1_700_000_000_000 }));
afterEach(() => void vi.useRealTimers());

/**
 * All four hooks share one list, which shows their order across hooks. Reading it through `told`
 * also empties it, so an expectation covers only what happened since the one before.
 */
function track() {
  const calls: string[] = [];
  const liveness = createLiveness({
    onLive: platform => calls.push(`${platform} live`),
    onOffline: platform => calls.push(`${platform} offline`),
    onSession: edge => calls.push(edge),
    onChange: () => calls.push('change'),
  });
  /** What was told since the last look. */
  const told = () => calls.splice(0).join(', ');
  return { ...liveness, told };
}

const wait = (ms: number) => vi.advanceTimersByTime(ms);

it('takes a stream that was already running for no go-live', () => {
  const { set, told, snapshot } = track();
  // First heard of and live in the same moment counts as catching up: the session becomes active,
  // but neither "start" nor "twitch live" is told.
  set('twitch', { live: true, viewerCount: 12.7, source: 'stream' });
  expect(told()).toBe('change');
  expect(snapshot().session).toEqual({ active: true, startedAt: Date.now() });
  expect(snapshot().platforms.twitch).toEqual({
    live: true,
    viewerCount: 12,
    startedAt: Date.now(),
    source: 'stream',
  });

  set('tiktok', { live: false });
  // One millisecond over the 90 seconds of grace. The session is already active through twitch, so
  // "start" is missing from what follows.
  wait(90_001);
  set('tiktok', { live: true });
  expect(told()).toBe('tiktok live, change');
  set('tiktok', { live: true, viewerCount: 0 });
  expect(told()).toBe('');
});

it('believes the platform at once, and a chat connection only when it stays down', () => {
  const { set, told, isLive, anyLive } = track();
  set('tiktok', { live: false });
  wait(2 * MINUTE);
  set('tiktok', { live: true });
  expect(told()).toBe('start, tiktok live, change');

  // No source was given, so it is still "connector" and the drop is held back for two minutes.
  set('tiktok', { live: false });
  wait(MINUTE);
  // A repeated "not live" must not restart the wait: 60,000 + 59,999 ms after the first one the
  // platform is still live, and 1 ms later it is offline. The one "change" comes from the viewer
  // count.
  set('tiktok', { live: false, viewerCount: 5 });
  wait(59_999);
  expect([told(), isLive('tiktok')]).toEqual(['change', true]);
  wait(1);
  expect(told()).toBe('tiktok offline, change');
  // The three minutes to the end of the session start when the platform is judged offline, not at
  // the first report of the drop.
  wait(3 * MINUTE);
  expect([told(), anyLive()]).toEqual(['end, change', false]);

  set('tiktok', { live: true });
  told();
  set('tiktok', { live: false });
  // Coming back cancels the held drop, so ten minutes later nothing has been told.
  set('tiktok', { live: true });
  wait(10 * MINUTE);
  expect(told()).toBe('');
  set('tiktok', { live: false, confirmed: true });
  expect(told()).toBe('tiktok offline, change');
});

it('keeps one stream while any platform comes back in time', () => {
  const { set, forget, told, snapshot, totalViewers, dispose } = track();
  set('twitch', { live: false, source: 'stream' });
  wait(2 * MINUTE);
  set('twitch', { live: true, viewerCount: 30 });
  const { startedAt } = snapshot().session;
  // The source stays "stream" from the first report, so this drop counts at once and starts the
  // three minutes to the session's end.
  set('twitch', { live: false });
  wait(2 * MINUTE);
  // Kick arrives after two of those three minutes and stops the timer. It is new, so only "change"
  // is told, and the session keeps its first startedAt.
  set('kick', { live: true, viewerCount: 7, source: 'stream' });
  wait(10 * MINUTE);
  expect(told()).toBe('change, start, twitch live, change, twitch offline, change, change');
  expect(snapshot().session).toEqual({ active: true, startedAt });

  set('twitch', { live: true, viewerCount: 30 });
  // A platform that isn't live has its count set to 0 and is left out of the sources, so the 500
  // never shows: 30 + 7 = 37.
  set('youtube', { live: false, viewerCount: 500 });
  expect(totalViewers()).toEqual({
    total: 37,
    sources: [
      { platform: 'twitch', viewerCount: 30 },
      { platform: 'kick', viewerCount: 7 },
    ],
  });
  expect(totalViewers({ twitch: false }).total).toBe(7);
  told();
  // Kick still holds the session here. Forgetting it too starts the end timer, and an unknown name
  // does nothing, not even a "change".
  forget('twitch');
  forget('kick');
  forget('unknown');
  wait(3 * MINUTE);
  expect(told()).toBe('change, change, end, change');
  dispose();
});

it('announces a stream once, not when the app catches up or a connection comes back', () => {
  const gate = createLiveEventGate();
  let state = 'idle';
  const report = (minute: number, next: string, platform = 'tiktok') => {
    vi.setSystemTime(1_700_000_000_000 + minute * MINUTE);
    const was = state === 'connected';
    state = next;
    gate.note(platform, next as 'idle', was);
    return next === 'connected' && !was && gate.shouldEmit(platform);
  };
  expect(report(0, 'connecting')).toBe(false);
  expect(report(1, 'connected')).toBe(false);
  report(20, 'reconnecting');
  expect(report(25, 'connected')).toBe(false);
  report(40, 'idle');
  expect(report(50, 'connected')).toBe(true);
  report(60, 'idle');
  expect(report(69.9, 'connected')).toBe(false);
  report(80, 'idle', 'twitch');
  expect(report(100, 'connected', 'twitch')).toBe(false);
});

it('calls a connection unstable after three real drops, and calms down again', () => {
  const watch = createReconnectWatch();
  const calls: string[] = [];
  const report = (state: string, reason?: string) =>
    watch.track(
      { platform: 'tiktok', state: state as 'idle', reason },
      { onUnstable: drops => calls.push(`unstable ${drops}`), onStable: () => calls.push('stable') },
    );
  // Retrying while nobody is live is waiting.
  for (let tries = 0; tries < 5; tries++) report('reconnecting');
  report('connected');
  // Going offline is no drop, so the retry after it leaves the count at 0.
  report('error', 'offline');
  expect(report('reconnecting')).toEqual({ unstable: false, count: 0 });

  for (let drops = 1; drops <= 4; drops++) {
    report('connected');
    report('disconnected');
    report('reconnecting');
    // Two "reconnecting" in a row belong to one drop, so the count follows the rounds. The fourth
    // round is past the limit but isn't announced again.
    expect(report('reconnecting').count).toBe(drops);
  }
  expect(calls).toEqual(['unstable 3']);
  // At exactly five minutes it is still unstable; one more millisecond brings the calm.
  wait(5 * MINUTE);
  expect(report('connected').unstable).toBe(true);
  wait(1);
  expect(report('connected')).toEqual({ unstable: false, count: 0 });
  expect(calls).toEqual(['unstable 3', 'stable']);
});

it('wakes every connector after sleep, whatever one of them does', () => {
  // Replaced by the listener that createWake hands to `on`, so the test can play the system's
  // wake-up itself.
  let resume = () => {};
  const wake = createWake({
    on: (_, listener) => {
      resume = listener as () => void;
      return () => {};
    },
  });
  const calls: string[] = [];
  wake.onWake('twitch alerts', () => calls.push('old'));
  wake.onWake('tiktok chat', () => {
    throw new Error('no network');
  });
  wake.onWake('youtube chat', () => calls.push('youtube'));
  // The same name again replaces the first callback and keeps its place: "old" is never called,
  // and twitch still comes before youtube.
  wake.onWake('twitch alerts', () => calls.push('twitch'));
  resume();
  wait(2999);
  expect(calls).toEqual([]);
  wait(1);
  expect(calls).toEqual(['twitch', 'youtube']);
  // This wake-up is still inside its three seconds when stop is called, so it reaches nobody.
  resume();
  wake.stop();
  wait(5000);
  expect(calls).toHaveLength(2);
});
