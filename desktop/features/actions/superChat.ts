import type { MoneyAmount } from '#shared/records.ts';
import { numberOr } from './numberOr.ts';

/** In dollars, where each tier of a Super Chat begins. */
const TIERS = [1, 2, 5, 10, 20, 50, 100, 200, 300, 400, 500];

/** YouTube's website, through which most streams are read, tells only the amount. */
export const tierOf = (told: unknown, money: MoneyAmount | null) =>
  numberOr(0, told) || TIERS.filter(least => (money?.usd ?? 0) >= least).length;
