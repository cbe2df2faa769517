import type { PlatformEvent } from '#shared/records.ts';
import { toText } from '#shared/settings/rules.ts';
import type { DebugSources } from '../routes/debug.ts';

/** A test gift looks like a real one: the room's own catalog knows its picture and price. */
export function completeGift(
  event: PlatformEvent,
  lookupGift: NonNullable<DebugSources['tiktok']>['lookupGift'],
) {
  if (event.type !== 'gift' || event.platform !== 'tiktok' || event.giftImageUrl) return;
  const gift = lookupGift?.(event.giftName || event.giftId);
  if (!gift) return;
  event.giftImageUrl = gift.giftImageUrl;
  event.giftName ||= gift.giftName;
  event.giftId ||= gift.giftId;
  event.diamondCount ||= gift.diamondCount;
  event.value ||= `${toText(event.repeatCount) || 1}x ${toText(event.giftName)}`;
}
