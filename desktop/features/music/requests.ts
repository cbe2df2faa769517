import type { PlayingTrack, SongRequestView, Track } from '#shared/contract/music.ts';
import { isSameTrack, type SpotifyQueue } from '../../connectors/spotify/index.ts';
import type { PersonOf } from '../../platforms/index.ts';
import { createPlaybacks } from './playbacks.ts';

const HOUR = 3_600_000;

export interface Viewer {
  /** By platform and id. One that the streamer makes up has none, and goes by the name. */
  viewer: string;
  user: string;
  platform: string;
}

/** Who asks, and from where. The redemption is empty for who asked in chat. */
export interface Asker extends Viewer {
  redemptionId: string;
  rewardId: string;
}

export interface SongRequest extends Asker {
  track: Track;
  /** Its turn came. */
  queuedAt: number;
  /** Spotify had taken it. */
  acceptedAt: number;
  /** The playback that ran when the song was queued: it isn't this one's. */
  after: number;
  /** Taken back by who asked for it. Spotify's queue still holds it. */
  revoked: boolean;
  /** A moderator has removed whoever asked: the song goes on, and their name leaves the stream. */
  isNameless: boolean;
  /** Spotify's queue has named it. */
  wasNamed: boolean;
  /** Its redemption was dealt with, or there is none to deal with. Set before Twitch is asked, and never taken back. */
  settled: boolean;
}

export interface PlayingRequest extends SongRequest {
  durationMs: number;
  /** At the last look that saw it. */
  progressMs: number;
  seenAt: number;
}

/** Who had a song accepted. */
interface Served extends Viewer {
  at: number;
  thisStream: number;
}

interface Acceptance {
  arrivedAt: number;
  queuedAt: number;
  /** Towards the limits of the stream. */
  counts: boolean;
}

/** Spotify names no more songs than these of a long queue. */
const MOST_NAMED = 20;
/** A song that has just been queued may not be in the next answer. */
const NAMED_AFTER_MS = 5000;

const viewOf = (
  { track, user, platform, queuedAt, redemptionId, settled }: SongRequest,
  playing: boolean,
): SongRequestView => ({
  trackId: track.id,
  trackName: track.name,
  artist: track.artist,
  requester: user,
  platform,
  albumArt: track.albumArt,
  queuedAt,
  playing,
  redemptionId: settled ? '' : redemptionId,
});

