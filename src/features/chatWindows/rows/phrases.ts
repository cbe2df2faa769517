/*
 * Words what happened in an event, in the language of the page. eventPhrase picks the kind and
 * then takes the first way that fits: the shared eventVerb for gifts and milestones, subsPhrase
 * for gifted subs, a plural form for raids with viewers, and the PHRASES table for the rest.
 */
import { valueWords } from '#shared/amountWords.ts';
import { eventVerb } from '#shared/eventWords.ts';
import { hasMembers } from '#shared/platforms/list.ts';
import type { PlatformEvent } from '#shared/records.ts';
import { toNumber } from '#shared/settings/rules.ts';
import { type ShownKind, shownKind } from '#shared/shownKind.ts';
import { msg, pageWords, t, tp } from '../../../i18n/index.ts';

/** What happened, without an amount and with one. */
const PHRASES: Record<ShownKind, readonly [plain?: string, valued?: string]> = {
  follow: [msg('just followed!')],
  sub: [msg('subscribed!'), msg('subscribed ({value})!')],
  gift_sub: [],
  gift: [],
  tip: [msg('tipped!'), msg('tipped {value}!')],
  kofi_tip: [msg('sent a Ko-fi tip!')],
  cheer: [msg('cheered!'), msg('cheered {value}!')],
  superchat: [msg('sent a Super Chat!')],
  raid: [msg('is raiding!')],
  reward: [msg('redeemed a reward'), msg('redeemed: {value}')],
  clip: [msg('made a clip!'), msg('clipped: {value}')],
  join: [msg('joined the stream')],
  share: [msg('shared the stream')],
  member: [msg('became a member!')],
  member_milestone: [],
  gift_received: [msg('became a member!')],
  ad_break: [msg('An ad break has begun')],
  mod_delete: [msg('A message was removed')],
  stream_online: [],
  stream_offline: [],
  like: [msg('liked')],
  live: [],
  other: [],
};

/**
 * A platform with members speaks of memberships, others of subs: 5 reads "gifted 5 memberships!"
 * or "gifted 5 subs!". Without a quantity, or with 0, the number is left out.
 */
function subsPhrase({ platform, quantity: count = 0 }: PlatformEvent) {
  if (hasMembers(platform)) {
    if (!count) return t('gifted memberships!');
    return tp(count, 'gifted a membership!', 'gifted {count} memberships!');
  }
  if (!count) return t('gifted subs!');
  return count === 1 ? t('gifted a sub!') : t('gifted {value} subs!', { value: count });
}

/** What happened, for an event that brings no text of its own. */
export function eventPhrase(event: PlatformEvent): string {
  const kind = shownKind(event);
  // Only the gift's name is passed on, so the amount stays out: "3x Galaxy" reads "sent Galaxy".
  if (kind === 'gift') return eventVerb(kind, { giftName: event.giftName }, pageWords);
  if (kind === 'member_milestone') return eventVerb(kind, event, pageWords);
  if (kind === 'gift_sub') return subsPhrase(event);
  // A raid with 0 viewers is falsy here and gets the plain sentence from the table.
  const viewers = kind === 'raid' && toNumber(event.value);
  if (viewers) return tp(viewers, 'is raiding with {count} viewer!', 'is raiding with {count} viewers!');
  const [plain = '', valued] = PHRASES[kind];
  // The amount is worded only for kinds that have a pattern for it. A tip of "5.00 USD" reads
  // "tipped $5.00!"; without an amount it reads "tipped!".
  const value = valued && valueWords(event, pageWords);
  return value ? t(valued, { value }) : t(plain);
}
