import { itemsOf, own } from '#shared/settings/rules.ts';
import { loginKey } from '../../../platforms/botRules/index.ts';
import type { Book } from './book.ts';
import { wholeOf } from './numbers.ts';
import type { Change, SavedViewers } from './viewers.ts';

/** One viewer's figures as the streamer's account keeps them: totals, or how much they changed. */
export interface PointRow extends Change {
  login: string;
}

interface Deps {
  saved: SavedViewers;
  book: Book;
  /** Whom the account may mean by a name that is new here. */
  newcomer: (login: string) => string;
  changed: () => void;
}

/** What this PC and the streamer's account tell each other of points and watch time. */
export const createAccountPoints = ({ saved: { viewers, changes }, book, newcomer, changed }: Deps) => ({
  hasPointChanges: () => changes.size > 0,
  /** Hands over what the account has not heard of, and forgets it. */
  takePointChanges(): PointRow[] {
    const rows = [...changes].map(([login, change]) => ({ login, ...change }));
    changes.clear();
    if (rows.length > 0) changed();
    return rows;
  },
  /** For an account that knows nothing yet: the totals hold every change. */
  takePointTotals(): PointRow[] {
    changes.clear();
    changed();
    return [...book.told()]
      .map(([login, viewer]) => {
        const { points = 0, watch = 0 } = viewers.get(viewer) ?? {};
        return { login, points, watch };
      })
      .filter(row => row.points !== 0 || row.watch !== 0);
  },
  /** Changes that the account tells, which are never sent back to it. Answers how many rows changed something. */
  applyRemotePoints(rows: unknown): number {
    let applied = 0;
    for (const row of itemsOf(rows)) {
      const login = loginKey(own(row, 'login'));
      const [points, watch] = [wholeOf(own(row, 'points')), wholeOf(own(row, 'watch'))];
      if (!login || (!points && !watch)) continue;
      const change = { points: points || undefined, watch: watch || undefined };
      book.change(book.toldAs(login) ?? newcomer(login), change, false);
      applied++;
    }
    if (applied > 0) changed();
    return applied;
  },
});
