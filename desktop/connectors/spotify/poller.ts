import type { NowPlayingState, Track } from '#shared/contract/music.ts';
import { guard } from '../../lib/guard.ts';
import { messageOf } from '../../lib/messageOf.ts';
import { refusalStatus, type SpotifyGate } from './gate.ts';
import type { SpotifyPlayer, SpotifyQueue } from './player.ts';

const FAST_MS = 5000;
/** While a song plays: its length tells when the next one begins, and only a skip or a pause comes before. */
const PLAYING_MS = 10_000;
/** Spotify names the next song a moment after the last one's end. */
const SONG_GAP_MS = 1000;
/** Somebody looks, but nothing has played for a while. */
const QUIET_MS = 20_000;
const QUIET_AFTER = 3;
/** Nobody looks and nobody waits. */
export const IDLE_MS = 30_000;
const NUDGE_GAP_MS = 4000;
const MAX_BACKOFF_MS = 120_000;
/** The queue may change while a song plays: every 30 seconds at the fast pace. */
const QUEUE_EVERY = 6;

/** What the answers are used for now. */
export interface SpotifyDemand {
  fast: boolean;
  /** Something shows the songs that come next. */
  queue: boolean;
}

interface Deps {
  player: Pick<SpotifyPlayer, 'getNowPlaying' | 'getQueue'>;
  rateLimit: SpotifyGate['rateLimit'];
  demand: () => SpotifyDemand;
  /** Null: Spotify refuses the sign-in. */
  onLook: (state: NowPlayingState | null) => void;
  /** Before the look that it belongs to. `askedAt`: when it was true. */
  onQueue: (answer: SpotifyQueue, askedAt: number) => void;
  /** Spotify gave no answer, or asks to wait: what is known grows old. */
  onMissed: () => void;
}

/** From one start to the next stop. */
const newRun = () => ({
  /** Undefined while a look is under way. */
  timer: undefined as NodeJS.Timeout | undefined,
  dueAt: 0,
  looks: 0,
  failures: 0,
  /** 0 while Spotify answers. */
  backoffMs: 0,
  quietLooks: 0,
  /** When the song that plays is over; 0 while none does. */
  songEndsAt: 0,
  trackId: '',
  queue: null as Track[] | null,
  wantsQueue: false,
});
type Run = ReturnType<typeof newRun>;

/** Asks what plays, often only while something uses the answer. */
export function createSpotifyPoller({ player, rateLimit, demand, onLook, onQueue, onMissed }: Deps) {
  let current: Run | null = null;
  let lookedAt = 0;

  function pace(run: Run) {
    if (!demand().fast) return IDLE_MS;
    return run.quietLooks >= QUIET_AFTER ? QUIET_MS : FAST_MS;
  }

  function untilNextLook(run: Run) {
    const usual = run.backoffMs || pace(run);
    if (usual !== FAST_MS || !run.songEndsAt) return usual;
    return Math.min(PLAYING_MS, Math.max(SONG_GAP_MS, run.songEndsAt + SONG_GAP_MS - Date.now()));
  }

  function schedule(run: Run, delay: number) {
    clearTimeout(run.timer);
    run.dueAt = Date.now() + delay;
    run.timer = setTimeout(async () => {
      run.timer = undefined;
      await look(run);
      if (run !== current) return;
      const limit = rateLimit();
      if (limit || run.backoffMs > 0) onMissed();
      const wait = untilNextLook(run);
      schedule(run, limit ? Math.max(wait, limit.until - Date.now() + 500) : wait);
    }, delay);
  }

  function noteFailure(run: Run, reason: string) {
    run.failures++;
    run.backoffMs = Math.min(MAX_BACKOFF_MS, 2 * (run.backoffMs || pace(run)));
    run.wantsQueue = true;
    if (run.failures > 1) return;
    console.warn(`[spotify] poll failed: ${reason}; trying again, at most ${MAX_BACKOFF_MS / 1000} s apart`);
  }

  function noteAnswer(run: Run) {
    if (run.failures > 0) console.log(`[spotify] back online after ${run.failures} failed looks`);
    run.failures = 0;
    run.backoffMs = 0;
  }

  /** False when this look ends here: Spotify asks to wait, or nobody is interested any more. */
  async function loadQueue(run: Run) {
    run.wantsQueue = false;
    try {
      const askedAt = Date.now();
      const answer = await player.getQueue();
      if (run !== current) return false;
      run.queue = answer.queue;
      guard('spotify', 'hearing of the queue', () => onQueue(answer, askedAt));
    } catch (error) {
      // With nothing but the queue's allowance used up, the player still answers.
      if (refusalStatus(error) === 429 && rateLimit()) return false;
    }
    return run === current;
  }

  async function look(run: Run) {
    if (rateLimit()) return;
    lookedAt = Date.now();
    try {
      const track = await player.getNowPlaying();
      if (run !== current) return;
      noteAnswer(run);
      run.quietLooks = track?.isPlaying ? 0 : run.quietLooks + 1;
      const leftMs = track?.isPlaying ? track.durationMs - track.progressMs : 0;
      // A player may stand at a song's end, or not know its length.
      run.songEndsAt = leftMs > SONG_GAP_MS ? Date.now() + leftMs : 0;
      const isNew = (track?.id ?? '') !== run.trackId;
      run.trackId = track?.id ?? '';

      if (track && demand().queue) {
        const isDue = track.isPlaying && run.looks % QUEUE_EVERY === 0;
        const wanted = !run.queue || run.wantsQueue || isNew || isDue;
        if (wanted && !(await loadQueue(run))) return;
      } else run.queue = null;
      run.looks++;
      onLook({ current: track, queue: run.queue ?? [] });
    } catch (error) {
      const status = refusalStatus(error);
      if (run !== current || status === 429) return;
      if (status !== 401) return noteFailure(run, messageOf(error));
      noteAnswer(run);
      guard('spotify', 'hearing of a refused sign-in', () => onLook(null));
    }
  }

  function stop() {
    clearTimeout(current?.timer);
    current = null;
  }

  return {
    /** From scratch, with a look at once. */
    start() {
      stop();
      current = newRun();
      schedule(current, 0);
    },
    stop,
    isOn: () => current !== null,
    /** Something needs the song now. However often, it never looks twice within 4 seconds. */
    nudge({ queue = false } = {}) {
      if (!current?.timer || current.backoffMs > 0) return;
      current.quietLooks = 0;
      current.wantsQueue ||= queue;
      const earliest = Math.max(Date.now(), lookedAt + NUDGE_GAP_MS);
      if (earliest < current.dueAt) schedule(current, earliest - Date.now());
    },
  };
}
export type SpotifyPoller = ReturnType<typeof createSpotifyPoller>;
