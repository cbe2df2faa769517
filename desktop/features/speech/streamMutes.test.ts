/*
 * Plays three runs of the app over one user data folder to show when stream mutes outlive a
 * restart. Only the clock is moved between runs; what one run knows of the last comes through the
 * store's saved settings.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { newUserData, storeIn } from '../../../test/store.ts';
import { createStreamMutes } from './streamMutes.ts';

let home: ReturnType<typeof newUserData>;
beforeEach(() => {
  // Date alone is faked, as the mute deadline is reckoned from it; real timers go on running.
  vi.useFakeTimers({ toFake: ['Date'] });
  home = newUserData();
});
afterEach(() => {
  vi.useRealTimers();
  home.remove();
});

/** The app, started once more. */
function start() {
  const store = storeIn(home.userData);
  store.init();
  const mutes = createStreamMutes({ store, onEnded() {} });
  mutes.start();
  const quit = () => {
    // Stop comes first, since it sets the deadline that flushNow then has to save.
    mutes.stop();
    store.flushNow();
  };
  return { end: mutes.end, quit, store, muted: () => store.settings.nativeTts.voiceGate.mutedUsers };
}

test('who is muted for this stream is read on the next one, also when the app was closed before its end', () => {
  const first = start();
  first.store.updateSettings({ nativeTts: { voiceGate: { mutedUsers: ['bob'], minSessionChats: 3 } } });
  first.quit();
  // Ten minutes are within the 15 that a restart may take, so bob stays muted.
  vi.advanceTimersByTime(10 * 60_000);
  const second = start();
  expect(second.muted()).toEqual(['bob']);
  second.end();
  expect(second.muted()).toEqual([]);

  second.store.updateSettings({ nativeTts: { voiceGate: { mutedUsers: ['cat'] } } });
  second.quit();
  // Twenty minutes are past the deadline, so start ends the mutes, while minSessionChats from the
  // first run stays.
  vi.advanceTimersByTime(20 * 60_000);
  const third = start();
  expect(third.store.settings.nativeTts.voiceGate).toMatchObject({ mutedUsers: [], minSessionChats: 3 });
});
