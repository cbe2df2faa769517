import type { PlayingTrack, SongRequestView, Track } from '#shared/contract/music.ts';
import { isSameTrack } from '../../connectors/spotify/index.ts';
import { createPlaybacks } from './playbacks.ts';

const HOUR = 3_600_000;

export interface Viewer {
  user: string;
  platform: string;
  /** Where the platform tells it. */
  userId: string;
}

/** Who asks, and from where. The redemption is empty for who asked in chat. */
export interface Asker extends Viewer {
  redemptionId: string;
  rewardId: string;
}

export interface SongRequest extends Asker {
  track: Track;
  queuedAt: number;
  /** The playback that ran when the song was queued: it isn't this one's. */
  after: number;
  /** Taken back by who asked for it. Spotify's queue still holds it. */
  revoked: boolean;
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

/** Whoever has one name on two platforms counts as one. On one platform, two viewers may have it, or one another soon. */
export const isOneViewer = (one: Viewer, other: Viewer) =>
  one.platform === other.platform && one.userId && other.userId
    ? one.userId === other.userId
    : one.user === other.user;

const viewOf = ({ track, user, platform, queuedAt }: SongRequest, playing: boolean): SongRequestView => ({
  trackId: track.id,
  trackName: track.name,
  artist: track.artist,
  requester: user,
  platform,
  albumArt: track.albumArt,
  queuedAt,
  playing,
});

/** The songs that viewers asked for, and how many each of them had. All of it ends with the app. */
export function createRequests() {
  const playbacks = createPlaybacks();
  /** In the order in which they were queued. */
  let waiting: SongRequest[] = [];
  let playing: PlayingRequest | null = null;
  /** Those that are still being checked. */
  const reserved = new Set<Track>();
  let served: Served[] = [];
  const servedAs = (viewer: Viewer) => served.find(one => isOneViewer(one, viewer));

  const upcoming = () => waiting.filter(({ revoked }) => !revoked);
  const remove = (request: SongRequest) => {
    waiting = waiting.filter(one => one !== request);
  };

  return {
    playing: () => playing,
    upcoming,
    isAnyKnown: () => waiting.length > 0 || playing !== null,

    /** Nobody else gets this song queued meanwhile. Null when somebody has; else what lets go of it. */
    reserve(track: Track) {
      const taken = [...reserved, ...upcoming().map(request => request.track)];
      if (taken.some(other => isSameTrack(other, track))) return null;
      reserved.add(track);
      return () => void reserved.delete(track);
    },

    /** Spotify has it in its queue. */
    accept(asker: Asker, track: Track, { queuedAt, counts }: { queuedAt: number; counts: boolean }) {
      const { user, platform, userId } = asker;
      const before = servedAs(asker);
      const thisStream = (before?.thisStream ?? 0) + (counts ? 1 : 0);
      served = served.filter(one => one !== before && (one.thisStream > 0 || Date.now() - one.at < HOUR));
      served.push({ user, platform, userId, at: queuedAt, thisStream });
      waiting = waiting.filter(request => !request.revoked || !isSameTrack(request.track, track));
      waiting.push({
        ...asker,
        track,
        queuedAt,
        after: playbacks.count(),
        revoked: false,
        settled: !asker.redemptionId || !asker.rewardId,
      });
    },

    /** The newest one of this viewer that still waits. */
    newestOf: (viewer: Viewer) =>
      upcoming()
        .filter(request => request.platform === viewer.platform && isOneViewer(request, viewer))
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
      return { ...track, requester: request.user || null, platform: request.platform || null };
    },

    counts: {
      waitingOf: (viewer: Viewer) => upcoming().filter(request => isOneViewer(request, viewer)).length,
      waiting: () => upcoming().length,
      streamOf: (viewer: Viewer) => servedAs(viewer)?.thisStream ?? 0,
      stream: () => served.reduce((sum, { thisStream }) => sum + thisStream, 0),
      sinceAccepted: (viewer: Viewer) => Date.now() - (servedAs(viewer)?.at ?? Number.NEGATIVE_INFINITY),
      served: (): readonly Viewer[] => served,
      resetStream() {
        for (const one of served) one.thisStream = 0;
      },
    },
  };
}
export type Requests = ReturnType<typeof createRequests>;
