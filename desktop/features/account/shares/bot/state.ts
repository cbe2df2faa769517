import type { Agreement } from '../agreement.ts';
import { type LedgerState, NO_SECTIONS } from '../ledger.ts';
import type { Exchange } from './points.ts';
import type { AddedQuote } from './quotes.ts';

/** What older versions remembered of the settings: the account's revision, and the hash of what both agreed on. */
interface OlderState {
  rev?: number;
  hash?: string;
  changedAt?: number;
}
interface BotState extends LedgerState, OlderState, Partial<Exchange> {
  /** The account has heard of all quotes that were here before it. */
  quotesMet: boolean;
  /** Since then, while the account was out of reach. */
  addedQuotes: AddedQuote[];
  /** Their texts: the account may number them anew. */
  deletedQuotes: string[];
  /** How far the points have gone to accounts that were signed in before. */
  others?: object;
}
export const START: BotState = {
  ...NO_SECTIONS,
  quotesMet: false,
  addedQuotes: [],
  deletedQuotes: [],
};
export type BotAgreement = Agreement<BotState>;
