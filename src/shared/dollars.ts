/** Writes a number as US dollars, each language in its way: "$4.06", "4,06 $". */
export const dollars = (digits: number) =>
  ({
    style: 'currency',
    currency: 'USD',
    currencyDisplay: 'narrowSymbol',
    minimumFractionDigits: digits,
    maximumFractionDigits: digits,
  }) as const;
