/** Whether OBS sends what the platforms take, and the plugin that it sends with. */
import type { CheckItem } from '../checkItem.ts';
import type { Feed } from '../relay/destinations.ts';

/** What "Fix in OBS" would set. */
export type ObsFix =
  { fps: number } | { keyint: number } | { bitrate: number } | { sampleRate: number } | { channels: number };

export interface ObsCheckItem extends CheckItem {
  /** "fix": a platform will refuse it. */
  level: 'fix' | 'warn' | 'ok';
  id: 'codec' | 'size' | 'fps' | 'keyint' | 'bitrate' | 'audio';
  fix?: ObsFix;
}

export type ObsCheckedFeed = { items: ObsCheckItem[]; summary: string } | { error: string };

export interface ObsCheckRun {
  /** "waiting": for OBS to send. "expired": it never did. "cancelled": the cloud's, which keeps a stopped one. */
  state: 'waiting' | 'checking' | 'done' | 'failed' | 'expired' | 'cancelled';
  /** The platforms get nothing of it. */
  test: boolean;
  startedAt: number;
  /** When the waiting ends. */
  until: number;
  /** Only the cloud's check can tell. */
  wrongKey: boolean;
  /** Why it failed, or "". */
  error: string;
  feeds: Partial<Record<Feed, ObsCheckedFeed>>;
  /** 0 while it runs. */
  finishedAt: number;
}

/** The last check that read something. */
export interface LastObsCheck {
  at: number;
  ok: boolean;
  fixes: number;
  warnings: number;
  summary: string;
  /** What it found fault with; missing from older ones. */
  items?: ObsCheckItem[];
}

export interface ObsPluginStatus {
  /** Null where this PC can't tell. */
  installed: boolean | null;
  /** "" where it isn't known. */
  version: string;
  latest: string;
  outdated: boolean;
  /** OBS answers for it. */
  loaded: boolean | null;
  signedIn: boolean | null;
  /** The e-mail address that it is signed in with. */
  account: string;
  sameAccount: boolean | null;
}
