import type { MoneyAmount } from '#shared/records.ts';

/**
 * US dollars for one unit of each currency. Rough on purpose, and never fetched: they only tell a large tip from a
 * small one.
 */
const USD_PER: Record<string, number> = {
  USD: 1,
  EUR: 1.08,
  GBP: 1.27,
  CAD: 0.73,
  AUD: 0.66,
  NZD: 0.6,
  JPY: 0.0067,
  KRW: 0.00073,
  INR: 0.012,
  BRL: 0.18,
  MXN: 0.055,
  ARS: 0.001,
  CLP: 0.0011,
  COP: 0.00025,
  PEN: 0.27,
  TWD: 0.031,
  HKD: 0.13,
  SGD: 0.74,
  PHP: 0.017,
  IDR: 0.000063,
  THB: 0.028,
  MYR: 0.22,
  VND: 0.00004,
  CHF: 1.13,
  SEK: 0.095,
  NOK: 0.093,
  DKK: 0.145,
  PLN: 0.25,
  CZK: 0.043,
  HUF: 0.0027,
  RON: 0.22,
  TRY: 0.03,
  RUB: 0.011,
  UAH: 0.024,
  ZAR: 0.055,
  ILS: 0.27,
  SAR: 0.27,
  AED: 0.27,
  EGP: 0.02,
  NGN: 0.00065,
  CNY: 0.14,
  PKR: 0.0036,
  BDT: 0.0085,
  LKR: 0.0033,
  NPR: 0.0075,
  KZT: 0.002,
  GEL: 0.37,
  AZN: 0.59,
  AMD: 0.0026,
  BYN: 0.3,
  MDL: 0.057,
  BGN: 0.55,
  BAM: 0.55,
  MKD: 0.018,
  RSD: 0.0092,
  ISK: 0.0073,
  QAR: 0.27,
  KWD: 3.25,
  BHD: 2.65,
  OMR: 2.6,
  JOD: 1.41,
  IQD: 0.00076,
  MAD: 0.1,
  DZD: 0.0075,
  TND: 0.32,
  KES: 0.0077,
  GHS: 0.08,
  TZS: 0.00038,
  UGX: 0.00027,
  XOF: 0.0016,
  XAF: 0.0016,
  XPF: 0.009,
  XCD: 0.37,
  JMD: 0.0063,
  CRC: 0.0019,
  DOP: 0.017,
  GTQ: 0.13,
  HNL: 0.04,
  NIO: 0.027,
  PAB: 1,
  BOB: 0.14,
  PYG: 0.00013,
  UYU: 0.025,
  KHR: 0.00025,
  LAK: 0.000046,
};

/** What viewers roughly pay. Nobody knows what a Jewel is in dollars. */
const USD_PER_UNIT = { bits: 0.01, coins: 0.01429, jewels: 0 };

/**
 * Money that names no currency is dollars. Nobody knows what another one is worth, so it counts nothing. In whole cents:
 * a goal that counts each tip and a sum over a month must come to the same.
 */
const toUsd = (amount: number, currency: string | null): number =>
  Math.round(amount * (currency ? (USD_PER[currency] ?? 0) : 1) * 100) / 100;

/** Null for nothing. */
export function moneyOf(
  value: number,
  unit: MoneyAmount['unit'],
  givenCurrency: unknown = null,
): MoneyAmount | null {
  if (!(value > 0)) return null;
  const currency = givenCurrency ? String(givenCurrency).toUpperCase() : null;
  const usd = unit === 'currency' ? toUsd(value, currency) : value * USD_PER_UNIT[unit];
  return { value, unit, currency, usd };
}
