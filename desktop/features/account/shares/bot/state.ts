import type { Agreement } from '../agreement.ts';
import type { Entries } from '../threeWay.ts';
import type { AddedQuote } from './quotes.ts';

interface BotState {
  /** The account's revision that this PC last agreed with; 0 before they met. */
  rev: number;
  /** Of the shared settings at that moment. */
  hash: string;
  /** The commands and timers of that revision, by the list's name. */
  agreed: Record<string, Entries>;
  /** When they last changed here since; 0 when they didn't. */
  changedAt: number;
  /** The account has heard of all quotes that were here before it. */
  quotesMet: boolean;
  /** Since then, while the account was out of reach. */
  addedQuotes: AddedQuote[];
  /** Their texts: the account may number them anew. */
  deletedQuotes: string[];
}
export const START: BotState = {
  rev: 0,
  hash: '',
  agreed: {},
  changedAt: 0,
  quotesMet: false,
  addedQuotes: [],
  deletedQuotes: [],
};
export type BotAgreement = Agreement<BotState>;
