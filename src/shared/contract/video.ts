/** Recorded videos and songs that stream in place of the streaming program, now or at a set time. */
import type { OutputFormat } from '../relay/output.ts';
import type { RelayCheckItem } from '../relay/rules/index.ts';
import type { VideoSchedule } from '../relay/videoStartTimes.ts';
import type { VideoStorage } from './cloudRelay.ts';
import type { Told } from './relay.ts';

/** What keeps an entry from being ready. `progress` goes from 0 to 1. */
export type PrepareJob =
  /** Behind others. */
  | { state: 'waiting'; progress: 0 }
  | { state: 'preparing'; progress: number }
  /** `received` is in bytes; without a known size `progress` stays 0. */
  | { state: 'downloading'; progress: number; received: number }
  | { state: 'error'; error: string };

/** One entry of the library. Never with a path. */
export interface VideoItemView {
  id: string;
  name: string;
  /** 0 until it was ready for the first time. */
  seconds: number;
  /** When it was added. */
  at: number;
  bytes: number;
  converted: boolean;
  /** Seconds from its start; 0 means that it isn't trimmed at this end. */
  trimIn: number;
  trimOut: number;
  /** What is left of its length. */
  playSeconds: number;
  /** A song, which shows its cover. */
  audio: boolean;
  ready: boolean;
  /** Made for other sound settings than disconnect protection needs now: it is made anew before it plays. */
  stale: boolean;
  made: OutputFormat | null;
  /** The picked file is gone. */
  sourceMissing: boolean;
  job: PrepareJob | null;
}

export interface QueuedVideo {
  id: string;
  name: string;
  seconds: number;
}

export interface VideoPlayerStatus {
  state:
    | 'idle'
    | 'starting'
    | 'playing'
    /** It stopped by itself and goes on in a moment. */
    | 'restarting'
    | 'ended'
    | 'stopped'
    | 'failed'
    /** The streaming program came, and has the stream now. */
    | 'taken_over';
  playing: boolean;
  loop: boolean;
  shuffle: boolean;
  /** Why it stopped last, for the log and support. */
  error: string;
  startedAt: number;
  /** In `queue`. */
  index: number;
  item: QueuedVideo | null;
  positionS: number;
  /** In play order. */
  queue: QueuedVideo[];
  /** Takes over when the current video ends. */
  next: QueuedVideo[] | null;
}

export interface VideoStatus {
  library: VideoItemView[];
  /** Null until something has played. */
  player: VideoPlayerStatus | null;
  playing: boolean;
  /** A start was asked for, and its videos are still made ready. "Stop" drops it. */
  starting: boolean;
  /** The soonest first. */
  schedules: VideoSchedule[];
  /** The soonest of them. */
  plan: VideoSchedule | null;
  /** When the stream ends by itself; 0 when it doesn't. */
  stopAt: number;
  /** How the last one ended, or why a scheduled one didn't start. */
  lastEnd: {
    at: number;
    why: 'ended' | 'ended_at_time' | 'stopped' | 'failed' | 'taken_over';
    error: string;
  } | null;
  /** What new videos are made for. */
  target: OutputFormat;
  maxVideos: number;
  maxSchedules: number;
  /** In the cloud alone. */
  storage?: VideoStorage;
}

/** Without `ids` the whole library plays. */
export interface VideoStart {
  ids?: string[];
  loop?: boolean;
  shuffle?: boolean;
  /** 0: now. */
  startAt?: number;
  /** Weekdays it repeats on, 0 is Sunday. */
  days?: number[];
  tz?: string;
  /** 0: no end time. */
  stopAfterMin?: number;
  /** Mark the stream titles as pre-recorded while it plays. */
  tagTitle?: boolean;
}

export interface VideoRoutes {
  /** The relay's status, whose `video` holds everything. */
  'GET /api/relay/videos': { answer: Told };
  /** Opens the system's dialog. `added` holds the new ids. */
  'POST /api/relay/video/pick': { answer: Told<{ canceled: true }> | Told<{ added: string[] }> };
  /** The download goes on after the answer. */
  'POST /api/relay/videos/import': { body: { url: string }; answer: Told<{ id: string }> };
  'PATCH /api/relay/videos/:id': {
    body: { name?: string; trimIn?: number; trimOut?: number };
    answer: Told;
  };
  'DELETE /api/relay/videos/:id': { answer: Told };
  'POST /api/relay/videos/:id/retry': { answer: Told };
  'POST /api/relay/videos/order': { body: { ids: string[] }; answer: Told };

  /** What would stop such a stream, or should be known before. */
  'POST /api/relay/video/check': {
    body: VideoStart;
    answer: Told<{ check: { ok: boolean; items: RelayCheckItem[] } }>;
  };
  /** Answers once it plays, which may take a while: what isn't ready for it is made first. */
  'POST /api/relay/video/start': { body: VideoStart; answer: Told };
  'POST /api/relay/video/stop': { answer: Told };
  'POST /api/relay/video/skip': { answer: Told };
  'POST /api/relay/video/queue': { body: { ids: string[] }; answer: Told };
  /** All of them. */
  'DELETE /api/relay/video/schedule': { answer: Told };
  'DELETE /api/relay/video/schedule/:id': { answer: Told };
  /** One of this PC's own, while the cloud sends. */
  'DELETE /api/relay/here/schedule/:id': { answer: { ok: true } };
}
