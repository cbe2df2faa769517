import { randomInt } from 'node:crypto';
import { callsIn } from '#shared/chatCommands/calls.ts';
import { asCalled } from '#shared/commandWords.ts';
import type { GiveawayStatus } from '#shared/contract/bot.ts';
import type { ShownMessage } from '#shared/contract/hub.ts';
import { rolesOf } from '#shared/roles.ts';
import { searchLetters } from '#shared/searchLetters.ts';
import { own, toText } from '#shared/settings/rules.ts';
import type { Keeper } from '../../../lib/keeper.ts';
import { loginKey } from '../../../platforms/botRules/index.ts';
import {
  type GiveawayEntry,
  keyOf,
  MAX_ENTRIES,
  readGiveaway,
  readKeyword,
  readRules,
  readSubLuck,
} from './saved.ts';

export type { GiveawayEntry } from './saved.ts';

const USUAL_KEYWORD = '!enter';
/** More slices than these can't be read. */
const SLICES_MAX = 16;

export interface NewGiveaway {
  keyword?: unknown;
  subLuck?: unknown;
  who?: unknown;
  platforms?: unknown;
}

/** Viewers enter by typing a word; some of them win. A restart in between costs nobody anything. */
export function createGiveaway(keeper: Keeper) {
  const file = keeper.file({
    name: 'giveaway.json',
    area: 'giveaway',
    holds: 'object',
    content: () => ({
      open: now.open,
      keyword: now.keyword,
      subLuck: now.subLuck,
      rules: now.rules,
      openedAt: now.openedAt,
      entries: [...now.entries.values()],
      winners: now.winners,
      lastWinner: now.winners.at(-1) ?? null,
      notEligible: now.notEligible.size,
    }),
  });
  let now: ReturnType<typeof readGiveaway> = readGiveaway(file.load());
  if (now.restored) {
    const { open, entries, winners } = now;
    console.log(
      `[giveaway] carried over (${open ? 'open' : 'closed'}): ${entries.size} entrants, ${winners.length} winners`,
    );
  }

  function remaining() {
    const won = new Set(now.winners.map(keyOf));
    return [...now.entries].filter(([key]) => !won.has(key)).map(([, entry]) => entry);
  }

  /** Where somebody entered, in the order of the first entries. */
  const platforms = () => [...new Set(Array.from(now.entries.values(), ({ platform }) => platform))];

  /** The last `untold` winners are still a secret. */
  function status(untold = 0): GiveawayStatus {
    const { entries, notEligible, ...held } = now;
    const winners = now.winners.slice(0, now.winners.length - untold);
    const entrants = [...entries.values()];
    return {
      ...held,
      count: entrants.length,
      byPlatform: Object.fromEntries(
        platforms().map(id => [id, entrants.filter(({ platform }) => platform === id).length]),
      ),
      entrants: entrants.map(({ name }) => name),
      notEligible: notEligible.size,
      lastWinner: winners.at(-1)?.name ?? null,
      winners: winners.map(({ name, platform }) => ({ name, platform })),
      remaining: Math.max(0, entrants.length - winners.length),
    };
  }

  function changed() {
    file.saveAtOnce();
    return status();
  }

  /** Words may follow "!enter", as they may any command: "hype" in a sentence enters nobody. */
  function behindKeyword(message: ShownMessage): string | undefined {
    if (!now.open || message.kind === 'event') return undefined;
    const word = asCalled(now.keyword).trim();
    const match = word.startsWith('!') ? 'word' : 'exact';
    // In a hurry, Poles type "!udzial" for "!udział".
    const words = [word, searchLetters(word)];
    return callsIn(message, [{ id: 'giveaway', words, match }])[0]?.argument;
  }

  return {
    status,
    /** What else somebody says who enters; undefined in a line that enters nobody. */
    behindKeyword,
    /** The giveaway that began then goes on, and nobody has won yet. */
    invites: (openedAt: number) => now.open && now.openedAt === openedAt && now.winners.length === 0,
    /** Starts a new one: nobody of the last one is left. */
    open({ keyword, subLuck, who, platforms }: NewGiveaway = {}) {
      now = {
        ...readGiveaway(null),
        open: true,
        keyword: readKeyword(toText(keyword).trim()) || USUAL_KEYWORD,
        subLuck: readSubLuck(subLuck),
        rules: readRules({ who, platforms }),
        openedAt: Date.now(),
      };
      return changed();
    },
    /** Entrants stay, and can still win. */
    close() {
      now.open = false;
      return changed();
    },
    reset() {
      now = readGiveaway(null);
      return changed();
    },

    onMessage(message: ShownMessage) {
      const { rules, entries, notEligible } = now;
      if (behindKeyword(message) === undefined) return;
      const platform = message.platform || 'unknown';
      // Where viewers have no login, two of them may be called the same.
      const login = loginKey(message.userName || message.platformUserId || message.user);
      if (!login) return;
      const key = keyOf({ platform, login });
      const { subscriber, vip } = rolesOf(message);
      if (own(rules.platforms, platform) === false || (rules.who === 'subs' && !subscriber)) {
        notEligible.add(key);
        return;
      }
      if (!entries.has(key) && entries.size >= MAX_ENTRIES) return;
      notEligible.delete(key);
      entries.set(key, {
        login,
        platform,
        name: toText(message.user) || login,
        sub: subscriber || vip,
      });
      file.changed();
    },

    /** Somebody who has not won yet; null when nobody is left. On disk before it is told. */
    draw(): GiveawayEntry | null {
      const pool = remaining().flatMap(entry =>
        Array.from({ length: entry.sub ? Math.ceil(now.subLuck) : 1 }, () => entry),
      );
      if (pool.length === 0) return null;
      const winner = pool[randomInt(pool.length)]!;
      now.winners.push(winner);
      file.saveAtOnce();
      return winner;
    },
    /** Some of those who have not won, with this winner among them, for the wheel to land on. */
    wheelSlices(winner: GiveawayEntry) {
      const others = remaining();
      const labels: string[] = [];
      while (others.length > 0 && labels.length < SLICES_MAX - 1) {
        labels.push(others.splice(randomInt(others.length), 1)[0]!.name);
      }
      const winnerIndex = randomInt(labels.length + 1);
      labels.splice(winnerIndex, 0, winner.name);
      return { labels, winnerIndex };
    },
    platforms,
  };
}
export type Giveaway = ReturnType<typeof createGiveaway>;
