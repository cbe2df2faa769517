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

  /** A debit takes no more than there is, from this viewer's own points first. */
  function addPoints(someone: string, given: unknown): number {
    if (!someone) return 0;
    const viewer = book.current(someone);
    const delta = wholeOf(given);
    let owed = Math.max(0, -delta);
    for (const one of owed ? [viewer, ...viewersOf(personOf(viewer))] : []) {
      const taken = Math.min(owed, viewers.get(one)?.points ?? 0);
      if (taken) book.change(one, { points: -taken });
      owed -= taken;
    }
    if (delta >= 0) book.change(viewer, { points: delta });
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
