import type { ShownMessage } from '#shared/contract/hub.ts';
import { isTypeOn } from '#shared/eventSwitches.ts';
import { addMoney, type Told } from '#shared/events.ts';
import { giverName } from '#shared/giverName.ts';
import type { MoneyAmount } from '#shared/records.ts';
import type { Settings } from '#shared/settings/index.ts';
import { isList, isObject, isText, toNumber, toText } from '#shared/settings/rules.ts';
import { type Shown, shownKind } from '#shared/shownKind.ts';
import { t } from '../../../i18n/index.ts';
import { isFree } from '../waiting.ts';

export type GiftAlertSettings = Settings['giftAlertOverlay'];

const CARD_TYPES = [
  'gift',
  'sub',
  'gift_sub',
  'tip',
  'cheer',
  'superchat',
  'kofi_tip',
  'raid',
  'member',
] as const;
export type GiftType = (typeof CARD_TYPES)[number];

/** What a card reads of an event. Texts are texts, whatever came in; an unknown one is empty. */
export interface GiftEvent extends Shown, Told {
  type: GiftType;
  user: string;
  giftName: string;
  avatarUrl: string;
  giftImageUrl: string;
  diamondCount?: unknown;
  /** By a test. */
  simulated?: unknown;
  /** Of all that the card stands for, where that can be added up. */
  money?: MoneyAmount | null;
}

export interface GiftCard {
  id: number;
  /** The same viewer doing the same again. */
  key: string;
  event: GiftEvent;
  count: number;
  /** Rises each time that it counts up. */
  bumpSeq: number;
  /** Times of the page's own clock. */
  lastAt: number;
  expireAt: number;
}

const addressOf = (value: unknown) => (isText(value) ? value : '');
const nameOf = (value: unknown) => toText(value) || (isObject(value) || isList(value) ? 'anon' : '');

/** An event that the streamer wants a card for; null for any other. */
export function readGift(
  message: ShownMessage,
  { eventTypes, platforms, showGiftRecipients }: GiftAlertSettings,
): GiftEvent | null {
  const { eventClass, platform, user } = message;
  if (message.kind !== 'event' || (eventClass === 'sub_gift_received' && !showGiftRecipients)) return null;
  const giftName = toText(message.giftName);
  const kind = shownKind(message);
  const type = CARD_TYPES.find(known => known === kind);
  if (!type || platforms[platform] !== true || !isTypeOn(eventTypes, type)) return null;
  return {
    ...message,
    type,
    platform,
    giftName,
    user: giverName(nameOf(user), t),
    avatarUrl: addressOf(message.avatarUrl),
    giftImageUrl: addressOf(message.giftImageUrl),
  };
}

const IN_MONEY: readonly GiftType[] = ['cheer', 'tip', 'kofi_tip', 'superchat'];

/** What can't be added up gets a card of its own. Two viewers may have the same name, also once it is censored. */
function keyOf({ event, message: { giftId, realUser, platformUserId }, id }: Arrival) {
  const { type, platform, user, giftName, money, tier } = event;
  const who = [platform, type, platformUserId, (toText(realUser) || user).toLowerCase()];
  if (IN_MONEY.includes(type)) return JSON.stringify([...who, money ? [money.unit, money.currency] : id]);
  return JSON.stringify([...who, type === 'gift' ? giftId || giftName : tier]);
}

/** With what was given before. */
function addedUp(event: GiftEvent, before: GiftEvent): GiftEvent {
  const money = event.money && before.money && addMoney(before.money, event.money);
  return {
    ...event,
    avatarUrl: event.avatarUrl || before.avatarUrl,
    giftImageUrl: event.giftImageUrl || before.giftImageUrl,
    ...(money && { money }),
  };
}

const countOf = ({ quantity, repeatCount }: ShownMessage) =>
  Math.max(1, toNumber(quantity) || toNumber(repeatCount) || 1);

/** The first to go when there are too many: seven roses mustn't take a tip of $100 off at once. */
const isSmall = ({ event }: GiftCard) => isFree(event.type, event.money?.usd);

interface Arrival {
  message: ShownMessage;
  event: GiftEvent;
  /** Of its card, if it gets one of its own. */
  id: number;
  now: number;
}

/** The cards after an event, the oldest first. The same again counts its card up, and lets it stay longer. */
export function addGift(
  cards: readonly GiftCard[],
  { message, event, id, now }: Arrival,
  { durationMs, coalesceWindowMs, maxVisible }: GiftAlertSettings,
): readonly GiftCard[] {
  const key = keyOf({ message, event, id, now });
  const isInMoney = IN_MONEY.includes(event.type);
  const times = { lastAt: now, expireAt: now + durationMs };
  const same = cards.find(
    card => card.key === key && card.expireAt > now && now - card.lastAt <= coalesceWindowMs,
  );
  if (same) {
    const counted = {
      ...same,
      ...times,
      event: addedUp(event, same.event),
      // "600 bits, x2" would be twice as many.
      count: isInMoney ? 1 : same.count + countOf(message),
      bumpSeq: same.bumpSeq + 1,
    };
    return cards.map(card => (card === same ? counted : card));
  }
  const card = { id, key, event, count: isInMoney ? 1 : countOf(message), bumpSeq: 0, ...times };
  const next = [...cards, card];
  while (next.length > Math.max(1, maxVisible)) next.splice(Math.max(0, next.findIndex(isSmall)), 1);
  return next;
}

/** The same list as long as nothing in it has run out. */
export const dropExpired = (cards: readonly GiftCard[], now: number) =>
  cards.every(({ expireAt }) => expireAt > now) ? cards : cards.filter(({ expireAt }) => expireAt > now);
