/** OBS keeps the encoder of its Advanced mode in a file, which no request reaches. */
import { copyFile, readdir, readFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { isObject, type Members } from '#shared/settings/rules.ts';
import { writeWhole } from '../../../lib/files.ts';

/** "" where it isn't known. The files of a portable OBS lie elsewhere. */
export function profilesFolder({ platform = process.platform, env = process.env, home = homedir() } = {}) {
  const base =
    {
      win32: env.APPDATA ?? '',
      darwin: join(home, 'Library', 'Application Support'),
    }[platform as 'win32' | 'darwin'] ?? join(home, '.config');
  return base && join(base, 'obs-studio', 'basic', 'profiles');
}

/** As "[General]", "Name=Untitled": what the profile is called inside its folder. */
function nameIn(ini: string) {
  let section = '';
  // OBS may write a byte-order mark before the first section.
  for (const line of ini.replace(/^\uFEFF/, '').split(/\r?\n/)) {
    section = /^\s*\[(.+)\]/.exec(line)?.[1] ?? section;
    const name = section === 'General' && /^\s*Name\s*=(.*)$/.exec(line)?.[1];
    if (name) return name.trim();
  }
  return '';
}

/** The folder of the profile with this name; "" when there is none. */
export async function findProfile(root: string, name: string) {
  const folders = root && name ? await readdir(root).catch(() => []) : [];
  for (const folder of folders) {
    const ini = await readFile(join(root, folder, 'basic.ini'), 'utf8').catch(() => '');
    if (nameIn(ini) === name) return join(root, folder);
  }
  return '';
}

/**
 * Whether OBS has this stream key on disk, in the profile of that name; null where there is none. Only programs of this
 * user write there.
 */
export async function keepsStreamKey(name: string, key: string, root = profilesFolder()) {
  const folder = await findProfile(root, name);
  if (!folder) return null;
  const service = await readFile(join(folder, 'service.json'), 'utf8').catch(() => '');
  return service.includes(JSON.stringify(key));
}

/** Changes the encoder's settings, all others stay. What can't be read is no empty file: it fails. */
export async function changeEncoder(folder: string, change: (encoder: Members) => Members) {
  const file = join(folder, 'streamEncoder.json');
  const text = await readFile(file, 'utf8').catch((error: NodeJS.ErrnoException) => {
    if (error.code === 'ENOENT') return null;
    throw error;
  });
  const encoder = text === null ? {} : JSON.parse(text.replace(/^\uFEFF/, ''));
  if (!isObject(encoder)) throw new Error(`${file} holds no settings`);
  if (text !== null) await copyFile(file, `${file}.bak`);
  await writeWhole(file, JSON.stringify(change(encoder), null, 4));
}
