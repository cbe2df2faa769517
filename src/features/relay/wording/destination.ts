/*
 * Puts the state of one platform into a line of text with a tone. `destinationStatusText` chooses
 * both by state and adds details such as the bitrate, the delay or the time to the next try.
 * `destinationSay` takes that finished wording and swaps the lines with changing numbers for
 * steady ones, so a screen reader isn't set off by each new value.
 */
import type { FullRelayStatus, RelayDestinationStatus } from '#shared/contract/relay.ts';
import { isPressedThere } from '#shared/relay/presets.ts';
import { formatNumber, t } from '../../../i18n/index.ts';
import { isWatchable } from '../state/watchable.ts';
import { isYoutube, youtubeNeed } from '../youtube/state.ts';
import type { Wording } from './tone.ts';

/**
 * Only the state is required; what else is left out gets a default below.
 */
type Told = Pick<RelayDestinationStatus, 'state'> &
  Partial<
    Pick<RelayDestinationStatus, 'platform' | 'kbps' | 'nextRetryAt' | 'error' | 'problems' | 'behindMs'>
  >;

interface Where extends Partial<Pick<FullRelayStatus, 'youtubeLive'>> {
  /** The relay is switched on. */
  isRelayOn: boolean;
  ingestSource?: string;
  /** What the stream is waited for from; otherwise OBS or the phone. */
  sender?: string;
  /** Of one that waits though a stream runs: it has that from elsewhere, or lacks all of it or its upright picture. */
  whileLive?: 'has it' | 'gets nothing' | 'no vertical';
}

function reconnecting(nextRetryAt: number, error: string) {
  // 4400 ms ahead reads as 4 s. A time that has passed, or the default of 0, gives 0 and so the
  // line without a number.
  const seconds = Math.max(0, Math.round((nextRetryAt - Date.now()) / 1000));
  const when = seconds > 0 ? t('Reconnecting in {secs}s', { secs: seconds }) : t('Reconnecting…');
  return error ? `${when} · ${error}` : when;
}

/** The same for whoever hears the page: without the numbers that change all the time. */
export function destinationSay(
  { text, tone }: Wording,
  { state, behindMs, platform }: Pick<Told, 'state' | 'behindMs' | 'platform'>,
) {
  // Comes before the test of the tone, as a late stream has the tone "attention" too.
  if (state === 'live' && behindMs) return t('Live, but late');
  // With that tone, a live platform is one where viewers can't watch yet; that text has no number
  // and is said as it is.
  if (state === 'live' && tone !== 'attention') {
    return isPressedThere(platform) ? t('Gets your stream') : t('Live');
  }
  return state === 'reconnecting' ? t('Reconnecting…') : text;
}

/** Whether viewers see the stream on one platform, and if not, what to do: in one line. */
export function destinationStatusText(
  destination: Told,
  { isRelayOn, ingestSource, sender, youtubeLive, whileLive }: Where,
): Wording {
  const { state, platform, kbps = 0, nextRetryAt = 0, error, problems = [], behindMs = 0 } = destination;
  const why = error?.message ?? '';
  // Only the first problem is told, to keep to one line.
  const [problem] = problems;
  switch (state) {
    case 'live':
      // Asked first: a platform can have the stream while viewers don't see it, and "Live" would
      // be wrong then.
      if (!isWatchable({ platform, state }, { youtubeLive })) {
        return { text: t("YouTube has your stream, but you're not live there yet."), tone: 'attention' };
      }
      if (behindMs > 0) {
        // 2600 ms reads as 3 s.
        const secs = Math.round(behindMs / 1000);
        return { text: t('Live, {secs}s late', { secs }), tone: 'attention' };
      }
      return {
        text: isPressedThere(platform)
          ? t('Gets your stream · {kbps} kbps', { kbps: formatNumber(Math.round(kbps)) })
          : t('Live · {kbps} kbps', { kbps: formatNumber(Math.round(kbps)) }),
        tone: isYoutube({ platform }) && youtubeNeed({ youtubeLive }) ? 'warning' : 'success',
      };
    case 'connecting':
      return { text: t('Connecting…'), tone: 'warning' };
    case 'reconnecting':
      return { text: reconnecting(nextRetryAt, why), tone: 'attention' };
    case 'failed':
      // The platform's own reason goes first; the general one only fills in for an empty message.
      return {
        text: t('Stopped trying · {why}', { why: why || t('the platform refused the stream') }),
        tone: 'danger',
      };
    case 'needs_setup':
      return { text: problem ? t(problem) : t('Finish setting this up.'), tone: 'attention' };
    case 'retired':
      return { text: problem ? t(problem) : t('This platform has shut down. Remove it.'), tone: 'danger' };
    case 'by_obs':
      return { text: t('OBS streams here itself'), tone: 'muted' };
    case 'waiting': {
      if (whileLive === 'has it') return { text: t('OBS streams here itself'), tone: 'muted' };
      if (whileLive === 'no vertical') return { text: t('Waiting for a vertical stream'), tone: 'attention' };
      // Whatever is left of `whileLive` here is "gets nothing".
      if (whileLive) return { text: t("Not live: Sendaro doesn't get your stream"), tone: 'attention' };
      // Reached only when no stream runs elsewhere. A given `sender` wins over the ingest source,
      // and OBS is the fallback.
      const who = sender || (ingestSource === 'phone' ? t('your phone') : 'OBS');
      return { text: t('Waiting for {who} to go live', { who }), tone: 'muted' };
    }
    case 'paused':
      return { text: t('Stopped for this stream'), tone: 'muted' };
    case 'off':
      return { text: t('Off'), tone: 'faint' };
    case 'stopped':
      return { text: t('Stopped'), tone: 'muted' };
    // A state without a case of its own is told as ready, so a new state that means something else
    // needs its case above.
    default:
      return { text: isRelayOn ? t('Ready') : t('Ready when Sendaro is on'), tone: 'muted' };
  }
}
