import { itemsOf } from '#shared/settings/rules.ts';
import { beforeNewBuild } from '../../services/buildId.ts';
import { windowMemory } from '../../services/stored.ts';

interface Deps<Item> {
  /** Ends when nothing is on screen any more, and lets nothing follow it. */
  finish: () => Promise<void>;
  waiting: () => readonly Item[];
}

/**
 * When the app is started anew, the page makes way for its new one: whatever is on screen comes to its end first, and
 * what waits then is left under this name for the page that takes its place.
 */
export function createHandover<Item>(name: string, { finish, waiting }: Deps<Item>) {
  let left = itemsOf(windowMemory.recallJson(name)) as Item[];
  windowMemory.forget(name);
  return {
    /** What the page before this one has left, once. */
    takeLeft() {
      const items = left;
      left = [];
      return items;
    },
    stop: beforeNewBuild(async () => {
      await finish();
      return () => void windowMemory.keepJson(name, [...left, ...waiting()]);
    }),
  };
}
