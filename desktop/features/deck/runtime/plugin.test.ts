/*
 * Checks that waiting commands are handed over once, and dropped when the plugin has been silent
 * too long.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { createPluginLink } from './plugin.ts';

afterEach(() => vi.useRealTimers());

test('what waits for a plugin that is gone is never done the next evening', () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  const plugin = createPluginLink();
  plugin.heard({ devices: [{ name: 'XL', type: 2 }, 'odd'] });
  expect(plugin.devices()[0]).toEqual({ name: 'XL', type: 2 });
  plugin.command({ type: 'showProfile' });
  plugin.command({ type: 'showProfile' });
  expect(plugin.heard({})).toHaveLength(1);
  plugin.command({ type: 'showProfile' });
  // A minute is far beyond the five seconds after which the link counts as gone.
  vi.advanceTimersByTime(60_000);
  expect([plugin.connected(), plugin.devices()]).toEqual([false, []]);
  // The second answer shows that the command was dropped, not just held back.
  expect([plugin.heard({}), plugin.heard({})]).toEqual([[], []]);
});
