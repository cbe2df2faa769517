import { createHash } from 'node:crypto';
import { isText, itemsOf, own, toNumber } from '#shared/settings/rules.ts';
import type { Keeper } from '../../lib/keeper.ts';

/** Whoever is live again so soon after the app was closed still is. */
const SAME_LIVE_MS = 30 * 60_000;
const NOTED_MS = 60_000;

/** The link holds a key. */
const nameOf = (url: string) => createHash('sha256').update(url).digest('hex').slice(0, 16);

/** What the app has had of a live, for a restart in the middle of it. */
export function createRumbleHeard(keeper: Keeper) {
  let link = '';
  /** When the live was seen last; 0 when it is over. */
  let at = 0;
  let keys: () => readonly string[] = () => [];
  const file = keeper.file({
    name: 'rumble-heard.json',
    area: 'rumble',
    stage: 'heard',
    holds: 'object',
    content: () => ({ link, at, keys: keys() }),
  });
  let saved = file.load();
  // What an older version has heard since, or a damaged file had held, would count again.
  if (keeper.isAfterOlder() || file.isWaiting()) saved = null;

  return {
    /** Null where nothing goes on. Switched off and on again later, it is a first connection. */
    before(url: string): string[] | null {
      const goesOn =
        Date.now() - toNumber(own(saved, 'at')) < SAME_LIVE_MS && own(saved, 'link') === nameOf(url);
      return goesOn ? itemsOf(own(saved, 'keys')).filter(isText) : null;
    },
    note(url: string, heard: () => readonly string[], { live, isNew }: { live: boolean; isNew: boolean }) {
      const now = live ? Date.now() : 0;
      if (!isNew && Math.abs(now - at) < NOTED_MS) return;
      link = nameOf(url);
      keys = heard;
      saved = null;
      at = now;
      file.changed();
    },
  };
}
export type RumbleHeard = ReturnType<typeof createRumbleHeard>;
