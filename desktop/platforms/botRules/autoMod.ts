import type { ModStep } from '#shared/contract/bot.ts';
import type { ShownMessage } from '#shared/contract/hub.ts';
import { own, toText } from '#shared/settings/rules.ts';
import { autoMod as section } from '#shared/settings/sendaroBot/autoMod.ts';
import { textWithoutEmotes } from '../chatText.ts';
import { type AutoModSettings, FILTERS, type ModRule, RULE_LABEL } from './filters.ts';
import { type BotNames, isExemptBot } from './knownBots.ts';
import { linksIn } from './links.ts';
import type { ModState } from './modState.ts';
import { type RankOptions, ROLE_RANK, rankOf } from './roles.ts';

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
/** To whom it is said, which is also what a platform puts before an answer. */
const TO = String.raw`^(?:@\S+\s+)?`;
/** A command, perhaps another bot's "!gamble 100", or a vote: viewers type both again and again. */
const REPEATABLE = new RegExp(String.raw`${TO}(?:[!！]\S+(?:\s+\S+)?|#?\d[.!]?)$`);
/** "lol", an emote or a few: whoever laughs again later repeats nothing. Twitch itself takes no line twice so soon. */
const REACTION = new RegExp(String.raw`${TO}\S{0,10}$`, 'u');
const REACTION_MS = 30_000;
/** The link by which a song can be asked for, and nothing that others could follow from there. */
const SONG = /^(?:https?:\/\/)?open\.spotify\.com\/(?:intl-[a-z-]+\/)?track\/\w+(?:\?[\w=&%-]*)?[.,!)]*$/;

interface Judging extends RankOptions {
  autoMod: AutoModSettings;
  state: ModState;
  /** What a viewer typed behind one of the app's commands; null for a line that calls none. */
  behindCommand: string | null;
  /** The command asks for what is typed behind it. */
  takesWords?: boolean;
  /** What is judged names a song, often in capitals or by its link. */
  asksForSong?: boolean;
  names?: BotNames;
  /** Whose switch counts where it isn't the line's own platform. */
  place?: string;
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

/** All that somebody wrote, or what they put behind a command. */
export const judgedText = (message: ShownMessage, { behindCommand }: Pick<Judging, 'behindCommand'>) =>
  behindCommand ?? toText(message.text).trim();

/**
 * The chatter's rank, where the rules bind them; "exempt" for those whom no rule binds, and null for what is never
 * judged, such as an event or a mere command.
 */
export function judgedRank(message: ShownMessage, options: Judging): number | 'exempt' | null {
  const { enabled, platforms, permitRole } = options.autoMod;
  if (!enabled || message.kind === 'event' || !own(platforms, options.place ?? message.platform)) return null;
  if (!judgedText(message, options)) return null;
  const rank = rankOf(message, options);
  // The names are Twitch's. Elsewhere anybody may have taken one that no bot uses, and real bots are moderators.
  const isBot =
    isExemptBot(message, options.names) && (message.platform === 'twitch' || rank >= ROLE_RANK.mod);
  return rank >= ROLE_RANK[permitRole] || isBot ? 'exempt' : rank;
}

/** A rule may spare chatters whom others bind. */
export const isBound = (rank: number, { exempt }: Pick<AutoModSettings['blockRepeat'], 'exempt'>) =>
  exempt === 'none' || rank < ROLE_RANK[exempt];

function isSaidAgain(message: ShownMessage, text: string, typed: string, state: ModState) {
  const last = state.lastMessage(message);
  return last?.text === text && (!REACTION.test(typed) || last.ageMs < REACTION_MS);
}

/** Null for a line that breaks no rule. */
export function checkAutoMod(message: ShownMessage, options: Judging): ModAction | 'exempt' | null {
  const { autoMod, state, dryRun } = options;
  const rank = judgedRank(message, options);
  if (typeof rank !== 'number') return rank;

  const text = judgedText(message, options);
  const all = toText(message.text).trim();
  const isRepeatable = options.takesWords || REPEATABLE.test(all);
  const command = all.length - text.length;
  const binds = (filter: (typeof FILTERS)[number][0]) =>
    autoMod[filter].enabled &&
    isBound(rank, autoMod[filter]) &&
    !(options.asksForSong && filter === 'blockCaps');
  const typed = textWithoutEmotes(message).slice(command);
  const line = {
    text,
    typed,
    isRepeat: !isRepeatable && isSaidAgain(message, text, typed, state),
    mayLink: () =>
      (options.asksForSong && linksIn(text).every(({ link }) => SONG.test(link))) ||
      (dryRun ? state.holdsPermit(message) : state.takePermit(message)),
  };
  // Whatever else is wrong with it.
  if (!dryRun && !options.takesWords && binds('blockRepeat')) state.setLastMessage(message, text);
  const broken = FILTERS.find(([filter, , trips]) => binds(filter) && trips(line, autoMod));
  return broken ? resolveModAction(broken[1], autoMod[broken[0]], message, options) : null;
}
