/** The bot's moderation. Every part is saved by itself, so that no page resets what it doesn't show. */
import { msg } from '../../msg.ts';
import {
  isText,
  list,
  notFalse,
  oneOf,
  onlyTrue,
  record,
  sentSwitches,
  strict,
  text,
  when,
  whole,
} from '../rules.ts';
import { section } from '../schema.ts';
import { PERMISSIONS } from './commands.ts';

/**
 * Narrower than the choices of an escalation step, which can also be "warn".
 */
const ACTIONS = ['delete', 'timeout', 'ban'] as const;
/** Twitch's longest timeout: 14 days. */
const TIMEOUT_MAX = 1_209_600;

/**
 * Members that the filters share, spread into each one's section. The arguments are both the
 * defaults and the fallbacks for unusable values: with `penalty('timeout', 600)`, a sent
 * `timeoutSec` of "abc" becomes 600 and 0 becomes 1.
 */
const penalty = (action: (typeof ACTIONS)[number], timeoutSec: number) => ({
  enabled: onlyTrue,
  action: oneOf(ACTIONS, action),
  timeoutSec: whole(1, TIMEOUT_MAX, timeoutSec),
  /** Replaces the escalation's steps. */
  override: onlyTrue,
  exempt: oneOf(['none', 'follower', 'sub', 'mod']),
});

/**
 * By itself `onlyTrue` defaults to false; `strict` attaches another default without changing the
 * cleaning. Even where the default is true, a sent value other than true turns the category off.
 */
const category = (on: boolean) => strict(onlyTrue, on);

/**
 * Unlike a filter's penalty, a step may have a timeout of 0, for actions that need none. A missing
 * one becomes 60.
 */
const step = record({
  action: oneOf(['delete', 'warn', 'timeout', 'ban']),
  timeoutSec: whole(0, TIMEOUT_MAX, 60),
  message: text(300),
});

/**
 * The default steps take these by index, so their order has to follow delete, timeout, ban.
 */
export const LADDER_WARNINGS = [
  msg('@{user} warning ({offense}): no {rule} here.'),
  msg('@{user} timed out: repeated {rule}.'),
  msg('@{user} banned: continued {rule}.'),
] as const;

/**
 * A sent list replaces the steps as a whole, in its own order. An empty list stays empty; these
 * defaults don't come back for it.
 */
export const escalationSteps = list(20, step, [
  { action: 'delete', timeoutSec: 0, message: LADDER_WARNINGS[0] },
  { action: 'timeout', timeoutSec: 600, message: LADDER_WARNINGS[1] },
  { action: 'ban', timeoutSec: 0, message: LADDER_WARNINGS[2] },
]);

/**
 * The nested sections let a single member be saved: `{ blockCaps: { percent: 150 } }` is cleaned
 * to `{ blockCaps: { percent: 100 } }` and says nothing of the other members. Making one of them a
 * `record` would fill in the defaults for whatever a page left out.
 */
export const autoMod = section({
  enabled: onlyTrue,
  platforms: sentSwitches({ twitch: true, kick: true }),
  permitRole: oneOf(PERMISSIONS, 'sub'),
  permitSeconds: whole(5, 3600, 60),
  blockLinks: section({ ...penalty('delete', 60), allowed: text(2000) }),
  blockWords: section({ ...penalty('timeout', 600), words: text(4000) }),
  blockCaps: section({ ...penalty('delete', 60), minLength: whole(1, 500, 10), percent: whole(1, 100, 70) }),
  blockSymbols: section({
    ...penalty('delete', 60),
    minLength: whole(1, 500, 6),
    percent: whole(1, 100, 50),
  }),
  blockAscii: section({ ...penalty('delete', 60), minChars: whole(1, 500, 20) }),
  maxLength: section({ ...penalty('delete', 60), max: whole(1, 5000, 350) }),
  blockSpam: section({ ...penalty('timeout', 60), maxRepeat: whole(2, 100, 8) }),
  blockRepeat: section(penalty('delete', 60)),
  warn: section({ enabled: notFalse, template: text(300, msg("@{user} that's not allowed here.")) }),
  /** Moderation by a language model. */
  ai: section({
    ...penalty('delete', 600),
    /** Pages never see the key, so a save without one keeps it. */
    apiKey: when(value => isText(value) && value.trim() !== '', text(300)),
    model: oneOf(['claude-haiku-4-5', 'claude-sonnet-4-6', 'claude-opus-4-8']),
    scope: oneOf(['filtered', 'all']),
    strictness: oneOf(['moderate', 'lenient', 'strict']),
    categories: section({
      rageBait: category(true),
      harassment: category(true),
      hate: category(true),
      sexual: category(true),
      threats: category(true),
      selfHarm: category(true),
      spam: category(false),
    }),
    customInstructions: text(2000),
  }),
  escalation: section({
    enabled: onlyTrue,
    decayMinutes: whole(1, 10_080, 60),
    steps: escalationSteps,
  }),
});
