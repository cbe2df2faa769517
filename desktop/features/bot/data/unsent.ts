import { randomUUID } from 'node:crypto';
import { itemsOf, membersOf, own, toText } from '#shared/settings/rules.ts';
import { wholeOf } from './numbers.ts';
import type { Change } from './viewers.ts';

type Changes = Map<string, Change>;

/** Runs that are told apart. Without an account there is no end of them. */
const EARLIER_MAX = 20;

/** What the streamer's account has not heard of yet, under the id by which it counts once. */
export interface Unsent {
  batch: string;
  changes: Changes;
}

const readChanges = (saved: unknown): Changes =>
  new Map(
    Object.entries(membersOf(saved))
      .map(([login, change]) => {
        return [
          login,
          { points: wholeOf(own(change, 'points')), watch: wholeOf(own(change, 'watch')) },
        ] as const;
      })
      .filter(([, { points, watch }]) => points !== 0 || watch !== 0),
  );

/** Notes a change; what comes back to nothing is none. */
export function note(changes: Changes, name: string, { points, watch }: Change) {
  const noted = changes.get(name);
  const change = { points: (noted?.points ?? 0) + points, watch: (noted?.watch ?? 0) + watch };
  if (change.points || change.watch) changes.set(name, change);
  else changes.delete(name);
}

/**
 * Each run has a batch of its own. Somebody may open a copy of the folder on another PC: what both hold counts once by
 * its id, and what each adds counts beside it.
 */
export function readUnsent(file: { changes?: unknown; batch?: unknown; earlier?: unknown }) {
  const earlier: Unsent[] = itemsOf(file.earlier).map(one => ({
    batch: toText(own(one, 'batch')),
    changes: readChanges(own(one, 'changes')),
  }));
  const last = readChanges(file.changes);
  for (const { changes } of earlier) {
    for (const [login, { points, watch }] of changes) note(last, login, { points: -points, watch: -watch });
  }
  if (last.size > 0) earlier.push({ batch: toText(file.batch) || randomUUID(), changes: last });
  const oldest = earlier.splice(0, earlier.length - EARLIER_MAX);
  for (const { changes } of oldest)
    for (const [login, change] of changes) note(earlier[0]!.changes, login, change);
  return { earlier, batch: randomUUID(), changes: new Map<string, Change>() };
}

/** `changes` holds all of them, as older versions read it. */
export function writeUnsent({ earlier, batch, changes }: { earlier: Unsent[] } & Unsent) {
  const all: Changes = new Map(changes);
  for (const one of earlier) for (const [login, change] of one.changes) note(all, login, change);
  const written = earlier.map(one => ({ ...one, changes: Object.fromEntries(one.changes) }));
  return { changes: all, batch, earlier: written };
}
