/*
 * Turns a failed Twitch request into words for the streamer. Both exported functions look the
 * error up in one ordered table of known refusals: `whyTwitchRefused` always finds something to
 * say, translated where the table knows the case, while `plainNoOfTwitch` answers only where
 * nothing is broken and gives null for the rest.
 */
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { own } from '#shared/settings/rules.ts';
import { TwitchRefusal } from './acting.ts';

export type AskedTwitch = 'shoutout' | 'ad delay' | 'ban' | 'vote';

interface Refusal {
  /** Only of this request. */
  of?: AskedTwitch;
  /**
   * Either a listed status or the words are enough; they needn't both fit.
   */
  statuses?: number[];
  words: RegExp;
  means: string;
  /** Nothing is broken. */
  isPlain?: true;
}

/** The first one that fits. */
const REFUSALS: Refusal[] = [
  { words: /not connected/i, means: msg("Twitch isn't connected. Connect it in Platforms.") },
  {
    statuses: [401, 403],
    words: /scope|oauth|token|authoriz|not authenticated/i,
    means: msg('Reconnect Twitch in Platforms to allow this.'),
  },
  {
    of: 'shoutout',
    words: /not streaming live|not live|no viewers/i,
    means: msg('You need to be live to shout someone out.'),
    isPlain: true,
  },
  {
    of: 'shoutout',
    statuses: [429],
    words: /cooldown|another shoutout/i,
    means: msg('Twitch only allows one shoutout every 2 minutes, and the same streamer once an hour.'),
    isPlain: true,
  },
  {
    of: 'shoutout',
    words: /user not found/i,
    means: msg("Twitch couldn't find that streamer."),
    isPlain: true,
  },
  {
    of: 'shoutout',
    words: /may not (?:give|send)/i,
    means: msg('Twitch allows no shoutout for this channel.'),
    isPlain: true,
  },
  {
    of: 'ad delay',
    statuses: [429],
    words: /snooze count|no snoozes/i,
    means: msg('No ad delays left today (Twitch allows 3).'),
  },
  {
    of: 'ad delay',
    words: /no ad|ad schedule|not live|not streaming/i,
    means: msg('There is no ad coming up to delay right now.'),
  },
  {
    of: 'ban',
    words: /already banned/i,
    means: msg('This viewer is banned on Twitch already.'),
    isPlain: true,
  },
  {
    of: 'ban',
    words: /may not be/i,
    means: msg("On Twitch, moderators and the streamer can't be timed out or banned."),
    isPlain: true,
  },
  {
    of: 'vote',
    words: /already|still running|\bactive\b/i,
    means: msg('The last poll or prediction on Twitch is still running.'),
    isPlain: true,
  },
];

/**
 * An entry without `of` takes on the asked request and so fits any. With `what` undefined only
 * those general entries can match. A 429 on a shoutout fits the cooldown entry whatever its
 * message says; a 429 on a ban doesn't.
 */
function refusalOf(what: AskedTwitch | undefined, error: unknown) {
  // An error without a usable status fits no status list, and its message alone decides.
  const status = Number(own(error, 'status'));
  return REFUSALS.find(
    ({ of = what, statuses = [], words }) =>
      of === what && (statuses.includes(status) || words.test((error as Error).message)),
  );
}

/** Why Twitch didn't do it, as the streamer reads it. */
export function whyTwitchRefused(what: AskedTwitch, error: unknown, t: Translate) {
  const known = refusalOf(what, error);
  // An unknown refusal shows the error's own message, and the general sentence only where that is
  // empty.
  return known ? t(known.means) : (error as Error).message || t('Twitch said no.');
}

/** Why, in English, where nothing is broken: there is no such viewer, or no stream to clip right now. Else null. */
export function plainNoOfTwitch(what: AskedTwitch | undefined, error: unknown): string | null {
  // Errors raised before Twitch answered, such as a missing connection, are of another class and
  // give null.
  if (!(error instanceof TwitchRefusal)) return null;
  // Any 404 counts as plain, ahead of the table: an unknown viewer, or a clip while the stream is
  // offline.
  if (error.status === 404) return error.message;
  const known = refusalOf(what, error);
  return known?.isPlain ? known.means : null;
}