/** The songs that viewers asked for, and how many each of them had. All of it ends with the app. */
export function createRequests(personOf: PersonOf) {
  const playbacks = createPlaybacks();
  /** In the order in which they were queued. */
  let waiting: SongRequest[] = [];
  let playing: PlayingRequest | null = null;
  let served: Served[] = [];
  const isOne = (one: Viewer, other: Viewer) =>
    one.viewer && other.viewer
      ? personOf(one.viewer) === personOf(other.viewer)
      : one.platform === other.platform && one.user === other.user;
  const servedAs = (viewer: Viewer) => served.find(one => isOne(one, viewer));

  const upcoming = () => waiting.filter(({ revoked }) => !revoked);
  const remove = (request: SongRequest) => {
    waiting = waiting.filter(one => one !== request);
  };

  return {
    playing: () => playing,
    /** Those that were taken back too: Spotify plays them all the same. */
    waiting: (): readonly SongRequest[] => waiting,
    upcoming,
    isAnyKnown: () => waiting.length > 0 || playing !== null,

    isWaiting: (track: Track) => upcoming().some(request => isSameTrack(request.track, track)),
    /** Taken back, and still in Spotify's queue as far as anybody knows. */
    revokedOf: (track: Track) =>
      waiting.find(({ revoked, track: own }) => revoked && isSameTrack(own, track)),

    /** Spotify has it in its queue, perhaps since somebody took it back. */
    accept(asker: Asker, track: Track, { arrivedAt, queuedAt, counts }: Acceptance) {
      const { viewer, user, platform } = asker;
      const before = servedAs(asker);
      const thisStream = (before?.thisStream ?? 0) + (counts ? 1 : 0);
      served = served.filter(
        one => one !== before && (one.thisStream > 0 || performance.now() - one.at < HOUR),
      );
      served.push({ viewer, user, platform, at: arrivedAt, thisStream });
      const request: SongRequest = {
        ...asker,
        track,
        queuedAt,
        acceptedAt: Date.now(),
        after: playbacks.count(),
        revoked: false,
        isNameless: false,
        wasNamed: false,
        settled: !asker.redemptionId || !asker.rewardId,
      };
      const taken = waiting.findIndex(({ revoked, track: own }) => revoked && isSameTrack(own, track));
      waiting = waiting.toSpliced(taken < 0 ? waiting.length : taken, taken < 0 ? 0 : 1, request);
    },

    /**
     * What the streamer has taken out of Spotify's queue. That names only the beginning of a long one: a song that was
     * never in it may still stand behind.
     */
    missingIn({ playing: current, queue }: SpotifyQueue, askedAt: number) {
      if (!current) return [];
      const named = [current, ...queue];
      return waiting.filter(request => {
        if (named.some(track => isSameTrack(request.track, track))) {
          request.wasNamed = true;
          return false;
        }
        const isWhole = queue.length < MOST_NAMED && askedAt - request.acceptedAt > NAMED_AFTER_MS;
        return request.wasNamed || isWhole;
      });
    },

    /** The newest one of this viewer that still waits. */
    newestOf: (viewer: Viewer) =>
      upcoming()
        .filter(request => isOne(request, viewer))
        .toSorted((a, b) => a.queuedAt - b.queuedAt)
        .at(-1),

    /** The player was looked at: the waiting request that it plays now, if any. */
    startedBy(current: PlayingTrack): SongRequest | undefined {
      playbacks.see(current);
      return waiting.find(request => isSameTrack(request.track, current) && playbacks.isOf(request));
    },
    /** Spotify plays in order: what it had before this one is over, unless its queue still names it. */
    passedBy: (request: SongRequest, queue: readonly Track[]) =>
      waiting
        .slice(0, waiting.indexOf(request))
        .filter(({ track }) => !queue.some(next => isSameTrack(next, track))),
    /** Its song has begun, or is over already. */
    remove,
    start(request: SongRequest, { durationMs, progressMs }: PlayingTrack) {
      remove(request);
      playing = Object.assign(request, { durationMs, progressMs, seenAt: Date.now() });
    },
    /** It still plays, perhaps paused. */
    goOn({ durationMs, progressMs }: PlayingTrack) {
      if (playing) Object.assign(playing, { progressMs, seenAt: Date.now() });
      if (playing && !playing.durationMs) playing.durationMs = durationMs;
    },
    end() {
      playing = null;
    },

    /** The playing one first, then those that wait. */
    list: (): SongRequestView[] => [
      ...(playing ? [viewOf(playing, true)] : []),
      ...upcoming()
        .toSorted((a, b) => a.queuedAt - b.queuedAt)
        .map(request => viewOf(request, false)),
    ],
    withRequester<T extends Track>(track: T, known: readonly SongRequest[] = waiting): T {
      const request = known.find(one => isSameTrack(one.track, track));
      if (!request) return track;
      if (request.isNameless) return { ...track, requester: null, platform: null };
      return { ...track, requester: request.user || null, platform: request.platform || null };
    },
    /** Whether any song had it. */
    takeNameOff(viewer: string): boolean {
      const theirs = [...(playing ? [playing] : []), ...waiting].filter(one => one.viewer === viewer);
      for (const request of theirs) request.isNameless = true;
      return theirs.length > 0;
    },

    /** Each person that a song waits for, as they last asked. */
    people: (): readonly Viewer[] =>
      upcoming().filter((one, index, all) => all.findIndex(other => isOne(other, one)) === index),

    counts: {
      waitingOf: (viewer: Viewer) => upcoming().filter(request => isOne(request, viewer)).length,
      waiting: () => upcoming().length,
      streamOf: (viewer: Viewer) => servedAs(viewer)?.thisStream ?? 0,
      stream: () => served.reduce((sum, { thisStream }) => sum + thisStream, 0),
      /** From one request to the next, however long each took. */
      sinceAccepted: (viewer: Viewer, at = performance.now()) =>
        at - (servedAs(viewer)?.at ?? Number.NEGATIVE_INFINITY),
      served: (): readonly Viewer[] => served,
      resetStream() {
        for (const one of served) one.thisStream = 0;
      },
    },
  };
}
export type Requests = ReturnType<typeof createRequests>;
