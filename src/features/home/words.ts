import type { ShownMessage } from '#shared/contract/hub.ts';
import { msg } from '#shared/msg.ts';
import type { PlatformEvent } from '#shared/records.ts';
import { type ShownKind, shownKind } from '#shared/shownKind.ts';
import { eventSourceLabel } from '#shared/tipServices.ts';
import { t, tp } from '../../i18n/index.ts';

export const viewersText = (count: number) => tp(count, '{count} viewer', '{count} viewers');
export const likesText = (count: number) => tp(count, '{count} like', '{count} likes');
export const coinsText = (count: number) => tp(count, '{count} coin', '{count} coins');

const EVENT = msg('Event');
/** What somebody did. */
const HOME_EVENT_LABELS: Record<ShownKind, string> = {
  sub: msg('Subscribed'),
  gift_sub: msg('Sent a gift'),
  gift: msg('Sent a gift'),
  follow: msg('Followed'),
  raid: msg('Raided'),
  cheer: msg('Cheered'),
  tip: msg('Tipped'),
  kofi_tip: msg('Tipped'),
  superchat: msg('Super Chat'),
  member: msg('Became a member'),
  member_milestone: msg('Still a member'),
  gift_received: msg('Became a member'),
  share: msg('Shared the stream'),
  reward: msg('Redeemed'),
  join: msg('Joined [viewer]'),
  like: EVENT,
  clip: EVENT,
  live: EVENT,
  stream_online: EVENT,
  stream_offline: EVENT,
  ad_break: EVENT,
  mod_delete: EVENT,
  other: EVENT,
};

export const eventLine = (event: ShownMessage, when: string) =>
  t('{what} on {platform}, {when}', {
    what: t(HOME_EVENT_LABELS[shownKind(event)]),
    platform: eventSourceLabel(event as PlatformEvent),
    when,
  });
