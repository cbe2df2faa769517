import { own, toNumber, toText } from '#shared/settings/rules.ts';

/** So many different balances that are the same on both sides are no coincidence. */
const ALIKE_MIN = 5;

const rowsByLogin = (rows: readonly unknown[]) =>
  new Map(
    rows.map(row => {
      const [points, watch] = [own(row, 'points'), own(row, 'watch')].map(value => toNumber(value) || 0);
      return [toText(own(row, 'login')).toLowerCase(), { points: points!, watch: watch! }] as const;
    }),
  );
type Rows = ReturnType<typeof rowsByLogin>;

function isCopy(here: Rows, there: Rows) {
  let both = 0;
  let alike = 0;
  const balances = new Set<string>();
  for (const [login, { points, watch }] of here) {
    const other = there.get(login);
    if (!other) continue;
    both++;
    if (points !== other.points || watch !== other.watch) continue;
    alike++;
    balances.add(`${points} ${watch}`);
  }
  return balances.size >= ALIKE_MIN && alike * 2 >= both;
}

/** What the one side has beyond the other. */
const beyond = (rows: Rows, others: Rows) =>
  [...rows]
    .map(([login, { points, watch }]) => {
      const other = others.get(login) ?? { points: 0, watch: 0 };
      return { login, points: Math.max(0, points - other.points), watch: Math.max(0, watch - other.watch) };
    })
    .filter(({ points, watch }) => points > 0 || watch > 0);

/**
 * What this PC and the account have to tell each other when they first meet. PCs that counted by themselves add up. A
 * folder that was copied from a PC which the account knows holds the same points once more: the higher balance counts.
 */
export function firstMeeting(deltas: readonly unknown[], theirs: readonly unknown[]) {
  const [here, there] = [rowsByLogin(deltas), rowsByLogin(theirs)];
  return isCopy(here, there)
    ? { deltas: beyond(here, there), theirs: beyond(there, here) }
    : { deltas: [...deltas], theirs: [...theirs] };
}
