/*
 * Runs the simulcast, either from this PC or through the cloud, and ties it to OBS, the private
 * test, the stills and the YouTube broadcast. The settings decide at each call which side counts:
 * onCloud picks whose status becomes the hub's live word, and simulcast stands for the chosen
 * side. The relay's status also goes to the pages and helps decide whether the PC stays awake.
 * Several parts name each other before they exist, so those links are arrow functions that must
 * not be called during wiring.
 */
import { join } from 'node:path';
import type { FullRelayStatus } from '#shared/contract/relay.ts';
import { isSent } from '#shared/live.ts';
import {
  createPrivateTest,
  createStills,
  dropNotice,
  keepsStreamKey,
  OBS_DROP,
  probe,
} from '../../features/obs/index.ts';
import { createCloudRelay } from '../../features/relay/cloud/relay.ts';
import { createRelay } from '../../features/relay/index.ts';
import { chosenSimulcast } from '../../features/relay/simulcast.ts';
import { simulcastWord } from '../../features/relay/simulcastWord.ts';
import { createTools } from '../../features/relay/tools.ts';
import { createToolsPack, readPack } from '../../features/relay/toolsPack/index.ts';
import { createYoutubeLive, isYoutubeOn, youtubeWishes } from '../../features/relay/youtubeLive/index.ts';
import { guard } from '../../lib/guard.ts';
import { createPrograms } from '../../lib/programs.ts';
import { mountBrbRoutes } from '../routes/brbClips.ts';
import { mountCloudRelay } from '../routes/cloudRelay.ts';
import { mountPrivateTestRoutes } from '../routes/privateTest.ts';
import { mountRelayRoutes } from '../routes/relay.ts';
import { createStreamKeys } from '../streamKeys.ts';
import type { Ground, Platforms, Wired } from './ground.ts';
import type { wireObs } from './obs.ts';

/** How often the cloud is asked while a stream runs, whatever page is open. */
const CLOUD_LOOK_MS = 30_000;

interface Others extends Platforms {
  obs: ReturnType<typeof wireObs>;
}

