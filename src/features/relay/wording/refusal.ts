/*
 * Turns a refusal from the cloud into words: `text` with the wait in minutes where there is one,
 * and a shorter `say` without it. cloudRefusalText drops a refusal that is absent or past its
 * `until`, then picks the sentence by `why`, naming the sender through senderWords. The clock is
 * read at each call, so the answer changes with time even when the status does not.
 */
import type { FullRelayStatus } from '#shared/contract/relay.ts';
import { capitalize, ingestSourceName } from '#shared/streamApps/index.ts';
import { t } from '../../../i18n/index.ts';

const MINUTE_MS = 60_000;
const USUAL_HOURS = 24;

/** What sends the stream, as a sentence names it, and as one begins with it. */
export function senderWords(status: Pick<FullRelayStatus, 'ingestSource' | 'ingestApp'> | null) {
  const who = ingestSourceName(status ?? {}, t);
  return { who, Who: capitalize(who) };
}

/** Why the cloud turned the stream away just now; null when it didn't. */
export function cloudRefusalText(
  status: Pick<FullRelayStatus, 'refused' | 'maxSessionHours' | 'ingestSource' | 'ingestApp'>,
) {
  // The default steps in only when the field is undefined, so the session-limit sentence has a
  // number to show.
  const { refused, maxSessionHours: hours = USUAL_HOURS } = status;
  if (!refused || refused.until <= Date.now()) return null;
  const { why, until, by } = refused;
  const { who } = senderWords(status);
  // Rounds up, so nobody is told to come back too early: 61 seconds left reads as 2 minutes, 30
  // seconds as 1. The floor of 1 covers the clock reaching `until` between the check above and
  // this line.
  const min = Math.max(1, Math.ceil((until - Date.now()) / MINUTE_MS));
  if (why === 'session-limit') {
    return {
      why,
      text: t(
        'The cloud turned {who} away: your stream hit the {hours}-hour limit. You can go live again in {min} min.',
        { who, hours, min },
      ),
      say: t('The cloud turned {who} away: your stream hit the {hours}-hour limit.', { who, hours }),
    };
  }
  if (why === 'locked') {
    return {
      why,
      text: t(
        'The cloud turned {who} away: too many wrong stream keys came from your internet connection. Your key is right: try again in {min} min.',
        { who, min },
      ),
      say: t('The cloud turned {who} away: too many wrong stream keys came from your internet connection.', {
        who,
      }),
    };
  }
  // A reason without wording here gives null, the same answer as no refusal.
  if (why !== 'ended') return null;
  // `by` holds either the fixed word 'teammate', a name to show, or nothing when the streamer did
  // it. No minutes are promised here, so `text` and `say` are the same.
  const text =
    by === 'teammate'
      ? t('A teammate ended the stream from the dashboard. Stop it in your app too.')
      : by
        ? t('{name} ended the stream from the dashboard. Stop it in your app too.', { name: by })
        : t('You ended the stream from your dashboard. Stop it in your app too.');
  return { why, text, say: text };
}
