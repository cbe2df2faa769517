import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';

const read = (path: string) => readFile(path, 'utf8').catch(() => '');
const readValue = (text: string, key: string) => new RegExp(`"${key}"\\s+"([^"]*)"`, 'i').exec(text)?.[1];

/** Every folder in which Steam keeps games, from the ones where it may be installed. */
export async function steamLibraries(roots: readonly string[]): Promise<string[]> {
  const found = await Promise.all(
    roots.map(async root => {
      const list = await read(join(root, 'steamapps', 'libraryfolders.vdf'));
      if (!list) return [];
      const others = [...list.matchAll(/"path"\s+"([^"]*)"/g)].map(([, path = '']) =>
        path.replaceAll('\\\\', '\\'),
      );
      return [root, ...others];
    }),
  );
  return [...new Set(found.flat())];
}

/** What Steam calls each game of a library, by its folder in small letters. */
export async function steamIds(library: string): Promise<ReadonlyMap<string, string>> {
  const folder = join(library, 'steamapps');
  const names = await readdir(folder).catch(() => []);
  const manifests = names.filter(name => /^appmanifest_\d+\.acf$/.test(name));
  const games = await Promise.all(
    manifests.map(async (name): Promise<[string, string][]> => {
      const text = await read(join(folder, name));
      const [id = '', game] = [readValue(text, 'appid'), readValue(text, 'installdir')];
      return /^\d+$/.test(id) && game ? [[game.toLowerCase(), id]] : [];
    }),
  );
  return new Map(games.flat());
}
