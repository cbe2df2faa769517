import type { AppRulesSnapshot } from './appRules.ts';
import type { Failure } from './types.ts';

type UpdateStatus =
  /** Without an updater: run from source, the sandbox copy, or an updater that failed to start. */
  'off' | 'store' | 'checking' | 'current' | 'available' | 'downloading' | 'ready' | 'error';

export interface UpdateState {
  status: UpdateStatus;
  current: string;
  /** The newer version, empty while there is none. */
  version: string;
  percent: number;
  /** The plain reason of the last failure. */
  error: string;
  checkedAt: number;
  /** The Microsoft Store copy. */
  store: boolean;
  /** A Mac copy that can't install itself. */
  manual: boolean;
  fake: boolean;
  installing: boolean;
  installError: string;
  /** The Store page or the download page was opened. */
  opened: boolean;
}

/** An OBS script that OBS still runs in an older version. */
export interface OldScript {
  id: string;
  name: string;
  file: string;
  loaded: string;
  version: string;
  notes: string;
}

export interface UpdatesSnapshot {
  app: UpdateState & {
    /** Install as soon as the download is done. */
    updateAsked: boolean;
    /** The streamer said yes to updating while live. */
    liveOk: boolean;
    notes: string;
  };
  scripts: OldScript[];
  changelog: string;
  live: boolean;
  /** Viewers have it through this app, and lose it when it closes. */
  endsStream: boolean;
  rules: AppRulesSnapshot;
}

type Commanded = { ok: true; updates: UpdatesSnapshot } | (Failure & { updates: UpdatesSnapshot });

export interface UpdateRoutes {
  'GET /api/updates': { answer: { ok: true; updates: UpdatesSnapshot } };
  'POST /api/updates/check': { answer: Commanded };
  'POST /api/updates/download': { answer: Commanded };
  'POST /api/updates/update': { body: { liveOk?: boolean }; answer: Commanded };
  'POST /api/updates/install': { answer: Commanded };
}

export interface UpdateFrames {
  updates: { updates: UpdatesSnapshot };
}
