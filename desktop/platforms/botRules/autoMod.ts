import type { ModStep } from '#shared/contract/bot.ts';
import type { ShownMessage } from '#shared/contract/hub.ts';
import { own, toText } from '#shared/settings/rules.ts';
import { autoMod as section } from '#shared/settings/sendaroBot/autoMod.ts';
import { type AutoModSettings, FILTERS, type ModRule, RULE_LABEL } from './filters.ts';
import type { ModState } from './modState.ts';
import { type BotNames, isExemptBot, type RankOptions, ROLE_RANK, rankOf } from './roles.ts';

/** What is done about a line that broke a rule. */
export interface ModAction {
  action: ModStep;
  /** Counts for a timeout only. */
  timeoutSec: number;
  rule: ModRule;
  ruleLabel: string;
  /** The viewer's how-manieth one; only where the ladder decided. */
  offense?: number;
  /** A template; null: nobody is warned. */
  warn: string | null;
}

/** What every rule says of itself. */
type Penalty = Pick<AutoModSettings['blockRepeat'], 'action' | 'timeoutSec' | 'override'>;

const USUAL_TIMEOUT_S = 60;

interface Judging {
  autoMod: AutoModSettings;
  state: ModState;
  /** Changes nothing: no permit is used up, no offense counted. */
  dryRun?: boolean;
}

/** The ladder's next step for this viewer, or the rule's own penalty. */
export function resolveModAction(
  rule: ModRule,
  { action, timeoutSec, override }: Penalty,
  message: ShownMessage,
  { autoMod, state, dryRun = false }: Judging,
): ModAction {
  const broken = { rule, ruleLabel: RULE_LABEL[rule] };
  const { enabled, steps, decayMinutes } = autoMod.escalation;
  if (!enabled || steps.length === 0 || override) {
    const { warn } = autoMod;
    const template = warn.template || section.defaults.warn.template;
    return { ...broken, action, timeoutSec, warn: warn.enabled ? template : null };
  }
  const offense = dryRun ? state.offenseCount(message) + 1 : state.bumpOffense(message, decayMinutes);
  const step = steps[Math.min(offense, steps.length) - 1]!;
  return {
    ...broken,
    action: step.action,
    timeoutSec: step.timeoutSec || USUAL_TIMEOUT_S,
    offense,
    warn: step.message || null,
  };
}

interface Options extends Judging, RankOptions {
  names?: BotNames;
}

/** Null for a line that breaks no rule, "exempt" for that of a viewer whom no rule binds. */
export function checkAutoMod(message: ShownMessage, options: Options): ModAction | 'exempt' | null {
  const { autoMod, state, dryRun, names } = options;
  const text = toText(message.text).trim();
  if (!autoMod.enabled || message.kind === 'event' || !own(autoMod.platforms, message.platform)) return null;
  if (!text || text.startsWith('!')) return null;
  const rank = rankOf(message, options);
  if (rank >= ROLE_RANK[autoMod.permitRole] || isExemptBot(message, names)) return 'exempt';

  const binds = (filter: (typeof FILTERS)[number][0]) => {
    const { enabled, exempt } = autoMod[filter];
    return enabled && (exempt === 'none' || rank < ROLE_RANK[exempt]);
  };
  const line = {
    text,
    isRepeat: state.lastMessage(message) === text,
    mayLink: () => (dryRun ? state.holdsPermit(message) : state.takePermit(message)),
  };
  // Whatever else is wrong with it.
  if (!dryRun && binds('blockRepeat')) state.setLastMessage(message, text);
  const broken = FILTERS.find(([filter, , trips]) => binds(filter) && trips(line, autoMod));
  return broken ? resolveModAction(broken[1], autoMod[broken[0]], message, options) : null;
}
