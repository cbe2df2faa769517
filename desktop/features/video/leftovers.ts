import { readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';

const MADE = /^[0-9a-f]{12}-\d+\.mp4(?:\.cover\.png)?$/;
const LIST = /^playlist-.*\.txt$/;

/**
 * Removes what a crash left behind: videos half made, or for an entry that is gone, lists, and downloads that broke off.
 * A finished download stays: it may be the only copy.
 */
export async function removeLeftovers(folder: string, imports: string, isNeeded: (path: string) => boolean) {
  const inFolder = async (path: string, isOurs: (name: string) => boolean) =>
    (await readdir(path).catch(() => [])).filter(isOurs).map(name => join(path, name));
  const old = [
    ...(await inFolder(folder, name => MADE.test(name) || LIST.test(name))),
    ...(await inFolder(imports, name => name.endsWith('.part'))),
  ].filter(path => !isNeeded(path));
  await Promise.all(old.map(path => rm(path, { force: true }).catch(() => {})));
  if (old.length > 0) console.log(`[video] removed ${old.length} files that a crash had left behind`);
}
