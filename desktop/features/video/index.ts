import { join } from 'node:path';
import type { VideoStart, VideoStatus } from '#shared/contract/video.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { ceilingOfMain } from '#shared/relay/ceilings.ts';
import { type OutputFormat, USUAL_OUTPUT } from '#shared/relay/output.ts';
import { MAX_SCHEDULES, newSchedule, sanitizeSchedule } from '#shared/relay/videoStartTimes.ts';
import { isList, toNumber } from '#shared/settings/rules.ts';
import type { Emit } from '../../hub/index.ts';
import { guard } from '../../lib/guard.ts';
import type { Ffmpeg } from '../../media/clips/index.ts';
import type { Store } from '../../store/index.ts';
import type { StreamInfoEditor } from '../streamInfo/index.ts';
import { MOST_VIDEOS } from './entries.ts';
import { createLibrary } from './library.ts';
import { createPlayback, type Wish } from './playback.ts';
import { createScheduledVideos } from './scheduledVideos.ts';
import { createTitles } from './titles.ts';
import { createVideoCheck, sayItem } from './videoCheck.ts';

export { MEDIA_KINDS } from './mediaFiles.ts';

const SOON_MS = 60_000;
/** A publisher that has just gone is still listed for a moment. */
const LOOKS = 3;
const LOOK_AGAIN_MS = 300;
/** A changed setting may have the media server start anew. */
const START_PATIENCE_MS = 30_000;

/** As a page sent it. */
type Asked = { [Name in keyof VideoStart]?: unknown };

interface Deps {
  userDataDir: string;
  tools: Ffmpeg;
  store: Pick<Store, 'relay' | 'setRelayVideos' | 'setRelayVideoSchedules' | 'setRelayVideoPlan'>;
  relay: {
    isEnabled(): boolean;
    /** The stream goes out from the service, and not from here. */
    isInCloud(): boolean;
    isRunning(): boolean;
    /** No changed setting is on its way, which may start it anew. */
    isSettled(): boolean;
    /** It runs, or will in a moment. */
    isComing(): boolean;
    /** Where a program streams to, as the main feed. */
    mainUrl(): string;
    /** Asks the media server itself: the last look may be two seconds old. */
    isMainOnline(): Promise<boolean>;
    /** OBS streams a private test, or is about to: nobody would see the video, or all would see the test in its place. */
    isPrivate(): boolean;
    /** It is about to. */
    awaitsTest(): boolean;
    endMainSession(end: { isMeant: boolean }): void;
    /** Why the programs that it takes aren't there; null when they are. */
    toolsProblem(): { title: string; detail: string } | null;
    notify(text: string, tone: 'info' | 'error'): void;
    publish(): void;
  };
  /** OBS's output; null while it isn't known. */
  obsOutput: () => OutputFormat | null;
  /** Disconnect protection is on: whoever streams must have the sound of its clip. */
  isProtected: () => boolean;
  streamInfo: Pick<StreamInfoEditor, 'read' | 'apply'>;
  onSession(edge: 'start' | 'end'): void;
  emit: Emit;
  /** Tells the streamer as soon as a window is open. */
  leaveWord(text: string): void;
  say(at: number): string;
  t: Translate;
}

