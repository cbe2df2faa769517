import type { ChatMessage } from '#shared/records.ts';
import { itemsOf, own, toText } from '#shared/settings/rules.ts';

/** The receivers of a gift follow it at once; nobody subscribes on their own so soon after. */
const SOON_MS = 60_000;

/** Kick reports a gift, and then each gifted sub as its receiver's own. This marks those, which the gift has counted. */
export function createReceivedSubs() {
  /** Until when a sub of this viewer is the one that they were given. */
  const receivers = new Map<string, number>();

  return (record: ChatMessage, data: unknown) => {
    const now = performance.now();
    for (const [viewer, until] of receivers) if (until < now) receivers.delete(viewer);

    if (record.type === 'gift') {
      for (const name of itemsOf(own(data, 'gifted_usernames')))
        receivers.set(toText(name).toLowerCase(), now + SOON_MS);
    } else if (record.type === 'sub' && receivers.delete(String(record.user).toLowerCase())) {
      Object.assign(record, { isGift: true });
    }
  };
}
