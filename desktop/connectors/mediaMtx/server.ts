import { rmSync, writeFileSync } from 'node:fs';
import { mkdir, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { FEEDS } from '#shared/relay/destinations.ts';
import { createBackoff } from '../../lib/backoff.ts';
import { writeWhole } from '../../lib/files.ts';
import { guard, orElse } from '../../lib/guard.ts';
import { messageOf } from '../../lib/messageOf.ts';
import { pause } from '../../lib/pause.ts';
import type { Programs, RunningProgram } from '../../lib/programs.ts';
import { createApi, PATHS } from './api.ts';
import { buildConfig, makeApiAuth, type Protection, type RelayPorts } from './config.ts';
import { endLeftover } from './leftover.ts';

const RESTART_MS = [1000, 2000, 5000, 10_000, 30_000];
/** Whoever ran for so long begins with the shortest wait again. */
const STABLE_MS = 60_000;
const START_PATIENCE_MS = 10_000;
const LOOK_EVERY_MS = 200;
/** Ports can stay taken for a moment after the program that held them is gone. */
const PORTS_REST_MS = 1000;
const LINES_KEPT = 40;
/** The first line that its API marks as its own says that the port is held, in whatever words. */
const API_OPEN = /^[^[]*\[API\]/;
/** By then it has its ports or is gone, whatever it says: a virus scanner may look at it first. */
const API_OPEN_MS = 8000;
const PORT_CLASH = /address already in use|bind/i;

const IN_THE_WAY = msg(
  'Another program on this PC is in the way of sending your stream. Close other streaming apps, or restart your PC.',
);
const STOPPED = msg(
  'Sending your stream stopped unexpectedly. If this stays, close Sendaro and open it again.',
);

/** A stream key may turn up as the name of a path that somebody tried. */
export const redactKeys = (line: string) =>
  line
    .replace(/live\/(?!(?:main|vertical)(?![\w-]))[\w-]{8,}/g, 'live/****')
    .replace(/\bzr[A-Za-z\d]{30}\b/g, 'zr****');

interface Deps {
  programs: Pick<Programs, 'run'>;
  program: () => string;
  workDir: string;
  ports: RelayPorts;
  /** Asked at every start, also after a crash, and for every change. */
  protection: () => Protection;
  t: Translate;
  onLine(line: string): void;
  /** It answers for the first time. */
  onReady(): void;
  /** It ended by itself, or never began. */
  onExit(): void;
}

/** Runs one MediaMTX, and starts it again when it dies. */
export function createMediaMtx(deps: Deps) {
  const { programs, program, workDir, ports, protection, t, onLine, onReady, onExit } = deps;
  /** With a password for each start. */
  let api = createApi({ ports, apiAuth: makeApiAuth() });
  /**
   * The media server holds the port of its API. Before, another program may wait there for the password, and let the
   * media server have the port a moment later.
   */
  let isApiOpen = false;
  const configFile = join(workDir, 'mediamtx.yml');
  const pidFile = join(workDir, 'mediamtx.pid');
  const restarts = createBackoff({ steps: RESTART_MS, spread: 0 });

  let running: RunningProgram | null = null;
  let starting: Promise<void> | null = null;
  /** Ends every wait of a start. Null while it should not run. */
  let wanted: AbortController | null = null;
  let restart: NodeJS.Timeout | undefined;
  let error: string | null = null;

  function startLater() {
    restart = setTimeout(() => guard('relay', 'starting it again', start), restarts.next());
  }

  /** False while the disk takes nothing. */
  async function writeConfig(config: string) {
    const mode = 0o600;
    try {
      // On a full disk, that of the last start gives its room.
      await writeWhole(configFile, config, { mode }).catch(() => writeFile(configFile, config, { mode }));
      return true;
    } catch (failure) {
      console.warn('[relay] the media server waits for the disk:', messageOf(failure));
      const isFull = (failure as NodeJS.ErrnoException).code === 'ENOSPC';
      const reason = isFull ? t("This PC's drive is full. Free up some space.") : messageOf(failure);
      error = t("Couldn't start the relay: {reason}", { reason });
      return false;
    }
  }

  /** Answers once it is up, or why it isn't. */
  async function launch(signal: AbortSignal, isFirstTry: boolean): Promise<'up' | 'ports' | 'gone'> {
    const apiAuth = makeApiAuth();
    api = createApi({ ports, apiAuth });
    const isWritten = await writeConfig(buildConfig({ ports, apiAuth, protection: protection() }));
    if (signal.aborted) return 'gone';
    if (!isWritten) {
      onExit();
      startLater();
      return 'gone';
    }
    let lines: string[] = [];
    let outcome: 'up' | 'ports' | 'gone' | null = null;
    let readyAt = 0;
    const opened = new AbortController();

    const hear = (line: string) => {
      if (!line.trim()) return;
      lines = [...lines, line].slice(-LINES_KEPT);
      if (API_OPEN.test(line)) opened.abort();
      if (line.includes(' ERR ')) console.log(`[relay] mediamtx: ${redactKeys(line)}`);
      onLine(line);
    };
    const started = programs.run(program(), [configFile], {
      name: 'relay',
      cwd: workDir,
      onLine: hear,
      onErrorLine: hear,
      onEnd({ code, failure }) {
        running = null;
        isApiOpen = false;
        opened.abort();
        // The system may give its id to another program at once.
        orElse(undefined, () => rmSync(pidFile, { force: true }));
        if (failure !== undefined) {
          outcome = 'gone';
          error = t("Couldn't start the relay: {reason}", { reason: failure });
          return onExit();
        }
        const clash = PORT_CLASH.test(lines.join('\n'));
        // The start itself tries once more.
        const isRetried = clash && isFirstTry && outcome === null;
        outcome ??= clash ? 'ports' : 'gone';
        error = t(clash ? IN_THE_WAY : STOPPED);
        console.log(`[relay] mediamtx exited ${code}: ${redactKeys(lines.slice(-3).join(' | '))}`);
        onExit();
        if (readyAt && Date.now() - readyAt >= STABLE_MS) restarts.reset();
        if (!signal.aborted && !isRetried) startLater();
      },
    });
    running = started;
    if (started.pid) orElse(undefined, () => writeFileSync(pidFile, String(started.pid)));

    const until = performance.now() + START_PATIENCE_MS;
    await pause(API_OPEN_MS, AbortSignal.any([signal, opened.signal]));
    isApiOpen = running === started;
    while (running === started && !signal.aborted && performance.now() < until) {
      const answers = await api.ask(PATHS).then(
        () => true,
        () => false,
      );
      if (running !== started) break;
      if (answers) {
        error = null;
        readyAt = Date.now();
        onReady();
        break;
      }
      await pause(LOOK_EVERY_MS, signal);
    }
    // One that is merely slow to answer counts as up.
    outcome ??= 'up';
    return outcome;
  }

  async function startOnce(signal: AbortSignal) {
    await mkdir(workDir, { recursive: true });
    for (const isFirstTry of [true, false]) {
      await endLeftover({ pidFile, isThere: api.isThere });
      if (signal.aborted) return;
      if ((await launch(signal, isFirstTry)) !== 'ports' || !isFirstTry || signal.aborted) return;
      console.log("[relay] the relay's ports were still busy; trying again");
      await pause(PORTS_REST_MS, signal);
      if (signal.aborted) return;
    }
  }

  /** Only one may ever be starting, or two would fight for the ports. */
  async function start() {
    wanted ??= new AbortController();
    const { signal } = wanted;
    clearTimeout(restart);
    await starting?.catch(() => {});
    if (running || signal.aborted) return;
    starting ??= startOnce(signal).finally(() => {
      starting = null;
    });
    await starting;
  }

  return {
    start,
    /**
     * Has the running one take another stand-in. A start would leave a moment in which nobody can stream in. Answers
     * whether it has taken it.
     */
    async change() {
      const next = protection();
      if (!isApiOpen) return false;
      return Promise.all(FEEDS.map(feed => api.setUp(feed, next[feed]))).then(
        () => true,
        error => {
          console.warn(`[relay] the media server has to be started anew: ${messageOf(error)}`);
          return false;
        },
      );
    },
    /** Answers once it is gone and the ports are free. */
    async stop() {
      wanted?.abort();
      wanted = null;
      clearTimeout(restart);
      const old = running;
      running = null;
      isApiOpen = false;
      await Promise.all([old?.end(), rm(pidFile, { force: true }).catch(() => {})]);
    },
    isWanted: () => wanted !== null,
    /** Another one after each start; null while none runs. */
    current: () => running,
    error: () => error,
    async ask(path: string) {
      if (!isApiOpen) throw new Error('the media server is not up');
      const answer = await api.ask(path);
      // One that was slow to come back is well again.
      if (running) error = null;
      return answer;
    },
  };
}
export type MediaMtx = ReturnType<typeof createMediaMtx>;
