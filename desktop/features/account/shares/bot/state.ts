import type { Agreement } from '../agreement.ts';

interface BotState {
  /** The account's revision that this PC last agreed with; 0 before they met. */
  rev: number;
  /** Of the shared settings at that moment. */
  hash: string;
  /** The names of its commands and the ids of its timers: others were added since. */
  agreed: string[];
  /** When they last changed here since; 0 when they didn't. */
  changedAt: number;
  /** The account has heard of all quotes that were here before it. */
  quotesMet: boolean;
  /** The texts of quotes that were added and deleted while the account was out of reach. */
  addedQuotes: string[];
  deletedQuotes: string[];
}
export const START: BotState = {
  rev: 0,
  hash: '',
  agreed: [],
  changedAt: 0,
  quotesMet: false,
  addedQuotes: [],
  deletedQuotes: [],
};
export type BotAgreement = Agreement<BotState>;
