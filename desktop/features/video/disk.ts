import { stat } from 'node:fs/promises';
import { isDeepStrictEqual } from 'node:util';
import { oneAfterAnother } from '../../lib/oneAfterAnother.ts';

export const isFile = (path: string) =>
  path !== '' &&
  stat(path).then(
    found => found.isFile(),
    () => false,
  );

/**
 * Which files are there, as of the last look. The state of things is told three times a second, and a drive that sleeps
 * would hold up all chat.
 */
export function createDisk(paths: () => string[], onChange: () => void) {
  let there = new Set<string>();

  return {
    has: (path: string) => there.has(path),
    look: oneAfterAnother(async () => {
      const found = new Set<string>();
      // One by one: the app has few threads for files.
      for (const path of new Set(paths())) if (await isFile(path)) found.add(path);
      const isNews = !isDeepStrictEqual(found, there);
      there = found;
      if (isNews) onChange();
    }),
  };
}
export type Disk = ReturnType<typeof createDisk>;
