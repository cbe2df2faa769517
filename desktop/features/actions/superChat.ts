import type { MoneyAmount } from '#shared/records.ts';
import { normalize } from '../../platforms/index.ts';
import { numberOr } from './numberOr.ts';
import type { Happening } from './run.ts';

/** In dollars, where each tier of a Super Chat begins. */
const TIERS = [1, 2, 5, 10, 20, 50, 100, 200, 300, 400, 500];

/** A trial run hasn't passed the hub. */
export const dollarsOf = (message: Happening) =>
  (normalize(message).money as MoneyAmount | undefined)?.usd ?? 0;

/** YouTube's website, through which most streams are read, tells only the amount. */
export const tierOf = (message: Happening) =>
  numberOr(0, message.tier) || TIERS.filter(least => dollarsOf(message) >= least).length;