/** The simulcast from this PC: one stream comes in, and goes out to every platform. */
export function wireRelay(ground: Ground, { twitch, kick, youtube, obs }: Others) {
  const { shell, keeper, switches, build, services, store, hub, notifications, usage, t, tp } = ground;

  const onCloud = () => store.settings.relay.where === 'cloud';
  const note = (status: Parameters<typeof simulcastWord>[0]) => hub.live.noteSimulcast(simulcastWord(status));
  let isRelaying = false;
  /** A phone streams without this PC, but its chat, bot and actions run here. */
  function followPower() {
    // A phone counts only when the simulcast runs on the cloud, the last cloud status names a
    // phone as its source and a stream is running. isRelaying covers this PC and is kept by
    // onStatus below.
    const hasPhone = onCloud() && cloudRelay.last().ingestSource === 'phone' && hub.live.running() !== null;
    shell.keepAwake(isRelaying || hasPhone);
  }
  const cloudRelay = createCloudRelay(ground.cloud, status => {
    if (onCloud()) note(status);
    followPower();
  });
  const resources = shell.paths.resources();
  const pack = build.isPackaged() ? readPack(join(resources, 'pack.generated.json')) : null;
  const ownSite = switches.sandbox && switches.toolsSite;
  // Null when there is no pack, as in an app that isn't packaged; the tools then come from a
  // folder in the resources.
  const toolsPack =
    pack &&
    createToolsPack({
      folder: join(shell.paths.userData(), 'relay-tools'),
      pack,
      sites: ownSite ? [ownSite] : [services.downloads, services.sendaro].map(site => `${site}/download/`),
      busy: () => relay.isRunning(),
      onChange: state => relay.onTools(state),
    });
  const ownTools = process.platform === 'darwin' ? 'tools/mac' : 'tools/other';
  const tools = createTools({
    folder: toolsPack?.folder ?? join(resources, build.isPackaged() ? 'relay' : ownTools),
    pack: toolsPack,
    t,
  });
  const relay = createRelay({
    userDataDir: shell.paths.userData(),
    keeper,
    tools,
    ports: build.relayPorts,
    knownRtmpPorts: build.knownRtmpPorts,
    store,
    broadcast: hub.broadcast,
    onStatus(status) {
      if (!onCloud()) note(status);
      const feeds = Object.values(status.feeds);
      // A feed that is offline but held still counts, so the PC is kept awake through the gap:
      // online false with holdingSince 1200 gives true, with 0 gives false. This must be set
      // before followPower reads it.
      isRelaying = feeds.some(({ online, holdingSince }) => online || holdingSince > 0);
      followPower();
      hub.broadcast('relayStatus', { status });
    },
    emit: hub.emit,
    notifications,
    stream: hub.live.stream,
    onStreamFiled: () => hub.tell('streamFiled'),
    onObsKeptOut: () => hub.tell('noticeSettled', OBS_DROP),
    turnOn: () => void ground.saveSettings({ relay: { enabled: true } }),
    noteFeature: usage.feature,
    obs: {
      isConnected: obs.obs.isConnected,
      request: obs.obs.request,
      getStreamStatus: obs.obs.getStreamStatus,
      isStreaming: obs.obs.isStreaming,
      failureReason: obs.obs.failureReason,
      isOpen: obs.isOpen,
      elsewhere: obs.obs.elsewhere,
      output: obs.output,
      plugin: obs.plugin,
      keepsStreamKey,
    },
    privateTest: { view: () => check.view(), stop: goLive => check.stop(goLive) },
    ...createStreamKeys(ground, { twitch, kick, youtube }),
    services,
    twitchTitle: async () => (await twitch.actions.getChannelInfo())?.title ?? '',
    kick: { currentChannel: kick.chat.currentChannel, fetchChannel: kick.site.fetchChannel },
    t,
    tp,
  });

  const simulcast = chosenSimulcast(() => (onCloud() ? cloudRelay : relay.simulcast), hub.live.noteEnd);

  const programs = createPrograms();
  // relay and check need each other. relay was given arrows to check's view and stop, while check
  // takes several of relay's functions directly, so relay has to be created first.
  const check = createPrivateTest({
    keeper,
    feedsOnline: relay.feedsOnline,
    beginTest: relay.beginTest,
    endTest: relay.endTest,
    probeFeed: feed => probe({ programs, ffmpeg: tools.ffmpeg }, relay.inputOf(feed)),
    platformsFor: relay.platformsFor,
    app: () => relay.getStatus().ingestApp,
    t,
    onChange: relay.onPrivateTest,
  });
  const stills = createStills({
    obs: obs.obs,
    onCloud,
    feedOnline: feed => relay.feedsOnline().includes(feed),
    inputOf: relay.inputOf,
    ffmpeg: tools.ffmpeg,
  });

  const youtubeWish = () => youtubeWishes(simulcast.settings() ?? store.settings.relay);
  const youtubeLive = createYoutubeLive({
    keeper,
    api: youtube.auth.api,
    getToken: youtube.signIn.getAccessToken,
    // Without an access token for YouTube the answer is 'off', whatever the simulcast itself would
    // say.
    sending: () => (store.youtubeAuth.tokens?.access_token ? simulcast.sendingToYoutube() : 'off'),
    onCloud,
    protection: () => simulcast.settings()?.protection === true,
    wishes: youtubeWish,
    // The end of the stream if it has one, else its after value: endedAt 0 with after 500 gives
    // 500. With no stream on record both default to 0, and so the result is 0.
    lastEndAt() {
      const { endedAt = 0, after = 0 } = hub.live.stream() ?? {};
      return endedAt || after;
    },
    isVideo: () => relay.getStatus().ingestSource === 'video',
    pageOf: youtube.free.viewers,
    notifications,
    viewerWords: ground.viewerWords,
    t,
  });

  const youtubeTitles = {
    broadcast: youtubeLive.broadcast,
    nextTitle: youtubeLive.nextTitle,
    // True only when the wishes ask for it and hold no title of their own, the simulcast is
    // enabled, the chosen side reports no linked YouTube, and isYoutubeOn accepts the
    // destinations. The comparison with true makes a status that lacks enabled count as off.
    makesNext() {
      const { auto, title } = youtubeWish();
      // A cloud that is signed in to YouTube makes its own.
      const { enabled, destinations, youtubeLinked }: Partial<FullRelayStatus> = onCloud()
        ? { ...cloudRelay.last(), settings: undefined }
        : relay.getStatus();
      return auto && !title && enabled === true && !youtubeLinked && isYoutubeOn(destinations);
    },
  };

  let clock: NodeJS.Timeout | undefined;
  const look = () => void guard('relay', 'asking how the simulcast stands', () => simulcast.status(0));

  const wired: Wired = {
    hello: { relayStatus: relay.getStatus },
    on: {
      obsConnected: relay.onObsChange,
      obsProfileChanged: relay.onObsChange,
      // The cloud relay hears of the end before it can be asked for its status. Only the result of
      // the local relay is returned to the caller.
      obsStreamEnded() {
        cloudRelay.noteObsEnd();
        look();
        return relay.onObsStreamEnded();
      },
      obsCloses: relay.onObsCloses,
      obsStreamDropped() {
        // It would promise that OBS comes back by itself.
        const isKeptOut = Boolean(relay.getStatus().keptOut);
        if (!isKeptOut && !relay.coversDrops()) hub.tell('notice', dropNotice(t));
      },
      // The cloud alone knows whether it is a private test.
      happened({ type }) {
        if (type === 'obs_stream_started') void relay.onObsStreamStarted();
        // The prefix matches 'obs_stream_started' and 'obs_stream_stopped' but not
        // 'obs_stream_reconnecting', so a mere drop doesn't cause a look.
        if (type.startsWith('obs_stream_st')) look();
      },
    },
    sendsTo: relay.sendsTo,
    routes({ route, app }) {
      mountCloudRelay(app, {
        ...ground,
        relay,
        cloudRelay,
        youtubeLive,
        plugin: obs.plugin,
        isObsElsewhere: () => obs.obs.elsewhere() !== '',
        obsFix: obs.fix,
      });
      mountRelayRoutes(route, {
        relay,
        simulcast,
        tools,
        obsFix: obs.fix,
        youtubeLive,
        isYoutubeLinked: () => Boolean(store.youtubeAuth.tokens?.access_token),
        t,
      });
      mountBrbRoutes(route, { relay, shell, t });
      mountPrivateTestRoutes(route, { relay, check, fix: obs.fix, stills, simulcast, t });
    },
    start() {
      check.takeUp(relay.testUntil());
      youtubeLive.start();
      void toolsPack?.ensure();
      // It may send a phone's stream by now, or hold a test that OBS alone would pass for a public stream.
      look();
      // A repeated start while the timer is set doesn't add a second one, and unref keeps the
      // timer from holding the process open. followPower runs on every tick, since it also reads
      // the hub's live state, which can change without a relay status that would call it.
      clock ??= setInterval(() => {
        if (isSent(hub.live.view().phase)) look();
        followPower();
      }, CLOUD_LOOK_MS).unref();
      return relay.apply();
    },
    settingsSaved() {
      void youtubeLive.settingsSaved();
      return relay.apply();
    },
    // The timer goes first, so it starts no further look during the shutdown. The rest end side by
    // side; a missing tools pack adds undefined, which Promise.all accepts, and one rejection
    // rejects the whole stop.
    async stop() {
      clearInterval(clock);
      await Promise.all([
        ...[check.end(), youtubeLive.stop(), stills.stop(), programs.stopAll(), toolsPack?.stop()],
        relay.stop(),
      ]);
    },
    // A program that hangs is ended the hard way.
    stopsWithinMs: 5000,
  };
  return { ...wired, relay, tools, cloudRelay, simulcast, youtubeTitles };
}
