import { isList, isText, itemsOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import type { CloudAccount } from '../../../../connectors/cloudLink/index.ts';
import type { Jobs } from '../../../../lib/inTurn.ts';
import type { BotAgreement } from './state.ts';

const REMEMBERED_MAX = 500;
const PATH = '/api/bot/quotes';

interface Quote {
  id: number;
  text: string;
}
/** One that the account has yet to number. */
export interface AddedQuote {
  text: string;
  addedBy: string;
  game: string;
  at: number;
}

/** The quotes as this PC's bot keeps them. */
export interface QuoteBook {
  listQuotes(): Quote[];
  replaceQuotes(list: unknown): void;
  setQuoteRemote(
    remote: {
      add(text: string, source: { addedBy?: string; game?: string }): Promise<{ num: number } | null>;
      remove(quote: Quote): Promise<boolean | null>;
    } | null,
  ): void;
}

interface Deps {
  cloud: CloudAccount;
  quotes: QuoteBook;
  agreement: BotAgreement;
  jobs: Jobs;
}

const NO_ANSWER = { status: 0, list: null };

const plain = (text: unknown) => toText(text).trim().toLowerCase();

/** The account's list of quotes is the one. What happened here while it was out of reach is made up for later. */
export function createBotQuotes({ cloud, quotes, agreement, jobs }: Deps) {
  const isSignedIn = () => cloud.status().signedIn;
  let underWay = 0;
  /** The list that came last may be the older one. */
  let haveCrossed = false;

  /** Answers the account's list, and takes it over. Null when there is none. */
  async function ask(method: string, path: string, body?: object) {
    if (underWay > 0) haveCrossed = true;
    underWay++;
    const answer = await cloud.forward({ method, path, body }).finally(() => underWay--);
    const list = own(answer.body, 'quotes');
    const isGood = answer.status === 200 && isList(list);
    if (isGood) quotes.replaceQuotes(list);
    if (haveCrossed && underWay === 0) {
      haveCrossed = false;
      void pull();
    }
    return { status: answer.status, list: isGood ? list : null };
  }

  /** What the file holds of it, which may be damaged. */
  function missed() {
    const { quotesMet, addedQuotes, deletedQuotes } = agreement.now();
    return {
      quotesMet,
      addedQuotes: itemsOf(addedQuotes).filter((quote): quote is AddedQuote => isText(own(quote, 'text'))),
      deletedQuotes: itemsOf(deletedQuotes).filter(isText),
    };
  }
  /** The account has yet to hear of quotes, which its list would wipe out here. */
  const isPending = () => {
    const { quotesMet, addedQuotes, deletedQuotes } = missed();
    return !quotesMet || addedQuotes.length + deletedQuotes.length > 0;
  };
  /** For the next meeting, where only what was done last to a text counts. */
  function remember(list: 'addedQuotes' | 'deletedQuotes', quote: AddedQuote | string) {
    const { addedQuotes, deletedQuotes } = missed();
    const text = isText(quote) ? quote : quote.text;
    const others = {
      addedQuotes: addedQuotes.filter(other => plain(other.text) !== plain(text)),
      deletedQuotes: deletedQuotes.filter(other => plain(other) !== plain(text)),
    };
    agreement.changeAtOnce({ ...others, [list]: [...others[list], quote].slice(-REMEMBERED_MAX) });
    return null;
  }

  /** Takes the account's list, with what was done here meanwhile. All else that it lacks was deleted elsewhere. */
  const merge = () =>
    jobs.add('merging the quotes', async () => {
      if (!isSignedIn()) return;
      const { quotesMet, addedQuotes, deletedQuotes } = missed();
      const fresh = quotesMet ? addedQuotes : quotes.listQuotes();
      const { list } = await ask('POST', `${PATH}/merge`, { quotes: fresh });
      if (!list) return;
      const deleted = new Set(deletedQuotes.map(plain));
      for (const quote of list) {
        const num = toNumber(own(quote, 'num'));
        if (num > 0 && deleted.has(plain(own(quote, 'text')))) await ask('DELETE', `${PATH}/${num}`);
      }
      // Others may have joined them meanwhile.
      const now = missed();
      agreement.change({
        quotesMet: true,
        addedQuotes: now.addedQuotes.filter(quote => !addedQuotes.includes(quote)),
        deletedQuotes: now.deletedQuotes.filter(text => !deletedQuotes.includes(text)),
      });
    });

  /** Without losing sight of those that have yet to go up. */
  const pull = () =>
    isPending()
      ? merge()
      : jobs.add('reading the quotes', async () => {
          if (isSignedIn()) await ask('GET', PATH);
        });

  quotes.setQuoteRemote({
    async add(text, { addedBy = '', game = '' }) {
      const quote = { text, addedBy, game, at: Date.now() };
      const canAsk = isSignedIn() && agreement.now().quotesMet;
      // Another PC may have heard the same line: merged by its text, it is one quote with one number.
      const { list } = canAsk ? await ask('POST', `${PATH}/merge`, { quotes: [quote] }) : NO_ANSWER;
      const added = list?.find(one => plain(own(one, 'text')) === plain(text));
      const num = toNumber(own(added, 'num'));
      if (!(num > 0)) return remember('addedQuotes', quote);
      if (isPending()) void merge();
      return { num };
    },
    async remove({ id, text }) {
      const { quotesMet, addedQuotes } = missed();
      // The account may know another one by the number that this has here.
      const isNumbered = quotesMet && !addedQuotes.some(quote => plain(quote.text) === plain(text));
      const { status, list } = isSignedIn() && isNumbered ? await ask('DELETE', `${PATH}/${id}`) : NO_ANSWER;
      if (!list) return status === 404 ? false : remember('deletedQuotes', text);
      if (isPending()) void merge();
      return true;
    },
  });

  return {
    merge,
    pull,
    stop: () => quotes.setQuoteRemote(null),
  };
}
