/*
 * Keeps one copy of the bot's data per account in memory and lets several PCs work on it. Each
 * kind of data has its own way to deal with two PCs at once: settings are replaced whole and only
 * on top of the newest revision, quotes are added and removed one by one, and points are a growing
 * list of changes from which balances are summed. What changes a copy also tells the live link,
 * with the token of the request that caused it or none for a change made from a test.
 */
import { isText, itemsOf, type Members, membersOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import type { LiveLink } from './liveLink.ts';
import type { Account, SignIns } from './signIns.ts';

interface Quote {
  num: number;
  text: string;
  addedBy: string;
  game: string;
  at: number;
}
/**
 * A difference, not a balance: points and watch are added to what the login had before.
 */
interface PointChange {
  login: string;
  points: number;
  watch: number;
  /** Counted once, however often it arrives. */
  batch: string;
}

/**
 * A function, so that no two accounts share the same arrays.
 */
const newCopy = () => ({
  rev: 0,
  shared: {} as Members,
  at: 0,
  quotes: [] as Quote[],
  quoteSeq: 0,
  /** Every change in its order: its place is its number. */
  points: [] as PointChange[],
});
export type BotCopy = ReturnType<typeof newCopy>;

/**
 * " Hello " and "hello" count as the same quote.
 */
const sameText = (a: string, b: string) => a.trim().toLowerCase() === b.trim().toLowerCase();

/** The bot's settings, quotes and points as an account keeps them. */
export function createBotCopies({ answer, accounts }: SignIns, link: LiveLink) {
  const copies = new Map<Account, BotCopy>();
  // An account's copy is made when it is first asked for. The default is looked up at each call,
  // so one account must exist by then.
  function of(account = accounts[0]!) {
    if (!copies.has(account)) copies.set(account, newCopy());
    return copies.get(account)!;
  }

  const now = {
    /** How many answers about points are lost on the way back. */
    loseAnswers: 0,
    /** Somebody else is always faster with the settings. */
    refusesAll: false,
  };

  // Changes the copy in place and raises its revision, so a reference taken earlier sees the new
  // values.
  function change(account: Account, shared: Members, by = '') {
    const copy = of(account);
    Object.assign(copy, { rev: copy.rev + 1, shared, at: Date.now() });
    link.changed('bot', account, by);
  }
  const sharedOf = ({ rev, shared, at }: BotCopy) => ({ ok: true, rev, shared, at });
  answer('GET /bot/shared', ({ account }) => ({ body: sharedOf(of(account)) }));
  answer('PUT /bot/shared', ({ account, token, body }) => {
    const copy = of(account);
    // With the copy at revision 3, a PC that sends baseRev 3 brings it to 4. A second PC that also
    // sends 3 gets a 409 with the current settings and their revision, which is what it needs to
    // try again.
    if (now.refusesAll || own(body, 'baseRev') !== copy.rev) return { status: 409, body: sharedOf(copy) };
    change(account, membersOf(own(body, 'shared')), token);
    return { body: { ok: true, rev: copy.rev } };
  });

  function addQuote(copy: BotCopy, sent: unknown) {
    // Numbers come from a counter and not from the length of the list: after quote 2 of 3 is
    // deleted, the next one is 4.
    const quote = {
      num: ++copy.quoteSeq,
      text: toText(own(sent, 'text')),
      addedBy: toText(own(sent, 'addedBy')),
      game: toText(own(sent, 'game')),
      at: Date.now(),
    };
    copy.quotes.push(quote);
    return quote;
  }
  answer('GET /bot/quotes', ({ account }) => ({ body: { quotes: of(account).quotes } }));
  answer('POST /bot/quotes', ({ account, token, body }) => {
    const copy = of(account);
    const quote = addQuote(copy, body);
    link.changed('quotes', account, token);
    return { body: { quote, quotes: copy.quotes } };
  });
  answer('DELETE /bot/quotes/:num', ({ account, token, params }) => {
    const copy = of(account);
    const left = copy.quotes.filter(({ num }) => num !== Number(params.num));
    // Equal lengths mean that nothing had this number.
    if (left.length === copy.quotes.length) return { status: 404, body: { error: 'no such quote' } };
    copy.quotes = left;
    link.changed('quotes', account, token);
    return { body: { quotes: left } };
  });
  answer('POST /bot/quotes/merge', ({ account, token, body }) => {
    const copy = of(account);
    // Compared with the quotes kept before this request. Entries without a text are dropped.
    const fresh = itemsOf(own(body, 'quotes')).filter(quote => {
      const text = own(quote, 'text');
      return isText(text) && !copy.quotes.some(known => sameText(known.text, text));
    });
    for (const quote of fresh) addQuote(copy, quote);
    if (fresh.length > 0) link.changed('quotes', account, token);
    return { body: { quotes: copy.quotes } };
  });

  // Ann +5, Bob +2 and Ann -1 become Ann 4 and Bob 2.
  const totals = (changes: readonly PointChange[]) => {
    const rows = Map.groupBy(changes, ({ login }) => login);
    return [...rows].map(([login, all]) => ({
      login,
      points: all.reduce((sum, { points }) => sum + points, 0),
      watch: all.reduce((sum, { watch }) => sum + watch, 0),
    }));
  };
  answer('POST /bot/points/sync', ({ account, token, body }) => {
    const { points } = of(account);
    // A first sync gets the sums instead of the changes, and anything else it sent is passed over.
    // Its seq is where the next sync goes on.
    if (own(body, 'first') === true) return { body: { deltas: totals(points), seq: points.length } };
    const batch = toText(own(body, 'batch'));
    // A batch that arrives again is not added again but is still answered, so a PC that missed the
    // answer can repeat it.
    if (batch && !points.some(change => change.batch === batch)) {
      const sent = itemsOf(own(body, 'deltas')) as Omit<PointChange, 'batch'>[];
      points.push(...sent.map(({ login, points, watch }) => ({ login, points, watch, batch })));
      if (sent.length > 0) link.changed('points', account, token);
    }
    // Comes after the points were stored on purpose: the PC sees a failure although its batch has
    // been counted.
    if (now.loseAnswers > 0 && batch) {
      now.loseAnswers--;
      return { status: 504 };
    }
    // With 5 changes and since 3, those at places 3 and 4 are looked at, and the sender's own
    // batch is left out because it has counted that already. The answer's seq is then 5.
    const others = points
      .slice(toNumber(own(body, 'since')))
      .filter(change => !batch || change.batch !== batch);
    return { body: { deltas: others.map(({ batch: _, ...change }) => change), seq: points.length } };
  });

  // Adds the methods to the object that the routes read. With a spread copy, setting loseAnswers
  // or refusesAll from a test would have no effect.
  return Object.assign(now, {
    of,
    /** On the website. */
    change: (shared: Members, account = accounts[0]!) => change(account, shared),
    addPoints(login: string, points: number, account = accounts[0]!) {
      // The empty batch matches no PC's batch, so this change is passed on to whoever syncs next.
      of(account).points.push({ login, points, watch: 0, batch: '' });
      link.changed('points', account);
    },
    balance: (login: string, account = accounts[0]!) =>
      totals(of(account).points).find(row => row.login === login)?.points ?? 0,
  });
}
