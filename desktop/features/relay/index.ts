/*
 * Wires the parts of the local relay together and hands the rest of the app one object to work
 * with. OBS or a video sends a stream to the media server; the engine watches it, the gate decides
 * whether platforms may have it, and the destinations say where it goes. Changes in the engine
 * flow through one callback to the status, the alerts, the lost streams and a test that is still
 * to be ended. Changed settings go through `apply`. The parts refer to each other in closures, so
 * many of those may run only once everything is created.
 */
import { join } from 'node:path';
import type { Broadcast } from '#shared/contract/index.ts';
import type { RelayStatus, ToolsPackState } from '#shared/contract/relay.ts';
import type { Translate, TranslateCount } from '#shared/platforms/capabilities.ts';
import { FEEDS, type Feed } from '#shared/relay/destinations.ts';
import { ingestSourceName } from '#shared/streamApps/index.ts';
import type { KickSite } from '../../connectors/kick/index.ts';
import { anyKeyServer, feedUrl, ingestServer, type RelayPorts } from '../../connectors/mediaMtx/index.ts';
import type { ObsWs } from '../../connectors/obsWs/index.ts';
import type { ServiceAddresses } from '../../connectors/serviceAddresses.ts';
import type { Emit, Stream } from '../../hub/index.ts';
import { guard } from '../../lib/guard.ts';
import type { Keeper } from '../../lib/keeper.ts';
import { createPrograms } from '../../lib/programs.ts';
import type { Notifications } from '../../notices/notifications.ts';
import type { Store } from '../../store/index.ts';
import type { ObsOutput, ObsPlugin, PrivateTest } from '../obs/index.ts';
import { createApplySettings } from './applySettings.ts';
import { createBrbClip } from './brb/brbClip.ts';
import { createDestinations, type KeyAccounts, type KeySources } from './destinations/index.ts';
import { createServiceInputs } from './destinations/serviceInputs.ts';
import { createEngine } from './engine.ts';
import { createForgottenTest } from './gate/forgottenTest.ts';
import { createGatekeeper } from './gate/gatekeeper.ts';
import { createPrivateTest } from './gate/privateTest.ts';
import { createKeptReports } from './keptReports.ts';
import { createObsFeeder } from './obs/feeder.ts';
import { createObsMoments } from './obs/moments.ts';
import { createObsScripts } from './obs/scripts.ts';
import { createReadiness } from './readiness/index.ts';
import { createKickPartner } from './readiness/kickPartner.ts';
import { settingsInForce } from './settingsInForce.ts';
import type { Simulcast } from './simulcast.ts';
import { createStatus } from './status.ts';
import type { Tools } from './tools.ts';
import { createAlerts } from './trouble/alerts.ts';
import { createLostStreams } from './trouble/lostStreams.ts';
import type { VideoSource } from './videoSource.ts';
import { sendingToYoutube } from './youtubeLive/sending.ts';

export type { KeyAccounts, KeySources } from './destinations/index.ts';

/**
 * What changes while the app runs comes as a function, such as `stream` or `currentChannel`, and
 * has to be asked each time instead of being kept.
 */
