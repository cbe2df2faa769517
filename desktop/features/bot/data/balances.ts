import { itemsOf, own } from '#shared/settings/rules.ts';
import { loginKey } from '../../../platforms/botRules/index.ts';
import { wholeOf } from './numbers.ts';

/** One viewer's figures: totals, or how much they changed. */
export interface PointRow {
  login: string;
  points: number;
  /** In seconds. */
  watch: number;
}
type Change = Omit<PointRow, 'login'>;

export interface SavedBalances {
  points: Map<string, number>;
  watch: Map<string, number>;
  /** What the streamer's account has not heard of yet. */
  changes: Map<string, Change>;
}

const highest = (map: ReadonlyMap<string, number>, count: number) =>
  [...map].sort(([, a], [, b]) => b - a).slice(0, Math.max(1, count));

/** Loyalty points and watch time by login, whatever the platform. */
export function createBalances({ points, watch, changes }: SavedBalances, changed: () => void) {
  function note(login: string, change: Partial<Change>) {
    const noted = changes.get(login);
    const sum = {
      points: (noted?.points ?? 0) + (change.points ?? 0),
      watch: (noted?.watch ?? 0) + (change.watch ?? 0),
    };
    if (sum.points || sum.watch) changes.set(login, sum);
    else changes.delete(login);
  }

  function store(login: string, value: number) {
    const balance = Number.isFinite(value) ? Math.max(0, wholeOf(value)) : 0;
    note(login, { points: balance - wholeOf(points.get(login)) });
    points.set(login, balance);
    return balance;
  }

  const getPoints = (login: unknown) => points.get(loginKey(login)) ?? 0;

  function setPoints(login: unknown, value: unknown): number {
    const key = loginKey(login);
    if (!key) return 0;
    const balance = store(key, wholeOf(value));
    changed();
    return balance;
  }

  return {
    /** A viewer who has points, or has watched. */
    knows: (login: unknown) => points.has(loginKey(login)) || watch.has(loginKey(login)),
    getPoints,
    setPoints,
    /** A debit takes no more than there is. */
    addPoints: (login: unknown, delta: unknown) => setPoints(login, getPoints(login) + wholeOf(delta)),
    addPointsBulk(logins: readonly unknown[], given: unknown) {
      const amount = wholeOf(given);
      if (!amount) return;
      for (const login of logins.map(loginKey)) if (login) store(login, getPoints(login) + amount);
      changed();
    },
    topPoints: (count = 10) => highest(points, count).map(([login, amount]) => ({ login, amount })),

    addWatch(login: unknown, given: unknown) {
      const key = loginKey(login);
      const seconds = wholeOf(given);
      if (!key) return;
      watch.set(key, (watch.get(key) ?? 0) + seconds);
      note(key, { watch: seconds });
      changed();
    },
    /** In seconds. */
    getWatch: (login: unknown) => watch.get(loginKey(login)) ?? 0,
    topWatch: (count = 10) => highest(watch, count).map(([login, seconds]) => ({ login, seconds })),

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
      return [...new Set([...points.keys(), ...watch.keys()])]
        .map(login => ({ login, points: wholeOf(points.get(login)), watch: wholeOf(watch.get(login)) }))
        .filter(row => row.points !== 0 || row.watch !== 0);
    },
    /** Changes that the account tells, which are never sent back to it. Answers how many rows changed something. */
    applyRemotePoints(rows: unknown): number {
      let applied = 0;
      for (const row of itemsOf(rows)) {
        const login = loginKey(own(row, 'login'));
        const change = { points: wholeOf(own(row, 'points')), watch: wholeOf(own(row, 'watch')) };
        if (!login || (!change.points && !change.watch)) continue;
        if (change.points) points.set(login, Math.max(0, getPoints(login) + change.points));
        if (change.watch) watch.set(login, Math.max(0, (watch.get(login) ?? 0) + change.watch));
        applied++;
      }
      if (applied > 0) changed();
      return applied;
    },
  };
}
