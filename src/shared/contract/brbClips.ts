/** What viewers see while the stream is gone: the clip in use, and the shelf of those that were picked before. */
import type { OutputFormat } from '../relay/output.ts';

/** It stays until the next one begins. */
interface FailedClip {
  state: 'error';
  error: string;
  /** When it failed. Missing from an older relay in the cloud. */
  at?: number;
}

export interface BrbStatus {
  /** The streamer's file name, or "". */
  name: string;
  /** When it was made; 0 without one. Two clips may share a name, never this. */
  at: number;
  /** The output that it was made for. */
  made: OutputFormat | null;
  ready: boolean;
  /** OBS's output is another one by now. It is made anew, unless the picked file is gone. */
  stale: boolean;
  sourceKept: boolean;
  job: { state: 'converting'; progress: number; name: string } | FailedClip | null;
  /** Viewers of the stream that runs would still get what was there before. Missing from a relay in the cloud. */
  isNext?: boolean;
  /** Null until OBS has been asked. */
  obsOutput: OutputFormat | null;
}

/** Never with a path. */
export interface BrbClipView {
  id: string;
  name: string;
  size: number;
  at: number;
  image: boolean;
  /** Why it couldn't be made into a screen. */
  failed?: string;
}

type Clips = { clips: BrbClipView[] };

/** A file comes as the raw body, with its name, URL-encoded, in the header "x-filename". */
export interface BrbLibraryRoutes {
  'GET /api/brb-library': { answer: Clips };
  'POST /api/brb-library': { answer: Clips };
  'GET /api/brb-library/:id/file': { answer: unknown };
  /** An empty reason clears the mark. */
  'POST /api/brb-library/:id/failed': { body: { error: string }; answer: Clips };
  'DELETE /api/brb-library/:id': { answer: Clips };
}
