import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { readFile, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { listProcesses } from '../../lib/listProcesses.ts';
import { runTool } from '../../lib/runTool.ts';
import type { Shell } from '../../shell/index.ts';
import { installedObs, type Pc, runningObs } from './findObs.ts';
import { showObs } from './showObs.ts';

const LOOK_EVERY_MS = 15_000;
const TIMEOUT_MS = 8000;

/** By system, as the list of programs has it. */
const PROGRAMS: Partial<Record<NodeJS.Platform, string[]>> = {
  win32: ['obs64.exe', 'obs32.exe'],
  darwin: ['obs'],
};

interface Deps extends Partial<Pc> {
  userDataDir: string;
  shell: Pick<Shell, 'openPath'>;
  /** OBS has just been opened. */
  onOpened(): void;
}

/** A process of its own, which lives on when the app ends. */
const launch = (program: string) =>
  new Promise<void>((resolve, reject) => {
    // OBS finds its files from the folder that it starts in.
    const child = spawn(program, [], { detached: true, stdio: 'ignore', cwd: dirname(program) });
    child.once('error', reject);
    child.once('spawn', () => {
      child.unref();
      resolve();
    });
  });

/** OBS as a program of this PC: is it open, and open it. */
export function createObsProgram(deps: Deps) {
  const { userDataDir, shell, onOpened, platform = process.platform, run = runTool } = deps;
  const pc: Pc = { platform, run };
  const names = PROGRAMS[platform];
  const savedPath = join(userDataDir, 'obs-path.txt');
  let isOpen: boolean | null = null;
  let lookedAt = Number.NEGATIVE_INFINITY;
  let looking: Promise<boolean | null> | null = null;

  const readSaved = async () => (await readFile(savedPath, 'utf8').catch(() => '')).trim();

  /** A copy in a folder of its own is found again. */
  async function remember() {
    const path = await runningObs(pc);
    if (path && path !== (await readSaved())) await writeFile(savedPath, path).catch(() => {});
  }

  async function list() {
    lookedAt = performance.now();
    const running = await listProcesses({ run, onWindows: platform === 'win32', timeoutMs: TIMEOUT_MS });
    // The system didn't tell.
    if (running.size === 0) return isOpen;
    const wasOpen = isOpen;
    isOpen = names!.some(name => running.has(name));
    if (isOpen && !wasOpen) {
      void remember();
      onOpened();
    }
    return isOpen;
  }
  /** Null where it can't be told. */
  async function look() {
    if (!names) return null;
    looking ??= list().finally(() => {
      looking = null;
    });
    return looking;
  }

  /** Empty where there is none. */
  async function find() {
    const saved = await readSaved();
    return saved && existsSync(saved) ? saved : installedObs(pc);
  }

  return {
    look,
    /** Whether this PC has one, open or not. Null where it can't be told. */
    isInstalled: async () => (names ? (await find()) !== '' : null),
    /** What is known, at once. Null before the first look has ended. */
    peek() {
      if (!looking && performance.now() - lookedAt >= LOOK_EVERY_MS) void look();
      return isOpen;
    },

    /** Shows the one that runs, or starts one. Fails with "tray", "not-found" or the system's own words. */
    async open(): Promise<string> {
      const shown = await showObs(pc);
      if (shown === 'tray') throw new Error('tray');
      if (shown === 'shown') return shown;
      const target = await find();
      if (!target) throw new Error('not-found');
      if (platform === 'darwin') {
        const { ok, error } = await shell.openPath(target);
        if (!ok) throw new Error(error);
      } else await launch(target);
      return target;
    },
  };
}
export type ObsProgram = ReturnType<typeof createObsProgram>;
