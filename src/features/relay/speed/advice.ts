import type { FullRelayStatus } from '#shared/contract/relay.ts';
import { formatNumber, t } from '../../../i18n/index.ts';
import { receivingPlaces } from '../setup/pieces/places.ts';
import type { Tone } from '../wording/tone.ts';

/** Of the upload: the rest stays spare. */
const SHARE = 0.75;
const STEP_KBPS = 250;
/** Nobody takes more. */
const MOST_KBPS = 20_000;
const TWITCH_KBPS = 6000;
/** Less looks poor everywhere. */
const LEAST_KBPS = 3000;

type Seen = Pick<FullRelayStatus, 'can' | 'destinations' | 'direct'> | null;

/** How many streams this PC uploads at once: the simulcast's on this PC, or OBS's to the cloud, and OBS's own. */
export function uploads(status: Seen) {
  const isOne = status?.can.sendOneCopy === true;
  const sent = receivingPlaces(status);
  const platforms = sent.map(({ platform }) => platform as string);
  const own = status?.direct.filter(id => isOne || !platforms.includes(id)) ?? [];
  return (isOne ? new Set(sent.map(({ feed }) => feed)).size : sent.length) + own.length;
}

export const toCopies = (copies: number) => Math.max(1, copies || 1);

/** The highest bitrate that each copy of the stream can have, in whole steps. */
export const bitrateAdvice = (mbps: number, copies: number) =>
  Math.floor((mbps * 1000 * SHARE) / toCopies(copies) / STEP_KBPS) * STEP_KBPS;

export const adviceText = (kbps: number) =>
  kbps > MOST_KBPS ? `${formatNumber(MOST_KBPS)}+` : formatNumber(kbps);

export function adviceNote(kbps: number, copies: number): { text: string; tone: Tone } {
  const text =
    copies > 1
      ? t('Your upload carries {n} copies of your stream. A quarter stays spare.', { n: copies })
      : kbps >= TWITCH_KBPS
        ? t("Room for {kbps} kbps, Twitch's usual top.", { kbps: formatNumber(TWITCH_KBPS) })
        : t('Leaves a quarter of your upload spare.');
  return { text, tone: kbps < LEAST_KBPS ? 'warning' : 'muted' };
}

export const mbpsText = (mbps: number) =>
  mbps < 10
    ? formatNumber(mbps, { minimumFractionDigits: 1, maximumFractionDigits: 1 })
    : formatNumber(Math.round(mbps));

/** How a stream feels that takes so long to the server. */
export function pingGrade(ms: number): { word: string; tone: Tone } {
  if (ms < 50) return { word: t('Great'), tone: 'success' };
  if (ms < 100) return { word: t('Good'), tone: 'success' };
  return ms < 200 ? { word: t('Fine'), tone: 'warning' } : { word: t('Slow'), tone: 'attention' };
}
