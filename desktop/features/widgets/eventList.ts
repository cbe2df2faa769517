/*
 * Holds up to 100 recent events in memory, oldest first, and mirrors the real ones to a file
 * through the keeper. A message is normalized, filtered by class and user, shortened and appended;
 * reading takes entries from the end and turns them round. Tests share the same array but are left
 * out whenever the file is written. Clearing tells the broadcast as well as the file, while
 * recording leaves it to the caller to use the returned event.
 */
import type { RecentEvent, ShownMessage } from '#shared/contract/hub.ts';
import type { Broadcast } from '#shared/contract/index.ts';
import { EVENT_FILTERS } from '#shared/eventFilters.ts';
import { cut } from '#shared/settings/rules.ts';
import type { Keeper } from '../../lib/keeper.ts';
import { normalize } from '../../platforms/index.ts';
import type { Store } from '../../store/index.ts';

const MAX = 100;
const DEFAULT_LIMIT = 30;

const SHOWN: ReadonlySet<string | undefined> = new Set(EVENT_FILTERS.map(({ key }) => key));

/**
 * null is an "object" to typeof, so the optional chaining is what turns it away here without
 * throwing.
 */
const isSaved = (entry: Partial<RecentEvent> | null): entry is RecentEvent =>
  typeof entry === 'object' && typeof entry?.eventClass === 'string' && typeof entry.user === 'string';

/**
 * The random part keeps two events of the same millisecond apart.
 */
const newId = () => `${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 8)}`;

interface Deps {
  keeper: Keeper;
  store: Pick<Store, 'settings'>;
  broadcast: Broadcast;
}

/** The last supporters of every platform, for the event list. No message texts, no ids of the platforms. */
export function createEventList({ keeper, store, broadcast }: Deps) {
  let events: RecentEvent[] = [];
  const file = keeper.file({
    name: 'recent-events.json',
    area: 'recent-events',
    holds: 'list',
    content: () => events.filter(({ test }) => !test),
  });

  /** `since`: what came from then on stays. */
  function clear(since = Number.POSITIVE_INFINITY) {
    // Without a time the bound is infinite and nothing passes, which empties the list.
    events = events.filter(({ at }) => at >= since);
    broadcast('eventListClear', {});
    file.edited();
  }

  return {
    load() {
      const saved = file.load();
      // Saved entries go ahead of those recorded before loading, so the order stays oldest first
      // and the cut drops the oldest.
      if (Array.isArray(saved)) events = [...saved.filter(isSaved), ...events].slice(-MAX);
    },
    /** Null for what the list doesn't show. */
    record(message: ShownMessage): RecentEvent | null {
      if (message?.kind !== 'event') return null;
      const { eventClass, user, quantity, money, giftName, value, simulated, _test } = normalize(message);
      if (!SHOWN.has(eventClass) || !String(user ?? '').trim()) return null;
      // A missing or zero timestamp becomes the current time, a quantity below 1 becomes 1, and
      // money worth nothing becomes null.
      const event: RecentEvent = {
        id: newId(),
        at: Number(message.timestamp) || Date.now(),
        platform: String(message.platform ?? ''),
        eventClass: eventClass!,
        user: cut(String(user), 64),
        quantity: Math.max(1, Number(quantity) || 1),
        money: money && money.value > 0 ? money : null,
        detail: cut(String(giftName || (eventClass === 'raid' && value) || ''), 60),
        ...((simulated || _test) && { test: true }),
      };
      // Order is that of arrival, not of the timestamps.
      events.push(event);
      if (events.length > MAX) events.shift();
      // A test isn't part of the file's content, so there is nothing to write.
      if (!event.test) file.changed();
      return event;
    },
    /** Newest first. */
    list(limit?: unknown, { includeTests = true } = {}): RecentEvent[] {
      // 0 or no number gives 30, 2.7 gives 2, 500 gives 100 and -5 gives 1.
      const count = Math.min(MAX, Math.max(1, Math.floor(Number(limit) || DEFAULT_LIMIT)));
      // Tests are dropped before the cut, so that they don't use up places of the limit.
      return events
        .filter(({ test }) => includeTests || !test)
        .slice(-count)
        .reverse();
    },
    clear: () => clear(),
    /** Where the streamer wants every stream to begin with an empty one. */
    beginStream(since: number) {
      if (store.settings.eventList.clearOnStreamStart) clear(since);
    },
  };
}
export type EventList = ReturnType<typeof createEventList>;
