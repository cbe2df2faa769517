import { toText } from '#shared/settings/rules.ts';
import { toUsd } from '../../lib/currency.ts';
import { numberOr } from './numberOr.ts';
import type { Happening } from './run.ts';

/** In dollars, where each tier of a Super Chat begins. */
const TIERS = [1, 2, 5, 10, 20, 50, 100, 200, 300, 400, 500];

export const dollarsOf = ({ amountMicros, currency }: Happening) =>
  toUsd(numberOr(0, amountMicros) / 1_000_000, toText(currency));

/** YouTube's website, through which most streams are read, tells only the amount. */
export const tierOf = (message: Happening) =>
  numberOr(0, message.tier) || TIERS.filter(least => dollarsOf(message) >= least).length;