interface Deps {
  userDataDir: string;
  keeper: Keeper;
  tools: Tools;
  ports: RelayPorts;
  /** Those of every copy of the app on this PC. */
  knownRtmpPorts: readonly number[];
  store: Pick<
    Store,
    | 'settings'
    | 'relay'
    | 'setRelayDestinations'
    | 'getRelayDestinationsPublic'
    | 'setRelayBrb'
    | 'setRelayObsBackup'
    | 'setRelayStartsWithPlatform'
    | 'flushNow'
    | 'youtubeAuth'
    | 'kickAuth'
    | 'connections'
  >;
  broadcast: Broadcast;
  onStatus(status: RelayStatus): void;
  emit: Emit;
  notifications: Pick<Notifications, 'add' | 'resolveByKey'>;
  /** The one that runs, or the last one. */
  stream: () => Readonly<Stream> | null;
  /** The report of a stream is complete. */
  onStreamFiled(): void;
  /** OBS can't come back to its stream as it is, whatever it says itself. */
  onObsKeptOut(): void;
  /** As the streamer would. */
  turnOn(): void;
  /** The usage reports. */
  noteFeature(label: string, detail: string): unknown;
  obs: Pick<
    ObsWs,
    'isConnected' | 'elsewhere' | 'request' | 'getStreamStatus' | 'isStreaming' | 'failureReason'
  > & {
    isOpen(): boolean | null;
    output: ObsOutput;
    plugin: ObsPlugin;
    /** Whether the streamer's own OBS has this stream key on disk, in the profile of that name. */
    keepsStreamKey(profile: string, key: string): Promise<boolean | null>;
  };
  /** It looks at OBS's stream. */
  privateTest: Pick<PrivateTest, 'view' | 'stop'>;
  keySources: KeySources;
  keyAccounts: KeyAccounts;
  services: Pick<ServiceAddresses, 'mux' | 'cloudflare'>;
  twitchTitle: () => Promise<string>;
  kick: {
    /** The one whose chat is read. */
    currentChannel(): string | null;
    fetchChannel: KickSite['fetchChannel'];
  };
  t: Translate;
  tp: TranslateCount;
}

