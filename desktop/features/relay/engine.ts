import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import type { FeedFormat } from '#shared/contract/relay.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { FEEDS, type Feed } from '#shared/relay/destinations.ts';
import { soundValues, USUAL_OUTPUT } from '#shared/relay/output.ts';
import { itemsOf, own, toText } from '#shared/settings/rules.ts';
import { capitalize } from '#shared/streamApps/index.ts';
import {
  CONNECTIONS,
  createMediaMtx,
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
import { OTHER_VIDEO } from './pusher/classify.ts';
import { createHiddenOptions } from './pusher/hiddenOptions.ts';
import { probeRoute } from './pusher/route.ts';
import type { Tools } from './tools.ts';

const POLL_MS = 2000;
/** While a stream is about to begin or to end. */
const SOON_MS = 200;
/** Whoever was turned away comes again and again. */
const STUBBORN_MS = 10_000;

interface Deps {
  programs: Pick<Programs, 'run'>;
  tools: Pick<Tools, 'path' | 'ffmpeg'>;
  workDir: string;
  ports: RelayPorts;
  /** What streams into the relay, as sentences name it. */
  sourceName: () => string;
  t: Translate;
  onChange(): void;
  onEvent(event: RelayEvent): void;
  /** Something that the streamer must see to at once. */
  onTrouble(sentence: string): void;
  /** What sends the stream was kept out of it, once more or for the first time. */
  onKeptOut(sentence: string, isNews: boolean): void;
  /** The media server should be started anew, now that nobody's stream would end with it. */
  onRestartDue(): void;
}

/** The stand-in could take this stream's place. */
const fits = (format: FeedFormat | null, stands: FeedProtection | undefined) =>
  format?.video === 'H264' &&
  format.sampleRate === stands?.audio.sampleRate &&
  format.channelCount === stands.audio.channelCount;

/** The media server that takes the stream in, and the channel that passes it on. */
export function createEngine(deps: Deps) {
  const {
    programs,
    tools,
    workDir,
    ports,
    sourceName,
    t,
    onChange,
    onEvent,
    onTrouble,
    onKeptOut,
    onRestartDue,
  } = deps;
  let protection: Protection = {};
  /** What the running media server was started with. */
  let inForce: Protection = {};
  /** Why the stand-in is set aside: the streaming program was turned away because of it. */
  let suspended: { sentence: string; misfit: Refusal['misfit'] } | null = null;
  /** What sends the stream tries to come back, and can't. */
  let keptOut: { reason: string; sentence: string } | null = null;
  let timer: NodeJS.Timeout | undefined;
  let readsNewer = false;
  let turnedAwayAt = 0;

  const effective = () => (suspended ? {} : protection);
  const isSet = (some: Protection) => Object.keys(some).length > 0;
  const isOutdated = () => mediaMtx.current() !== null && !isDeepStrictEqual(effective(), inForce);

  /** Why FFmpeg can't pass this video on. */
  function obstacle(video: string | undefined) {
    const codec = newerVideo(video);
    if (!codec || readsNewer) return null;
    return t(OTHER_VIDEO, { codec, from: sourceName() });
  }

  const channel = createChannel({
    programs,
    hide: createHiddenOptions(join(workDir, 'sending')),
    probe: probeRoute,
    ffmpeg: tools.ffmpeg,
    readUrl: feed => feedUrl(feed, ports),
    obstacle,
    sourceName,
    t,
    onChange,
    onEvent(event) {
      if (event.type === 'relay_feed_started') {
        keptOut = null;
        const { format } = channel.status().feeds[event.feed];
        const sentence = obstacle(format?.video);
        if (sentence) onTrouble(sentence);
        if (fits(format, protection[event.feed])) suspended = null;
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
    },
    onReady() {
      console.log(`[relay] ready on ${feedUrl('main', ports)}`);
      pollIn(0);
    },
    onExit: channel.reset,
  });

  /** As sentences begin with it. */
  const sender = () => capitalize(sourceName());

  /** The picture that holds the platforms can't give way to a stream of another kind. */
  function tellWhatToSetBack({ reason, misfit }: Refusal) {
    const values = { value: sender(), ...soundValues(inForce.main?.audio ?? USUAL_OUTPUT) };
    const sentence =
      misfit === 'video'
        ? t(
            "{value} is back with another video format, so it can't rejoin your stream. Set its video encoder back to H.264 and start its stream again.",
            values,
          )
        : t(
            "{value} is back with other sound settings, so it can't rejoin your stream. Set its sound back to AAC, {khz} kHz and {loudspeakers}, and start its stream again.",
            values,
          );
    const isNews = keptOut?.reason !== reason;
    keptOut = { reason, sentence };
    onKeptOut(sentence, isNews);
    if (isNews) onChange();
  }

  function turnedAway(refusal: Refusal) {
    turnedAwayAt = Date.now();
    if (suspended || !isSet(inForce)) return;
    if (channel.anyActive()) return tellWhatToSetBack(refusal);
    const value = sender();
    const { reason, misfit } = refusal;
    suspended = {
      misfit,
      sentence:
        misfit === 'audio'
          ? t(
              "{value}'s audio setup didn't match the backup clip, so disconnect protection is off until its settings change.",
              { value },
            )
          : t(
              "{value}'s video format didn't match the backup clip (it needs H.264), so disconnect protection is off until its settings change.",
              { value },
            ),
    };
    console.log(`[relay] turned away (${reason}); letting it in without disconnect protection`);
    onRestartDue();
  }

  function pollIn(ms: number) {
    clearTimeout(timer);
    timer = setTimeout(poll, ms);
  }
  async function poll() {
    const asked = mediaMtx.current();
    // It is being started again.
    if (!asked) return mediaMtx.isWanted() && pollIn(POLL_MS);
    const answer = await mediaMtx.ask(PATHS).catch(() => null);
    if (!mediaMtx.isWanted()) return;
    // One that is gone has nothing to say. A question that got no answer leaves everything as it was.
    if (answer && asked === mediaMtx.current()) await note(answer);
    const isSoon = channel.isEnding() || (!channel.anyActive() && (await somebodyIs('idle')));
    if (mediaMtx.isWanted()) pollIn(isSoon ? SOON_MS : POLL_MS);
  }

  /** Whoever begins to stream is "idle" for some seconds, and no path knows of them. */
  async function somebodyIs(...states: string[]) {
    const answer = await mediaMtx.ask(CONNECTIONS).catch(() => null);
    return itemsOf(own(answer, 'items')).some(one => states.includes(toText(own(one, 'state'))));
  }
  const mayStop = async () =>
    !channel.anyActive() &&
    (Date.now() - turnedAwayAt < STUBBORN_MS || !(await somebodyIs('idle', 'publish')));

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
    if (channel.anyActive()) return;
    keptOut = null;
    if (isOutdated() && (await mayStop())) onRestartDue();
  }

  async function stop() {
    clearTimeout(timer);
    const gone = mediaMtx.stop();
    channel.reset();
    await gone;
  }

  return {
    channel,
    /** Runs the media server with this protection. One that somebody streams through is started anew later. */
    async start(next: Protection) {
      // Changed settings are worth another try.
      if (!isDeepStrictEqual(next, protection)) suspended = null;
      protection = next;
      if (isOutdated() && (await mayStop())) await stop();
      const before = mediaMtx.current();
      if (!before) readsNewer = await readsNewerVideo({ programs, ffmpeg: tools.ffmpeg }).catch(() => false);
      await mediaMtx.start();
      // Also one that has not answered yet.
      if (mediaMtx.current() !== before) pollIn(0);
    },
    stop() {
      protection = {};
      return stop();
    },
    /** The streaming program tries to come back, with settings that keep it out. */
    isTurnedAway: () => keptOut !== null,
    /** Or about to be, at this moment: the last look may be two seconds old. Fails while the media server doesn't answer. */
    isOnline: async (feed: Feed) =>
      readFeed(pathsIn(await mediaMtx.ask(PATHS)).get(feed), undefined, Date.now()).online ||
      (await somebodyIs('idle')),
    /** The streamer has ended the stream. */
    endSession(feeds?: readonly Feed[]) {
      channel.endSession(Date.now(), feeds);
      pollIn(0);
    },
    /** How FFmpeg reads it. */
    inputOf: (feed: Feed) => feedInput(feedUrl(feed, ports), channel.status().feeds[feed].format?.video),
    /** The clips that stand in for the stream; the media server has them open, or is about to. */
    playing: () =>
      [...(mediaMtx.current() ? Object.values(inForce) : []), ...Object.values(protection)].flatMap(
        ({ file }) => file || [],
      ),
    status: () => ({
      running: mediaMtx.current() !== null,
      error: mediaMtx.error(),
      ingest: {
        server: ingestServer(ports),
        ...(Object.fromEntries(FEEDS.map(feed => [feed, feedUrl(feed, ports)])) as Record<Feed, string>),
      },
      keptOut: keptOut?.sentence ?? null,
      protectionSuspended: suspended?.sentence ?? null,
      protectionMisfit: suspended?.misfit ?? null,
      protectionPending: isSet(effective()) && !isSet(inForce) && channel.anyActive(),
      ...channel.status(),
    }),
  };
}
export type Engine = ReturnType<typeof createEngine>;
