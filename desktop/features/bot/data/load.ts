import { copyFileSync, existsSync, readFileSync, renameSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { isObject, type Members, membersOf, own, toNumber } from '#shared/settings/rules.ts';
import { retryBusySync } from '../../../lib/files.ts';
import { type BetPool, readBet } from './bet.ts';
import { type PlatformsOf, viewersFromLogins } from './fromLogins.ts';
import { readLinks, type SavedLinks } from './links.ts';
import { numbersOf, wholeOf } from './numbers.ts';
import { readQuotes, type SavedQuotes } from './quotes.ts';
import { readViewers, type SavedViewers } from './viewers.ts';

/** As the first versions called it. */
const OLDER_NAME = 'ostrellbot-data.json';

/** Everything that the bot keeps of its viewers. */
export interface Saved extends SavedViewers, SavedLinks, SavedQuotes {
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

/** The file as the last version without viewers of their own wrote it, for whoever misses something. */
function keepCopy(path: string) {
  const copy = `${path}.before-viewers-${Date.now()}`;
  try {
    retryBusySync(() => copyFileSync(path, copy));
  } catch (error) {
    console.warn(`[botData] ${basename(path)} couldn't be copied to ${basename(copy)}:`, error);
  }
}

/** `mayWrite` is false while a damaged file stands in the way. `isNew`: it was brought into another form. */
export function loadBotData(path: string, platformsOf: PlatformsOf) {
  renameOlder(path);
  const file = readFile(path);
  const isOlder = Boolean(file && Object.keys(file).length > 0 && !isObject(file.viewers));
  if (isOlder) keepCopy(path);
  const quotes = readQuotes(file?.quotes);
  const saved: Saved = {
    counters: numbersOf(file?.counters),
    quotes,
    quoteSeq: Math.max(toNumber(file?.quoteSeq) || 0, ...quotes.map(({ id }) => id)),
    ...(isOlder
      ? viewersFromLogins(file!, platformsOf)
      : { viewers: readViewers(file?.viewers), bet: readBet(file?.bet) }),
    links: readLinks(file?.links),
    changes: changesOf(file?.changes),
    exchange: file?.exchange ?? null,
  };
  return { saved, mayWrite: file !== null, isNew: isOlder };
}
