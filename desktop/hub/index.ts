import type { SignInViews } from '#shared/contract/settings.ts';
import { isOnAir } from '#shared/live.ts';
import type { Translate, Values } from '#shared/platforms/capabilities.ts';
import { removalOf } from '#shared/removal.ts';
import { toText } from '#shared/settings/rules.ts';
import type { BuildInfo } from '../buildInfo.ts';
import { guard } from '../lib/guard.ts';
import type { Keeper } from '../lib/keeper.ts';
import { createPlatforms, type PlatformAdapter } from '../platforms/index.ts';
import type { Shell } from '../shell/index.ts';
import type { Store } from '../store/index.ts';
import { readSwitches } from '../switches.ts';
import { createAudience } from './audience/index.ts';
import { createOwnSteps } from './chat/ownSteps.ts';
import { createChatFunnel } from './chat/road.ts';
import { createChatBuffers } from './chatBuffers.ts';
import { createConnectionNotices } from './connectionNotices.ts';
import { createConnectionStatus } from './connectionStatus.ts';
import { createConnections } from './connections.ts';
import { createEmit } from './engineEvents.ts';
import { createEventFunnel } from './eventFunnel.ts';
import { writeHello } from './hello.ts';
import { createHelloMembers } from './helloMembers.ts';
import { createIdentity } from './identity.ts';
import { createJoined } from './joining.ts';
import { createOutbound } from './outbound/index.ts';
import { createRepeating } from './outbound/mayRepeat.ts';
import { createPostChat } from './outbound/postChat.ts';
import { createOwnAccounts } from './ownAccounts.ts';
import { createPlatformRuntime } from './platformRuntime.ts';
import { createQuietly, type NoteFail } from './quietly.ts';
import { createSavedChat, FRESH_MS } from './savedChat.ts';
import { createSockets } from './sockets.ts';
import { createStream } from './stream/index.ts';
import { createStreamTotals } from './streamTotals.ts';
import { createTiktokLive } from './tiktokLive.ts';

export type { OwnStep } from './chat/ownSteps.ts';
export { END, isReal, type Said, type Step, unlessTest } from './chat/road.ts';
export { createEarlySupport } from './earlySupport.ts';
export type * from './engineEvents.ts';
export { dueTo } from './engineEvents.ts';
export type * from './joining.ts';
export { channelIn, chatsOf } from './outbound/chatsOf.ts';
export type { PostChat } from './outbound/postChat.ts';
export { overlayKind } from './overlayKind.ts';
export { RESUME_GRACE_MS, type Stream } from './stream/index.ts';
export { uptimeOf } from './stream/uptime.ts';

interface Deps {
  shell: Pick<Shell, 'app'>;
  build: BuildInfo;
  keeper: Keeper;
  store: Store;
  i18n: {
    t(text: string, values?: Values, language?: string): string;
    lang(): string;
    overlayLang(): string;
  };
  crashLogger: { noteFail: NoteFail };
  /** Of the service's relay worker; empty when there is none. */
  relayAddress: string;
  /** The names of all steps of chat's road in their order: the hub's own, and those that features join with. */
  road: readonly string[];
}

