import { existsSync, readdirSync, renameSync, rmdirSync } from 'node:fs';
import { join } from 'node:path';
import type { Paths } from '../shell/index.ts';

/** The maker's former name, under which early installs kept their settings. */
const FORMER_FOLDER = 'Ostrell Labs';

const holdsSettings = (folder: string) => existsSync(join(folder, 'config.json'));

/** Moves the former data folder into place in one step, or uses it where it lies until a later start can. */
export function moveFormerFolder(paths: Pick<Paths, 'appData' | 'userData' | 'setUserData'>) {
  const current = paths.userData();
  const former = join(paths.appData(), FORMER_FOLDER);
  if (holdsSettings(current) || !holdsSettings(former)) return;
  try {
    // Windows moves no folder onto another one, not even onto an empty one.
    if (existsSync(current) && readdirSync(current).length === 0) rmdirSync(current);
    renameSync(former, current);
    console.log(`[rename] moved ${former} to ${current}`);
  } catch (error) {
    const { code, message } = error as NodeJS.ErrnoException;
    paths.setUserData(former);
    console.warn(`[rename] couldn't move ${former} (${code || message}); using it where it is`);
  }
}
