/*
 * Turns a template and a platform event into text, once for the screen and once for a voice. Both
 * go through fill, which swaps each known token in braces for words drawn from the event. The
 * screen text also runs each value through the function that inOneDirection hands over, while the
 * spoken text falls back to a default template, has its gaps tidied and is cut to a length.
 */
import { ALERT_PLATFORMS, type AlertLook, alertTypeOf } from '#shared/alertRules.ts';
import { valueInText } from '#shared/amountWords.ts';
import { eventSentence } from '#shared/eventWords.ts';
import { giverName } from '#shared/giverName.ts';
import type { PlatformEvent } from '#shared/records.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { cut, isText, toText } from '#shared/settings/rules.ts';
import { eventSourceLabel } from '#shared/tipServices.ts';
import { pageWords, t } from '../../../i18n/index.ts';
import { inOneDirection } from '../../../overlay/direction.ts';

const LONGEST_SPEECH = 400;

export const hasMark = ({ platform }: PlatformEvent) =>
  (ALERT_PLATFORMS as readonly string[]).includes(platform);

/**
 * Looked up as own keys only, so {constructor} in a template stays as typed instead of reaching
 * Object's own members.
 */
const TOKENS: Record<string, (event: PlatformEvent) => string> = {
  user: ({ user }) => giverName(toText(user), t) || t('Someone'),
  platform: eventSourceLabel,
  type: event => alertTypeOf(event) || t('alert'),
  event: event => eventSentence(event, pageWords) || alertTypeOf(event) || t('alert'),
  value: event => valueInText(event, pageWords),
  giftName: ({ giftName }) => toText(giftName),
  message: ({ text }) => (isText(text) ? text : ''),
};

/** Other braces stay as they were typed. */
const fill = (template: string, event: PlatformEvent, asShown = (value: string) => value) =>
  template.replace(/\{(\w+)\}/g, (typed, name: string) =>
    Object.hasOwn(TOKENS, name) ? asShown(TOKENS[name]!(event)) : typed,
  );

export const renderTemplate = (template: string, event: PlatformEvent) =>
  inOneDirection(template, asShown => fill(template, event, asShown));

/** What a voice says of an alert. Parts that stay empty leave no lonely full stops behind. */
export function spokenText({ ttsTemplate }: Pick<AlertLook, 'ttsTemplate'>, event: PlatformEvent) {
  // The order matters: with an empty message, "Ann tipped. {message}." gives "Ann tipped. .", then
  // "Ann tipped.." once the space before the stop goes, then "Ann tipped.". A viewer's own
  // "wow..." is shortened to "wow." as well.
  const text = fill(ttsTemplate || DEFAULTS.settings.alertBoxOverlay.ttsTemplate, event)
    .replace(/\s+/g, ' ')
    .replace(/ ([.,!?])/g, '$1')
    .replace(/([.,!?])(?: ?[.,!?])+/g, '$1')
    .trim();
  return cut(text, LONGEST_SPEECH);
}
