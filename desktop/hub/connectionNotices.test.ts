/*
 * Feeds connection states into the real status and notice code and checks which notices are open
 * after some time. The clock is faked, so minutes pass at once, and `tell` keeps `open` up to date
 * as notices come and settle. `told` collects the statuses that are broadcast.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ConnectionState, ConnectionStatus } from '#shared/records.ts';
import { createConnectionNotices } from './connectionNotices.ts';
import { createConnectionStatus } from './connectionStatus.ts';

const MINUTE = 60_000;
const open = new Map<string, string>();
/**
 * Not emptied between tests, so only its last entry is looked at.
 */
const told: ConnectionStatus[] = [];
let statuses: ReturnType<typeof createConnectionStatus>;
const say = (platform: string, state: ConnectionState, more = {}) =>
  statuses.onStatus({ platform, state, ...more });

beforeEach(() => {
  // Comes before the statuses are created, so that their timers run on the faked clock.
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockImplementation(() => {});
  open.clear();
  const tell = (moment: string, news: unknown) => {
    if (moment === 'noticeSettled') open.delete(news as string);
    if (moment === 'notice') {
      const { dedupKey, body } = news as { dedupKey: string; body: string };
      open.set(dedupKey, body);
    }
  };
  const t = (text: string) => text;
  statuses = createConnectionStatus({
    tell: tell as never,
    broadcast: ((_: string, { status }: { status: ConnectionStatus }) => void told.push(status)) as never,
    notices: createConnectionNotices({ tell: tell as never, t }),
    live: () => ({ set: () => {}, forget: () => {}, feedViewerGoal: () => {} }),
    onEvent: () => {},
    adapter: () => null,
    quietly: (_, step) => step(),
  });
});
afterEach(() => {
  // Stopped while the clock is still faked, so that no timer is left behind for the next test.
  statuses.stop();
  vi.useRealTimers();
});

test('only a refused key asks for a new sign-in, and a lost line is told once it stays lost', () => {
  say('twitch', 'connected');
  say('twitch', 'reconnecting', { error: 'getaddrinfo ENOTFOUND id.twitch.tv', attempt: 3 });
  expect(open.size).toBe(0);
  vi.advanceTimersByTime(MINUTE);
  expect([...open.keys()]).toEqual(['lost:twitch']);
  expect(open.get('lost:twitch')).not.toContain('ENOTFOUND');
  say('twitch', 'needs_auth');
  // Trying again after a refused key must not open a second notice: the sign-in is what is
  // missing.
  say('twitch', 'reconnecting');
  vi.advanceTimersByTime(MINUTE);
  expect([...open.keys()]).toEqual(['auth_fail:twitch']);
  say('twitch', 'connected');
  expect(open.size).toBe(0);
  // The next time it says nothing of itself.
  say('twitch', 'reconnecting');
  vi.advanceTimersByTime(MINUTE);
  expect(open.get('lost:twitch')).toMatch(/^Follows/);
});

test('a connection that keeps dropping is unstable until it has been quiet, and one that catches up never is', () => {
  // Both drop three times, but only Kick connects again afterwards. YouTube is left reconnecting
  // and is not called unstable.
  for (let drops = 0; drops < 3; drops++) {
    for (const platform of ['kick', 'youtube']) {
      say(platform, 'connected');
      say(platform, 'disconnected');
      say(platform, 'reconnecting');
    }
  }
  say('kick', 'connected');
  expect([...open.keys()]).toEqual(['unstable:kick']);
  expect(told.at(-1)).toMatchObject({ platform: 'kick', unstable: true, recentReconnects: 3 });
  // Six quiet minutes are enough to settle the notice and broadcast the connection as stable.
  vi.advanceTimersByTime(6 * MINUTE);
  expect(open.size).toBe(0);
  expect(told.at(-1)).toMatchObject({ platform: 'kick', state: 'connected', unstable: false });
});
