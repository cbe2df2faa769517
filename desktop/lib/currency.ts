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
};

/** An unknown currency counts as dollars. */
export const toUsd = (amount: number, currency?: string | null): number =>
  amount * (USD_PER[(currency ?? '').toUpperCase()] ?? 1);
