/*
 * Wires the app's own stream logic to a simulated world, without a server or OBS. Reports from
 * OBS, the simulcast and the platforms flow into `live`, while `gate` decides whether the incoming
 * feed is sent on. Timers drive `look`, `hearTwitch` and `ask`, and `look` writes back to
 * `world.simulcast`, so the world sees what the app sends. The same state can then be read as the
 * home page, the deck and the uptime command would show it. `close` must be called before another
 * app opens on the same world.
 */
import type { FrameType } from '#shared/contract/index.ts';
import type { FullRelayStatus, RelayDestinationStatus } from '#shared/contract/relay.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import { createStreamCommands } from '../../desktop/features/bot/commands/builtIns/stream.ts';
import { createStreamState } from '../../desktop/features/deck/runtime/streamState.ts';
import { createObsStream, obsWord } from '../../desktop/features/obs/index.ts';
import { createGatekeeper } from '../../desktop/features/relay/gate/gatekeeper.ts';
import { simulcastWord } from '../../desktop/features/relay/simulcastWord.ts';
import { createStream } from '../../desktop/hub/stream/index.ts';
import type { Keeper } from '../../desktop/lib/keeper.ts';
import { homeConnectionRows, sortRows } from '../../src/features/home/connectionRows.ts';
import { streamState } from '../../src/features/home/goLive/streamState.ts';
import { createStreamTimes } from '../../src/features/home/streamTimes.ts';
import { START } from '../../src/live/values.ts';
import { SITES, type Site, type World } from './world.ts';

const LOOK_MS = 2000;
/** Until its media server takes a stream. */
const MEDIA_SERVER_MS = 7000;
const POLL_MS = 30_000;
const HOLD_MS = 60 * 60_000;
/**
 * The platforms the simulcast has destinations for; the rest of `SITES` is only asked.
 */
const SENT_TO = ['twitch', 'kick', 'youtube'] as const;
const NO_FEED = { online: false, ready: false, since: 0, holdingSince: 0 };
const FACTS = { ...START, facebook: null, rumble: null, troubles: {}, isAccountSignedIn: null };

export interface Setup {
  /** Disconnect protection. */
  protects: boolean;
  /** The app is linked to OBS. */
  hasObs: boolean;
  /** Platforms that nobody signed in to: they never say how a stream stands. */
  silent: readonly Site[];
}

/** What an app leaves behind for its next start. */
export type Disk = Map<string, unknown>;
/**
 * Keeps files in a map that outlives the app, so a second `openApp` with the same map starts from
 * what the first one saved.
 */
const keeperOf = (disk: Disk) =>
  ({
    file({ name, content }: { name: string; content(): unknown }) {
      // The trip through JSON stores a snapshot, so later changes to the live object don't leak
      // into the saved one, and `undefined` fields drop out as they would in a file.
      const save = () => void disk.set(name, JSON.parse(JSON.stringify(content())));
      return { load: () => disk.get(name) ?? null, changed: save, saveAtOnce: save };
    },
  }) as unknown as Keeper;

