import { readFile, rm } from 'node:fs/promises';
import { setTimeout as wait } from 'node:timers/promises';

const PATIENCE_MS = 5000;
/** A PC that has just lost an app, or has started again, is busy. */
const SLOW_MS = 15_000;
const LOOK_EVERY_MS = 150;

function isAlive(pid: number) {
  try {
    process.kill(pid, 0);
    return true;
  } catch (error) {
    // Somebody else's.
    return (error as NodeJS.ErrnoException).code === 'EPERM';
  }
}

function signal(pid: number, name: NodeJS.Signals) {
  try {
    process.kill(pid, name);
  } catch (error) {
    console.warn(`[relay] can't stop the leftover relay server:`, (error as NodeJS.ErrnoException).code);
  }
}

const isRefused = (error: unknown) => (error as Error).message === 'ECONNREFUSED';

interface Deps {
  /** Holds the id of the one that was started last. */
  pidFile: string;
  /** A MediaMTX answers on our port. */
  isThere: () => Promise<boolean>;
}

/**
 * Ends a media server that outlived an app which was killed. Its id alone is no proof: the system may have given that
 * to another program since.
 */
export async function endLeftover({ pidFile, isThere }: Deps) {
  const pid = Number(await readFile(pidFile, 'utf8').catch(() => ''));
  if (!Number.isInteger(pid) || pid <= 1) return;

  const answers = () => isThere().catch(() => false);
  /** Only a free port says at once that nobody is there. */
  async function isFound() {
    const until = performance.now() + SLOW_MS;
    while (isAlive(pid) && performance.now() < until) {
      try {
        return await isThere();
      } catch (error) {
        if (isRefused(error)) return false;
        await wait(LOOK_EVERY_MS);
      }
    }
    return false;
  }
  if (await isFound()) {
    signal(pid, 'SIGTERM');
    console.log(`[relay] stopped a leftover relay server (pid ${pid})`);
    const until = performance.now() + PATIENCE_MS;
    // On Windows its API falls silent before the ports are free.
    while ((isAlive(pid) || (await answers())) && performance.now() < until) await wait(LOOK_EVERY_MS);
  }
  await rm(pidFile, { force: true }).catch(() => {});
}
