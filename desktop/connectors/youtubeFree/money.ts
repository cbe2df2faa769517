/** The most common ones, and those that English pages no longer write. */
const CURRENCY = new Map([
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
  const amount = /[\d.,]+/.exec(shown)?.[0] ?? '';
  const number = Number(amount.replace(/,(?=\d{3}(?:[.,]|$))/g, '').replace(',', '.'));
  return {
    amountDisplayString: shown.trim(),
    amountMicros: Math.round((Number.isFinite(number) ? number : 0) * 1_000_000),
    currency: currencyOf(signIn(shown)),
  };
}
