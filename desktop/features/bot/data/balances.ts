import type { PersonOf } from '../../../platforms/index.ts';
import type { Book } from './book.ts';
import { wholeOf } from './numbers.ts';
import type { SavedViewers } from './viewers.ts';

interface Deps {
  saved: Pick<SavedViewers, 'viewers'>;
  book: Book;
  personOf: PersonOf;
  /** All viewers who are one person. */
  viewersOf: (person: string) => readonly string[];
  changed: () => void;
}

/** Loyalty points and watch time. Viewers who are one person share them; each keeps what they earned as their own. */
export function createBalances({ saved: { viewers }, book, personOf, viewersOf, changed }: Deps) {
  const totalOf = (viewer: string, figure: 'points' | 'watch') =>
    viewersOf(personOf(viewer)).reduce((total, one) => total + (viewers.get(one)?.[figure] ?? 0), 0);
  const getPoints = (viewer: string) => totalOf(viewer, 'points');

  /** No more than there is, from this viewer's own points first. Answers whose they were. */
  function takePoints(someone: string, amount: number): Map<string, number> {
    const viewer = book.current(someone);
    const taken = new Map<string, number>();
    let owed = amount;
    for (const one of new Set([viewer, ...viewersOf(personOf(viewer))])) {
      const part = Math.min(owed, viewers.get(one)?.points ?? 0);
      if (!part) continue;
      book.change(one, { points: -part });
      taken.set(one, part);
      owed -= part;
    }
    changed();
    return taken;
  }

  /** A debit takes no more than there is. */
  function addPoints(viewer: string, given: unknown): number {
    if (!viewer) return 0;
    const delta = wholeOf(given);
    if (delta < 0) takePoints(viewer, -delta);
    else book.change(book.current(viewer), { points: delta });
    changed();
    return getPoints(viewer);
  }

  /** By person, the highest first. */
  function highest(figure: 'points' | 'watch', count: number) {
    const totals = new Map<string, number>();
    for (const [viewer, { [figure]: amount }] of viewers) {
      if (amount !== undefined) totals.set(personOf(viewer), (totals.get(personOf(viewer)) ?? 0) + amount);
    }
    return [...totals].sort(([, a], [, b]) => b - a).slice(0, Math.max(1, count));
  }

  return {
    /** They have points, or have watched. */
    knows: (viewer: string) => viewersOf(personOf(viewer)).some(one => viewers.has(one)),
    getPoints,
    addPoints,
    takePoints,
    setPoints: (viewer: string, value: unknown) =>
      addPoints(viewer, Math.max(0, wholeOf(value)) - getPoints(viewer)),
    topPoints: (count = 10) =>
      highest('points', count).map(([viewer, amount]) => ({ viewer, login: book.nameOf(viewer), amount })),

    addWatch(viewer: string, seconds: unknown) {
      if (!viewer) return;
      book.change(book.current(viewer), { watch: wholeOf(seconds) });
      changed();
    },
    /** In seconds. */
    getWatch: (viewer: string) => totalOf(viewer, 'watch'),
    topWatch: (count = 10) =>
      highest('watch', count).map(([viewer, seconds]) => ({ login: book.nameOf(viewer), seconds })),
  };
}
