/*
 * Checks the activity slot, the like tally and the sorting of connection troubles without drawing
 * anything. The slot runs on timers, so each test gets fake ones, and time passes only where a
 * test advances it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ConnectionStatus, PlatformEvent } from '#shared/records.ts';
import { type Activity, createActivitySlot, createLikeTally } from './activity.ts';
import { connectionTroubles } from './troubles.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const event = (type: string, user: string, value = 1): PlatformEvent => ({
  kind: 'event',
  platform: 'tiktok',
  type,
  user,
  value,
});

test('viewers who come are shown one after the other, and nobody twice', () => {
  let shown: Activity | null = null;
  const add = createActivitySlot(activity => {
    shown = activity;
  });
  const now = () => shown && `${shown.event.type} ${shown.event.user}${shown.isLeaving ? ' leaves' : ''}`;
  // The second Ann equals the one shown, whatever the case, and the second Bob equals the last in
  // line, so both are dropped. Ann's follow is of another type and waits its turn.
  for (const user of ['Ann', 'ann', 'Bob', 'Bob']) add(event('join', user));
  add(event('follow', 'Ann'));
  const seen = [now()];
  // Each 2800 ends one card. The third finds nobody waiting, so the follow leaves, and 320 later
  // the slot is empty.
  for (const ms of [2800, 2800, 2800, 320]) {
    vi.advanceTimersByTime(ms);
    seen.push(now());
  }
  expect(seen).toEqual(['join Ann', 'join Bob', 'follow Ann', 'follow Ann leaves', null]);
});

test('every fifteenth like of a viewer counts', () => {
  const isEnough = createLikeTally();
  // The third 5 makes 15 and clears the tally; 14 then stays below, and 1 more completes the next
  // 15.
  const likes = [5, 5, 5, 14, 1].map(value => isEnough(event('like', 'Ann', value)));
  expect(likes).toEqual([false, false, true, false, true]);
});

test('a platform is missed once it was there, and only one that is wanted', () => {
  const status = (platform: string, fields: Partial<ConnectionStatus>) =>
    [platform, { platform, state: 'connected', ...fields } as ConnectionStatus] as const;
  const statuses = Object.fromEntries([
    status('twitch', { state: 'reconnecting', unstable: true }),
    status('kick', { state: 'error' }),
    status('tiktok', { unstable: true }),
    status('youtube', { state: 'error' }),
  ]);
  // Twitch is unstable as well but counts only as lost, Kick is switched off, and YouTube was
  // never connected, so its error is no loss.
  const { lost, unstable } = connectionTroubles(statuses, new Set(['twitch', 'kick', 'tiktok']), {
    kick: false,
  });
  expect([lost, unstable].map(list => list.map(({ platform }) => platform))).toEqual([
    ['twitch'],
    ['tiktok'],
  ]);
});
