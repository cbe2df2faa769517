import type { ShownMessage } from '#shared/contract/hub.ts';
import { platformIds } from '#shared/platforms/list.ts';
import type { Keeper } from '../../../lib/keeper.ts';
import { loginKey } from '../../../platforms/botRules/index.ts';
import { platformOf, viewerNamed, viewerOf } from '../../../platforms/index.ts';
import { createAccountPoints } from './accountPoints.ts';
import { createBalances } from './balances.ts';
import { type BetPool, moveStakes, writeBet } from './bet.ts';
import { inBlocks } from './blocks.ts';
import { createBook } from './book.ts';
import type { PlatformsOf } from './fromLogins.ts';
import { createLinks } from './links.ts';
import { loadBotData, openBotFile } from './load.ts';
import { wholeOf } from './numbers.ts';
import { createPeople } from './people.ts';
import { createQuotes } from './quotes.ts';
import { writeUnsent } from './unsent.ts';

/** A larger file takes too long to be written five times a second. */
const LARGE = 5000;

/**
 * Counters, quotes, balances and watch time. They change with every payout, so they lie in a file of their own and
 * travel in no settings frame.
 */
export function createBotData(keeper: Keeper, platformsOf: PlatformsOf) {
  const file = openBotFile(keeper, () => {
    const { viewers, bet, earlier, batch, changes, ...rest } = saved;
    return inBlocks(viewers, {
      ...rest,
      ...writeUnsent({ earlier, batch, changes }),
      bet: writeBet(bet, book.nameOf),
    });
  });
  const { saved, isNew } = loadBotData(file, platformsOf);
  const changed = () => (saved.viewers.size > LARGE ? file.changed() : file.edited());

  const links = createLinks(saved);
  const book = createBook({
    saved,
    changed,
    onKnown(from, viewer) {
      links.rename(from, viewer);
      moveStakes(saved.bet, staker => (staker === from ? viewer : staker));
    },
  });
  const personOf = (viewer: string) => links.personOf(book.current(viewer));
  const newcomer = (login: string) => book.called(platformsOf(login)[0] ?? 'twitch', login);
  if (isNew) changed();

  /** Whom the streamer means: "ann", or "kick:ann" where there are several. */
  function meant(typed: string) {
    const name = loginKey(typed);
    const platform = platformIds().find(id => name.startsWith(`${id}:`));
    if (platform) return book.called(platform, name.slice(platform.length + 1));
    return name && (book.toldAs(name) ?? newcomer(name));
  }

  const balances = createBalances({ saved, book, viewersOf: links.viewersOf, personOf, changed });

  /** Whoever wrote this has points or watch time, on whichever PC. */
  function isRegular(message: ShownMessage) {
    const name = loginKey(message.userName || message.user);
    if (balances.knows(viewerOf(message)) || balances.knows(book.called(message.platform, name))) return true;
    // The account tells no platform: until somebody of this name has written here, it may be any.
    const told = book.toldAs(name);
    return told !== undefined && told === viewerNamed(platformOf(told), name) && balances.knows(told);
  }

  const getCounter = (name: string) => saved.counters.get(name) ?? 0;
  function setCounter(name: string, given: unknown) {
    const value = wholeOf(given);
    saved.counters.set(name, value);
    changed();
    return value;
  }

  return {
    getCounter,
    setCounter,
    incCounter: (name: string, step: unknown = 1) => setCounter(name, getCounter(name) + wholeOf(step)),
    ...balances,
    isRegular,
    ...createAccountPoints({ saved, book, newcomer, changed }),
    ...createPeople({ saved, book, links, changed }),
    personOf,
    meet: book.meet,
    called: book.called,
    nameOf: book.nameOf,
    meant,
    ...createQuotes(saved, changed),
    /** How far the balances have gone to the account. In one file with them, no crash lets a point count twice. */
    exchange: () => saved.exchange,
    setExchange(exchange: unknown) {
      saved.exchange = exchange;
      changed();
    },
    /** The running one, with what was taken from balances for it. */
    bet: () => saved.bet,
    setBet(bet: BetPool | null) {
      saved.bet = bet;
      changed();
    },
    /** On disk when it ends. */
    persist: file.saveNow,
    /** On disk when it returns. */
    persistNow: () => file.saveAtOnce(),
  };
}
export type BotData = ReturnType<typeof createBotData>;
