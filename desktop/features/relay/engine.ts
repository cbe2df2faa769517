import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import type { FeedFormat } from '#shared/contract/relay.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { FEEDS, type Feed } from '#shared/relay/destinations.ts';
import { itemsOf, own, toText } from '#shared/settings/rules.ts';
import {
  CONNECTIONS,
  createHangUps,
  createMediaMtx,
  createReadAhead,
  type FeedProtection,
  feedInput,
  feedOfPath,
  feedUrl,
  ingestServer,
  newerVideo,
  PATHS,
  type Protection,
  type Refusal,
  type RelayPorts,
  readRefusal,
  readsNewerVideo,
} from '../../connectors/mediaMtx/index.ts';
import type { Programs } from '../../lib/programs.ts';
import { readFeed } from './channel/feeds.ts';
import { createChannel, type RelayEvent } from './channel/index.ts';
import { isOwnAddress, OWN_ADDRESS } from './destinations/ownAddress.ts';
import type { Gatekeeper } from './gate/gatekeeper.ts';
import { createHiddenOptions } from './pusher/hiddenOptions.ts';
import { probeRoute } from './pusher/route.ts';
import { OTHER_VIDEO } from './pusher/whyItFailed.ts';
import type { Tools } from './tools.ts';
import { createMisfits } from './trouble/keptOut.ts';

const POLL_MS = 2000;
/** While a stream is about to begin or to end. */
const SOON_MS = 200;

interface Deps {
  gate: Gatekeeper;
  programs: Pick<Programs, 'run'>;
  tools: Pick<Tools, 'path' | 'ffmpeg'>;
  workDir: string;
  ports: RelayPorts;
  /** What streams into the relay, as sentences name it. */
  sourceName: () => string;
  /** A private test reads the stream at this moment. */
  isBeingRead(): boolean;
  /** Whoever streams begins again by itself when its line breaks. */
  comesBack(): Promise<boolean>;
  t: Translate;
  onChange(): void;
  onEvent(event: RelayEvent): void;
  /** These didn't come back while their platforms were held. */
  onHoldOver(feeds: readonly Feed[]): void;
  /** The media server is gone, and with it the stream that it passed on. */
  onBrokeOff(): void;
  /** Something that the streamer must see to at once. */
  onTrouble(sentence: string): void;
  /** The media server takes streams, after a start or a crash. */
  onReady(): void;
  /** What sends the stream was kept out of it, once more or for the first time. */
  onKeptOut(sentence: string, isNews: boolean): void;
  /** The streaming program ended its stream by itself, as far as the media server can tell. */
  onHungUp(): void;
  /** The media server should take another stand-in, now that nobody's stream would end with it. */
  onChangeDue(): void;
}

/** The stand-in could take this stream's place. */
const fits = (format: FeedFormat | null, stands: FeedProtection | undefined) =>
  format?.video === 'H264' &&
  format.sampleRate === stands?.audio.sampleRate &&
  format.channelCount === stands.audio.channelCount;

