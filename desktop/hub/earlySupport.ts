import type { ShownMessage } from '#shared/contract/hub.ts';
import { isSupport } from '#shared/shownKind.ts';

/** Platforms tell of their streams some minutes late. */
const LATE_MS = 5 * 60_000;
const MOST = 1000;

/** What viewers give before anybody knows that a stream runs. `isCounted`: one does, and its counters count already. */
export function createEarlySupport(isCounted: () => boolean) {
  let events: { at: number; event: ShownMessage }[] = [];

  return {
    note(event: ShownMessage) {
      if (event.kind !== 'event') return;
      const now = Date.now();
      events = isCounted() ? [] : [...events.filter(({ at }) => now - at < LATE_MS), { at: now, event }];
      if (events.length <= MOST) return;
      // TikTok brings hundreds of likes a second.
      const least = events.findIndex(({ event }) => !isSupport(event));
      events.splice(Math.max(0, least), 1);
    },
    since: (start: number) => events.filter(({ at }) => at >= start).map(({ event }) => event),
  };
}
