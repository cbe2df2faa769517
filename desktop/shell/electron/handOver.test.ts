/*
 * Runs the handover against a bare event emitter, once for each way it can end.
 */
import { EventEmitter } from 'node:events';
import { expect, test, vi } from 'vitest';
import { handOver } from './handOver.ts';

test('the app ends once macOS has the update, or has refused it', async () => {
  for (const [event, ...details] of [['update-downloaded'], ['error', new Error('no signature')]] as const) {
    const checkForUpdates = vi.fn();
    const squirrel = Object.assign(new EventEmitter(), { checkForUpdates });
    let ended = false;
    const going = handOver(squirrel).then(() => {
      ended = true;
    });
    // Lets promise callbacks that are already due run first, so a handover that ended too early
    // would show as `ended`.
    await new Promise(setImmediate);
    expect([checkForUpdates.mock.calls.length, ended]).toEqual([1, false]);
    squirrel.emit(event, ...details);
    await going;
  }
});
