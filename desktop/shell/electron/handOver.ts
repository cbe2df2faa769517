import { type EventEmitter, once } from 'node:events';

/** macOS unpacks the whole app and checks its signature. */
const LONGEST_MS = 60_000;

/**
 * What macOS has been handed, it installs at the next end of the app, whatever is asked of it until then. So it gets
 * an update only from the close that may install it, and the app stays until it has it.
 */
export async function handOver(squirrel: EventEmitter & { checkForUpdates(): void }) {
  const taken = once(squirrel, 'update-downloaded', { signal: AbortSignal.timeout(LONGEST_MS) });
  squirrel.checkForUpdates();
  // An update that macOS refuses waits for the next close.
  await taken.catch(error => console.warn('[updater] macOS took no update:', error.message));
}
