/** The bot's commands: the built-in ones and the streamer's own. */
import { msg } from '../../msg.ts';
import {
  type Kept,
  list,
  newId,
  notFalse,
  oneOf,
  plainId,
  type Rule,
  record,
  switches,
  text,
  trimmed,
  whole,
} from '../rules.ts';
import { section } from '../schema.ts';

/**
 * The order matters: `oneOf` falls back to the first choice, so a built-in command that names no
 * permission is open to everyone, and so is a custom command sent with an unknown one.
 */
export const PERMISSIONS = ['everyone', 'follower', 'sub', 'mod', 'broadcaster'] as const;
export type Permission = (typeof PERMISSIONS)[number];

/** Every platform that the bot can answer on. */
export const everywhere = { twitch: true, tiktok: true, kick: true, youtube: true };

/**
 * The longest cooldown that a command can have.
 */
const DAY_SEC = 86_400;
/**
 * Only a missing value brings the initial aliases back, as a copy, so that changes to a command
 * never reach the table. An empty list stays empty, which lets a streamer remove the built-in
 * aliases; a value that is no list counts as empty too.
 */
const aliasList = (initial: string[] = []): Rule<string[]> => {
  const words = list(12, trimmed(50));
  return value => (value === undefined ? [...initial] : (words(value) ?? []).filter(Boolean));
};

/**
 * What a built-in command states about itself. Left out, the cooldowns are 0, the permission is
 * the first one and the response is "{args}" alone.
 */
interface BuiltIn {
  name: string;
  aliases?: string[];
  permission?: Permission;
  cooldownSec?: number;
  userCooldownSec?: number;
  response?: string;
}

/** Clips, follow ages and ads exist on Twitch alone: such a command has no platforms to choose from. */
const onTwitch = ({
  name,
  aliases,
  permission,
  cooldownSec = 0,
  userCooldownSec = 0,
  response,
}: BuiltIn) => ({
  enabled: notFalse,
  name: trimmed(50, name),
  aliases: aliasList(aliases),
  permission: oneOf(PERMISSIONS, permission),
  cooldownSec: whole(0, DAY_SEC, cooldownSec),
  userCooldownSec: whole(0, DAY_SEC, userCooldownSec),
  response: text(500, response ?? '{args}'),
});
/**
 * A record is cleaned whole: saving `{ clip: { enabled: false } }` also puts the name back to
 * "!clip" and the cooldown to 30. A page must therefore send every member that it wants to keep.
 */
const twitchOnly = (command: BuiltIn) => record(onTwitch(command));
/**
 * Platforms that weren't sent count as on, and names outside `everywhere` are dropped: `{ kick:
 * false }` gives false for Kick and true for the other three.
 */
const command = (built: BuiltIn) => record({ ...onTwitch(built), platforms: switches(everywhere) });

/**
 * Commands that a save doesn't mention are left alone, though each one sent is replaced whole. A
 * blank name returns to the built-in one, while an empty response is kept as empty text.
 */
export const commands = section({
  clip: twitchOnly({
    name: '!clip',
    permission: 'mod',
    cooldownSec: 30,
    response: msg('Clip created: {args}'),
  }),
  shoutout: command({
    name: '!so',
    aliases: ['!shoutout'],
    permission: 'mod',
    response: msg("Go check out @{args}: give 'em a follow!"),
  }),
  uptime: command({ name: '!uptime', cooldownSec: 15, response: msg('Live for {args}') }),
  followage: twitchOnly({
    name: '!followage',
    aliases: ['!fa'],
    cooldownSec: 15,
    response: msg('@{user} has followed for {args}'),
  }),
  adtimer: twitchOnly({ name: '!adtimer', cooldownSec: 15, response: msg('Next ad in {args}') }),
  quote: command({ name: '!quote', cooldownSec: 5 }),
  points: command({ name: '!points', aliases: ['!balance'], cooldownSec: 3 }),
  permit: command({ name: '!permit', permission: 'mod' }),
  pardon: command({ name: '!pardon', permission: 'mod' }),
  watchtime: command({
    name: '!watchtime',
    aliases: ['!hours'],
    cooldownSec: 5,
    response: msg('@{user} has watched for {args}'),
  }),
  commands: command({
    name: '!commands',
    aliases: ['!help'],
    cooldownSec: 10,
    response: msg('Commands: {args}'),
  }),
  gamble: command({ name: '!gamble', userCooldownSec: 10 }),
  slots: command({ name: '!slots', userCooldownSec: 10 }),
  roulette: command({ name: '!roulette', userCooldownSec: 30 }),
  redeem: command({ name: '!redeem' }),
  rank: command({ name: '!rank', aliases: ['!level'], cooldownSec: 5 }),
  leaderboard: command({ name: '!leaderboard', aliases: ['!top'], cooldownSec: 10 }),
  bet: command({ name: '!bet', userCooldownSec: 2 }),
  duel: command({ name: '!duel', userCooldownSec: 10 }),
  addcom: command({ name: '!addcom', aliases: ['!addcommand'], permission: 'mod' }),
  editcom: command({ name: '!editcom', aliases: ['!editcommand'], permission: 'mod' }),
  delcom: command({ name: '!delcom', aliases: ['!delcommand'], permission: 'mod' }),
});

/** A blank name never matches chat, but the command stays: the streamer may be retyping it. */
export const customCommand = record({
  // The new id is made only when nothing usable is left: "a b!" becomes "ab", but "!!" gets a
  // random one. A page has to send the id back, or the same command gets another at its next save.
  id: value => plainId(value) || newId('cmd_'),
  name: trimmed(50),
  aliases: aliasList(),
  response: text(500),
  /** What the public commands page says; empty: the reply. */
  description: text(160),
  permission: oneOf(PERMISSIONS),
  cooldownSec: whole(0, DAY_SEC, 5),
  userCooldownSec: whole(0, DAY_SEC, 0),
  /** Points it takes. */
  cost: whole(0, 1_000_000, 0),
  platforms: switches(everywhere),
  enabled: notFalse,
});
/**
 * Follows the table above, so a member added there appears in the type by itself.
 */
export type CustomCommand = Kept<typeof customCommand>;

/**
 * Commands after the first 200 are dropped, and a value that is no list is refused. Inside the
 * list only items that are no objects are refused.
 */
export const customCommands = list(200, customCommand);
