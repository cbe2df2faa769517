/*
 * Finds the bot's data file and turns its content into the one Saved object that the other modules
 * read and change. A file under the older name is moved into place first, then the keeper loads
 * it, and each part is read by its own function. Where the file knows only logins, the viewers and
 * links come from the keeper's copy, and the file's numbers are laid over them.
 */
import { existsSync, renameSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { isObject, type Members, toNumber } from '#shared/settings/rules.ts';
import { copyOf } from '../../../lib/files.ts';
import type { Keeper } from '../../../lib/keeper.ts';
import { type BetPool, readBet } from './bet.ts';
import { type PlatformsOf, viewersFromLogins } from './fromLogins.ts';
import { readLinks, type SavedLinks } from './links.ts';
import { numbersOf } from './numbers.ts';
import { readQuotes, type SavedQuotes } from './quotes.ts';
import { readUnsent, type Unsent } from './unsent.ts';
import { readViewers, type SavedViewers } from './viewers.ts';

/** As the first versions called it. */
const OLDER_NAME = 'ostrellbot-data.json';

/** Everything that the bot keeps of its viewers. */
export interface Saved extends SavedViewers, SavedLinks, SavedQuotes {
  bet: BetPool | null;
  counters: Map<string, number>;
  exchange: unknown;
  /** The id of this run's changes. */
  batch: string;
  /** Of earlier runs. */
  earlier: Unsent[];
}

function renameOlder(path: string) {
  const older = join(dirname(path), OLDER_NAME);
  // A copy alone is enough to leave the older file where it is: it is newer data, which the keeper
  // can still load.
  if ([path, copyOf(path)].some(existsSync) || !existsSync(older)) return;
  try {
    renameSync(older, path);
  } catch (error) {
    console.warn("[bot] couldn't rename the old data file:", (error as Error).message);
  }
}

export const openBotFile = (keeper: Keeper, content: () => unknown) =>
  keeper.file<Members>({
    name: 'bot-data.json',
    area: 'botData',
    subject: 'points',
    asideAs: at => `.corrupt-${at}`,
    holds: 'object',
    content,
  });

/** `isNew`: it was brought into another form. */
export function loadBotData(file: ReturnType<typeof openBotFile>, platformsOf: PlatformsOf) {
  renameOlder(file.path());
  const found = file.load() ?? {};
  // An empty result is a first start and not an older file, so nothing has to be converted or
  // written.
  const isOlder = Object.keys(found).length > 0 && !isObject(found.viewers);
  // An older version has written since, and knows nobody but by name.
  const people = isOlder ? (file.loadCopy() ?? {}) : found;
  const viewers = readViewers(people.viewers);
  const quotes = readQuotes(found.quotes);
  // The highest quote id counts as well, so a file with quote 4 and no quoteSeq goes on with 5.
  const saved: Saved = {
    counters: numbersOf(found.counters),
    quotes,
    quoteSeq: Math.max(toNumber(found.quoteSeq) || 0, ...quotes.map(({ id }) => id)),
    ...(isOlder ? viewersFromLogins(found, viewers, platformsOf) : { viewers, bet: readBet(found.bet) }),
    links: readLinks(people.links),
    ...readUnsent(found),
    exchange: found.exchange ?? null,
  };
  return { saved, isNew: isOlder };
}
