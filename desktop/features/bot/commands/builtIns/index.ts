/*
 * Builds the handlers of the built-in commands from one set of dependencies and returns them as
 * pairs of name and handler. Bets and duels are made first, because `createBetAndDuel` works on
 * them. The `Record` type makes the compiler demand a handler for each built-in name, so a new
 * name can't be left without one.
 */
import { createBets } from '../bets.ts';
import type { BuiltInName, Handler } from '../call.ts';
import { createDuels } from '../duels.ts';
import type { CommandDeps } from '../index.ts';
import { createBetAndDuel } from './betAndDuel.ts';
import { createEditCommands } from './editCommands.ts';
import { createGambling } from './gambling.ts';
import { createListCommand } from './listCommands.ts';
import { createPermitCommands } from './permits.ts';
import { createPointsCommands } from './points.ts';
import { createQuoteCommand } from './quote.ts';
import { createStreamCommands } from './stream.ts';
import { createWatchtimeAndRank } from './watchtimeAndRank.ts';

export function createBuiltIns(deps: CommandDeps) {
  const { data, viewerWords, currency } = deps;
  const bets = createBets(data, viewerWords, currency.sum);
  const duels = createDuels(data, viewerWords, currency.sum);
  const { clip, shoutout, uptime, followage, adtimer } = createStreamCommands(deps);
  const { points, redeem, top } = createPointsCommands(deps);
  // The leaderboard falls back on the list of balances unless it is asked for hours, so the points
  // commands have to exist by now.
  const { watchtime, rank, leaderboard } = createWatchtimeAndRank({ ...deps, topPoints: top });
  const { permit, pardon } = createPermitCommands(deps);
  const { gamble, slots, roulette } = createGambling(deps);
  const { bet, duel } = createBetAndDuel({ ...deps, bets, duels });
  const { addcom, editcom, delcom } = createEditCommands(deps);

  /** Where two answer to the same word, the first one does. */
  const handlers: Record<BuiltInName, Handler> = {
    clip,
    shoutout,
    uptime,
    followage,
    adtimer,
    quote: createQuoteCommand(deps),
    points,
    permit,
    pardon,
    watchtime,
    commands: createListCommand(deps),
    gamble,
    slots,
    roulette,
    rank,
    leaderboard,
    bet,
    duel,
    redeem,
    addcom,
    editcom,
    delcom,
  };
  // The pairs keep the order written above, which decides between two commands of one word.
  // `Object.entries` widens the names to strings, hence the cast.
  return Object.entries(handlers) as [BuiltInName, Handler][];
}
