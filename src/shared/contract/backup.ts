import type { PlatformId } from '../platforms/ids.ts';
import type { AppInfo } from './pages.ts';
import type { Failure } from './types.ts';

export interface LogRetention {
  /** The saved period; 0 keeps every log. */
  days: number;
  /** The period that the numbers below are for. */
  askedDays: number;
  files: number;
  bytes: number;
  /** "2026-01-31" */
  oldest: string | null;
  expiredFiles: number;
  expiredBytes: number;
}

interface Files {
  files: number;
  bytes: number;
}

export interface Diagnostics {
  app: AppInfo;
  runtime: {
    /** Versions; empty for what this copy doesn't run on. */
    electron: string;
    chrome: string;
    node: string;
    os: string;
    uptimeMin: number;
    memoryMB: number;
  };
  platforms: { id: PlatformId; enabled: boolean; authed: boolean; state: string }[];
  obs: { connected: boolean; streaming: boolean };
  session: { active: boolean };
  counts: { actions: number; goals: number; timers: number; chatProfiles: number };
  logs: Files;
  backups: Files;
}

export interface NotesRestored {
  ok: boolean;
  added: number;
  updated: number;
  kept: number;
  error?: string;
}

export interface BackupRoutes {
  /** What a backup made now would hold. */
  'GET /api/backup/info': {
    answer: {
      ok: true;
      notes: number;
      media: { count: number; bytes: number; maxBytes: number; tooBig: boolean; missing: number };
    };
  };
  /** A download. */
  'GET /api/backup/export': { query: { secrets?: '1'; media?: '1' } };
  'POST /api/backup/restore': {
    body: { backup: object };
    answer: {
      ok: true;
      /** Where the settings from before the restore lie. */
      savedAs: string;
      includesSecrets: boolean;
      createdAt: string;
      version: string;
      notes: NotesRestored;
      /** Alert videos that the restored settings use and this PC lacks. */
      mediaNeeded: string[];
    };
  };
  /** The app's health, with nothing private in it. */
  'GET /api/diagnostics': { answer: { ok: true } & Diagnostics };
  'GET /api/diagnostics/logs': { query: { days?: number }; answer: { ok: true } & LogRetention };
  'POST /api/diagnostics/logs/prune': {
    body: { days: number };
    answer: {
      ok: true;
      days: number;
      removed: number;
      bytes: number;
      failed: number;
      state: LogRetention;
    };
  };
  /** Opens one of the app's own folders: `logs`, `backups`, `data` or `alertMedia`. */
  'POST /api/diagnostics/open/:which': { answer: { ok: true } | Failure };
}
