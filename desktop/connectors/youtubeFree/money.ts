import { amountIn, CURRENCY_SIGNS } from '../../lib/shownMoney.ts';

const CURRENCY = new Map(CURRENCY_SIGNS);
const CODE = /^[A-Z]{3}$/;

const signIn = (shown: string) => shown.replace(/[\d.,\s]/g, '');

const writtenIn = (currency: string) =>
  signIn(new Intl.NumberFormat('en-US', { style: 'currency', currency }).format(0));

/** The website writes money as the browser does. That takes a moment to look through, so only for a rare sign. */
function currencyOf(sign: string): string {
  if (!CURRENCY.has(sign) && !CODE.test(sign)) {
    const found = Intl.supportedValuesOf('currency').find(code => writtenIn(code) === sign);
    CURRENCY.set(sign, found ?? sign.slice(0, 3).toUpperCase());
  }
  return CURRENCY.get(sign) ?? sign;
}

/** From an amount as English pages show it, such as "CA$1,500.00". */
export function money(shown: string) {
  return {
    amountDisplayString: shown.trim(),
    amountMicros: Math.round(amountIn(shown) * 1_000_000),
    currency: currencyOf(signIn(shown)),
  };
}
