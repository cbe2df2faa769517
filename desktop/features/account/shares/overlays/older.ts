import type { Ledger } from '../ledger.ts';
import { stableHash } from '../stableHash.ts';
import type { OverlayKey } from './shape.ts';
import { withTips } from './tips.ts';

/** What older versions remembered of each setting: the hash of both values when they last agreed. */
export interface OlderState {
  base?: Partial<Record<OverlayKey, { local: string; remote: string }>>;
  changed?: Partial<Record<OverlayKey, number>>;
}

/** Reads it on: the side that still has its old hash is what both agreed on. */
export function adoptOlder(
  ledger: Ledger,
  { base, changed }: OlderState,
  key: OverlayKey,
  here: unknown,
  there: unknown,
) {
  const old = base?.[key];
  if (!old || ledger.hasMet(key)) return;
  const isAsBefore = [stableHash(here) === old.local, stableHash(there) === old.remote];
  const agreed = isAsBefore[0] ? here : isAsBefore[1] ? there : undefined;
  ledger.adopt(key, withTips(key, agreed), changed?.[key]);
}
