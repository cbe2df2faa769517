/*
 * Turns an event's record into the words on its pill: who, how much, and what the viewer wrote.
 * Values from platforms pass through `safeText`, so a field of the wrong type ends up as an empty
 * string and not as garbage on the stream.
 */
import { type Given, valueWords } from '#shared/amountWords.ts';
import { writtenWith } from '#shared/eventWords.ts';
import { isUnnamed } from '#shared/giverName.ts';
import { msg } from '#shared/msg.ts';
import { isNumber } from '#shared/settings/rules.ts';
import { type Shown, type ShownKind, shownKind } from '#shared/shownKind.ts';
import { getLanguage, viewerWords } from '../../../i18n/index.ts';
import { safeText } from '../message/text.ts';

/** Viewers write something along with these. */
const WITH_WORDS: readonly ShownKind[] = ['superchat', 'tip', 'kofi_tip', 'sub', 'member_milestone'];

const SUBS = msg('SUBS');
/**
 * Several audiences share a word, as the pill has little room. Unlisted ones get ON from
 * `audienceWord`.
 */
const TTS_AUDIENCE_WORDS = new Map([
  ['everyone', msg('EVERYONE')],
  ['followers', msg('FOLLOWERS')],
  ['subscribers', SUBS],
  ['subs_mods', SUBS],
  ['mods_only', SUBS],
  ['fans', SUBS],
  ['superFans', SUBS],
  ['fansClub', msg('FANS CLUB')],
  ['topGifter', msg('TOP GIFTER')],
  ['vip', msg('VIP')],
]);

/** What event pills read of a record. */
export interface PillEvent extends Shown, Given {
  type: string;
  user?: string | null;
  /**
   * Unknown on purpose of the type: the value has to be checked for a number before it is compared
   * or shown.
   */
  repeatCount?: unknown;
  text?: unknown;
}

function giftPillLabel({ giftName, repeatCount }: PillEvent) {
  const name = safeText(giftName) || viewerWords.t('gift');
  // A single gift goes without a count: Rose with 5 reads "Rose ×5", with 1 just "Rose".
  return isNumber(repeatCount) && repeatCount > 1 ? `${name} ×${repeatCount}` : name;
}

export function eventValue(event: PillEvent) {
  return shownKind(event) === 'gift' ? giftPillLabel(event) : safeText(valueWords(event, viewerWords));
}

/** What came with the support. The text of a sticker is its name. */
export const paidWords = (event: PillEvent) =>
  WITH_WORDS.includes(shownKind(event)) && !event.giftName ? safeText(writtenWith(event)) : '';

/**
 * Missing, blank and placeholder names all become Anonymous. The language matters for the
 * capitals: Turkish turns i into İ.
 */
export function eventName({ user }: PillEvent) {
  const name = safeText(user);
  return !name.trim() || isUnnamed(name) ? viewerWords.t('Anonymous') : name.toLocaleUpperCase(getLanguage());
}

export const audienceWord = (audience: string) =>
  viewerWords.t(TTS_AUDIENCE_WORDS.get(audience) ?? msg('ON'));
