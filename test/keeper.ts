import { createKeeper, type Keeper } from '../desktop/lib/keeper.ts';

const opened: Keeper[] = [];

/** As a start of the app opens it. Nothing of it waits for longer than the test. */
export function keeperIn(folder: string): Keeper {
  const keeper = createKeeper({ folder: () => folder });
  opened.push(keeper);
  return keeper;
}

/** As the end of the app does it. */
export async function saveAll() {
  for (const keeper of opened) await keeper.flush();
}
/** After each test: files that share a process share this module. */
export async function closeKeepers() {
  await saveAll();
  opened.length = 0;
}
