import { isObject, itemsOf, membersOf, own, toText } from '#shared/settings/rules.ts';
import { wholeOf } from './numbers.ts';

interface BetOption {
  label: string;
  /** By whose points they were. One person stakes on one option alone. */
  stakes: Map<string, number>;
}
export interface BetPool {
  status: 'open' | 'closed';
  options: BetOption[];
}

const readStakes = (saved: unknown) =>
  new Map(
    Object.entries(membersOf(saved))
      .map(([viewer, stake]) => [viewer, wholeOf(stake)] as const)
      .filter(([, stake]) => stake > 0),
  );

/** The bet that was running when the file was written. Older versions tell the stakes by login alone. */
export function readBet(saved: unknown): BetPool | null {
  if (!isObject(saved)) return null;
  const options = itemsOf(saved.options).map(option => ({
    label: toText(own(option, 'label')),
    stakes: readStakes(own(option, 'viewers') ?? own(option, 'stakes')),
  }));
  return options.length > 0 ? { status: saved.status === 'closed' ? 'closed' : 'open', options } : null;
}

export const writeBet = (bet: BetPool | null, nameOf: (viewer: string) => string) =>
  bet && {
    status: bet.status,
    options: bet.options.map(({ label, stakes }) => {
      const byName = new Map<string, number>();
      for (const [viewer, stake] of stakes)
        byName.set(nameOf(viewer), stake + (byName.get(nameOf(viewer)) ?? 0));
      return { label, stakes: Object.fromEntries(byName), viewers: Object.fromEntries(stakes) };
    }),
  };

/** Whoever staked is known by another name or id now. */
export function moveStakes(bet: BetPool | null, now: (viewer: string) => string) {
  for (const option of bet?.options ?? []) {
    const stakes = new Map<string, number>();
    for (const [viewer, stake] of option.stakes)
      stakes.set(now(viewer), stake + (stakes.get(now(viewer)) ?? 0));
    option.stakes = stakes;
  }
}
