import type { ShownMessage } from '#shared/contract/hub.ts';
import { toText } from '#shared/settings/rules.ts';

/** The service's own bot, which posts for streamers who gave the app no account of their own. */
export const SHARED_BOT_LOGIN = 'sendarogg';
export const KNOWN_BOT_LOGINS: ReadonlySet<string> = new Set([
  SHARED_BOT_LOGIN,
  'nightbot',
  'streamelements',
  'streamlabs',
  'moobot',
  'fossabot',
  'wizebot',
  'sery_bot',
  'blerp',
  'soundalerts',
  'tangiabot',
  'kofistreambot',
  'own3d',
]);
/** On Twitch, anybody may take these names. */
export const KICK_BOT_LOGINS: ReadonlySet<string> = new Set(['kickbot', 'botrix', 'kicklet']);

/** The account that the streamer lent the bot, where it has one. */
export interface BotNames {
  botLogin?: string;
  botUsername?: string;
}

const namesOf = ({ userName, user, login, displayName }: ShownMessage) =>
  [userName, user, login, displayName].map(name => toText(name).trim().toLowerCase()).filter(Boolean);

/** The line of an account through which the app itself posts. */
function isOwnBot(message: ShownMessage, { botLogin, botUsername }: BotNames = {}) {
  const lent = toText(botLogin || botUsername)
    .trim()
    .toLowerCase();
  return namesOf(message).some(name => name === SHARED_BOT_LOGIN || name === lent);
}

/** The line of a bot, this app's or another: it is never moderated, and nobody counts it as chat. */
export const isExemptBot = (message: ShownMessage, names?: BotNames) =>
  namesOf(message).some(
    name => KNOWN_BOT_LOGINS.has(name) || (message.platform === 'kick' && KICK_BOT_LOGINS.has(name)),
  ) || isOwnBot(message, names);
