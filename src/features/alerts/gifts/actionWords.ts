/*
 * Words what a viewer did as a translated phrase to follow the name. A named gift and a raid with
 * a known number of viewers are handled first; the rest comes from a table with a plain wording
 * and, for some types, one with the value.
 */
import { toNumber } from '#shared/settings/rules.ts';
import { msg, t, tp } from '../../../i18n/index.ts';
import type { GiftEvent, GiftType } from './cards.ts';

/** How each reads without a value, and with one. */
const ACTION_WORDS: Record<GiftType, readonly [plain: string, valued?: string]> = {
  gift: [msg('sent a gift')],
  gift_sub: [msg('gifted subs')],
  sub: [msg('subscribed'), msg('subscribed · {value}')],
  tip: [msg('tipped'), msg('tipped {value}')],
  cheer: [msg('cheered'), msg('cheered {value}')],
  superchat: [msg('sent a Super Chat'), msg('sent a Super Chat · {value}')],
  kofi_tip: [msg('sent a Ko-fi'), msg('sent a Ko-fi · {value}')],
  raid: [msg('raided'), msg('raided with {value}')],
  member: [msg('became a member')],
};

/** What the viewer did, to be read after the name. */
export function giftActionText({ type, value, giftName }: Pick<GiftEvent, 'type' | 'value' | 'giftName'>) {
  // A gift without a name falls through to "sent a gift".
  if (type === 'gift' && giftName) return t('sent {gift}', { gift: giftName });
  // A raid value of 25 gives "raided with 25 viewers", in the right plural form. One that yields
  // no number, or a negative one, becomes 0 and falls through to the table.
  const viewers = type === 'raid' ? Math.max(0, toNumber(value) || 0) : 0;
  if (viewers) return tp(viewers, 'raided with {count} viewer', 'raided with {count} viewers');
  const [plain, valued] = ACTION_WORDS[type];
  // Types without a second wording ignore their value: gift_sub with "5x" still reads "gifted
  // subs".
  return value && valued ? t(valued, { value }) : t(plain);
}
