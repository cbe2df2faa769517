import type { SignInViews } from '#shared/contract/settings.ts';
import type { TtsQueueItem } from '#shared/contract/speech.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { ChatMessage, EngineEvent } from '#shared/records.ts';
import type { BuildInfo } from '../buildInfo.ts';
import { guard } from '../lib/guard.ts';
import { createPlatforms, twitchChannelName } from '../platforms/index.ts';
import type { Shell } from '../shell/index.ts';
import type { Store } from '../store/index.ts';
import { readSwitches } from '../switches.ts';
import { createAppState } from './appState.ts';
import { createAudience } from './audience/index.ts';
import { createBetweenFeatures } from './betweenFeatures.ts';
import { stampChannel as stamp } from './channels.ts';
import { createChatFunnel, createOwnSteps } from './chat/index.ts';
import { createChatBuffers } from './chatBuffers.ts';
import { createConnectionNotices } from './connectionNotices.ts';
import { createConnectionStatus } from './connectionStatus.ts';
import { createConnections } from './connections.ts';
import { createEmit } from './engineEvents.ts';
import { createEventFunnel } from './eventFunnel.ts';
import type { HubFeatures, SpeechMoment } from './features.ts';
import { writeHello } from './hello.ts';
import { createHelloMembers } from './helloMembers.ts';
import { createIdentity } from './identity.ts';
import { createJoined, type Joining } from './joining.ts';
import { createLiveState } from './liveState.ts';
import { createLogKeeping } from './logKeeping.ts';
import { createObsLink } from './obsLink.ts';
import { createOutbound } from './outbound/index.ts';
import { createPostChat } from './outbound/postChat.ts';
import { createPlatformRuntime } from './platformRuntime.ts';
import { createQuietly, type NoteFail } from './quietly.ts';
import { createRecentEvents } from './recentEvents.ts';
import { createSavedChat } from './savedChat.ts';
import { createSnapshots } from './snapshots.ts';
import { createSockets } from './sockets.ts';
import { createStreamSession } from './streamSession.ts';
import { createTiktokLive } from './tiktokLive.ts';
import { createTiktokPage } from './tiktokPage.ts';

export type { OwnStep } from './chat/index.ts';
export { END, isReal, type Step } from './chat/road.ts';
export { sceneContext, scenePlay } from './customSceneTriggers.ts';
export type * from './engineEvents.ts';
export type * from './features.ts';
export type * from './joining.ts';
export { RESUME_GRACE_MS } from './streamSession.ts';

interface Deps {
  shell: Pick<Shell, 'paths' | 'app'>;
  build: BuildInfo;
  store: Store;
  i18n: {
    t(text: string, values?: Record<string, string | number>, language?: string): string;
    lang(): string;
  };
  crashLogger: { noteFail: NoteFail; dir(): string | null };
  /** Of the service's relay worker; empty when there is none. */
  relayAddress: string;
  /** The names of all steps of chat's road in their order: the hub's own, and those that features join with. */
  road: readonly string[];
  logRetention: Omit<Parameters<typeof createLogKeeping>[0]['logs'], 'dir'>;
}

