import type { PlatformEvent } from '#shared/records.ts';
import { toNumber } from '#shared/settings/rules.ts';
import { shownType } from '#shared/tipServices.ts';
import { msg, t, tp } from '../../../i18n/index.ts';
import { giftActionText } from '../../alerts/gifts/index.ts';

const CHIPS: Readonly<Record<string, string>> = {
  mod_delete: msg('MSG DELETED'),
  stream_online: msg('WENT LIVE'),
  gift_sub: msg('GIFT SUB'),
  kofi_tip: msg('KO-FI'),
  superchat: msg('SUPER CHAT'),
  follow: msg('FOLLOW'),
  sub: msg('SUB'),
  gift: msg('GIFT'),
  tip: msg('TIP'),
  cheer: msg('CHEER'),
  raid: msg('RAID'),
  reward: msg('REWARD'),
  clip: msg('CLIP'),
  join: msg('JOIN'),
  share: msg('SHARE'),
  member: msg('MEMBER'),
  member_milestone: msg('MEMBER'),
  gift_received: msg('MEMBER'),
  ad_break: msg('AD BREAK'),
  stream_offline: msg('WENT OFFLINE'),
};

/** The sign of an event beside its sender; nothing for one that only its platform knows. */
export function eventChip(event: { type: string; provider?: unknown }) {
  const type = shownType(event);
  return Object.hasOwn(CHIPS, type) ? t(CHIPS[type]) : '';
}

/** How each reads without a value, and with one. */
const PHRASES: Readonly<Record<string, readonly [plain: string, valued?: string]>> = {
  follow: [msg('just followed!')],
  sub: [msg('subscribed!'), msg('subscribed ({value})!')],
  tip: [msg('tipped!'), msg('tipped {value}!')],
  cheer: [msg('cheered!'), msg('cheered {value}!')],
  raid: [msg('is raiding!')],
  reward: [msg('redeemed a reward'), msg('redeemed: {value}')],
  clip: [msg('made a clip!'), msg('clipped: {value}')],
  join: [msg('joined the stream')],
  share: [msg('shared the stream')],
  member: [msg('became a member!')],
  gift_received: [msg('became a member!')],
  ad_break: [msg('An ad break has begun')],
  mod_delete: [msg('A message was removed')],
  kofi_tip: [msg('sent a Ko-fi tip!')],
  superchat: [msg('sent a Super Chat!')],
};

function giftPhrase({ giftName, quantity, eventClass }: PlatformEvent) {
  // Gifted memberships have a name too.
  if (typeof giftName === 'string' && giftName && eventClass !== 'gift_sub')
    return giftActionText({ type: 'gift', value: '', giftName });
  if (!quantity) return t('gifted subs!');
  return quantity === 1 ? t('gifted a sub!') : t('gifted {value} subs!', { value: quantity });
}

/** What happened, for an event that brings no text of its own. */
export function eventPhrase(event: PlatformEvent): string {
  const { value } = event;
  const type = shownType(event);
  if (type === 'gift' || type === 'gift_sub') return giftPhrase(event);
  const viewers = type === 'raid' && toNumber(value);
  if (viewers) return tp(viewers, 'is raiding with {count} viewer!', 'is raiding with {count} viewers!');
  const months = type === 'member_milestone' && toNumber(event.months);
  if (months)
    return tp(months, 'has been a member for {count} month', 'has been a member for {count} months');
  const [plain, valued] = (Object.hasOwn(PHRASES, type) && PHRASES[type]) || [''];
  return value && valued ? t(valued, { value }) : t(plain);
}
