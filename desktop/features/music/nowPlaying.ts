import type { Broadcast } from '#shared/contract/index.ts';
import type { NowPlayingState, PlayingTrack, Track } from '#shared/contract/music.ts';
import type { Removal } from '#shared/removal.ts';
import { isSameTrack, type Spotify, type SpotifyQueue } from '../../connectors/spotify/index.ts';
import { guard } from '../../lib/guard.ts';
import type { Timers } from '../../lib/timers.ts';
import type { Store } from '../../store/index.ts';
import type { MusicEvents } from './events.ts';
import type { Settle } from './redemptions.ts';
import type { PlayingRequest, Requests, SongRequest } from './requests.ts';

const USUAL_SKIP_MS = 15_000;
/** However many ask, Spotify is asked for its queue no more often. */
const QUEUE_GAP_MS = 5000;

interface Deps {
  store: Pick<Store, 'settings'>;
  spotify: Pick<Spotify, 'skip' | 'getQueue'>;
  requests: Requests;
  events: MusicEvents;
  settle: Settle;
  broadcast: Broadcast;
  timers: Timers;
}

/** Follows the player: requests begin, end, and reach the overlays with the name of who asked. */
export function createNowPlaying({ store, spotify, requests, events, settle, broadcast, timers }: Deps) {
  let shown: NowPlayingState | null = null;
  let shownAt = 0;
  let lookedAt = 0;
  /** The same by a clock that nobody can put back. */
  let lookedAtSteady = 0;
  /** The song that plays is over, by its length. Null while it is paused. */
  let overAt: number | null = 0;
  let queueSeenAt = 0;
  let cancelEnd: (() => void) | null = null;
  let cancelPass = () => {};

  const tellRequests = () => broadcast('musicRequests', { requests: requests.list() });

  /** More was left than has passed since the last look, so it can't have played to its end meanwhile. */
  function leftUnplayed({ durationMs, progressMs, seenAt }: PlayingRequest) {
    const { redeemRefundOnExternalSkip, externalSkipThresholdMs } = store.settings.music;
    const leftMs = durationMs - progressMs;
    const mostMs = Math.max(0, externalSkipThresholdMs || USUAL_SKIP_MS);
    const wasSkipped = durationMs > 0 && leftMs > mostMs && leftMs > Date.now() - seenAt;
    return redeemRefundOnExternalSkip && wasSkipped ? leftMs : 0;
  }

  /** Twitch gives points back only until a redemption is fulfilled: that waits until the song is over. */
  function pay(request: PlayingRequest, { wasReplaced }: { wasReplaced: boolean }) {
    if (request.settled) return;
    request.settled = true;
    const remainingMs = wasReplaced ? leftUnplayed(request) : 0;
    if (remainingMs === 0) return void settle(request, 'played');
    const { user, platform, track } = request;
    events.audit('external-skip', {
      user,
      platform,
      track: track.name,
      artist: track.artist,
      requester: user,
      remainingMs,
      hadRedemption: true,
    });
    void settle(request, 'skippedInSpotify');
  }

  function end(how: { wasReplaced: boolean }) {
    const request = requests.playing();
    requests.end();
    if (request) pay(request, how);
  }

  /** Its turn came and went between two looks. */
  function passOver(request: SongRequest) {
    requests.remove(request);
    const unheard = { durationMs: request.track.durationMs, progressMs: 0, seenAt: lookedAt };
    pay(Object.assign(request, unheard), { wasReplaced: true });
  }

  /** The streamer may have emptied Spotify's queue: nobody waits there any more. */
  function seeQueue(answer: SpotifyQueue, askedAt: number) {
    queueSeenAt = askedAt;
    const missing = requests.missingIn(answer, askedAt);
    missing.forEach(passOver);
    if (missing.length > 0) tellRequests();
  }

  /**
   * While Spotify tells nothing, songs are over once they must be by their lengths. That may go on for hours in which
   * nobody asks: a song that was heard can't be taken back.
   */
  function passByTime() {
    cancelPass();
    if (overAt === null) return;
    if (requests.playing() && overAt <= Date.now()) end({ wasReplaced: false });
    let endsAt = requests.playing() ? overAt : null;
    for (const request of requests.waiting()) {
      endsAt ??= Math.max(overAt, request.acceptedAt) + request.track.durationMs;
      if (endsAt > Date.now()) break;
      overAt = endsAt;
      endsAt = null;
      passOver(request);
    }
    tellRequests();
    if (endsAt !== null) cancelPass = timers.after(endsAt - Date.now(), passByTime);
  }

  function begin(request: SongRequest, current: PlayingTrack) {
    const { user, platform, track, queuedAt } = request;
    const song = { track: track.name, artist: track.artist };
    requests.start(request, current);
    events.audit('played', { user, platform, ...song, waitedMs: Date.now() - queuedAt });
    if (!request.isNameless) events.emit('nowPlaying', { user, platform }, { ...song, requester: user });
  }

  function follow(current: PlayingTrack, queue: readonly Track[]) {
    const request = requests.startedBy(current);
    const playing = requests.playing();
    if (playing && (request || !isSameTrack(playing.track, current))) end({ wasReplaced: true });
    if (!request) return requests.goOn(current);
    requests.passedBy(request, queue).forEach(passOver);
    if (!request.revoked) return begin(request, current);
    requests.remove(request);
    if (store.settings.music.autoSkipRevoked) void guard('music', 'skipping a revoked song', spotify.skip);
  }

  /** With the names of those who asked. */
  function named({ current, queue }: NowPlayingState): NowPlayingState {
    const playing = requests.playing();
    return {
      current: current && requests.withRequester(current, playing ? [playing] : []),
      queue: queue.map(track => requests.withRequester(track)),
    };
  }

  function show(state: NowPlayingState | null) {
    shown = state;
    shownAt = Date.now();
    cancelEnd?.();
    cancelEnd = null;
    broadcast('nowplaying', { nowplaying: state });
  }

  return {
    tellRequests,
    seeQueue,
    /** Before somebody is told that no place is left. What can't be read changes nothing. */
    async checkQueue() {
      const askedAt = Date.now();
      if (askedAt - queueSeenAt < QUEUE_GAP_MS) return;
      queueSeenAt = askedAt;
      const answer = await guard('music', "reading Spotify's queue", spotify.getQueue);
      if (answer) seeQueue(answer, askedAt);
      else passByTime();
    },
    /** One answer of the player. Null: Spotify refuses the sign-in. */
    look(state: NowPlayingState | null) {
      cancelPass();
      const { current = null, queue = [] } = state ?? {};
      if (current) follow(current, queue);
      else end({ wasReplaced: false });
      lookedAt = Date.now();
      lookedAtSteady = performance.now();
      const { isPlaying = true, durationMs = 0, progressMs = 0 } = current ?? {};
      overAt = isPlaying ? lookedAt + durationMs - progressMs : null;
      show(named({ current, queue }));
      tellRequests();
    },
    /** Without answers the song stays on stream until it must be over. */
    missed() {
      passByTime();
      const { isPlaying = false, durationMs = 0, progressMs = 0 } = shown?.current ?? {};
      if (!isPlaying || !durationMs) return;
      const leftMs = shownAt + durationMs - progressMs - Date.now();
      cancelEnd ??= timers.after(Math.max(0, leftMs), () => show({ current: null, queue: [] }));
    },
    /** What a moderator takes away of a viewer isn't on stream any more. */
    noteRemoval({ platform, userId, msgId, all }: Removal) {
      if (!userId || msgId || all || !requests.takeNameOff(`${platform}:${userId}`)) return;
      shown = shown && named(shown);
      broadcast('nowplaying', { nowplaying: shown });
    },
    /** Nobody looks any more: a song that is over must not stay on stream. */
    clear: () => show(null),
    shown: () => shown,
    seen: () => shown && { state: shown, at: lookedAtSteady },
  };
}
export type NowPlaying = ReturnType<typeof createNowPlaying>;
