import { createBets } from '../bets.ts';
import type { BuiltInName, Handler } from '../call.ts';
import { createDuels } from '../duels.ts';
import type { CommandDeps } from '../index.ts';
import { createBettingCommands } from './betting.ts';
import { createGames } from './games.ts';
import { createListCommand } from './listCommands.ts';
import { createOwnCommands } from './own.ts';
import { createPermitCommands } from './permits.ts';
import { createPointsCommands } from './points.ts';
import { createQuoteCommand } from './quote.ts';
import { createStandingCommands } from './standing.ts';
import { createStreamCommands } from './stream.ts';

export function createBuiltIns(deps: CommandDeps) {
  const bets = createBets(deps.data);
  const { clip, shoutout, uptime, followage, adtimer } = createStreamCommands(deps);
  const { points, redeem, top } = createPointsCommands(deps);
  const { watchtime, rank, leaderboard } = createStandingCommands({ ...deps, topPoints: top });
  const { permit, pardon } = createPermitCommands(deps);
  const { gamble, slots, roulette } = createGames(deps);
  const { bet, duel } = createBettingCommands({ ...deps, bets, duels: createDuels(deps.data) });
  const { addcom, editcom, delcom } = createOwnCommands(deps);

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
  return Object.entries(handlers) as [BuiltInName, Handler][];
}
