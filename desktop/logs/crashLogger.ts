import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { createDayLog, type DayLog } from '../lib/dayLog.ts';
import type { Shell, ShellWindow } from '../shell/index.ts';
import { mirrorConsole } from './consoleMirror.ts';
import { createFailNotes } from './failNotes.ts';
import { watchCrashes } from './processCrashes.ts';

interface Deps {
  shell: Pick<Shell, 'on' | 'paths'>;
}

export type Payload = Record<string, unknown>;
/** The label of a window's lines; false leaves them out. */
type Label = string | false;

const MAX_MESSAGE = 8000;
const MAX_ADDRESS = 500;

/** The diagnostic log: JSON Lines on disk that tell afterwards what happened. Nothing here ever throws. */
export function createCrashLogger({ shell }: Deps) {
  /** Null while there is no folder to write to. */
  let log: DayLog | null = null;
  let folder: string | null = null;
  const crashListeners = new Set<(crash: Payload) => void>();
  const attached = new WeakSet<ShellWindow>();
  let stopMirror: (() => void) | null = null;
  let watching = false;

  function init() {
    const wanted = join(shell.paths.userData(), 'logs');
    try {
      mkdirSync(wanted, { recursive: true });
      log = createDayLog(wanted);
      folder = wanted;
      console.log('[crashLogger] writing to', wanted);
    } catch (error) {
      console.warn('[crashLogger] init failed: disk logging disabled:', (error as Error).message);
    }
  }

  function write(channel: string, payload: Payload, how: 'append' | 'appendNow') {
    try {
      const now = new Date();
      log?.[how](channel, `${JSON.stringify({ at: now.getTime(), iso: now.toISOString(), ...payload })}\n`);
    } catch {}
    if (channel !== 'crash') return;
    for (const listener of crashListeners) {
      try {
        listener(payload);
      } catch {}
    }
  }

  const record = (channel: string, payload: Payload) => write(channel, payload, 'append');
  /** On disk when the call returns: for the moments after which the process may be gone. */
  const recordSync = (channel: string, payload: Payload) => write(channel, payload, 'appendNow');

  return {
    init,
    record,
    recordSync,
    /** What the connectors did, in a file of its own so that it never swamps the console's. */
    breadcrumb: (kind: string, payload: Payload = {}) =>
      record('breadcrumb', { kind: String(kind || 'trace'), ...payload }),

    /** Called for every crash record, whether or not it reached the disk. */
    onCrash(listener: (crash: Payload) => void) {
      crashListeners.add(listener);
      return () => {
        crashListeners.delete(listener);
      };
    },

    pathFor: (channel: string) => log?.pathFor(channel) ?? null,
    dir: () => folder,

    installProcessHandlers() {
      if (watching) return;
      watching = true;
      watchCrashes({
        shell,
        record: crash => record('crash', crash),
        recordNow: crash => recordSync('crash', crash),
      });
    },

    installConsoleMirror() {
      stopMirror ??= mirrorConsole((level, message) =>
        record('console', { level, source: 'main', message: message.slice(0, MAX_MESSAGE) }),
      );
    },

    /** The label is asked for at every line: a window's address changes. */
    attachWebContentsConsole(window: ShellWindow, getLabel: Label | (() => Label)) {
      if (attached.has(window)) return;
      attached.add(window);
      window.on('console', ({ level, text, source, line }) => {
        try {
          const label = typeof getLabel === 'function' ? getLabel() : getLabel;
          if (label === false) return;
          record('console', {
            level,
            source: `renderer:${label || 'unknown'}`,
            message: text.slice(0, MAX_MESSAGE),
            line: line || null,
            sourceId: source ? source.slice(0, MAX_ADDRESS) : null,
          });
        } catch {}
      });
    },

    ...createFailNotes(),

    /** The last step of the run: await it before the process ends, until when crashes are still caught and kept. */
    async end() {
      stopMirror?.();
      await log?.end();
    },
  };
}
export type CrashLogger = ReturnType<typeof createCrashLogger>;
