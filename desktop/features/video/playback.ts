import type { VideoStart, VideoStatus } from '#shared/contract/video.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { fitsOutput, type OutputFormat } from '#shared/relay/output.ts';
import { MAX_STOP_AFTER_MIN } from '#shared/relay/videoStartTimes.ts';
import type { RelayVideo } from '#shared/settings/signIns.ts';
import type { Emit } from '../../hub/index.ts';
import { messageOf } from '../../lib/messageOf.ts';
import type { Ffmpeg } from '../../media/clips/index.ts';
import type { Library } from './library.ts';
import { createPlayer } from './player/index.ts';
import { type PlayItem, playLength, totalLength } from './player/playlist.ts';
import { keyPictureBefore } from './prepare/keyPicture.ts';
import type { Titles } from './titles.ts';
import { type createVideoCheck, sayItem, testItem } from './videoCheck.ts';

type Why = NonNullable<VideoStatus['lastEnd']>['why'];
export type Wish = Pick<VideoStart, 'ids' | 'loop' | 'shuffle' | 'stopAfterMin' | 'tagTitle'>;

const MINUTE_MS = 60_000;
const HAND_OVER_MS = 5000;
/** Timers hold no more than 24.8 days. */
const LONGEST_TIMER_MS = 24 * 60 * MINUTE_MS;

interface Deps {
  tools: Ffmpeg;
  folder: string;
  url: () => string;
  library: Library;
  titles: Titles;
  target: () => OutputFormat;
  check(wish: Wish): Promise<ReturnType<ReturnType<typeof createVideoCheck>>>;
  relay: {
    isRunning(): boolean;
    /** Somebody streams into the main feed, at this moment. */
    isTaken(): Promise<boolean>;
    /** The platforms end with the video. `isMeant`: nothing has broken off. */
    endSession(end: { isMeant: boolean }): void;
    /** What comes in is for the streamer alone. */
    isPrivate(): boolean;
  };
  /** The stream as the whole app counts it. */
  onSession(edge: 'start' | 'end'): void;
  emit: Emit;
  notify(text: string, tone: 'info' | 'error'): void;
  t: Translate;
  publish(): void;
}

/** From the first step of a start on, so that no second one begins meanwhile. */
interface Session {
  /** 0 while its videos are still made ready. */
  startedAt: number;
  stopAt: number;
  isDropped: boolean;
}