/** The heart of the app: every chat line and event of every platform passes here on its way to every page. */
export function createHub({
  shell,
  build,
  store,
  i18n,
  crashLogger,
  relayAddress,
  road,
  logRetention,
}: Deps) {
  const { speechDebug, likesTtlMs } = readSwitches();
  const quietly = createQuietly(crashLogger.noteFail);
  const t: Translate = (text, values) => i18n.t(text, values, i18n.lang());
  const userDataDir = shell.paths.userData();
  const features: Partial<HubFeatures> = {};
  const joined = createJoined(quietly);
  const { tell } = joined;

  const identity = createIdentity(build.PORT);
  const sockets = createSockets({
    identity,
    userAgentToken: shell.app.userAgentToken,
    features,
    tell,
    hello: () => writeHello(members),
    settingsJson: store.settingsJson,
    inFrame: store.inFrame,
  });
  const { broadcast, broadcastSettings, pages, attach } = sockets;
  const emit = createEmit({ features, quietly });
  const logTrigger = (line: string) => broadcast('triggerLog', { line, at: Date.now() });

  const savedChat = createSavedChat(userDataDir);
  const recentEvents = createRecentEvents(userDataDir);
  const buffers = createChatBuffers(savedChat);
  const audience = createAudience({ broadcast, features, likesTtlMs, verbose: speechDebug });
  const outbound = createOutbound({
    store,
    features,
    broadcast,
    kickStats: audience.kick,
    relayAddress,
    t,
    quietly,
  });

  const chatSteps = createOwnSteps({
    store,
    features,
    tell,
    broadcast,
    broadcastSettings,
    buffers,
    audience,
    outbound,
    recentEvents,
    logTrigger,
    quietly,
    verbose: speechDebug,
  });
  joined.join('the hub', { chatSteps });
  const onChat = createChatFunnel({ road, steps: joined.steps, quietly });
  const session = createStreamSession({
    store,
    features,
    tell,
    broadcast,
    clearRecentEvents: recentEvents.clear,
    emit,
    quietly,
  });
  const stampChannel = (message: ChatMessage) => stamp(message, store);
  const events = createEventFunnel({
    features,
    tell,
    session,
    stampChannel,
    onChat,
    twitchStatus: () => statuses.get('twitch'),
    logTrigger,
    quietly,
  });
  const { onEvent } = events;

  const notices = createConnectionNotices({ features, t, quietly });
  const tiktokPage = createTiktokPage({ store, features, notices, broadcast, quietly });
  const statuses = createConnectionStatus({
    features,
    tell,
    broadcast,
    notices,
    live: () => live,
    noteTiktok: tiktokPage.notePrimary,
    twitchChannel: () => twitchChannelName(store),
    onEvent,
    quietly,
  });
  const { onStatus, isConnected } = statuses;
  const live = createLiveState({
    store,
    features,
    tell,
    session,
    audience,
    isConnected,
    broadcast,
    emit,
    quietly,
  });

  const platforms = createPlatforms({ t, runtime: createPlatformRuntime({ store, features, isConnected }) });
  const connections = createConnections({ store, features, platforms, t, onChat, onEvent, onStatus });
  const posting = createPostChat({ store, platforms, outbound, t });
  features.postChat = posting.postChat;
  const obsLink = createObsLink({ store, features, tell, broadcast, quietly });

  const appState = createAppState({
    features,
    broadcast,
    liveStates: live.platformLiveStates,
    connStatus: () => ({ ...statuses.all(), obs: obsLink.status() }),
    twitchStats() {
      const { gameName, ...stats } = audience.twitch();
      return { ...stats, gameName, game: gameName ?? null, channelDisplayName: twitchChannelName(store) };
    },
  });
  const logs = createLogKeeping({ store, logs: { ...logRetention, dir: crashLogger.dir } });
  const snapshots = createSnapshots({
    store,
    build,
    features,
    platforms,
    status: statuses.get,
    liveState: live.payload,
    logRetention: () => logs.state(),
    userDataDir,
  });
  const members = createHelloMembers({
    build,
    store,
    features,
    platforms,
    live,
    appState,
    audience,
    statuses,
    outbound,
    buffers,
  });

  return {
    ...identity,
    ...snapshots,
    /** Opens the socket side on this HTTP server. The answer closes it again with every connection. */
    attach,
    broadcast,
    broadcastSettings,
    pages,

    /** Features join once all are made. Until then they are passed over. */
    join(name: string, part: Joining) {
      joined.join(name, part);
      features.hello = { ...features.hello, ...part.hello };
    },
    leave: joined.leave,
    tell,
    use({ hello, ...joining }: Partial<HubFeatures>) {
      Object.assign(features, joining, { hello: { ...features.hello, ...hello } });
    },

    /** Who is signed in there, as a page sees it: what a feature joined with as `hello`. */
    signIn: <Name extends keyof SignInViews>(name: Name): SignInViews[Name] =>
      guard('sign-ins', name, () => features.hello?.[name]?.()) ?? null,

    onChat,
    onEvent,
    onStatus,
    noteStreamSession: session.note,
    emit,
    ...posting,
    /** Runs one of the streamer's actions at once, as a goal that was reached asks for. */
    runAction: (id: string, event: EngineEvent) =>
      void quietly('engine.actions', () => features.actions?.manualFire(id, event)),
    /** Lets the streamer's actions answer when speech begins and ends. */
    onSpeech: (type: SpeechMoment, item: TtsQueueItem) =>
      void quietly('speech.actions', () => features.actions?.processTtsSpeechEvent(type, item)),
    ...createBetweenFeatures({ features, quietly }),
    /** Twitch's own polls and predictions, for the overlay that follows them. */
    onTwitchVote: (type: string, event: unknown) =>
      quietly('polls.twitch', () => features.polls?.onTwitchEvent(type, event)),
    /** Looks at once who watches, instead of at the next tick. */
    pollTwitchStats: events.pollTwitch,
    noteTwitchRecord: events.noteTwitchRecord,

    /** Numbers a message that pages are sent without passing the funnel, and keeps it for later ones. */
    rememberChat: buffers.remember,
    clearRecentChat: buffers.clear,
    chatRing: buffers.ring,
    recentEvents,

    platforms,
    connections: { ...connections, status: statuses.get },
    /** OBS streams, wherever that goes, or the relay sends to this platform. */
    isSendingTo: (platform: string) => snapshots.obs().streaming || joined.sendsTo(platform),
    tiktokLive: createTiktokLive({ tell, live }),
    tiktokPage,
    obsLink,
    live,
    liveState: live.payload,
    audience,
    outbound,
    noteAutomatedSend: outbound.echoes.note,
    /** After a settings save, so that a changed condition shows at once. */
    refreshAppState: appState.refresh,
    logs,

    /** Brings back what was on screen before the restart, and starts the hub's clocks. */
    start() {
      recentEvents.load();
      buffers.restore(savedChat.load());
      audience.start();
      appState.start();
      logs.start();
    },
    /** Stops the clocks; ends with the last writes. May run twice. */
    async stop() {
      for (const part of [appState, logs, audience, live, session, events, outbound.limits]) part.stop();
      await Promise.all([recentEvents.flush(), savedChat.flush()]);
    },
  };
}
export type Hub = ReturnType<typeof createHub>;
