/** A value that `t` writes as its sentence's language does. Elsewhere it reads as in English. */
export class Written {
  readonly in: (language: string) => string;

  constructor(write: (language: string) => string) {
    this.in = write;
  }
  toString() {
    return this.in('en-US');
  }
}

/** "6,000", and "6.000" in German. */
export const amount = (value: number, options?: Intl.NumberFormatOptions) =>
  new Written(language => new Intl.NumberFormat(language, options).format(value));

/** With so many decimals, whether they are 0 or not. */
export const decimal = (value: number, digits = 1) =>
  amount(value, { minimumFractionDigits: digits, maximumFractionDigits: digits });

/** What stands between names in a row. */
export const commaOf = (language: string) => (/^(ja|zh)/.test(language) ? '、' : ', ');

/** "Twitch, Kick" */
export const inARow = (names: readonly string[]) => new Written(language => names.join(commaOf(language)));

/** "Friday, January 2" */
export const dayOf = (at: number) =>
  new Written(language =>
    new Date(at).toLocaleDateString(language, { weekday: 'long', month: 'long', day: 'numeric' }),
  );