/** Recorded videos and songs that stream in place of OBS, now or at a set time. */
export function createVideo(deps: Deps) {
  const { userDataDir, store, relay, obsOutput, isProtected, t } = deps;
  const folder = join(userDataDir, 'relay', 'videos');
  const { publish, notify } = relay;
  let isOpen = false;

  const soundOf = ({ sampleRate, channelCount }: OutputFormat) => ({ sampleRate, channelCount });
  const neededSound = () => (isProtected() ? soundOf(obsOutput() ?? USUAL_OUTPUT) : null);
  const target = (): OutputFormat => ({
    ...(obsOutput() ?? store.relay.videos.findLast(({ made }) => made)?.made ?? USUAL_OUTPUT),
    ...neededSound(),
  });

  async function isTaken() {
    for (let looks = 1; relay.isRunning() && (await relay.isMainOnline()); looks++) {
      if (looks === LOOKS) return true;
      await new Promise(resolve => setTimeout(resolve, LOOK_AGAIN_MS));
    }
    return false;
  }
  const doesAnswer = async () =>
    relay.isSettled() &&
    relay.isRunning() &&
    relay.isMainOnline().then(
      () => true,
      () => false,
    );
  async function untilRelayAnswers() {
    const until = performance.now() + START_PATIENCE_MS;
    while (relay.isComing() && performance.now() < until && !(await doesAnswer())) {
      await new Promise(resolve => setTimeout(resolve, LOOK_AGAIN_MS));
    }
  }

  const library = createLibrary({
    ...deps,
    folder,
    target,
    mostKbps: () => ceilingOfMain(store.relay.destinations),
    neededSound,
    isInUse: video => playback.uses(video),
    publish,
    onRemoved: id => scheduled.forgetVideo(id),
  });
  const itemsFor = createVideoCheck({ library, t });

  async function check({ ids, loop }: Asked) {
    await Promise.all([library.look(), playback.isOn() || untilRelayAnswers()]);
    return itemsFor(library.pick(ids), loop === true, {
      toolsProblem: relay.toolsProblem(),
      isEnabled: relay.isEnabled(),
      isInCloud: relay.isInCloud(),
      destinations: store.relay.destinations,
      isPrivate: relay.isPrivate(),
      isObsOn: !playback.isOn() && (await isTaken().catch(() => true)),
    });
  }

  const titles = createTitles({
    ...deps,
    folder,
    platforms: () =>
      store.relay.destinations.filter(({ enabled }) => enabled).map(({ platform }) => platform),
  });
  const playback = createPlayback({
    ...deps,
    folder,
    url: relay.mainUrl,
    library,
    titles,
    target,
    check,
    relay: {
      isRunning: relay.isRunning,
      isPrivate: relay.isPrivate,
      isTaken,
      endSession: relay.endMainSession,
    },
    notify,
    publish,
  });
  const scheduled = createScheduledVideos({
    ...deps,
    playback,
    mustWait: () => relay.isEnabled() && (!relay.isRunning() || relay.awaitsTest()),
    notify,
    publish,
  });

  async function schedule(wish: Wish, startAt: number, { days, tz }: Asked) {
    scheduled.checkRoom();
    const made = newSchedule({ ...wish, startAt, days, tz });
    const { items } = await check(wish);
    // By then OBS may have stopped, and a download be there.
    const first = items.find(
      ({ level, id }) => level === 'fix' && id !== 'video-obs' && !id.startsWith('video-down-'),
    );
    if (first) throw new Error(sayItem(first));
    scheduled.add(made);
  }

  /** The single start that older versions could plan. */
  function takeOldPlan() {
    const plan = store.relay.videoPlan && sanitizeSchedule(store.relay.videoPlan);
    if (plan) store.setRelayVideoSchedules([...store.relay.videoSchedules, plan]);
    if (store.relay.videoPlan) store.setRelayVideoPlan(null);
  }

  return {
    library,
    check,
    stop: playback.stop,
    skip: playback.skip,
    setQueue: playback.setQueue,
    cancelSchedule: scheduled.cancel,

    /** Now, or at a set time. One that repeats is always kept, also when it begins right away. */
    async start(body: Asked) {
      const picked = library.pick(body.ids).map(({ id }) => id);
      if (picked.length === 0) throw new Error(t('Pick a video to stream.'));
      const wish: Wish = {
        ids: picked,
        loop: body.loop === true,
        shuffle: body.shuffle === true,
        stopAfterMin: toNumber(body.stopAfterMin) || 0,
        tagTitle: body.tagTitle === true,
      };
      const now = Date.now();
      const repeats = isList(body.days) && body.days.length > 0;
      const startAt = toNumber(body.startAt) || (repeats ? now : 0);
      if (startAt && startAt < now - SOON_MS) throw new Error(t('That time has passed. Pick a later one.'));
      if (repeats || startAt > now + SOON_MS) await schedule(wish, startAt, body);
      else await playback.start(wish);
    },

    /** What streams into the relay, if it is a video; else "". */
    nowPlaying: playback.nowPlaying,
    isOn: playback.isOn,
    onMainFeed(isActive: boolean) {
      if (!isActive) playback.onFeedEnded();
      if (isOpen) scheduled.onRelay();
    },
    status(): VideoStatus {
      const schedules = scheduled.sorted();
      return {
        library: library.all().map(library.view),
        ...playback.status(),
        schedules,
        plan: schedules[0] ?? null,
        target: target(),
        maxVideos: MOST_VIDEOS,
        maxSchedules: MAX_SCHEDULES,
      };
    },

    async open() {
      isOpen = true;
      takeOldPlan();
      void titles.restore();
      await guard('video', 'looking at the library', library.start);
      if (isOpen) scheduled.start();
    },
    async shutdown() {
      isOpen = false;
      scheduled.stop();
      await Promise.all([playback.shutdown(), library.stop()]);
    },
  };
}
export type Video = ReturnType<typeof createVideo>;
