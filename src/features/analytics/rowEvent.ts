import type { Given } from '#shared/amountWords.ts';
import type { MetricsEventRow } from '#shared/contract/viewerMetrics.ts';
import type { Shown } from '#shared/shownKind.ts';

/** What the log calls in a way of its own. */
const CLASSES = new Map([
  ['gift', 'virtual_gift'],
  ['member', 'sub'],
  ['member_milestone', 'resub'],
  ['gift_received', 'sub_gift_received'],
  ['mod_delete', 'moderation'],
]);

/** A logged row as pages word events. */
export const eventOf = ({
  t: type = '',
  p,
  v,
  q,
  gn,
  money,
}: MetricsEventRow): Shown & Given & { type: string } => ({
  type,
  eventClass: CLASSES.get(type) ?? type,
  platform: p,
  // The log doesn't know Ko-fi's own tips from those of other services.
  provider: 'any',
  value: v,
  quantity: q,
  giftName: gn,
  money,
});
