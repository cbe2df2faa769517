import type { ChatMessage } from '#shared/records.ts';
import { own, toText } from '#shared/settings/rules.ts';
import { createSeen } from '../../lib/seen.ts';

/** Two reports of one subscription are closer together than two subscriptions of one viewer ever are. */
const APART_MS = 10_000;
const PAYMENTS_MAX = 500;

/** The report on the channel, not in its chat. */
export const isOfChannel = (event: string) => event.endsWith('ChannelSubscriptionEvent');

/** By what Kick knows a gift, wherever it tells of it. */
const paymentOf = (data: unknown) =>
  toText(own(data, 'gift_transaction_id')) || toText(own(data, 'correlation_id'));

/** Kick may report a subscription or gift in the chat and once more on the channel. True for the second report. */
export function createRepeatedSubs() {
  /** By viewer, the last report that had no second one yet. */
  const single = new Map<string, { onChannel: boolean; at: number }>();

  const paid = createSeen(PAYMENTS_MAX);

  return (event: string, { type, user }: ChatMessage, data: unknown): boolean => {
    // The subs of those who were given one may name it too.
    const payment = type === 'gift' || type === 'tip' ? paymentOf(data) : '';
    if (payment && !paid.add(payment)) return true;
    if (type !== 'sub' && type !== 'gift') return false;
    const now = performance.now();
    for (const [viewer, { at }] of single) if (now - at > APART_MS) single.delete(viewer);

    const viewer = String(user).toLowerCase();
    const onChannel = isOfChannel(event);
    const first = single.get(viewer);
    // Only the chat's report tells how many subs were given.
    if (type === 'sub' && first && first.onChannel !== onChannel) return single.delete(viewer);
    single.set(viewer, { onChannel, at: now });
    return false;
  };
}
