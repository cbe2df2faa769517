import { msg } from '#shared/msg.ts';
import { isNumber } from '#shared/settings/rules.ts';
import { type Shown, type ShownKind, shownKind } from '#shared/shownKind.ts';
import { getLanguage, t, tp } from '../../../i18n/index.ts';
import { safeText } from '../message/text.ts';

/** Viewers write something along with these. */
const WITH_WORDS: readonly ShownKind[] = ['superchat', 'tip', 'kofi_tip', 'sub', 'member_milestone'];

/** Null for what happens to the stream itself. */
const EVENT_PILL_WORDS: Record<ShownKind, string | null> = {
  follow: msg('FOLLOW'),
  sub: msg('SUB'),
  gift: msg('GIFT'),
  gift_sub: msg('GIFT-SUBS'),
  tip: msg('TIP'),
  cheer: msg('CHEER'),
  raid: msg('RAID'),
  superchat: msg('SUPER CHAT'),
  kofi_tip: msg('KO-FI'),
  member: msg('MEMBER'),
  member_milestone: msg('MEMBER'),
  gift_received: msg('MEMBER'),
  reward: msg('REWARD'),
  join: msg('JOIN'),
  clip: msg('CLIP'),
  share: msg('SHARE'),
  like: msg('LIKE'),
  live: null,
  stream_online: null,
  stream_offline: null,
  ad_break: null,
  mod_delete: null,
  other: null,
};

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
export interface PillEvent extends Shown {
  type: string;
  user?: string | null;
  value?: unknown;
  giftName?: unknown;
  repeatCount?: unknown;
  months?: unknown;
  text?: unknown;
}

/** Gifted memberships have a name, as a gift has. */
function kindOf(event: PillEvent): ShownKind {
  const kind = shownKind(event);
  return kind === 'gift_sub' && event.giftName ? 'gift' : kind;
}

export function eventWord(event: PillEvent) {
  const kind = kindOf(event);
  const word = kind === 'tip' && event.platform === 'rumble' ? msg('RANT') : EVENT_PILL_WORDS[kind];
  return word ? t(word) : event.type.replaceAll('_', '-').toUpperCase();
}

function giftPillLabel({ giftName, repeatCount }: PillEvent) {
  const name = safeText(giftName) || t('gift');
  return isNumber(repeatCount) && repeatCount > 1 ? `${name} ×${repeatCount}` : name;
}

export function eventValue(event: PillEvent) {
  if (kindOf(event) === 'gift') return giftPillLabel(event);
  const months = shownKind(event) === 'member_milestone' && isNumber(event.months) ? event.months : 0;
  return months > 0 ? tp(months, '{count} month', '{count} months') : safeText(event.value);
}

/** What came with the support. On Facebook it is a chat line too, and the text of a sticker is its name. */
export function paidWords(event: PillEvent) {
  const { platform, giftName, text } = event;
  const hasWords = WITH_WORDS.includes(shownKind(event)) && platform !== 'facebook' && !giftName;
  return hasWords ? safeText(text).trim() : '';
}

export function eventName({ user }: PillEvent) {
  const name = safeText(user);
  return ['', 'anon', 'anonymous'].includes(name.trim().toLowerCase())
    ? t('Anonymous')
    : name.toLocaleUpperCase(getLanguage());
}

export const audienceWord = (audience: string) => t(TTS_AUDIENCE_WORDS.get(audience) ?? msg('ON'));
