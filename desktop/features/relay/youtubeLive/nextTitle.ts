import { own, toText } from '#shared/settings/rules.ts';
import type { Keeper } from '../../../lib/keeper.ts';

/** What the streamer has called the next stream, or this one, while YouTube has no broadcast yet that could be called so. */
export function createNextTitle(keeper: Keeper) {
  const file = keeper.file({
    name: 'relay/youtube-title.json',
    area: 'relay',
    content: () => ({ title }),
  });
  let title = toText(own(file.load(), 'title'));
  return {
    get: () => title,
    set(next: string) {
      if (next === title) return;
      title = next;
      file.edited();
    },
  };
}
export type NextTitle = ReturnType<typeof createNextTitle>;