/** Takes the one stream that OBS sends to this PC, and sends it on to every platform that the streamer has added. */
export function createRelay(deps: Deps) {
  const { userDataDir, keeper, tools, ports, store, noteFeature, obs, keySources, t } = deps;
  const workDir = join(userDataDir, 'relay');
  const server = ingestServer(ports);
  const programs = createPrograms();
  // Reads the settings anew with each call, so no part may hold on to a result and expect it to
  // follow a change.
  const inForce = () => settingsInForce(store.settings.relay);
  // One gate is shared by the reports, the lost streams, the engine and the tests. It starts from
  // what the last run saved, so a stream can be private before anything has come in; a waiting
  // time that has passed meanwhile counts as 0.
  const gate = createGatekeeper(keeper);
  const alerts = createAlerts(deps);
  const reports = createKeptReports({
    keeper,
    stream: deps.stream,
    isPrivate: gate.isPrivate,
    notify: alerts.notify,
    onKept: deps.onStreamFiled,
    t,
    tp: deps.tp,
  });
  let wasLive = false;
  // Stays null until `forVideo.introduce` is called, because videos are made after the relay.
  // Until then, the source counts as OBS.
  let video: VideoSource | null = null;
  const ingestSource = () => (video?.isOn() ? 'video' : 'obs');

  const testState = () => deps.privateTest.view().obsCheck?.state ?? '';
  const isForgotten = createForgottenTest({
    gate,
    // While a check waits or reads, a private stream is expected, so it isn't taken for a
    // forgotten one. An absent check gives "", which is in neither state.
    isChecking: () => ['waiting', 'checking'].includes(testState()),
  });
  const lostStreams = createLostStreams({
    gate,
    alerts,
    reports,
    // Looks up `engine` and `status`, which are declared further down. A call before those lines
    // have run would throw, so this is for later events only.
    now: () => ({
      ...engine.status(),
      destinations: status.destinations(),
      ingestApp: inForce().ingestApp,
      source: ingestSource(),
      videoName: video?.nowPlaying(),
    }),
    destinations: () => store.relay.destinations,
    obs,
    t,
    tp: deps.tp,
  });
  // Its callbacks use `status`, `feeder`, `moments`, `testing` and `apply`, all made after it.
  // None of them may be called while createRelay is still running.
  const engine = createEngine({
    gate,
    programs,
    tools,
    workDir,
    ports,
    sourceName: () => ingestSourceName({ ingestSource: ingestSource(), ingestApp: inForce().ingestApp }, t),
    isBeingRead: () => testState() === 'checking',
    // Where OBS doesn't point to this relay, the answer is yes without asking; only a pointed OBS
    // is asked whether it reconnects.
    comesBack: async () => !feeder.isPointed() || obs.output.reconnects(),
    t,
    // Runs with each change in the engine. `isForgotten` measures the time between its own calls,
    // so it has to be asked here every time: skipped calls would make a stream that runs on look
    // like a new one. Settling comes here too, because a cancelled test may still wait for the
    // media server's answer. It is not awaited, and does nothing when no end is pending.
    onChange() {
      status.publish();
      noteGoingLive();
      alerts.unseen(isUnseen());
      alerts.stillPrivate(isForgotten());
      alerts.line(status.destinations(), channel.anyActive());
      lostStreams.follow();
      video?.onMainFeed(channel.status().feeds.main.since > 0);
      void guard('relay', 'ending the test', testing.settle);
    },
    onEvent: alerts.tell,
    onHoldOver: lostStreams.holdOver,
    onBrokeOff: lostStreams.brokeOff,
    onTrouble: sentence => alerts.notify(sentence, 'error'),
    // OBS kept its own stream settings for as long as nobody could take its stream.
    onReady: () => void feeder.settingsSaved().then(status.publish),
    onKeptOut(sentence, isNews) {
      alerts.keptOut(sentence, isNews);
      deps.onObsKeptOut();
    },
    onHungUp: () => void guard('relay', 'looking for the end of the test', () => moments.noteEnd(true)),
    onChangeDue: () => void apply(),
  });
  const { channel } = engine;
  const destinations = createDestinations({
    store,
    turnOn: deps.turnOn,
    rtmpPort: ports.rtmp,
    keySources,
    createInput: createServiceInputs({ addresses: deps.services, t }),
    t,
    // The channel gets the new list before the status is published and the settings are applied,
    // so both steps follow a list that is already in use.
    onSaved(list) {
      channel.setDestinations(list);
      status.publish();
      void apply();
    },
  });

  const brb = createBrbClip({
    tools: { programs, ffmpeg: tools.ffmpeg },
    folder: workDir,
    store,
    obsOutput: obs.output.known,
    playing: engine.playing,
    isOnAir: channel.isOnAir,
    t,
    onProgress: () => status.publish(),
    // Returns the promise of `apply` instead of dropping it, so the clip's side can wait for it.
    onChange: () => apply(),
  });
  // An error in the engine counts as "can't run" even with the setting on and the tools present.
  // The feeder and the videos both go by this answer.
  const canRun = () => inForce().enabled && tools.arePresent() && !engine.status().error;
  // Every known RTMP port gives two addresses, one for any key and the plain one: two ports make
  // four entries. The other ports are taken over from this copy's own.
  const feeder = createObsFeeder({
    keeper,
    obs,
    store,
    server: anyKeyServer(ports),
    plainServer: server,
    otherServers: deps.knownRtmpPorts
      .map(rtmp => ({ ...ports, rtmp }))
      .flatMap(other => [anyKeyServer(other), ingestServer(other)]),
    inForce,
    canRun,
    hasPlugin: () => obs.plugin.status().installed,
    t,
    onSwitched: () => status.publish(),
  });
  const scripts = createObsScripts({ userDataDir, server });

  const status = createStatus({
    ...deps,
    engine,
    inForce,
    toolsPresent: tools.arePresent,
    // Collected anew at each call. The view of the private test is spread last, so a field of the
    // same name in it would win over those above.
    parts: () => ({
      obsMode: feeder.mode(),
      obsNote: feeder.note(),
      obsPointed: feeder.isPointed(),
      direct: feeder.direct(),
      obsScript: scripts.relay(),
      obsVertical: scripts.vertical(),
      obsPlugin: obs.plugin.status(),
      brb: { ...brb.status(), isNext: engine.playsOldClip() },
      lastReport: reports.last(),
      tools: tools.status(),
      ingestSource: ingestSource(),
      video: video?.status(),
      testHold: inForce().enabled && gate.isPrivate(),
      ...deps.privateTest.view(),
    }),
  });

  const kickPartner = createKickPartner(deps.kick.fetchChannel);
  const readiness = createReadiness({
    status: status.get,
    store,
    obs,
    feeder,
    toolsProblem: tools.problem,
    twitchTitle: deps.twitchTitle,
    // Three places may name the channel: the connected account, the connection's settings and the
    // chat that is read. A missing account or chat goes in as "".
    kickEarnsNothing: () =>
      kickPartner.noneEarns([
        store.kickAuth.user?.name ?? '',
        store.connections.kick.channel,
        deps.kick.currentChannel() ?? '',
      ]),
    t,
  });

  /** A stream comes in, is no test, and goes nowhere. OBS may send to a platform by itself. */
  function isUnseen() {
    // Only public feeds count: a private one is meant to go nowhere, and a held one had a
    // platform. An unknown target (null) isn't taken as "elsewhere". So with OBS pointed here, a
    // public main feed and an empty list of destinations, the answer is true.
    const feeds = FEEDS.filter(feed => gate.phase(feed) === 'public');
    const goesElsewhere = inForce().obsMode === 'plugin' || (feeder.target() !== null && !feeder.isPointed());
    return feeds.length > 0 && !goesElsewhere && !store.relay.destinations.some(({ enabled }) => enabled);
  }

  function noteGoingLive() {
    const live = new Set(status.platformsIn('live'));
    // Notes only the step from no live platform to at least one. A second platform that joins
    // later isn't noted; once all are gone, the next start is noted again.
    if (live.size > 0 && !wasLive)
      noteFeature(
        'Relay on this PC sends',
        `${[...live].join(', ')} from ${video?.isOn() ? 'a video' : 'OBS'}`,
      );
    wasLive = live.size > 0;
  }

  const applySettings = createApplySettings({
    store,
    inForce,
    tools,
    output: obs.output,
    engine,
    brb,
    feeder,
    publish: status.publish,
  });
  const { apply } = applySettings;

  // A platform that reconnects still counts as having the stream. Without that, a test begun
  // during a short break would make the stream private and take it from viewers.
  const isLive = () => inForce().enabled && status.platformsIn('live', 'reconnecting').length > 0;

  const testing = createPrivateTest({ gate, engine, tools, isEnabled: () => inForce().enabled, isLive, t });
  const moments = createObsMoments({
    gate,
    engine,
    feeder,
    obs,
    inForce,
    isVideoOn: () => video?.isOn() === true,
    onFormat: () => void apply(),
    publish: status.publish,
  });

  // The functions look things up when called. Most are async even where the answer is at hand, so
  // callers await them alike.
  const simulcast: Simulcast = {
    status: async () => status.get(),
    settings: () => store.settings.relay,
    // Null stands for a relay that is off, and the checks aren't run then.
    readiness: async () => (inForce().enabled ? (await readiness()).items : null),
    sendingToYoutube: async () => sendingToYoutube(status.destinations()),
    enable: (id, enabled) => destinations.save({ id, enabled }),
    endTest: async () => deps.privateTest.stop(true),
    stopVideo: async () => video?.stop(),
    /** The platforms wait for a stream that won't come back. */
    async end() {
      // A private stream is left running: no platform waits for it.
      if (!gate.isPrivate()) engine.endSession();
    },
  };

  return {
    simulcast,
    /** Brings everything in step with the settings. */
    apply,
    getStatus: status.get,
    saveDestination: destinations.save,
    /** With the stream key of the platform's connected account. */
    withFetchedKey: destinations.withFetchedKey,
    removeDestination: destinations.remove,
    startDestination: channel.startDestination,
    stopDestination: channel.stopDestination,
    brb,
    feeder,
    scripts,
    reports: reports.all,
    completeReports: reports.complete,
    /** What videos take of the relay, which is made before them. */
    forVideo: {
      introduce(source: VideoSource) {
        // From here on, the closures above see the video, without being made again.
        video = source;
      },
      isEnabled: () => inForce().enabled,
      isInCloud: () => store.settings.relay.where === 'cloud',
      isProtected: () => inForce().protection,
      isRunning: () => engine.status().running,
      isSettled: applySettings.isSettled,
      isComing: canRun,
      mainUrl: () => feedUrl('main', ports),
      isPrivate: gate.isPrivate,
      awaitsTest: () => gate.testUntil() > 0,
      isMainOnline: () => engine.isOnline('main'),
      // Ends the main feed alone, unlike `end` above, which names no feed. A meant end is told to
      // the lost streams before the session closes; one that isn't meant gets no such word.
      endMainSession({ isMeant }: { isMeant: boolean }) {
        if (isMeant) lostStreams.endTold();
        engine.endSession(['main']);
      },
      toolsProblem: () => (tools.arePresent() ? null : tools.problem()),
      notify: alerts.notify,
      publish: status.publish,
    },
    /** The media server runs, and uses the tools. */
    isRunning: () => engine.status().running,
    // The status is published at every state of the tools, but only "ready" can change whether the
    // relay may run.
    onTools(state: ToolsPackState) {
      status.publish();
      if (state.state === 'ready') void apply();
    },
    /** Those that OBS sends now, and how FFmpeg reads each. */
    feedsOnline: () => FEEDS.filter(feed => channel.status().feeds[feed].online),
    inputOf: engine.inputOf,
    // A platform with two enabled destinations on the same feed is listed twice.
    platformsFor: (feed: Feed) =>
      store.relay.destinations
        .filter(one => one.enabled && one.feed === feed)
        .map(({ platform }) => platform),
    onPrivateTest: status.publish,
    // `until` is a wall-clock time in milliseconds, since the gate compares it with Date.now()
    // after a restart. The answer is false when platforms have the stream: the gate then stays as
    // it was, and no test waits.
    beginTest(until: number) {
      void moments.started();
      return testing.beginTest(until);
    },
    endTest: testing.endTest,
    whyNoTest: testing.whyNoTest,
    /** Until when the test waits that the last run of the app left behind; 0 while there is none. */
    testUntil: gate.testUntil,
    readiness,
    onObsChange: moments.changed,
    onObsStreamStarted: moments.started,
    // The end is noted for the lost streams first, without waiting; the caller gets the result of
    // the second step.
    onObsStreamEnded() {
      lostStreams.obsEndTold();
      return moments.ended();
    },
    /** Viewers may still be held: it may be opened again at once. */
    onObsCloses: lostStreams.obsEndTold,
    sendsTo: (platform: string) => status.platformsIn('live').includes(platform),
    /** When OBS's own stream breaks off, the relay itself tells what became of viewers, or they have never seen it. */
    coversDrops: () =>
      feeder.isPointed() && (gate.isPrivate() || engine.isProtected() || !engine.status().running),
    /** A stream is on its way to a platform, or would be if that one answered. */
    isSending: () => status.platformsIn('connecting', 'live', 'reconnecting').length > 0,

    // Further applying is ended first, then the clip and the engine stop side by side. The pass
    // through `apply` waits for work under way, which is why the engine is stopped a second time
    // after it. The status stops only after that, and the programs last, since the engine and the
    // clip share them.
    async stop() {
      applySettings.end();
      await Promise.all([brb.stop(), engine.stop()]);
      // A start that was under way may have got past that.
      await apply();
      await engine.stop();
      status.stop();
      await Promise.all([programs.stopAll(), reports.end()]);
    },
  };
}
/**
 * Follows the returned object, so a member added or renamed there changes the type for every user
 * of the relay.
 */
export type Relay = ReturnType<typeof createRelay>;
