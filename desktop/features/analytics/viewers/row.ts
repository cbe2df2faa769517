import type { ShownMessage } from '#shared/contract/hub.ts';
import type { MetricsEventRow } from '#shared/contract/viewerMetrics.ts';
import { streamEvent } from '#shared/events.ts';
import type { PlatformEvent } from '#shared/records.ts';
import { cut, toNumber, toText } from '#shared/settings/rules.ts';

const TEXT_MAX = 500;
/** No platform has longer ones, and every row of a viewer repeats it. */
const NAME_MAX = 100;
const GIFT_NAME_MAX = 80;

/** What a row calls it. Platforms name some events their own way: gifted subscriptions "gift", most tips "kofi_tip". */
function typeOf(message: PlatformEvent): string {
  const { eventClass } = streamEvent(message);
  switch (eventClass) {
    case 'gift_sub':
    case 'sub_gift_received':
    case 'tip':
      return eventClass;
    case 'virtual_gift':
      return 'gift';
    case 'follow':
    case 'sub':
    case 'resub':
    case 'cheer':
    case 'superchat':
    case 'raid':
    case 'reward':
    case 'like':
    case 'share':
    case 'join':
    case 'clip':
    case 'live':
    case 'stream_online':
    case 'stream_offline':
    case 'ad_break':
    case 'moderation':
    case 'other':
      return toText(message.type);
  }
}

export const lowerCase = (text: unknown) => toText(text).trim().toLowerCase();
const number = (value: unknown) => toNumber(value) || 0;

/** By id where one is known. */
export const userKey = (platform: string, user: string, id: string) =>
  `${platform}:${id || user.toLowerCase()}`;

/** Who sent it; either may be empty. Some platforms tell the id in a field of their own. */
export const senderOf = (message: ShownMessage) => ({
  user: cut(toText(message.user) || toText(message.username), NAME_MAX),
  id: toText(message.userId) || toText(message.user_id) || toText(message.platformUserId),
});

function giftFields({ coins, diamondCount, repeatCount, giftName, giftId }: ShownMessage) {
  const worth = number(coins) || number(diamondCount) * Math.max(1, number(repeatCount));
  return {
    coins: worth > 0 ? worth : undefined,
    gn: toText(giftName).slice(0, GIFT_NAME_MAX) || undefined,
    gid: toText(giftId) ? number(giftId) : undefined,
    rc: toText(repeatCount) ? number(repeatCount) || 1 : undefined,
    dc: toText(diamondCount) ? number(diamondCount) : undefined,
  };
}

function eventFields(message: PlatformEvent): Partial<MetricsEventRow> {
  const t = typeOf(message) || undefined;
  const v = message.value ?? undefined;
  const amounts = { q: (message.quantity ?? 1) > 1 ? message.quantity : undefined, money: message.money };
  if (t === 'gift') {
    // Jewels are no coins, which viewers are ranked by.
    const isTold = message.type !== 'virtual_gift';
    return { t, v, ...giftFields(isTold ? message : { ...message, coins: undefined }), ...amounts };
  }
  if (t === 'cheer' && v !== undefined) return { t, v, bits: number(v), ...amounts };
  if (t === 'raid' && v !== undefined) return { t, v, viewers: number(v) };
  return { t, v, ...amounts };
}

function saidFields({ text }: ShownMessage): Partial<MetricsEventRow> {
  const said = toText(text);
  return said ? { len: said.length, text: said.slice(0, TEXT_MAX) } : {};
}

/** What stays of a message. `id` is the sender's, sent or known by the name. */
export function rowOf(message: ShownMessage, at: number, id: string): MetricsEventRow {
  const { user } = senderOf(message);
  return {
    at,
    k: userKey(message.platform, user, id),
    p: message.platform,
    u: user,
    id: id || undefined,
    real: id ? undefined : true,
    s: lowerCase(message.streamChannel) || undefined,
    ...(message.kind === 'event' ? eventFields(message) : { t: 'chat' }),
    ...saidFields(message),
  };
}
