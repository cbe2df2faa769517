/*
 * Checks the first exchange of points between several PCs and one account, through the real
 * createBotPoints. The account is played by a list of changes, and each signIn is a new PC with a
 * point book in memory that exchanges once and is stopped. PCs sign in one after the other, so the
 * second meets what the first left there.
 */
import { expect, test } from 'vitest';
import { createJobs } from '../../../../lib/inTurn.ts';
import { createBotPoints, type PointBook } from './points.ts';

interface Row {
  login: string;
  points: number;
  watch: number;
}
type Points = Record<string, number>;

/** An account that has heard of nobody yet. */
function newAccount() {
  // Only grows. Its length serves as seq, so a PC's since is the index of the first change it
  // hasn't seen.
  const changes: Row[] = [];
  // Writes into the balances it is given and returns the same object.
  const add = (balances: Points, rows: readonly Row[]) => {
    for (const { login, points } of rows) balances[login] = (balances[login] ?? 0) + points;
    return balances;
  };
  const rowsOf = (balances: Points) =>
    Object.entries(balances).map(([login, points]) => ({ login, points, watch: points * 30 }));
  // Asking for the totals records nothing. In the second request the slice is taken before the
  // push, so a PC doesn't get its own deltas back.
  const forward = async ({ body }: { body: { first?: true; deltas: Row[]; since: number } }) => {
    if (body.first) return { status: 200, body: { deltas: rowsOf(add({}, changes)), seq: changes.length } };
    const deltas = changes.slice(body.since);
    changes.push(...body.deltas);
    return { status: 200, body: { deltas, seq: changes.length } };
  };

  return {
    balances: () => add({}, changes),
    /** A PC with these balances signs in for the first time. Answers what it has then. */
    async signIn(balances: Points) {
      const here = { ...balances };
      // Null, with nothing in the older file either, reads as never having met the account, which
      // starts a first exchange.
      let exchange: unknown = null;
      const points: PointBook = {
        hasPointChanges: () => false,
        hasEarlierChanges: () => false,
        takePointChanges: () => ({ batch: '', rows: [] }),
        takePointTotals: () => rowsOf(here),
        applyRemotePoints: rows => Object.keys(add(here, rows as Row[])).length,
        exchange: () => exchange,
        setExchange(next) {
          exchange = next;
        },
        persist: async () => {},
      };
      const { sync, stop } = createBotPoints({
        cloud: { status: () => ({ signedIn: true }), account: () => 'ann', forward } as never,
        points,
        settings: () => ({ points: { platforms: { twitch: true } } }) as never,
        onWatchedElsewhere: () => {},
        older: { read: () => ({}), keep: () => {} },
        jobs: createJobs('test'),
      });
      await sync();
      stop();
      return here;
    },
  };
}

test('a copied folder’s points count once, and those of PCs that counted by themselves add up', async () => {
  // On the second sign-in seven logins are on both sides, and five of them (cid to gus) are alike
  // with five different balances, just enough for a copy. Only the differences travel then: bea 20
  // and ida 30 go up, ann 100 and hal 20 come down.
  const old = { ann: 500, bea: 310, cid: 200, dan: 40, eve: 70, fay: 10, gus: 15 };
  const moved = newAccount();
  // Both went on after the copy was made.
  await moved.signIn({ ...old, ann: 600, hal: 20 });
  const both = { ...old, ann: 600, bea: 330, hal: 20, ida: 30 };
  expect(await moved.signIn({ ...old, bea: 330, ida: 30 })).toEqual(both);
  expect(moved.balances()).toEqual(both);

  // Six of the seven shared logins are alike here, but all with the same balance of 10. That is
  // one balance and not five, so everything adds up: ann 500 + 20, cid 10 + 10.
  const apart = newAccount();
  // Whoever looked in once on each has the same there.
  const looked = { cid: 10, dan: 10, eve: 10, fay: 10, gus: 10, hal: 10 };
  await apart.signIn({ ann: 500, bea: 300, ...looked });
  expect(await apart.signIn({ ann: 20, ...looked })).toMatchObject({ ann: 520, bea: 300, cid: 20, hal: 20 });
});