/** The heart of the app: every chat line and event of every platform passes here on its way to every page. */
export function createHub({ shell, build, keeper, store, i18n, crashLogger, relayAddress, road }: Deps) {
  const { speechDebug, likesTtlMs } = readSwitches();
  const quietly = createQuietly(crashLogger.noteFail);
  const t: Translate = (text, values) => i18n.t(text, values, i18n.lang());
  const joined = createJoined(quietly);
  const { tell } = joined;

  /** Who is signed in there, as a page sees it: what a feature joined with as `hello`. */
  const signIn = <Name extends keyof SignInViews>(name: Name): SignInViews[Name] =>
    guard('sign-ins', name, () => joined.hello()[name]?.()) ?? null;

  const identity = createIdentity(build.PORT);
  const sockets = createSockets({
    identity,
    userAgentToken: shell.app.userAgentToken,
    answerTool: joined.answerTool,
    tell,
    hello: () => writeHello({ ...members, ...joined.hello() }),
    settingsJson: store.settingsJson,
    settingsEdits: store.settingsEdits,
    inFrame: store.inFrame,
  });
  const { broadcast, broadcastSettings, broadcastEdits, pages, attach } = sockets;
  const emit = createEmit(tell);

  const savedChat = createSavedChat(keeper, () => {
    const stream = live.stream();
    const mayGoOn = stream && !stream.isOver && (!stream.endedAt || Date.now() - stream.endedAt < FRESH_MS);
    return mayGoOn ? stream.startedAt : Number.POSITIVE_INFINITY;
  });
  const buffers = createChatBuffers(savedChat);
  const totals = createStreamTotals({ keeper, stream: () => live.stream(), recent: buffers.recent });
  const audience = createAudience({
    broadcast,
    likesTtlMs,
    isOnAir: () => isOnAir(live.view().phase),
    isCounted: () => Boolean(live.running()?.countedAt),
  });
  const adapter = (id: string): PlatformAdapter | null => platforms.adapter(id);
  const own = createOwnAccounts({ adapter, accounts: joined.accounts });
  const outbound = createOutbound({
    store,
    tell,
    signIn,
    broadcast,
    relayAddress,
    isOurs: own.isOurs,
    t,
    quietly,
  });

  const chatSteps = createOwnSteps({
    own,
    read: joined.read,
    maySay: joined.maySay,
    tell,
    broadcast,
    buffers,
    audience,
    echoes: outbound.echoes,
    quietly,
    verbose: speechDebug,
  });
  joined.join('the hub', {
    chatSteps,
    on: {
      streamOnline: audience.beginStream,
      shown(message) {
        if (message.kind === 'moderation') posting.takeBack(removalOf(message));
        else totals.add(message);
      },
      streamInfoSet: ({ title, category }) => live.noteAbout(title, category),
      streamDoubted: platform => adapter(platform)?.askStream?.(),
    },
  });
  const onChat = createChatFunnel({ road, steps: joined.steps, quietly });
  const events = createEventFunnel({
    tell,
    stampChannel: own.stampChannel,
    onChat,
    noteStream(on, at, about) {
      if (about) live.set('twitch', { title: toText(about.title), category: toText(about.gameName) });
      live.noteSender('event', {
        on,
        to: ['twitch'],
        ...(on ? { since: at } : { endedAt: at, isEnd: true }),
      });
      return live.stream()?.platforms.twitch?.endedAt || at;
    },
    twitchStatus: () => statuses.get('twitch'),
    quietly,
  });
  const { onEvent } = events;

  const notices = createConnectionNotices({ tell, t });
  const statuses = createConnectionStatus({
    tell,
    broadcast,
    notices,
    live: () => live,
    onEvent,
    adapter,
    quietly,
  });
  const { onStatus, isConnected } = statuses;
  const live = createStream({
    keeper,
    store,
    tell,
    obs: joined.obs,
    broadcast,
    emit,
    wentLive: statuses.wentLive,
  });

  const platforms = createPlatforms({ t, runtime: createPlatformRuntime({ store, adapter, isConnected }) });
  const connections = createConnections({
    store,
    joined,
    platforms,
    broadcast,
    t,
    onChat,
    onEvent,
    onStatus,
  });
  const { mayRepeat, forViewers } = createRepeating({
    store,
    maySay: joined.maySay,
    read: joined.read,
    viewersLanguage: i18n.overlayLang,
  });
  const posting = createPostChat({ store, platforms, outbound, mayRepeat });

  const members = createHelloMembers({
    build,
    store,
    platforms,
    live,
    audience,
    statuses,
    outbound,
    buffers,
    totals,
  });

  return {
    ...identity,
    /** Opens the socket side on this HTTP server. The answer closes it again with every connection. */
    attach,
    broadcast,
    broadcastSettings,
    broadcastEdits,
    pages,

    /** Features join once all are made. Until then they are passed over. */
    join: joined.join,
    leave: joined.leave,
    tell,
    signIn,
    /** What a message says to the app, for those that don't come by chat's road. */
    read: joined.read,
    maySay: joined.maySay,
    forViewers,

    onChat,
    onEvent,
    onStatus,
    emit,
    ...posting,
    noteTwitchRecord: events.noteTwitchRecord,

    /** Numbers a message that pages are sent without passing the funnel, and keeps it for later ones. */
    rememberChat: buffers.remember,
    clearRecentChat: buffers.clear,
    clearTests() {
      buffers.removeTests();
      broadcast('clearTests', {});
    },
    chatRing: buffers.ring,

    platforms,
    obs: joined.obs,
    /** Of a viewer as `viewerOf` names them. Whatever is counted for viewers goes by it. */
    personOf: joined.personOf,
    connections: {
      ...connections,
      status: statuses.get,
      statuses: statuses.all,
      stability: statuses.stability,
    },
    isSendingTo: (platform: string) => joined.anySays('sendsTo', platform),
    tiktokLive: createTiktokLive({ tell, live }),
    live,
    liveState: live.payload,
    audience,
    outbound,
    noteAutomatedSend: outbound.echoes.note,
    isFirst: outbound.echoes.isFirst,

    /** Brings back what was on screen before the restart, and starts the hub's clocks. */
    start() {
      buffers.restore(savedChat.load());
      totals.load();
      audience.start();
      live.start();
    },
    /** Stops the clocks. May run twice. */
    stop() {
      for (const part of [audience, events, statuses, outbound.limits]) part.stop();
      live.stop();
    },
  };
}
export type Hub = ReturnType<typeof createHub>;
