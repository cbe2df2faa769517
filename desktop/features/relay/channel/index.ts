import type { FeedHealth, PusherError, RelayFeedStatus, SendingStatus } from '#shared/contract/relay.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { FEEDS, type Feed, type RelayDestination } from '#shared/relay/destinations.ts';
import { serverFor, validateDestination } from '#shared/relay/presets.ts';
import { RESUME_GRACE_MS } from '../../../hub/index.ts';
import type { Programs } from '../../../lib/programs.ts';
import type { GateEvent } from '../gate/gate.ts';
import type { Gatekeeper } from '../gate/gatekeeper.ts';
import type { HideOptions } from '../pusher/hiddenOptions.ts';
import { createPusher, type Pusher, type PusherEvent } from '../pusher/index.ts';
import { readFeed, type Sample } from './feeds.ts';

/** Something that the streamer's actions may answer. */
export type RelayEvent =
  | { type: 'relay_feed_started' | 'relay_feed_stopped'; feed: Feed }
  | { type: `relay_destination_${PusherEvent}`; destination: RelayDestination; error: PusherError | null };

export interface MainFeed {
  readUrl(): string;
  isActive(): boolean;
  /** Its platforms get this file from now on; with "" the feed itself. */
  send(file: string): void;
}
export interface OtherInput {
  /** Of the feed, for its status. */
  health(): FeedHealth;
  /** What a platform that joins now gets; "" for the feed itself. */
  file(): string;
  /** After each look at the feed. */
  look(isOnline: boolean): void;
  /** The stream is over: a new one never begins with a break. */
  sessionEnded(): void;
  reset(): void;
}

interface Deps {
  /** Decides who may have the stream. */
  gate: Gatekeeper;
  programs: Pick<Programs, 'run'>;
  hide: HideOptions;
  probe(server: string): Promise<number | null>;
  ffmpeg: () => string;
  readUrl: (feed: Feed) => string;
  /** Whoever reads it gets what has come in until now. */
  endInput(feed: Feed): void;
  /** Whether whoever reads it gets anything at this moment. */
  isReadable(feed: Feed): Promise<boolean>;
  /** Why this platform can't have a feed with this video. */
  obstacle: (server: string, video: string | undefined) => string | null;
  sourceName: () => string;
  /** What the main feed's platforms get in its place now and then. Without it, nothing ever does. */
  otherInput?(main: MainFeed): OtherInput;
  t: Translate;
  onChange(): void;
  onEvent(event: RelayEvent): void;
  /** Their platforms were held on the clip until their time was over. */
  onHoldOver(feeds: readonly Feed[]): void;
}

interface Sending {
  pusher: Pusher;
  startedWith: RelayDestination;
}

const NOTHING: RelayFeedStatus = {
  ready: false,
  online: false,
  since: 0,
  kbps: 0,
  tracks: [],
  format: null,
  holdingSince: 0,
};
const perFeed = <T>(make: (feed: Feed) => T) =>
  Object.fromEntries(FEEDS.map(feed => [feed, make(feed)])) as Record<Feed, T>;

const sendsTheSame = (one: RelayDestination, other: RelayDestination) =>
  one.key === other.key && one.feed === other.feed && serverFor(one) === serverFor(other);

/**
 * The feeds that come in and the platforms that they go out to. While it is armed, a stream that arrives starts every
 * platform of its feed, and its end stops them.
 */
