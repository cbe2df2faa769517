import { msg } from '#shared/msg.ts';
import { isNumber } from '#shared/settings/rules.ts';
import { shownType } from '#shared/tipServices.ts';
import { t, tp } from '../../../i18n/index.ts';
import { safeText } from '../message/text.ts';

/** Viewers write something along with these. */
const WITH_WORDS = new Set(['superchat', 'tip', 'kofi_tip', 'sub', 'member_milestone']);

const EVENT_PILL_WORDS = new Map([
  ['follow', msg('FOLLOW')],
  ['sub', msg('SUB')],
  ['gift', msg('GIFT')],
  ['gift_sub', msg('GIFT-SUBS')],
  ['tip', msg('TIP')],
  ['cheer', msg('CHEER')],
  ['raid', msg('RAID')],
  ['superchat', msg('SUPER CHAT')],
  ['kofi_tip', msg('KO-FI')],
  ['rumble_rant', msg('RANT')],
  ['member', msg('MEMBER')],
  ['reward', msg('REWARD')],
  ['clip', msg('CLIP')],
  ['join', msg('JOIN')],
  ['share', msg('SHARE')],
  ['like', msg('LIKE')],
]);

const SUBS = msg('SUBS');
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
export interface PillEvent {
  type: string;
  platform: string;
  user?: string | null;
  value?: unknown;
  eventClass?: string;
  giftName?: unknown;
  repeatCount?: unknown;
  months?: unknown;
  text?: unknown;
  /** Of a tip: the service, where it wasn't Ko-fi itself. */
  provider?: unknown;
}

/** Gifted subscriptions come as gifts without a name. */
const isGiftSubPill = ({ type, giftName, eventClass, platform }: PillEvent) =>
  type === 'gift' && !giftName && (eventClass === 'gift_sub' || platform === 'twitch' || platform === 'kick');

function kindOf(event: PillEvent) {
  if (isGiftSubPill(event)) return 'gift_sub';
  if (event.type === 'member_milestone' || event.type === 'gift_received') return 'member';
  return event.type === 'tip' && event.platform === 'rumble' ? 'rumble_rant' : shownType(event);
}

export function eventWord(event: PillEvent) {
  const kind = kindOf(event);
  const word = EVENT_PILL_WORDS.get(kind);
  return word ? t(word) : kind.replaceAll('_', '-').toUpperCase();
}

function giftPillLabel({ giftName, repeatCount }: PillEvent) {
  const name = safeText(giftName) || t('gift');
  return isNumber(repeatCount) && repeatCount > 1 ? `${name} ×${repeatCount}` : name;
}

export function eventValue(event: PillEvent) {
  if (kindOf(event) === 'gift') return giftPillLabel(event);
  const months = event.type === 'member_milestone' && isNumber(event.months) ? event.months : 0;
  return months > 0 ? tp(months, '{count} month', '{count} months') : safeText(event.value);
}

/** What came with the support. On Facebook it is a chat line too, and the text of a sticker is its name. */
export const paidWords = ({ type, platform, giftName, text }: PillEvent) =>
  !WITH_WORDS.has(type) || platform === 'facebook' || giftName ? '' : safeText(text).trim();

export function eventName({ user }: PillEvent) {
  const name = safeText(user);
  return ['', 'anon', 'anonymous'].includes(name.trim().toLowerCase()) ? t('Anonymous') : name.toUpperCase();
}

export const audienceWord = (audience: string) => t(TTS_AUDIENCE_WORDS.get(audience) ?? msg('ON'));
