import { join } from 'node:path';
import { createSavedFile } from '../../../lib/savedFile.ts';
import { createBalances } from './balances.ts';
import { type BetPool, writeBet } from './bet.ts';
import { inBlocks } from './blocks.ts';
import { createLinks } from './links.ts';
import { loadBotData } from './load.ts';
import { wholeOf } from './numbers.ts';
import { createQuotes } from './quotes.ts';

const SAVE_DELAY_MS = 1500;

/**
 * Counters, quotes, balances and watch time. They change with every payout, so they lie in a file of their own and
 * travel in no settings frame.
 */
export function createBotData(userDataDir: string) {
  const path = join(userDataDir, 'bot-data.json');
  const { saved, mayWrite } = loadBotData(path);
  const file = createSavedFile({
    path,
    area: 'botData',
    delayMs: SAVE_DELAY_MS,
    content: () => inBlocks({ ...saved, bet: writeBet(saved.bet) }),
  });
  const changed = () => {
    if (mayWrite) file.changed();
  };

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
    ...createBalances(saved, changed),
    ...createLinks(saved, changed),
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
    async persist() {
      if (mayWrite) await file.saveNow();
    },
    /** On disk when it returns. */
    persistNow() {
      if (mayWrite) file.saveAtOnce();
    },
  };
}
export type BotData = ReturnType<typeof createBotData>;