export function createChannel(deps: Deps) {
  const { gate, onChange, onEvent, onHoldOver, readUrl, endInput, isReadable, obstacle, ffmpeg, ...tools } =
    deps;
  let armed = false;
  let holdMs = 0;
  /** Disconnect protection is on. */
  let holds = true;
  let destinations: readonly RelayDestination[] = [];
  /** Stopped by hand, for one stream. */
  const paused = new Set<string>();
  const sending = new Map<string, Sending>();
  /** They still send the end of a stream that is over. */
  const finishing = new Map<string, Sending>();
  let feeds = perFeed(() => NOTHING);
  const samples: Partial<Record<Feed, Sample>> = {};
  /** When the feed's destinations last had something to send. */
  const activeAt = perFeed(() => 0);

  const isActive = (feed: Feed) => gate.phase(feed) !== 'off';
  const mayHave = (feed: Feed) => ['public', 'held'].includes(gate.phase(feed));

  const otherInput = deps.otherInput?.({
    readUrl: () => readUrl('main'),
    send(file) {
      for (const { pusher, startedWith } of sending.values()) {
        if (startedWith.feed === 'main') pusher.setInput(file || readUrl('main'));
      }
    },
    isActive: () => isActive('main'),
  });

  function start(destination: RelayDestination) {
    stop(destination.id);
    const pusher = createPusher({
      ...tools,
      destination,
      video: () => feeds[destination.feed].format?.video ?? '',
      hasInput: () => isReadable(destination.feed),
      inputUrl: (destination.feed === 'main' && otherInput?.file()) || readUrl(destination.feed),
      ffmpeg: ffmpeg(),
      onChange,
      onEvent: (event, error) => onEvent({ type: `relay_destination_${event}`, destination, error }),
    });
    sending.set(destination.id, { pusher, startedWith: destination });
    pusher.start();
  }
  function stop(id: string) {
    for (const pushers of [sending, finishing]) {
      const { pusher } = pushers.get(id) ?? {};
      // Forgotten first: what it says while it ends is no news.
      pushers.delete(id);
      pusher?.stop();
    }
  }
  function finish(id: string) {
    const known = sending.get(id)!;
    sending.delete(id);
    if (known.pusher.finish()) finishing.set(id, known);
    endInput(known.startedWith.feed);
  }

  function problemsOf(destination: RelayDestination) {
    const found = obstacle(serverFor(destination), feeds[destination.feed].format?.video);
    return [...validateDestination(destination), ...(found ? [found] : [])];
  }
  /** Those that a platform has, or had before its line broke. One that gave up in the last stream had only that. */
  const liveFeeds = () =>
    [...sending.values()]
      .filter(({ pusher, startedWith }) => pusher.status().wasLive && activeAt[startedWith.feed] > 0)
      .map(({ startedWith }) => startedWith.feed);
  const hasGivenUp = (id: string) => sending.get(id)?.pusher.status().state === 'failed';

  /** Starts and stops what the state of things asks for, and may run at any time. */
  function reconcile() {
    for (const destination of destinations) {
      const { id, enabled, feed } = destination;
      const isOn = armed && enabled && !paused.has(id);
      const wanted = isOn && mayHave(feed);
      const known = sending.get(id);
      if (wanted && !known && problemsOf(destination).length === 0) start(destination);
      // Whoever says something in private now must not be heard at the end of the last stream.
      const mayFinish = isOn && gate.phase(feed) === 'off' && !gate.isPrivate();
      if (finishing.has(id) && !mayFinish) stop(id);
      // Why a platform gave up is shown until the streamer has done something about it, or streams again.
      if (!wanted && known && !hasGivenUp(id)) (mayFinish ? finish : stop)(id);
    }
    onChange();
  }

  /** The streamer gave a platform up for the others, whose viewers would stay behind for minutes. */
  function catchUp() {
    for (const { pusher } of sending.values()) pusher.catchUp();
  }

  /** A platform that was stopped for one stream, or gave up in it, is part of the next. */
  function forgetLastStream(feed: Feed, at: number) {
    const ofFeed = destinations.filter(one => one.feed === feed);
    if (isActive(feed)) {
      if (!activeAt[feed]) for (const { id } of ofFeed) if (hasGivenUp(id)) stop(id);
      activeAt[feed] = at;
    } else if (activeAt[feed] && at - activeAt[feed] >= RESUME_GRACE_MS) {
      activeAt[feed] = 0;
      for (const { id } of ofFeed) paused.delete(id);
    }
  }

  /** Of one that nothing is sent to. */
  function restingState({ id, enabled, feed }: RelayDestination, problems: string[]) {
    if (!enabled) return 'off';
    if (problems.length > 0) return 'needs_setup';
    if (paused.has(id)) return 'paused';
    return armed && !gate.isPrivate() && !isActive(feed) ? 'waiting' : 'idle';
  }
  function stateOf(destination: RelayDestination): SendingStatus {
    const { id } = destination;
    const problems = problemsOf(destination);
    const pusher = sending.get(id)?.pusher;
    if (pusher) return { ...pusher.status(), problems };
    return { id, state: restingState(destination, problems), problems };
  }

  return {
    anyActive: () => FEEDS.some(isActive),
    /** Platforms may have a stream, or are held. */
    isOnAir: () => FEEDS.some(mayHave),
    /** Viewers who are late still get the end of the last stream. */
    isFinishing: () => [...finishing.values()].some(({ pusher }) => pusher.isSending()),
    /** The end of a stream was told that is still seen to run. */
    isEnding: gate.isEnding,

    /** What the media server has in at this moment, by feed. */
    ingest(paths: ReadonlyMap<Feed, unknown>, at: number) {
      const before = feeds;
      feeds = perFeed(() => NOTHING);
      for (const feed of FEEDS) {
        const path = paths.get(feed);
        const { sample, ...look } = readFeed(path, samples[feed], at);
        if (path) samples[feed] = sample;
        feeds[feed] = { ...NOTHING, ...look };
      }
      const held = FEEDS.filter(feed => gate.phase(feed) === 'held');
      gate.tell({ type: 'seen', feeds, live: liveFeeds(), holdMs: holds ? holdMs : 0, at });
      const over = held.filter(feed => !isActive(feed));
      if (over.length > 0) onHoldOver(over);
      for (const feed of FEEDS) {
        const { online } = feeds[feed];
        if (isActive(feed)) feeds[feed].since = before[feed].since || at;
        else if (feed === 'main') otherInput?.sessionEnded();
        if (online !== before[feed].online) {
          onEvent({ type: online ? 'relay_feed_started' : 'relay_feed_stopped', feed });
        }
      }
      otherInput?.look(feeds.main.online);
      for (const feed of FEEDS) forgetLastStream(feed, at);
      reconcile();
    },

    /** Something happened that the gate goes by. */
    tell(event: GateEvent) {
      gate.tell(event);
      for (const feed of FEEDS) if (!isActive(feed)) feeds[feed] = { ...feeds[feed], since: 0 };
      reconcile();
    },

    /** The media server is gone, and every stream with it. */
    reset() {
      for (const id of [...sending.keys(), ...finishing.keys()]) stop(id);
      otherInput?.reset();
      feeds = perFeed(() => NOTHING);
      gate.tell({ type: 'reset' });
      onChange();
    },

    /** How long the platforms are held when the stream breaks off, and whether they are. */
    setHold(ms: number, on: boolean) {
      holdMs = ms;
      holds = on;
    },
    setDestinations(list: readonly RelayDestination[]) {
      destinations = list.map(one => ({ ...one }));
      const before = sending.size;
      for (const [id, { startedWith }] of [...sending, ...finishing]) {
        const now = destinations.find(one => one.id === id);
        if (!now?.enabled || !sendsTheSame(now, startedWith)) stop(id);
        else startedWith.name = now.name;
      }
      for (const id of paused) if (!destinations.some(one => one.id === id)) paused.delete(id);
      reconcile();
      if (sending.size < before) catchUp();
    },
    arm(on: boolean) {
      armed = on;
      if (!on) paused.clear();
      reconcile();
    },

    /** For this stream. */
    startDestination(id: string) {
      paused.delete(id);
      if (hasGivenUp(id)) stop(id);
      reconcile();
    },
    stopDestination(id: string) {
      paused.add(id);
      reconcile();
      catchUp();
    },

    status: () => ({
      armed: armed && !gate.isPrivate(),
      holdMs,
      feeds: perFeed(feed => ({
        ...feeds[feed],
        holdingSince: gate.heldSince(feed),
        ...(feed === 'main' && otherInput?.health()),
      })),
      destinations: destinations.map(stateOf),
    }),
  };
}
export type Channel = ReturnType<typeof createChannel>;
