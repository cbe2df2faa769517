/*
 * Turns a stored row back into a stream event and reads its amounts from that. Both readers of
 * amounts go through the same conversion, so they can't disagree about a row, and the row itself
 * is left unchanged.
 */
import type { MetricsEventRow } from '#shared/contract/viewerMetrics.ts';
import { type StreamEvent, streamEvent } from '#shared/events.ts';
import type { MoneyAmount, PlatformEvent } from '#shared/records.ts';
import { toText } from '#shared/settings/rules.ts';
import { moneyOf } from '../../../lib/currency.ts';
import { amountIn, currencyShown } from '../../../lib/shownMoney.ts';
import { normalize } from '../../../platforms/index.ts';

/** What a row tells of, with its amounts. Older ones hold those only as they were shown: "5x", "5.00 EUR". */
export function eventIn(row: MetricsEventRow): StreamEvent {
  const { t = '', p, v, coins, bits, rc, dc, q, money } = row;
  if (t === 'superchat') {
    // Money kept in the row wins; the shown text is only read without it, as "NT$1,500.00" is for
    // 1500 TWD.
    const shown = toText(v);
    return {
      eventClass: 'superchat',
      money: money ?? moneyOf(amountIn(shown), 'currency', currencyShown(shown)),
    };
  }
  // Undoes the renaming done when rows are written, where a virtual gift is stored as "gift".
  const event = {
    kind: 'event',
    type: t === 'gift' ? 'virtual_gift' : t,
    platform: p,
    value: v,
    coins,
    bits,
    repeatCount: rc,
    diamondCount: dc,
    quantity: q,
    money,
  };
  return streamEvent(normalize(event as PlatformEvent));
}

export function paidIn(row: MetricsEventRow): MoneyAmount | null {
  const event = eventIn(row);
  return 'money' in event ? event.money : null;
}

/** With the amounts that older rows have in words alone. */
export function withAmounts(row: MetricsEventRow): MetricsEventRow {
  const event = eventIn(row);
  // False spreads to nothing, so a row without such amounts comes back as a plain copy. A
  // `gift_sub` shown as "5x" gains a `q` of 5.
  return {
    ...row,
    ...('quantity' in event && event.quantity > 1 && { q: event.quantity }),
    ...('money' in event && event.money && { money: event.money }),
  };
}
