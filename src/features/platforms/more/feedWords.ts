/*
 * Turns the status of a tip service's connection into a pill state, a label and a sentence.
 * feedWords picks the first case that fits, so the order of its checks is part of the result; it
 * leaves the connected text to lastTipWords and the refused one to refusal. Nothing is stored, and
 * apart from the default clock in lastTipWords the words follow from the arguments and the
 * language.
 */
import type { TipFeedError, TipFeedStatus, TipServicesView } from '#shared/contract/tips.ts';
import { type LiveTipService, TIP_SERVICES } from '#shared/tipServices.ts';
import { formatNumber, t, tp } from '../../../i18n/index.ts';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

/**
 * Rounds down: 119 minutes is still "an hour ago", and 50 hours stay hours, as there are no days.
 * A time slightly ahead of now gives a negative number and reads "just now".
 */
function ago(time: number, now: number) {
  const minutes = Math.floor((now - time) / MINUTE);
  if (minutes < 1) return t('just now');
  if (now - time < HOUR) return tp(minutes, 'a minute ago', '{count} minutes ago');
  return tp(Math.floor(minutes / 60), 'an hour ago', '{count} hours ago');
}

/** Services name their own currencies, such as points: only real ones have a sign. */
const money = (amount: number, currency: string) =>
  /^[a-z]{3}$/i.test(currency)
    ? formatNumber(amount, { style: 'currency', currency })
    : `${formatNumber(amount)} ${currency}`.trim();

export function lastTipWords({ lastTipAt, lastTip }: TipFeedStatus, now = Date.now()) {
  // Zero stands for no tip yet, not for a moment in 1970.
  if (!lastTipAt) return t('No tips yet since the app opened.');
  const when = ago(lastTipAt, now);
  // A time can be known without a name, when lastTip is null or its user is empty. Then the amount
  // is left out too.
  if (!lastTip?.user) return t('Last tip {when}.', { when });
  const { user: name, amount, currency } = lastTip;
  return t('Last tip: {amount} from {name}, {when}.', { amount: money(amount, currency), name, when });
}

/**
 * An error other than these two, the empty one included, gets the general sentence.
 */
function refusal(error: TipFeedError | '', service: string) {
  if (error === 'not_jwt') {
    return t(
      "That isn't the right token. The JWT Token is very long, hundreds of characters, and starts with {beginning}.",
      { beginning: 'eyJ' },
    );
  }
  return error === 'expired'
    ? t('This token has expired. Copy it again from {service} and paste it here.', { service })
    : t("{service} didn't accept this token. Copy it again and paste it here.", { service });
}

export interface FeedWords {
  /** A state of the kit's connection pill. */
  state: 'paused' | 'connected' | 'idle' | 'connecting';
  label: string;
  text: string;
  /** Only another token helps. */
  isAlert?: true;
}

/** How a service's connection stands, and what the streamer can do about it. */
export function feedWords(
  id: LiveTipService,
  { enabled, tokenConfigured, live }: TipServicesView[LiveTipService],
): FeedWords {
  const service = TIP_SERVICES[id].name;
  // Comes first because the status may still say connected or refused for a service that is off.
  if (!enabled || !tokenConfigured || live.state === 'off') {
    const text = t("Tips from {service} don't show while this is off.", { service });
    return { state: 'paused', label: t('Paused'), text };
  }
  if (live.state === 'connected') {
    return { state: 'connected', label: t('Connected'), text: lastTipWords(live) };
  }
  // Looks at the error as well as the state, so a feed that is retrying with bad_token asks for a
  // new token instead of promising another try. It has to stay above the retrying cases for that.
  if (live.state === 'bad_token' || live.error === 'bad_token') {
    return { state: 'idle', label: t('Not connected'), text: refusal(live.error, service), isAlert: true };
  }
  // The service's own answer goes before the general sentences below, which would hide it.
  if (live.state === 'retrying' && live.answer) {
    const values = { service, answer: live.answer };
    const text = t('{service} says: “{answer}”. Trying again…', values);
    return { state: 'connecting', label: t('Reconnecting…'), text };
  }
  if (live.state === 'retrying') {
    const text =
      live.error === 'lost'
        ? t('Lost the connection to {service}. Trying again…', { service })
        : t("Can't reach {service} right now. Trying again…", { service });
    return { state: 'connecting', label: t('Reconnecting…'), text };
  }
  // What is left has no sentence, so the pill's label says it alone.
  return { state: 'connecting', label: t('Connecting…'), text: '' };
}