/** The media server that takes the stream in, and the channel that passes it on. */
export function createEngine(deps: Deps) {
  const {
    gate,
    programs,
    tools,
    workDir,
    ports,
    sourceName,
    isBeingRead,
    comesBack,
    t,
    onChange,
    onEvent,
    onHoldOver,
    onBrokeOff,
    onTrouble,
    onReady,
    onKeptOut,
    onHungUp,
    onChangeDue,
  } = deps;
  let protection: Protection = {};
  /** What the running media server goes by. */
  let inForce: Protection = {};
  let timer: NodeJS.Timeout | undefined;
  let looks = 0;
  let readsNewer = false;
  const misfits = createMisfits({ sourceName, sound: () => inForce.main?.audio, t });

  const effective = () => (misfits.isSuspended() ? {} : protection);
  const isSet = (some: Protection) => Object.keys(some).length > 0;
  const isOutdated = () => mediaMtx.current() !== null && !isDeepStrictEqual(effective(), inForce);

  /** Why FFmpeg can't pass this video on. */
  function obstacle(video: string | undefined) {
    const codec = newerVideo(video);
    if (!codec || readsNewer) return null;
    return t(OTHER_VIDEO, { codec, from: sourceName() });
  }

  const hasHungUp = createHangUps();
  const readAhead = createReadAhead(ports.rtmp);
  const hiddenOptions = createHiddenOptions(join(workDir, 'sending'));
  const channel = createChannel({
    gate,
    programs,
    hide: hiddenOptions.hide,
    probe: probeRoute,
    ffmpeg: tools.ffmpeg,
    readUrl: feed => feedUrl(feed, { ...ports, rtmp: readAhead.port(feed) ?? ports.rtmp }),
    endInput: readAhead.cut,
    isReadable: async feed => {
      const answer = await mediaMtx.ask(PATHS).catch(() => null);
      return readFeed(pathsIn(answer).get(feed), undefined, Date.now()).ready;
    },
    obstacle: (server, video) => (isOwnAddress(server, ports.rtmp) ? t(OWN_ADDRESS) : obstacle(video)),
    sourceName,
    t,
    onChange,
    onHoldOver,
    onEvent(event) {
      if (event.type === 'relay_feed_started') {
        misfits.letIn();
        const { format } = channel.status().feeds[event.feed];
        const sentence = obstacle(format?.video);
        if (sentence) onTrouble(sentence);
        if (fits(format, protection[event.feed])) misfits.resume();
      }
      onEvent(event);
    },
  });
  const mediaMtx = createMediaMtx({
    programs,
    program: () => tools.path('mediamtx'),
    workDir,
    ports,
    protection() {
      inForce = structuredClone(effective());
      return inForce;
    },
    t,
    onLine(line) {
      const refusal = readRefusal(line);
      if (refusal) turnedAway(refusal);
      if (hasHungUp(line)) onHungUp();
    },
    onReady() {
      console.log(`[relay] ready on ${feedUrl('main', ports)}`);
      pollIn(0);
      onReady();
    },
    onExit() {
      if (channel.anyActive()) onBrokeOff();
      channel.reset();
    },
  });

  function turnedAway(refusal: Refusal) {
    if (misfits.isSuspended() || !isSet(inForce)) return;
    if (channel.isOnAir()) {
      const { sentence, isNews } = misfits.keepOut(refusal);
      onKeptOut(sentence, isNews);
      if (isNews) onChange();
    } else {
      misfits.suspend(refusal);
      onChangeDue();
    }
  }

  function pollIn(ms: number) {
    clearTimeout(timer);
    timer = setTimeout(poll, ms);
  }
  async function poll() {
    const asked = mediaMtx.current();
    // It is being started again.
    if (!asked) return mediaMtx.isWanted() && pollIn(POLL_MS);
    const own = ++looks;
    const answer = await mediaMtx.ask(PATHS).catch(() => null);
    // An older answer that comes late would bring a stream back that has ended.
    if (own !== looks || !mediaMtx.isWanted()) return;
    // One that is gone has nothing to say. A question that got no answer leaves everything as it was.
    if (answer && asked === mediaMtx.current()) await note(answer);
    const isSoon =
      channel.isEnding() || (!channel.anyActive() && (await somebodyIs('idle').catch(() => false)));
    if (mediaMtx.isWanted()) pollIn(isSoon ? SOON_MS : POLL_MS);
  }

  /** Whoever begins to stream is "idle" for some seconds, and no path knows of them. */
  async function somebodyIs(...states: string[]) {
    const answer = await mediaMtx.ask(CONNECTIONS);
    return itemsOf(own(answer, 'items')).some(one => states.includes(toText(own(one, 'state'))));
  }
  /**
   * Whoever streams is thrown out by a change. In a private test nobody misses anything, if they come back by themselves.
   * One that doesn't answer may well have somebody there.
   */
  async function mayChange() {
    if (channel.isOnAir() || channel.isFinishing() || isBeingRead()) return false;
    const missed = (await comesBack()) && gate.isPrivate() ? ['idle'] : ['idle', 'publish'];
    return misfits.isStubborn() || !(await somebodyIs(...missed).catch(() => true));
  }

  function pathsIn(answer: unknown) {
    const paths = new Map<Feed, unknown>();
    for (const path of itemsOf(own(answer, 'items'))) {
      const feed = feedOfPath(own(path, 'name'));
      if (feed) paths.set(feed, path);
    }
    return paths;
  }
  async function note(answer: unknown) {
    channel.ingest(pathsIn(answer), Date.now());
    if (!channel.anyActive()) misfits.letIn();
    if (isOutdated() && (await mayChange())) onChangeDue();
  }

  async function getToKnowFfmpeg() {
    const ffmpeg = { programs, ffmpeg: tools.ffmpeg };
    [readsNewer] = await Promise.all([
      readsNewerVideo(ffmpeg).catch(() => false),
      hiddenOptions.tryOut(ffmpeg),
    ]);
  }

  async function stop() {
    clearTimeout(timer);
    const gone = mediaMtx.stop();
    channel.reset();
    await Promise.all([gone, readAhead.close()]);
  }

  return {
    channel,
    /** Runs the media server with this protection. One that somebody streams through takes it later. */
    async start(next: Protection) {
      // Another sound is worth another try.
      if (!isDeepStrictEqual(next.main?.audio, protection.main?.audio)) misfits.resume();
      protection = next;
      if (isOutdated() && (await mayChange()) && !(await mediaMtx.change())) await stop();
      const before = mediaMtx.current();
      if (!before) await Promise.all([getToKnowFfmpeg(), readAhead.open().catch(() => {})]);
      await mediaMtx.start();
      // Also one that has not answered yet.
      if (mediaMtx.current() !== before) pollIn(0);
    },
    stop() {
      protection = {};
      return stop();
    },
    /** The streaming program tries to come back, with settings that keep it out. */
    isTurnedAway: misfits.isKeptOut,
    /** Or about to be, at this moment: the last look may be two seconds old. Fails while the media server doesn't answer. */
    isOnline: async (feed: Feed) =>
      readFeed(pathsIn(await mediaMtx.ask(PATHS)).get(feed), undefined, Date.now()).online ||
      (await somebodyIs('idle')),
    /** The streamer has ended the stream. */
    endSession(feeds: readonly Feed[] = FEEDS) {
      channel.tell({ type: 'stopped', feeds, at: Date.now() });
      pollIn(0);
    },
    /** How FFmpeg reads it. */
    inputOf: (feed: Feed) => feedInput(feedUrl(feed, ports), channel.status().feeds[feed].format?.video),
    /** The clips that stand in for the stream; the media server has them open, or is about to. */
    playing: () =>
      [...(mediaMtx.current() ? Object.values(inForce) : []), ...Object.values(protection)].flatMap(
        ({ file }) => file || [],
      ),
    /** The stream that runs would be held on another clip than the one that is chosen by now. */
    playsOldClip: () => channel.isOnAir() && isSet(inForce) && effective().main?.file !== inForce.main?.file,
    /** Viewers of the stream that runs are held when it breaks off. */
    isProtected: () => channel.isOnAir() && isSet(inForce),
    status: () => ({
      running: mediaMtx.current() !== null,
      error: mediaMtx.error(),
      ingest: {
        server: ingestServer(ports),
        ...(Object.fromEntries(FEEDS.map(feed => [feed, feedUrl(feed, ports)])) as Record<Feed, string>),
      },
      ...misfits.status(),
      protectionPending: isSet(effective()) && !isSet(inForce) && channel.isOnAir(),
      ...channel.status(),
    }),
  };
}
export type Engine = ReturnType<typeof createEngine>;
