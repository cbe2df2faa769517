/*
 * Puts the state of the phone's stream into words. sessionWords takes the kind that phoneSession
 * found and picks a word, a sentence and a tone for it, asking the relay status only for details
 * such as the test audience or YouTube's part. appWords names the streaming app for sentences here
 * and elsewhere. The times are worked out from now on each call, so a running clock needs a new
 * call.
 */
import type { FullRelayStatus } from '#shared/contract/relay.ts';
import { capitalize, phoneAppName } from '#shared/streamApps/index.ts';
import { t } from '../../i18n/index.ts';
import { steadyClock } from '../../i18n/times.ts';
import { needsOf, sentOn, silentText, testAudience } from '../relay/index.ts';
import type { PhoneSessionState } from './session.ts';

/** The streamer's phone app, as a sentence names it, and as one begins with it. */
export function appWords(phoneApp: string | undefined) {
  // Without a known name a general phrase steps in, so both forms always have something to say.
  // App is for the start of a sentence.
  const app = phoneAppName({ phoneApp }) || t('your streaming app');
  return { app, App: capitalize(app) };
}

export interface SessionWords {
  word: string;
  sentence: string;
  /**
   * Ends up in data-tone on the status card.
   */
  tone: 'success' | 'warning' | 'danger' | 'accent' | 'muted';
}

/** In one word from across the room, and in a sentence for whoever comes closer. */
export function sessionWords(
  { kind, since, left = 0 }: PhoneSessionState,
  now: number,
  status: FullRelayStatus | null,
): SessionWords {
  const { name, text: seenBy } = testAudience(status);
  // An offline session has since 0, which makes this time meaningless; only onair and test use it,
  // and they have a real start.
  const time = steadyClock(now - since);
  switch (kind) {
    case 'unknown':
      return {
        word: t('Status unknown'),
        sentence: silentText(t("Can't reach Sendaro Cloud right now. It keeps trying.")),
        tone: 'warning',
      };
    case 'onair':
      return {
        word: t('Live'),
        sentence: t('for {time}', { time }),
        tone: needsOf(status).length > 0 ? 'warning' : 'success',
      };
    case 'paused':
      return {
        word: t('Paused'),
        sentence: t("Viewers see your break screen. Press End break on Sendaro's website to come back."),
        tone: 'warning',
      };
    case 'connecting':
      return {
        word: t('Going live'),
        sentence: t('Your platforms are connecting. Viewers see you in a few seconds.'),
        tone: 'warning',
      };
    // Two causes share this kind. If YouTube holds a stream that nobody can see yet, that is said
    // first; otherwise every platform refused.
    case 'nowhere':
      return {
        word: t('Not live anywhere'),
        sentence: sentOn(status, 'youtube').some(({ isUnseen }) => isUnseen)
          ? t("YouTube has your stream, but you're not live there yet.")
          : t('Every platform turned the stream down, so nobody sees it. See what each one said below.'),
        tone: 'danger',
      };
    // The word itself comes from testAudience, as does the part on who can see it.
    case 'test':
      return {
        word: name,
        sentence: t('for {time}. {seenBy}', { time, seenBy }),
        tone: 'accent',
      };
    case 'sendoff':
      return {
        word: t('Coming in'),
        sentence: t('Sendaro is off, so only you see it. Turn it on in Platforms to go live.'),
        tone: 'accent',
      };
    case 'private':
      return {
        word: t('Coming in'),
        sentence: t('No platform is on, so nobody sees it. Turn one on in Platforms.'),
        tone: 'accent',
      };
    // phoneSession checks for a stall before anything else on a connected feed, so these words
    // also replace those of a test or a break.
    case 'stalled':
      return {
        word: t('Nothing coming in'),
        sentence: t(
          'Your phone stopped sending. Phone apps stop when you leave their camera screen or lock the phone.',
        ),
        tone: 'warning',
      };
    // Counts down from left: 40,000 ms reads as 00:40. At 0 or below, which happens when the hold
    // has run out before a new status arrives, no time is shown.
    case 'brb':
      return {
        word: t('BRB screen on'),
        sentence:
          left > 0
            ? t('Your phone lost the connection. The stream ends in {time} unless it comes back.', {
                time: steadyClock(left),
              })
            : t('Your phone lost the connection. Ending…'),
        tone: 'warning',
      };
    // Offline is the one kind that lands here. A new kind without a case of its own would get
    // these words as well.
    default:
      return {
        word: t('Not live'),
        sentence: t(
          "Go live in your phone's streaming app (Moblin, IRL Pro, Larix…). This page updates by itself.",
        ),
        tone: 'muted',
      };
  }
}
