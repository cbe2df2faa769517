/*
 * Turns an event into the short label shown with it. eventMark works out the event's kind, markOf
 * picks the word for it, by platform where that matters and otherwise from MARKS, and the given
 * words translate it. A kind without a word falls back to the event's own type.
 */
import type { Words } from '#shared/amountWords.ts';
import { msg } from '#shared/msg.ts';
import { hasMembers } from '#shared/platforms/list.ts';
import { toText } from '#shared/settings/rules.ts';
import { type Shown, type ShownKind, shownKind } from '#shared/shownKind.ts';
import { pageWords } from '../i18n/index.ts';

/** What happened, in a word. Null for what only its platform knows. */
const MARKS: Record<ShownKind, string | null> = {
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
  ad_break: msg('AD BREAK'),
  mod_delete: msg('MSG DELETED'),
  stream_online: msg('WENT LIVE'),
  stream_offline: msg('WENT OFFLINE'),
  live: null,
  other: null,
};

/**
 * The platform cases come before the table, which would otherwise answer TIP or GIFT-SUBS for
 * them.
 */
function markOf(kind: ShownKind, platform: string) {
  if (kind === 'tip' && platform === 'rumble') return msg('RANT');
  if (kind === 'gift_sub' && hasMembers(platform)) return msg('GIFT MEMBERSHIPS');
  return MARKS[kind];
}

/** What stands beside the name of who did it. */
export function eventMark(event: Shown & { type?: unknown }, words: Pick<Words, 't'> = pageWords) {
  const mark = markOf(shownKind(event), event.platform);
  // The fallback isn't translated: a type of some_event reads SOME-EVENT.
  return mark ? words.t(mark) : toText(event.type).replaceAll('_', '-').toUpperCase();
}
