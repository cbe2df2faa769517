import { END_OF_ACTION } from '#shared/actions/stepTypes.ts';
import { isObject, isText, itemsOf, type Members, own, toText } from '#shared/settings/rules.ts';
import type { JumpTarget } from './sentences.ts';

/** One way that a random step may take. */
export interface Branch extends Members {
  /** Missing counts as 1. */
  weight?: unknown;
  jumpToId?: unknown;
}

/** They are stored as text, in older actions as a list. */
export function readBranches(stored: unknown): Branch[] {
  try {
    return itemsOf(isText(stored) ? JSON.parse(stored) : stored).filter(isObject);
  } catch {
    return [];
  }
}

export function weightOf(branch: Branch): number {
  const weight = own(branch, 'weight');
  const number = toText(weight) === '' ? Number.NaN : Number(weight);
  return Number.isFinite(number) ? Math.max(0, number) : 1;
}

/** How often each is taken, in per cent. */
export function shares(branches: readonly Branch[]): number[] {
  const sum = branches.reduce((total, branch) => total + weightOf(branch), 0) || 1;
  return branches.map(branch => Math.round((weightOf(branch) / sum) * 100));
}

/** Whether one way goes on into the steps of the next. `later`: the steps behind the random one. */
export function runsOn(branches: readonly Branch[], later: readonly Pick<JumpTarget, 'id' | 'isEnd'>[]) {
  const starts = branches
    .filter(({ jumpToId }) => jumpToId !== END_OF_ACTION)
    // Without a step of its own it goes on with the next one.
    .map(({ jumpToId }) =>
      Math.max(
        0,
        later.findIndex(({ id }) => id === jumpToId),
      ),
    )
    .sort((a, b) => a - b);
  return starts.some((start, index) => {
    const next = starts.find(other => other > start);
    return (
      starts.indexOf(start) === index &&
      next !== undefined &&
      !later.slice(start, next).some(({ isEnd }) => isEnd)
    );
  });
}
