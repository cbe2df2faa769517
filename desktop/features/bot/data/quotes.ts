import type { Quote } from '#shared/contract/bot.ts';
import { cut, isObject, itemsOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import { guard } from '../../../lib/guard.ts';

export interface SavedQuotes {
  quotes: Quote[];
  /** The highest number that was ever given. */
  quoteSeq: number;
}

export interface QuoteSource {
  addedBy?: string;
  game?: string;
}

/**
 * The quotes in the streamer's account, which several PCs share. Before it answers a quote or true, it has replaced the
 * list here with its own.
 */
export interface QuoteRemote {
  /** Null while the account can't be asked. */
  add(text: string, source: QuoteSource): Promise<{ num: number } | null>;
  /** False where the account has no such quote. */
  remove(quote: Quote): Promise<boolean | null>;
}

const TEXT_MAX = 500;
const quoteOf = (id: number, text: unknown, source: unknown, at: number): Quote => ({
  id,
  text: cut(toText(text), TEXT_MAX),
  addedBy: cut(toText(own(source, 'addedBy')), 80),
  game: cut(toText(own(source, 'game')), 120),
  at,
});

/** Quotes that are no records, have no number or say nothing are dropped. */
export const readQuotes = (list: unknown): Quote[] =>
  itemsOf(list)
    .filter(isObject)
    .map(record => {
      const id = toNumber(record.num ?? record.id);
      return quoteOf(id, record.text, record, toNumber(record.at) || Date.now());
    })
    .filter(({ id, text }) => id >= 1 && text);

export function createQuotes(saved: SavedQuotes, changed: () => void) {
  let remote: QuoteRemote | null = null;
  const getQuote = (id: unknown) => saved.quotes.find(quote => quote.id === toNumber(id)) ?? null;

  function addQuote(text: string, source: QuoteSource = {}) {
    const quote = quoteOf(++saved.quoteSeq, text, source, Date.now());
    saved.quotes.push(quote);
    changed();
    return quote;
  }
  function removeQuote(id: unknown) {
    const quote = getQuote(id);
    if (!quote) return false;
    saved.quotes = saved.quotes.filter(other => other !== quote);
    changed();
    return true;
  }

  return {
    addQuote,
    getQuote,
    removeQuote,
    randomQuote: () => saved.quotes[Math.floor(Math.random() * saved.quotes.length)] ?? null,
    listQuotes: () => [...saved.quotes],
    quoteCount: () => saved.quotes.length,

    setQuoteRemote(next: QuoteRemote | null) {
      remote = next;
    },
    /** With the account's list. */
    replaceQuotes(list: unknown) {
      saved.quotes = readQuotes(list);
      saved.quoteSeq = saved.quotes.reduce((highest, { id }) => Math.max(highest, id), saved.quoteSeq);
      changed();
    },
    /** In the account too; without it here alone, until the account is back. */
    async addQuoteShared(text: string, source: QuoteSource = {}): Promise<Quote> {
      const added = await guard('botData', 'adding a quote to the account', () =>
        remote?.add(cut(text, TEXT_MAX), source),
      );
      return (added && getQuote(added.num)) ?? addQuote(text, source);
    },
    async removeQuoteShared(id: unknown): Promise<boolean> {
      const quote = getQuote(id);
      const removed = await guard(
        'botData',
        'removing a quote from the account',
        () => quote && remote?.remove(quote),
      );
      return removed ?? removeQuote(id);
    },
  };
}
