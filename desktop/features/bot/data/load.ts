import { existsSync, readFileSync, renameSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { isObject, isText, type Members, membersOf, own, toNumber } from '#shared/settings/rules.ts';
import { retryBusySync } from '../../../lib/files.ts';
import type { SavedBalances } from './balances.ts';
import { type BetPool, readBet } from './bet.ts';
import { readLinks, type SavedLinks } from './links.ts';
import { wholeOf } from './numbers.ts';
import { readQuotes, type SavedQuotes } from './quotes.ts';

/** As the first versions called it. */
const OLDER_NAME = 'ostrellbot-data.json';

/** Everything that the bot keeps of its viewers. */
export interface Saved extends SavedBalances, SavedLinks, SavedQuotes {
  bet: BetPool | null;
  counters: Map<string, number>;
  exchange: unknown;
}

function renameOlder(path: string) {
  const older = join(dirname(path), OLDER_NAME);
  if (existsSync(path) || !existsSync(older)) return;
  try {
    renameSync(older, path);
  } catch (error) {
    console.warn("[bot] couldn't rename the old data file:", (error as Error).message);
  }
}

/** Null when the file can't be read and lies where the next one would be written. */
function readFile(path: string): Members | null {
  try {
    const saved: unknown = JSON.parse(retryBusySync(() => readFileSync(path, 'utf8')));
    if (isObject(saved)) return saved;
    throw new Error('not a JSON object');
  } catch (error) {
    const { code, message } = error as NodeJS.ErrnoException;
    if (code === 'ENOENT') return {};
    const aside = `${path}.corrupt-${Date.now()}`;
    try {
      renameSync(path, aside);
    } catch (stuck) {
      console.warn(`[botData] nothing is saved: ${path} can't be read, nor moved:`, message, stuck);
      return null;
    }
    console.warn(`[botData] ${basename(path)} can't be read (${message}). It is kept as ${basename(aside)}`);
    return {};
  }
}

const isNumeric = (value: unknown) => (isText(value) ? value.trim() !== '' : typeof value === 'number');

const numbersOf = (value: unknown) =>
  new Map(
    Object.entries(membersOf(value))
      .filter(([, member]) => isNumeric(member) && Number.isFinite(Number(member)))
      .map(([name, member]) => [name, Number(member)]),
  );

const changesOf = (value: unknown) =>
  new Map(
    Object.entries(membersOf(value))
      .map(([login, change]) => {
        return [
          login,
          { points: wholeOf(own(change, 'points')), watch: wholeOf(own(change, 'watch')) },
        ] as const;
      })
      .filter(([, { points, watch }]) => points !== 0 || watch !== 0),
  );

/** `mayWrite` is false while a damaged file stands in the way. */
export function loadBotData(path: string): { saved: Saved; mayWrite: boolean } {
  renameOlder(path);
  const file = readFile(path);
  const quotes = readQuotes(file?.quotes);
  const saved: Saved = {
    counters: numbersOf(file?.counters),
    quotes,
    quoteSeq: Math.max(toNumber(file?.quoteSeq) || 0, ...quotes.map(({ id }) => id)),
    points: numbersOf(file?.points),
    watch: numbersOf(file?.watch),
    links: readLinks(file?.links),
    changes: changesOf(file?.changes),
    exchange: file?.exchange ?? null,
    bet: readBet(file?.bet),
  };
  return { saved, mayWrite: file !== null };
}
