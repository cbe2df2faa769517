import type { RelayFeedStatus } from '#shared/contract/relay.ts';
import { FEEDS, type Feed } from '#shared/relay/destinations.ts';

/** Still online so long after its end was told: it is streaming again. */
const END_PENDING_MS = 15_000;
/** A stream is looked at for some seconds before anybody hears of it. */
const ARRIVAL_MS = 5000;

/** One feed's stream. Only the streaming program itself begins one, never the picture that stands in for it. */
interface FeedStream {
  isOn: boolean;
  /** Since when its platforms are held on the stand-in; 0 while they aren't. */
  heldSince: number;
  /** A platform had it. */
  wasLive: boolean;
  /** When its end was told, while it was still seen to be online; else 0. */
  endToldAt: number;
}

export interface Gate {
  /** What the streaming program sends is for the streamer alone, also after a line that broke. */
  isPrivate: boolean;
  /** Until when a private test waits for a stream; 0 while none does. */
  testUntil: number;
  feeds: Record<Feed, FeedStream>;
}
export type Phase = 'off' | 'private' | 'public' | 'held';

export type GateEvent =
  /** One look at what comes in. `live`: the feeds that a platform has. A `holdMs` of 0 holds nobody. */
  | { type: 'seen'; feeds: Seen; live: readonly Feed[]; holdMs: number; at: number }
  /** A private test begins. A stream that platforms have stays theirs. */
  | { type: 'test'; until: number; isLive: boolean }
  /** It waits no longer. `isComing`: somebody begins to stream at this moment. */
  | { type: 'tested'; isComing: boolean }
  | { type: 'goLive' }
  /** The streaming program has ended these. It often tells before they are seen to be gone. */
  | { type: 'stopped'; feeds: readonly Feed[]; at: number }
  /** The media server is gone, and every stream with it. */
  | { type: 'reset' };
type Seen = Record<Feed, Pick<RelayFeedStatus, 'ready' | 'online'>>;

const OFF: FeedStream = { isOn: false, heldSince: 0, wasLive: false, endToldAt: 0 };
const perFeed = (streamOf: (feed: Feed) => FeedStream) =>
  Object.fromEntries(FEEDS.map(feed => [feed, streamOf(feed)])) as Gate['feeds'];

export const openGate = (isPrivate = false, testUntil = 0): Gate => ({
  isPrivate,
  testUntil,
  feeds: perFeed(() => OFF),
});

export const isPrivate = (gate: Gate) => gate.isPrivate || gate.testUntil > 0;
const isOnline = ({ isOn, heldSince }: FeedStream) => isOn && heldSince === 0;

/** Platforms get a feed that is public or held. */
export function phaseOf(gate: Gate, feed: Feed): Phase {
  const { isOn, heldSince } = gate.feeds[feed];
  if (!isOn) return 'off';
  return isPrivate(gate) ? 'private' : heldSince > 0 ? 'held' : 'public';
}

function seen(gate: Gate, { feeds, live, holdMs, at }: GateEvent & { type: 'seen' }): Gate {
  const isAnyOnline = FEEDS.some(feed => feeds[feed].online);
  const isTest = gate.isPrivate || (gate.testUntil > 0 && isAnyOnline);
  const isEndTold = ({ endToldAt }: FeedStream) => endToldAt > 0 && at - endToldAt <= END_PENDING_MS;

  function next(feed: Feed): FeedStream {
    const stream = gate.feeds[feed];
    const { ready, online } = feeds[feed];
    const wasLive = stream.wasLive || live.includes(feed);
    if (online) {
      return { isOn: true, heldSince: 0, wasLive, endToldAt: isEndTold(stream) ? stream.endToldAt : 0 };
    }
    const mayHold = stream.isOn && wasLive && ready && !isTest && !isEndTold(stream);
    const heldSince = stream.heldSince || at;
    return mayHold && at - heldSince < holdMs ? { isOn: true, heldSince, wasLive, endToldAt: 0 } : OFF;
  }
  const isOver = !isAnyOnline && FEEDS.some(feed => isEndTold(gate.feeds[feed]));
  return {
    isPrivate: isTest && !isOver,
    testUntil: at < gate.testUntil + ARRIVAL_MS ? gate.testUntil : 0,
    feeds: perFeed(next),
  };
}

/** Who may have the stream after what happened. In doubt, what was private stays so. */
export function nextGate(gate: Gate, event: GateEvent): Gate {
  const { feeds } = gate;
  const isAnyOnline = FEEDS.some(feed => isOnline(feeds[feed]));
  switch (event.type) {
    case 'seen':
      return seen(gate, event);

    case 'test':
      if (event.isLive && !isPrivate(gate)) return gate;
      return {
        isPrivate: gate.isPrivate || isAnyOnline,
        testUntil: event.until,
        feeds: perFeed(feed => (isOnline(feeds[feed]) ? { ...feeds[feed], wasLive: false } : OFF)),
      };

    case 'tested':
      return { ...gate, isPrivate: gate.isPrivate || (event.isComing && gate.testUntil > 0), testUntil: 0 };

    case 'goLive':
      return { ...gate, isPrivate: false, testUntil: 0 };

    case 'stopped':
      return {
        ...gate,
        isPrivate: gate.isPrivate && isAnyOnline,
        feeds: perFeed(feed => {
          if (!event.feeds.includes(feed)) return feeds[feed];
          return isOnline(feeds[feed]) ? { ...feeds[feed], endToldAt: event.at } : OFF;
        }),
      };

    case 'reset':
      return { ...gate, feeds: perFeed(() => OFF) };
  }
}
