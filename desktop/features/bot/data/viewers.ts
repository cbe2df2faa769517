import { isObject, itemsOf, membersOf, own, toText } from '#shared/settings/rules.ts';
import { wholeOf } from './numbers.ts';

/** What one viewer has earned. Replaced, never changed: it may be on its way to the disk. */
export interface SavedViewer {
  /** As `loginKey` writes it: by it, the streamer's account and every list know them. */
  name: string;
  /** Missing for who never had any. */
  points?: number;
  /** In seconds. */
  watch?: number;
  /** Another viewer of this name came first, and the account tells them apart by nothing else. */
  isLocal?: true;
  /** Where others of this name write: there was one balance for all of them, and some of it may be theirs. */
  alsoOn?: string[];
}

/** How much somebody's figures changed. */
export interface Change {
  points: number;
  watch: number;
}

export interface SavedViewers {
  /** By viewer, as `viewerOf` names them. */
  viewers: Map<string, SavedViewer>;
  /** By name, what has changed in this run that the streamer's account has not heard of yet. */
  changes: Map<string, Change>;
}

export const amountOf = (value: unknown) => Math.max(0, wholeOf(value));

function readViewer(saved: unknown): SavedViewer {
  const [points, watch] = [own(saved, 'points'), own(saved, 'watch')];
  const alsoOn = itemsOf(own(saved, 'alsoOn')).map(toText).filter(Boolean);
  return {
    name: toText(own(saved, 'name')),
    ...(points !== undefined && { points: amountOf(points) }),
    ...(watch !== undefined && { watch: amountOf(watch) }),
    ...(own(saved, 'isLocal') === true && { isLocal: true }),
    ...(alsoOn.length > 0 && { alsoOn }),
  };
}

export const readViewers = (saved: unknown) =>
  new Map(
    Object.entries(membersOf(saved))
      .filter(([, viewer]) => isObject(viewer))
      .map(([id, viewer]) => [id, readViewer(viewer)]),
  );

/** What all viewers of one name have together. */
export function sumsByName() {
  const sums = { points: new Map<string, number>(), watch: new Map<string, number>() };
  return {
    ...sums,
    add(viewers: readonly SavedViewer[]) {
      for (const { name, points, watch } of viewers) {
        if (points !== undefined) sums.points.set(name, (sums.points.get(name) ?? 0) + points);
        if (watch !== undefined) sums.watch.set(name, (sums.watch.get(name) ?? 0) + watch);
      }
    },
  };
}