/** One stream of recorded videos, from the wish to the platforms' end. */
export function createPlayback(deps: Deps) {
  const { tools, library, titles, relay, onSession, emit, notify, t, publish } = deps;
  let session: Session | null = null;
  let lastEnd: VideoStatus['lastEnd'] = null;
  let stopTimer: NodeJS.Timeout | undefined;
  /** When the streaming program took the stream over, which then ends with the feed; else 0. */
  let handedOverAt = 0;

  const player = createPlayer({
    ...deps,
    isTaken: relay.isTaken,
    onState: publish,
    onItem: item => tell('video_item_started', item.name, playLength(item)),
    onEnd: finished,
  });

  const tell = (type: string, videoName = '', seconds = 0) =>
    emit({ type, platform: 'relay', videoName, videoSeconds: Math.round(seconds) });

  function finished(why: Why, error = '') {
    if (!session?.startedAt) return;
    const { startedAt } = session;
    session = null;
    clearTimeout(stopTimer);
    lastEnd = { at: Date.now(), why, error };
    handedOverAt = why === 'taken_over' ? Date.now() : 0;
    if (!handedOverAt) {
      relay.endSession({ isMeant: why !== 'failed' });
      onSession('end');
    }
    void titles.restore();
    tell('video_ended', player.current()?.name, (Date.now() - startedAt) / 1000);
    const [text, tone] = notices(error)[why];
    notify(text, tone);
    console.log(`[video] ${why}${error && `: ${error}`}`);
    publish();
  }
  const notices = (error: string): Record<Why, [string, 'info' | 'error']> => ({
    ended: [t('The video finished, so the stream ended on your platforms.'), 'info'],
    ended_at_time: [t('The video stream reached its end time, so it ended on your platforms.'), 'info'],
    stopped: [t('You ended the video stream.'), 'info'],
    failed: [t('The video stream stopped: {error}', { error }), 'error'],
    taken_over: [t('OBS started streaming, so the video stopped and OBS took over.'), 'info'],
  });

  /** Refuses with the first thing that stands in the way. */
  async function checkNow(wish: Wish) {
    const { items } = await deps.check(wish);
    const [first] = items;
    if (first?.level === 'fix') throw new Error(sayItem(first));
  }

  /** One playlist is one output: what was made for another one is made anew, also if that was under way. */
  async function makeReady(wish: Wish, own: Session) {
    for (;;) {
      await library.look();
      const picked = library.pick(wish.ids);
      const output = picked.find(library.isReady)?.made ?? deps.target();
      const unfit = picked.filter(video => !library.isReady(video) || !fitsOutput(video.made, output));
      if (unfit.length === 0) return picked;
      await Promise.all(unfit.map(({ id }) => library.prepare(id, output)));
      if (own.isDropped) return [];
      await checkNow(wish);
    }
  }

  async function playItem({ id, name, file, seconds, trimIn, trimOut }: RelayVideo): Promise<PlayItem> {
    const start = trimIn > 0 ? await keyPictureBefore(tools, file, trimIn) : 0;
    return { id, name, file, seconds, trimIn: start, trimOut };
  }

  async function end(why: 'stopped' | 'ended_at_time') {
    // The platforms hear of it at once, and the answer comes when nothing streams any more.
    const gone = player.stop();
    finished(why);
    await gone;
  }

  function endAt(own: Session) {
    const left = own.stopAt - Date.now();
    if (left <= 0) void end('ended_at_time');
    else stopTimer = setTimeout(endAt, Math.min(left, LONGEST_TIMER_MS), own);
  }

  async function begin(wish: Wish, own: Session) {
    await library.look();
    await checkNow(wish);
    const picked = await makeReady(wish, own);
    const items = await Promise.all(picked.map(playItem));
    if (own.isDropped) return;
    if (!relay.isRunning()) throw new Error(t('Sendaro is still starting up. Try again in a few seconds.'));
    const { loop = false, shuffle = false, tagTitle = false } = wish;
    // A test may have begun since the check.
    if (relay.isPrivate()) throw new Error(sayItem(testItem(t)));
    player.start(items, { loop, shuffle });

    own.startedAt = Date.now();
    lastEnd = null;
    handedOverAt = 0;
    const minutes = Math.min(Math.max(0, Math.round(Number(wish.stopAfterMin) || 0)), MAX_STOP_AFTER_MIN);
    if (minutes > 0) {
      own.stopAt = own.startedAt + minutes * MINUTE_MS;
      endAt(own);
    }
    const how = [loop && 'on a loop', shuffle && 'shuffled', minutes > 0 && `for ${minutes} min`];
    console.log(['[video] started', items.length, 'videos', ...how.filter(Boolean)].join(' '));
    onSession('start');
    tell('video_started', player.current()?.name, totalLength(items));
    if (tagTitle) void titles.tag();
    publish();
  }

  function checkOn() {
    if (!session?.startedAt) throw new Error(t('No video is playing.'));
  }

  return {
    /** Answers once it plays. False when it was stopped before that. */
    async start(wish: Wish) {
      if (session) throw new Error(t('A video is already playing. End it first.'));
      const own: Session = { startedAt: 0, stopAt: 0, isDropped: false };
      session = own;
      publish();
      try {
        await begin(wish, own);
        return own.startedAt > 0;
      } finally {
        if (session === own && !own.startedAt) session = null;
        publish();
      }
    },
    isBusy: () => session !== null,
    /** From the first picture to the last. */
    isOn: () => Boolean(session?.startedAt),
    nowPlaying: () => (session?.startedAt ? (player.current()?.name ?? '') : ''),
    /** Its prepared file is read now, or will be next. */
    uses: ({ id }: RelayVideo) =>
      player.isPlaying() && [...player.items(), ...player.waiting()].some(item => item.id === id),

    /** Also of a start whose videos are still made ready. */
    async stop() {
      if (!session) throw new Error(t('No video is playing.'));
      if (session.startedAt) return end('stopped');
      session.isDropped = true;
      session = null;
      publish();
    },
    skip() {
      checkOn();
      player.skip();
    },
    async setQueue(ids: readonly string[]) {
      checkOn();
      await library.look();
      const picked = library.known(ids);
      if (picked.length === 0) throw new Error(t('Keep at least one video in the playlist.'));
      const unready = picked.find(video => !library.isReady(video));
      if (unready) {
        throw new Error(t('"{name}" isn\'t ready yet. Add it once it says Ready.', { name: unready.name }));
      }
      const made = library.find(player.items()[0]?.id ?? '')?.made;
      const other = made && picked.find(video => !fitsOutput(video.made, made));
      if (other) {
        throw new Error(
          t('"{name}" was made for other stream settings. Add it to the next stream instead.', {
            name: other.name,
          }),
        );
      }
      player.setQueue(await Promise.all(picked.map(playItem)));
    },

    /** The main feed carries no stream any more. */
    onFeedEnded() {
      // The last look may be from the moment between the two.
      if (!handedOverAt || Date.now() - handedOverAt < HAND_OVER_MS) return;
      handedOverAt = 0;
      onSession('end');
    },
    /** A scheduled start that came to nothing. */
    noteFailure(error: unknown) {
      lastEnd = { at: Date.now(), why: 'failed', error: messageOf(error) };
      publish();
    },
    status: () => ({
      player: player.hasPlayed() ? player.status() : null,
      playing: player.isPlaying(),
      starting: session !== null && !session.startedAt,
      stopAt: session?.stopAt ?? 0,
      lastEnd,
    }),
    async shutdown() {
      clearTimeout(stopTimer);
      if (session && !session.startedAt) session.isDropped = true;
      else if (session) await end('stopped');
      session = null;
      await titles.restore();
    },
  };
}
export type Playback = ReturnType<typeof createPlayback>;
