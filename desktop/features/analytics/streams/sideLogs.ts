/*
 * Appends each event as one JSON line to the log of its kind, stamped with a time and the id of
 * the running stream. The handlers in `on` shape the rows and hand them to `append`. Connection
 * events also share a map of who is connected since when, from which uptimes are worked out and
 * which `stop` empties by reporting every platform left in it as idle.
 */
import { join } from 'node:path';
import type {
  ConnectorStateRow,
  ModActionRow,
  TtsDispatchRow,
  ViewerCountRow,
} from '#shared/contract/streamAnalytics.ts';
import type { Joining } from '../../../hub/index.ts';
import type { Keeper } from '../../../lib/keeper.ts';

const REASON_MAX = 200;

export interface SideLogRows {
  'mod-actions': ModActionRow;
  'viewer-counts': ViewerCountRow;
  'tts-dispatch': TtsDispatchRow;
  'connector-states': ConnectorStateRow;
}
export type SideLog = keyof SideLogRows;

export const sideLogPath = (folder: string, log: SideLog) => join(folder, `${log}.jsonl`);

interface Deps {
  keeper: Keeper;
  folder: string;
  /** Of the running stream; 0 when none runs. */
  currentId: () => number;
  countModAction: (action: string) => void;
}

/** Keeps what happens beside the chat. */
export function createSideLogs({ keeper, folder, currentId, countModAction }: Deps) {
  const lines = keeper.lines({ area: 'stream-analytics', subject: 'streams' });
  const connectedSince = new Map<string, number>();

  function append<Log extends SideLog>(
    log: Log,
    row: Omit<SideLogRows[Log], 'at' | 'sessionId'>,
    at = Date.now(),
  ) {
    // The id is read at the time of writing, even where `at` lies earlier, as for speech that
    // began before.
    const line = JSON.stringify({ at, sessionId: currentId(), ...row });
    lines.append(sideLogPath(folder, log), line);
  }

  const on: NonNullable<Joining['on']> = {
    viewersCounted: (platform, count) => append('viewer-counts', { platform, count: count || 0 }),
    // Without an end the duration is 0, and a clock that was set back can't make it negative.
    readAloud({ startedAt = Date.now(), completedAt = startedAt, ...dispatch }) {
      append('tts-dispatch', { ...dispatch, durationMs: Math.max(0, completedAt - startedAt) }, startedAt);
    },
    moderated(attempt) {
      const action = attempt.action.toLowerCase();
      // A failed attempt is logged too, but doesn't add to the stream's counts.
      if (attempt.ok) countModAction(action);
      const reason = attempt.reason.slice(0, REASON_MAX);
      append('mod-actions', { ...attempt, action, reason, by: 'broadcaster' });
    },
    connectionChanged(platform, state, { error }) {
      const now = Date.now();
      const since = connectedSince.get(platform);
      // Taken out at any change, so only the first state after a connection carries its uptime:
      // connected at 1000 and error at 61000 gives 60000, and an idle after that has none.
      connectedSince.delete(platform);
      const isConnected = state === 'connected';
      if (isConnected) connectedSince.set(platform, now);
      const uptime = !isConnected && since !== undefined && { uptimeMs: now - since };
      append('connector-states', { platform, state, error: error ?? '', ...uptime }, now);
    },
  };

  return {
    on,
    /** Connections that end with the app haven't been lost. */
    stop() {
      for (const platform of [...connectedSince.keys()])
        on.connectionChanged?.(platform, 'idle', { error: null });
    },
  };
}
