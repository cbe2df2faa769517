import type { ShownMessage } from '#shared/contract/hub.ts';
import { writtenWith } from '#shared/eventWords.ts';
import type { PlatformEvent } from '#shared/records.ts';
import { isSupport } from '#shared/shownKind.ts';
import type { ChatListItem } from '../values.ts';

type List = readonly ChatListItem[];

/** Gifts of one viewer within this time are one row. */
const BURST_MS = 20_000;

export const isEvent = (message: ShownMessage): message is PlatformEvent => message.kind === 'event';

/** A line of chat, or what somebody paid to say. */
export const isSaid = (message: ShownMessage) => !isEvent(message) || writtenWith(message) !== '';

/** On most platforms anybody may take anybody's name. */
export const isSameViewer = (a: ShownMessage, b: ShownMessage) =>
  a.platform === b.platform && a.platformUserId === b.platformUserId;

/** A gift is its giver's: fifty receivers would push out everybody else. */
export const isSupporter = (message: ShownMessage) =>
  isEvent(message) && isSupport(message) && message.eventClass !== 'sub_gift_received';

/** Adds the platform of a further copy to the row of its line, if that still stands there. */
export function mergeEcho<Row extends ShownMessage>(
  list: readonly Row[],
  { echoGroup, echoPlatforms = [], platform }: ShownMessage,
): readonly Row[] {
  if (!list.some(row => row.echoGroup === echoGroup)) return list;
  return list.map(row =>
    row.echoGroup === echoGroup
      ? { ...row, echoPlatforms: [...new Set([...(row.echoPlatforms ?? []), ...echoPlatforms, platform])] }
      : row,
  );
}

const lower = (value: unknown) => String(value ?? '').toLowerCase();
const giftOf = ({ giftId, giftName }: ShownMessage) => String(giftId ?? giftName ?? '');
const countOf = ({ repeatCount, quantity }: ShownMessage) =>
  Math.max(1, Number(repeatCount ?? quantity) || 1);

/** Adds a gift to the row of its burst. Null when it starts a row of its own. */
export function mergeGift(list: List, gift: ShownMessage, now: number): List | null {
  const isNamed = gift.giftName && ['gift', 'virtual_gift'].includes(String(gift.type));
  const isGift = isEvent(gift) && (isNamed || gift.type === 'gift_sub');
  if (!isGift) return null;
  for (let index = list.length - 1; index >= 0; index--) {
    const row = list[index]!;
    if (row.exiting || !isEvent(row) || row.type !== gift.type || row.platform !== gift.platform) continue;
    if (now - row._coalescedAt > BURST_MS) return null;
    const isSameGiver = isSameViewer(row, gift) && lower(row.user) === lower(gift.user);
    if (!isSameGiver || giftOf(row) !== giftOf(gift)) continue;
    const repeatCount = countOf(row) + countOf(gift);
    return list.with(index, {
      ...row,
      repeatCount,
      quantity: repeatCount,
      value: gift.type === 'gift_sub' ? `${repeatCount}x` : row.value,
      avatarUrl: gift.avatarUrl || row.avatarUrl,
      giftImageUrl: gift.giftImageUrl || row.giftImageUrl,
      _coalescedAt: now,
      bumpSeq: (row.bumpSeq ?? 0) + 1,
    });
  }
  return null;
}

const staying = (list: List) => list.filter(row => !row.exiting);

/** Adds a row at the end. Older ones make room: at once, or marked as `exiting` when they leave with an animation. */
export function addRow(
  list: List,
  row: ChatListItem,
  { limit, animate }: { limit: number; animate: boolean },
): List {
  const next = [...list, row];
  let excess = staying(next).length - limit;
  if (excess <= 0) return next;
  if (!animate) return staying(next).slice(-limit);
  return next.map(one => (one.exiting || excess-- <= 0 ? one : { ...one, exiting: true }));
}
