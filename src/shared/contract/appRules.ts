/** A rule of the service: a platform rests on every version older than `below`. */
export interface AppRule {
  /** A platform's id, or "app" for all of them. */
  pause: string;
  below: string;
  /** A text, or one a language. */
  why: string | Record<string, string>;
  /** False for what this version can't pause; then the streamer is only asked to update. */
  known: boolean;
}

export interface AppRulesSnapshot {
  paused: AppRule[];
  /** Held back while the streamer is live. */
  waiting: AppRule[];
}
