/*
 * Puts numbers and events into words for Home, in the language of the page.
 */
import type { ShownMessage } from '#shared/contract/hub.ts';
import { eventSentence } from '#shared/eventWords.ts';
import type { PlatformEvent } from '#shared/records.ts';
import { eventSourceLabel } from '#shared/tipServices.ts';
import { getLanguage, pageWords, t, tp } from '../../i18n/index.ts';

export const viewersText = (count: number) => tp(count, '{count} viewer', '{count} viewers');
export const likesText = (count: number) => tp(count, '{count} like', '{count} likes');
export const coinsText = (count: number) => tp(count, '{count} coin', '{count} coins');

/** What somebody did, where and when. */
export function eventLine(event: ShownMessage, when: string) {
  // An event without a sentence of its own falls back to a general word, so the line has a
  // beginning.
  const did = eventSentence(event, pageWords) || t('event');
  // The first letter is raised by the rules of the page's language, since some, like Turkish, have
  // their own capitals.
  return t('{what} on {platform}, {when}', {
    what: did.charAt(0).toLocaleUpperCase(getLanguage()) + did.slice(1),
    platform: eventSourceLabel(event as PlatformEvent),
    when,
  });
}
