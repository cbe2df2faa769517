/*
 * Turns an error from a Twitch request into a sentence that the streamer can act on. The table is
 * read from the top and the first entry that fits wins, so its order decides where several would;
 * a refusal that none fits keeps the error's own message.
 */
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { own } from '#shared/settings/rules.ts';

interface Refusal {
  /** Only of this request. */
  of?: 'shoutout' | 'ad delay';
  /**
   * One of these is enough, whatever the message says: a 429 on a shoutout means the cooldown even
   * if no word matches.
   */
  statuses?: number[];
  words: RegExp;
  means: string;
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
  },
  {
    of: 'shoutout',
    statuses: [429],
    words: /cooldown|another shoutout/i,
    means: msg('Twitch only allows one shoutout every 2 minutes, and the same streamer once an hour.'),
  },
  { of: 'shoutout', words: /user not found/i, means: msg("Twitch couldn't find that streamer.") },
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
];

/** Why Twitch didn't do it, as the streamer reads it. */
export function whyTwitchRefused(what: NonNullable<Refusal['of']>, error: unknown, t: Translate) {
  const { message } = error as Error;
  const status = Number(own(error, 'status'));
  // An entry without `of` takes the request at hand and so fits both kinds; one without statuses
  // goes by its words alone.
  const known = REFUSALS.find(
    ({ of = what, statuses = [], words }) =>
      of === what && (statuses.includes(status) || words.test(message)),
  );
  return known ? t(known.means) : message || t('Twitch said no.');
}
