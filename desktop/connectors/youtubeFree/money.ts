import { amountIn, currencyShown } from '../../lib/shownMoney.ts';

/** From an amount as English pages show it, such as "CA$1,500.00". */
export const money = (shown: string) => ({
  amountDisplayString: shown.trim(),
  amountMicros: Math.round(amountIn(shown) * 1_000_000),
  currency: currencyShown(shown),
});
