/*
 * Runs the waker on fake timers against a stubbed OBS with three browser sources, and checks which
 * of them it reloads.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createOverlayWaker } from './wakeOverlays.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('overlays of an OBS that was open before the app are loaded anew, once, and none that shows', async () => {
  const page = (path: string, port = 14563) => `http://127.0.0.1:${port}/${path}`;
  const urls: Record<string, string> = {
    Chat: page('?obs=1'),
    Alerts: page('?obs=alerts'),
    'Another tool': page('overlay', 8080),
  };
  const refreshed: string[] = [];
  const obs = {
    isConnected: () => true,
    elsewhere: () => '',
    listScenes: async () => [],
    listInputs: async () => Object.keys(urls).map(inputName => ({ inputName, inputKind: 'browser_source' })),
    request: async (_: string, { inputName = '' } = {}) => ({ inputSettings: { url: urls[inputName] } }),
    refreshBrowserSource: async (name: string) => void refreshed.push(name),
  };
  const pages = {
    // The alerts page is open in OBS, so its kind counts as loaded. The chat page is open only in
    // the app, with `obs: false`, so Chat counts as blank.
    open: () => [
      { kind: 'alerts', search: 'obs=alerts', obs: true, inApp: false },
      { kind: 'chat', search: 'obs=1', obs: false, inApp: true },
    ],
  };
  const waker = createOverlayWaker({ obs: obs as never, hub: { pages }, port: 14563 });
  waker.noteObs();
  await vi.advanceTimersByTimeAsync(20_000);
  expect(refreshed).toEqual([]);
  await vi.advanceTimersByTimeAsync(20_000);
  // At 40 seconds the timer of 30 has fired. Its handle is kept, so this second call sets no
  // other.
  waker.noteObs();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(refreshed).toEqual(['Chat']);
  waker.stop();
});
