import type { ChatMessage } from '#shared/records.ts';

/** Two reports of one subscription are closer together than two subscriptions of one viewer ever are. */
const APART_MS = 10_000;

/** The report on the channel, not in its chat. */
export const isOfChannel = (event: string) => event.endsWith('ChannelSubscriptionEvent');

/** Kick may report a subscription or gift in the chat and once more on the channel. True for the second report. */
export function createRepeatedSubs() {
  /** By viewer, the last report that had no second one yet. */
  const single = new Map<string, { onChannel: boolean; at: number }>();

  return (event: string, { type, user }: ChatMessage): boolean => {
    if (type !== 'sub' && type !== 'gift') return false;
    const now = Date.now();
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
