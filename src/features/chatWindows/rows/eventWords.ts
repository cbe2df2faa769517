/*
 * Words an event for a chat row: a short chip beside the sender and a sentence for what happened.
 * Both functions reduce the event to a kind with shownKind and look it up in WORDS. The sentence
 * first tries the kinds that need a gift name or a count, and only then falls back on the table.
 */
import type { PlatformEvent } from '#shared/records.ts';
import { toNumber, toText } from '#shared/settings/rules.ts';
import { type Shown, type ShownKind, shownKind } from '#shared/shownKind.ts';
import { msg, t, tp } from '../../../i18n/index.ts';
import { giftActionText } from '../../alerts/gifts/index.ts';

interface Words {
  /** The sign beside the sender. */
  chip?: string;
  /** What happened, without a value and with one. */
  plain?: string;
  valued?: string;
}

/**
 * The table is built once on load, so its texts are only wrapped in msg here and go through t at
 * each use. The Record type demands an entry for every kind; gifts and gifted subs have no
 * sentence because eventPhrase words them itself.
 */
const WORDS: Record<ShownKind, Words> = {
  follow: { chip: msg('FOLLOW'), plain: msg('just followed!') },
  sub: { chip: msg('SUB'), plain: msg('subscribed!'), valued: msg('subscribed ({value})!') },
  gift_sub: { chip: msg('GIFT') },
  gift: { chip: msg('GIFT') },
  tip: { chip: msg('TIP'), plain: msg('tipped!'), valued: msg('tipped {value}!') },
  kofi_tip: { chip: msg('KO-FI'), plain: msg('sent a Ko-fi tip!') },
  cheer: { chip: msg('CHEER'), plain: msg('cheered!'), valued: msg('cheered {value}!') },
  superchat: { chip: msg('SUPER CHAT'), plain: msg('sent a Super Chat!') },
  raid: { chip: msg('RAID'), plain: msg('is raiding!') },
  reward: { chip: msg('REWARD'), plain: msg('redeemed a reward'), valued: msg('redeemed: {value}') },
  clip: { chip: msg('CLIP'), plain: msg('made a clip!'), valued: msg('clipped: {value}') },
  join: { chip: msg('JOIN'), plain: msg('joined the stream') },
  share: { chip: msg('SHARE'), plain: msg('shared the stream') },
  member: { chip: msg('MEMBER'), plain: msg('became a member!') },
  member_milestone: { chip: msg('MEMBER') },
  gift_received: { chip: msg('MEMBER'), plain: msg('became a member!') },
  ad_break: { chip: msg('AD BREAK'), plain: msg('An ad break has begun') },
  mod_delete: { chip: msg('MSG DELETED'), plain: msg('A message was removed') },
  stream_online: { chip: msg('WENT LIVE') },
  stream_offline: { chip: msg('WENT OFFLINE') },
  like: { chip: msg('LIKE'), plain: msg('liked') },
  live: {},
  other: {},
};

/** Nothing for one that only its platform knows. */
export const eventChip = (event: Shown) => t(WORDS[shownKind(event)].chip ?? '');

/**
 * A missing count and a count of 0 both give the sentence without a number; 1 has its own wording,
 * and 5 reads "gifted 5 subs!".
 */
function subsPhrase(count = 0) {
  if (!count) return t('gifted subs!');
  return count === 1 ? t('gifted a sub!') : t('gifted {value} subs!', { value: count });
}

/** What happened, for an event that brings no text of its own. */
export function eventPhrase(event: PlatformEvent): string {
  const { value, quantity } = event;
  const kind = shownKind(event);
  if (kind === 'gift') return giftActionText({ type: 'gift', value: '', giftName: toText(event.giftName) });
  if (kind === 'gift_sub') return subsPhrase(quantity);
  // False for other kinds and 0 for an empty raid both fail the check below, so such a raid ends
  // at the plain "is raiding!".
  const viewers = kind === 'raid' && toNumber(value);
  if (viewers) return tp(viewers, 'is raiding with {count} viewer!', 'is raiding with {count} viewers!');
  const months = kind === 'member_milestone' && toNumber(event.months);
  if (months)
    return tp(months, 'has been a member for {count} month', 'has been a member for {count} months');
  // The valued sentence needs both a value and a pattern: a sub with "Tier 1" reads "subscribed
  // (Tier 1)!", while a follow ignores its value.
  const { plain = '', valued } = WORDS[kind];
  return value && valued ? t(valued, { value }) : t(plain);
}
