import { randomUUID } from 'node:crypto';
import { itemsOf, own } from '#shared/settings/rules.ts';
import { loginKey } from '../../../platforms/botRules/index.ts';
import type { Book } from './book.ts';
import type { Saved } from './load.ts';
import { wholeOf } from './numbers.ts';
import type { Change, SavedViewers } from './viewers.ts';

/** One viewer's figures as the streamer's account keeps them: totals, or how much they changed. */
export interface PointRow extends Change {
  login: string;
}

interface Deps {
  saved: SavedViewers & Pick<Saved, 'batch' | 'earlier'>;
  book: Book;
  /** Whom the account may mean by a name that is new here. */
  newcomer: (login: string) => string;
  changed: () => void;
}

/** What this PC and the streamer's account tell each other of points and watch time. */
export const createAccountPoints = ({ saved, book, newcomer, changed }: Deps) => ({
  hasPointChanges: () => saved.earlier.length > 0 || saved.changes.size > 0,
  hasEarlierChanges: () => saved.earlier.length > 0,
  /** Hands over what the account has not heard of, the oldest first, and forgets it. `batch`: by which it counts once. */
  takePointChanges(): { batch: string; rows: PointRow[] } {
    const oldest = saved.earlier.shift();
    const { batch, changes } = oldest ?? saved;
    const rows = [...changes].map(([login, change]) => ({ login, ...change }));
    if (!oldest) {
      saved.changes.clear();
      saved.batch = randomUUID();
    }
    if (rows.length > 0) changed();
    return { batch, rows };
  },
  /** For an account that knows nothing yet: the totals hold every change. */
  takePointTotals(): PointRow[] {
    saved.earlier = [];
    saved.changes.clear();
    changed();
    return [...book.told()]
      .map(([login, viewer]) => {
        const { points = 0, watch = 0 } = saved.viewers.get(viewer) ?? {};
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
