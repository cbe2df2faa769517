/** The most common ones, and those that English pages no longer write. */
const CURRENCY_SIGNS: ReadonlyMap<string, string> = new Map([
  ['$', 'USD'],
  ['US$', 'USD'],
  ['€', 'EUR'],
  ['£', 'GBP'],
  ['¥', 'JPY'],
  ['₹', 'INR'],
  ['CA$', 'CAD'],
  ['A$', 'AUD'],
  ['R$', 'BRL'],
  ['₩', 'KRW'],
  ['₽', 'RUB'],
  ['zł', 'PLN'],
]);

/** The first number in "$1,234.50", "1.234,50 €" or "7,5"; 0 without one. */
export function amountIn(shown: string): number {
  const amount = /\d[\d.,]*/.exec(shown)?.[0] ?? '';
  const isPointLast = amount.lastIndexOf('.') > amount.lastIndexOf(',');
  const plain =
    isPointLast || !amount.includes('.')
      ? amount.replace(/,(?=\d{3}(?:[.,]|$))/g, '')
      : amount.replaceAll('.', '');
  return Number(plain.replace(',', '.')) || 0;
}

const SIGN = '[^\\s\\d.,-]{1,3}';
const SHOWN = new RegExp(`(${SIGN})?\\s*(-?)(\\d[\\d.,]*)\\s*([a-z]{3}|${SIGN})?`, 'i');

/** From an amount as it is shown, such as "12.50 EUR" or "€5". A lone "$" may be any of many dollars. */
export function readMoney(shown: string): { amount: number; currency: string | null } {
  const [, before = '', minus, amount = '', after = ''] = SHOWN.exec(shown) ?? [];
  if (!amount || minus) return { amount: 0, currency: null };
  const sign = CURRENCY_SIGNS.has(before) ? before : after;
  const currency = /^[a-z]{3}$/i.test(sign) ? sign : (CURRENCY_SIGNS.get(sign) ?? null);
  return { amount: amountIn(amount), currency: sign === '$' ? null : currency };
}

const CURRENCY = new Map(CURRENCY_SIGNS);
const CODE = /^[A-Z]{3}$/;

const signIn = (shown: string) => shown.replace(/[\d.,\s]/g, '');

const writtenIn = (currency: string) =>
  signIn(new Intl.NumberFormat('en-US', { style: 'currency', currency }).format(0));

/**
 * Of an amount as English pages of YouTube show it, such as "CA$1,500.00". They write money as the browser does. That
 * takes a moment to look through, so only for a rare sign.
 */
export function currencyShown(shown: string): string {
  const sign = signIn(shown);
  if (!CURRENCY.has(sign) && !CODE.test(sign)) {
    const found = Intl.supportedValuesOf('currency').find(code => writtenIn(code) === sign);
    CURRENCY.set(sign, found ?? sign.slice(0, 3).toUpperCase());
  }
  return CURRENCY.get(sign) ?? sign;
}
