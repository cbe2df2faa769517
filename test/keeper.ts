import { afterEach } from 'vitest';
import { createKeeper, type Keeper } from '../desktop/lib/keeper.ts';

const opened: Keeper[] = [];
afterEach(async () => {
  for (const keeper of opened.splice(0)) await keeper.flush();
});

/** As a start of the app opens it. Nothing of it waits for longer than the test. */
export function keeperIn(folder: string): Keeper {
  const keeper = createKeeper({ folder: () => folder });
  opened.push(keeper);
  return keeper;
}
