import type { ShownMessage } from '#shared/contract/hub.ts';
import { msg } from '#shared/msg.ts';
import type { PlatformEvent } from '#shared/records.ts';
import { eventSourceLabel } from '#shared/tipServices.ts';
import { formatTime, t, tp } from '../../i18n/index.ts';
import { timeAgo } from '../../i18n/timeAgo.ts';

const MINUTE = 60_000;

/** "1h 5m" */
export function formatSpan(ms: number) {
  const minutes = Math.floor(Math.max(0, ms) / MINUTE) || 0;
  if (minutes < 1) return t('under a minute');
  const [h, m] = [Math.floor(minutes / 60), minutes % 60];
  return h > 0 ? t('{h}h {m}m', { h, m }) : t('{m}m', { m });
}

/** "5m ago". Nobody counts seconds here. */
export const relativeAgo = (time: number | undefined) =>
  !time || Date.now() - time < MINUTE ? t('just now') : timeAgo(time);

/** "9:05", also where the clock says whether it is morning or evening. */
export const shortClock = (time: number) =>
  time ? formatTime(time, { hour: 'numeric', minute: '2-digit' }).replace(/\s*[ap]m$/i, '') : '';

export const viewersText = (count: number) => tp(count, '{count} viewer', '{count} viewers');
export const likesText = (count: number) => tp(count, '{count} like', '{count} likes');
export const coinsText = (count: number) => tp(count, '{count} coin', '{count} coins');

/** What somebody did, by the type of the event. */
const HOME_EVENT_LABELS: Readonly<Record<string, string>> = {
  sub: msg('Subscribed'),
  gift: msg('Sent a gift'),
  virtual_gift: msg('Sent a gift'),
  follow: msg('Followed'),
  raid: msg('Raided'),
  cheer: msg('Cheered'),
  tip: msg('Tipped'),
  kofi_tip: msg('Tipped'),
  superchat: msg('Super Chat'),
  member: msg('Became a member'),
  member_milestone: msg('Still a member'),
  share: msg('Shared the stream'),
  reward: msg('Redeemed'),
  join: msg('Joined'),
};

export const eventLine = (event: ShownMessage, when: string) =>
  t('{what} on {platform}, {when}', {
    what: t(HOME_EVENT_LABELS[String(event.type)] ?? msg('Event')),
    platform: eventSourceLabel(event as PlatformEvent),
    when,
  });