/** Sendaro, as far as it hears of a stream, and all that says something of one. */
export function openApp(world: World, disk: Disk, { protects, hasObs, silent }: Setup) {
  const { obs, simulcast } = world;
  const keeper = keeperOf(disk);
  const settings = { sendaro: {}, obsControl: { dropWarnPct: 5 }, relay: { where: 'pc' } };
  const store = { settings, twitchAuth: {} } as never;
  // Read anew on each call, since OBS can open and close while the app runs.
  const isLinked = () => hasObs && obs.isOpen;
  /** What the streamer's actions hear. */
  const told: unknown[] = [];

  const listeners: [FrameType, (frame: object) => void][] = [];
  // Listeners run at once, inside the call that sends, and hear only the type they asked for.
  const send = (type: FrameType, fields: object) => {
    for (const [wanted, hear] of listeners) if (wanted === type) hear({ type, ...fields });
  };
  const onFrame = (type: FrameType, hear: (frame: object) => void) => void listeners.push([type, hear]);
  const times = createStreamTimes({ onFrame } as never, () => {});

  const live = createStream({
    keeper,
    store,
    tell() {},
    wentLive() {},
    broadcast: send as never,
    // `streaming` stays false, so `live` learns of a stream in OBS through `noteSender`.
    obs: () => ({ connected: isLinked(), streaming: false }),
    emit: ({ type }) => void told.push(type),
  });

  // Reads `stream`, which is assigned below; a call before `createObsStream` has returned would
  // throw.
  function noteObs(isOver = false) {
    const status = stream.getStatus();
    live.noteSender('obs', obsWord(status, isOver), status.state === 'starting');
  }
  const stream = createObsStream({
    store,
    onBack() {},
    noteFail() {},
    usage: { feature() {}, obsSnapshot: async () => {}, featuresOn: () => '' },
    isOpen: async () => obs.isOpen,
    obs: {
      isConnected: isLinked,
      // OBS still counts its output as active while it reconnects, so a stream that doesn't arrive
      // is both active and reconnecting.
      getStreamStatus: async () => ({
        outputActive: obs.stream !== null,
        outputReconnecting: obs.stream !== null && !world.arrives(),
        outputDuration: obs.stream?.countedMs ?? 0,
      }),
      getStats: async () => ({}),
      getCurrentScene: async () => 'Game',
      // Tells where OBS points: a custom server on this PC for the simulcast, or else straight to
      // Twitch.
      request: async () =>
        obs.target === 'sendaro'
          ? { streamServiceType: 'rtmp_custom', streamServiceSettings: { server: 'rtmp://127.0.0.1/live' } }
          : { streamServiceType: 'rtmp_common', streamServiceSettings: { service: 'Twitch' } },
      failureReason: () => '',
      elsewhere: () => '',
    } as never,
    onStatus(status) {
      noteObs();
      send('obsStream', { status });
    },
    emit({ type }) {
      if (type === 'obs_stream_started') noteObs();
      // Passes the end explicitly, so that `obsWord` can tell a finished stream from a status that
      // merely isn't live.
      if (type === 'obs_stream_stopped') noteObs(true);
    },
  });
  const followLink = () => stream.onObsStatus({ state: isLinked() ? 'connected' : 'disconnected' } as never);

  const gate = createGatekeeper(keeper);
  let feed = NO_FEED;
  /** Since when the simulcast sends to a platform, and whether that one has had the stream. */
  const sending = new Map<Site, { since: number; wasLive: boolean }>();

  // Only platforms in `sending` have a connection. Without one, a platform that is switched on
  // waits while the gate is off and not private, and is idle otherwise.
  function stateOf(id: Site, now: number): Partial<RelayDestinationStatus> {
    const known = sending.get(id);
    if (!known) {
      const isWaiting = gate.phase('main') === 'off' && !gate.isPrivate();
      return { state: !simulcast.on.has(id) ? 'off' : isWaiting ? 'waiting' : 'idle' };
    }
    const { since, wasLive } = known;
    // A platform added in this very millisecond is still connecting. If `look` adds it at 8000, it
    // reads as connecting at 8000 and as live at 8001, unless it refuses the key.
    if (now === since) return { state: 'connecting', wasLive };
    if (!simulcast.refused.has(id)) return { state: 'live', wasLive: true };
    const message = `${platformLabel(id)} refused the key.`;
    return { state: 'reconnecting', wasLive, error: { kind: 'key_rejected', message } };
  }
  const relay = (now = Date.now()) =>
    ({
      where: 'pc',
      enabled: true,
      toolsPresent: true,
      tools: null,
      error: null,
      youtubeLive: null,
      ingestSource: 'obs',
      ingestApp: 'obs',
      obsMode: 'main',
      obsPointed: true,
      obsPlugin: {},
      feeds: { main: feed, vertical: NO_FEED },
      testHold: gate.isPrivate(),
      direct: obs.target === 'twitch' ? ['twitch'] : [],
      destinations: SENT_TO.map(id => ({
        id,
        platform: id,
        label: platformLabel(id),
        name: '',
        problems: [],
        error: null,
        enabled: simulcast.on.has(id),
        ...stateOf(id, now),
      })),
    }) as unknown as FullRelayStatus;

  /** The relay looks at what comes in, sends it on, and tells of it. */
  function look() {
    const at = Date.now();
    const online = world.isFed();
    const seen = { ready: online || protects, online };
    // Taken before `sending` is updated below, so the gate hears what was live up to now. A
    // platform that had the stream earlier counts too, even while it reconnects.
    const hasLive = relay().destinations.some(({ state, wasLive }) => state === 'live' || wasLive);
    gate.tell({
      type: 'seen',
      at,
      feeds: { main: seen, vertical: NO_FEED },
      live: hasLive ? ['main'] : [],
      holdMs: protects ? HOLD_MS : 0,
    });
    const phase = gate.phase('main');
    // Keeps the first time for as long as the gate isn't off: set at 8000, it is still 8000 in the
    // look at 10000. Off resets it to 0.
    const since = phase === 'off' ? 0 : feed.since || at;
    feed = { ...seen, since, holdingSince: gate.heldSince('main') };

    // A copy, because `close` clears `sendsTo` and must leave the streamer's choice in `on` as it
    // is.
    simulcast.sendsTo = new Set(phase === 'public' || phase === 'held' ? simulcast.on : []);
    for (const id of SENT_TO) {
      const known = sending.get(id);
      // Forgotten once nothing is sent, so the next time starts with a new `since` and without
      // `wasLive`.
      if (!simulcast.sendsTo.has(id)) sending.delete(id);
      else if (!known) sending.set(id, { since: at, wasLive: false });
      else known.wasLive ||= !simulcast.refused.has(id);
    }
    // Last, so that the word rests on the gate, feed and destinations of this look.
    live.noteSimulcast(simulcastWord(relay()));
  }

  /** Most platforms are asked now and then. Of TikTok there is only its chat. */
  function ask(id: Site) {
    // A start of 0 means that the platform shows no stream; `startedAt` is left out then.
    const startedAt = world.shownSince(id);
    const isLive = startedAt > 0;
    if (silent.includes(id)) return;
    if (id === 'tiktok') live.set(id, { live: isLive, confirmed: true });
    else live.setStream(id, { live: isLive, viewerCount: 0, ...(isLive && { startedAt }) });
  }
  /** Twitch tells of each start and end by itself. */
  let wasOnTwitch = world.shownSince('twitch') > 0;
  function hearTwitch() {
    const since = world.shownSince('twitch');
    const on = since > 0;
    // Speaks up only on a change. `wasOnTwitch` begins with the present state, so an app opened in
    // the middle of a stream reports no start.
    if (on === wasOnTwitch || silent.includes('twitch')) return;
    wasOnTwitch = on;
    live.noteSender('event', { on, to: ['twitch'], ...(on ? { since } : { isEnd: true }) });
  }

  live.start();
  void followLink();
  // Looks begin only when the media server is up. With 7 seconds to start and a tick every 2, the
  // ticks at 2, 4 and 6 do nothing and the first look comes at 8. Platforms are first asked after
  // 30 seconds.
  const timers = [
    setTimeout(() => {
      simulcast.isUp = true;
    }, MEDIA_SERVER_MS),
    setInterval(() => simulcast.isUp && look(), LOOK_MS),
    setInterval(hearTwitch, LOOK_MS),
    setInterval(() => SITES.forEach(ask), POLL_MS),
  ];

  return {
    live,
    told,
    followLink,
    // `word` is the end of an OBS output state, such as `STOPPED`. Without a link neither the
    // stream nor the gate hears of it.
    obsSays(word: string) {
      if (!isLinked()) return;
      stream.onObsEvent('StreamStateChanged', { outputState: `OBS_WEBSOCKET_OUTPUT_${word}` });
      if (word === 'STOPPED') gate.tell({ type: 'stopped', feeds: ['main'], at: Date.now() });
    },
    obsCloses() {
      if (isLinked()) stream.onObsEvent('ExitStarted', {});
    },
    // The test ends by itself after three minutes. `isLive` tells the gate whether platforms are
    // being sent something at this moment.
    beginTest: () =>
      gate.tell({ type: 'test', until: Date.now() + 180_000, isLive: simulcast.sendsTo.size > 0 }),
    goLive: () => gate.tell({ type: 'goLive' }),
    isPrivate: gate.isPrivate,

    // Feeds the page's own `streamState` with the current state. The fixed values describe a
    // signed-in app on this PC with a working relay, so differences in the result come from the
    // stream, OBS and the relay.
    home() {
      const liveState = live.payload();
      const status = { ...stream.getStatus(), running: obs.isOpen, kind: null };
      return streamState({
        now: Date.now(),
        isRemote: false,
        online: true,
        stream: liveState.stream,
        obs: hasObs ? status : null,
        isCut: times.isCut(),
        platforms: sortRows(homeConnectionRows({ ...FACTS, liveState })),
        relayOn: true,
        isCloud: false,
        relay: relay(),
        relayFails: 0,
        silentSince: 0,
        signedOut: false,
        source: { ingestSource: 'obs', ingestApp: 'obs' },
        dropWarnPct: 5,
        quiet: false,
        forgottenAt: 0,
        verdict: null,
      }).moment;
    },
    deck: () => createStreamState({ store, stream, live: live.payload })(relay()).kind,
    // `askTwitch` rejects, so the answer has to come from `live.running`; `t` hands back its text
    // untranslated.
    uptime: () =>
      createStreamCommands({
        askTwitch: () => Promise.reject(),
        stream: live.running,
        viewerWords: { t: text => text },
      }).uptime(),

    close() {
      // `clearInterval` also cancels the timeout. Left running, that one could mark the simulcast
      // as up after the app has closed.
      for (const timer of timers) clearInterval(timer);
      live.stop();
      stream.shutdown();
      simulcast.isUp = false;
      simulcast.sendsTo.clear();
    },
  };
}
export type App = ReturnType<typeof openApp>;
