/*
 * Finds out from registry entries and files whether the plugin is installed on this computer, and
 * in which version. `findPlugin` picks the way by platform, and `accountFile` names the file with
 * the plugin's own sign-in. The computer is reached through a `PluginPc`, so the same search runs
 * on made-up files and registries as well. "Not there" is false and "can't tell" is null, and
 * callers rely on that difference.
 */
import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { posix, win32 } from 'node:path';
import type { RunTool } from '../../../lib/runTool.ts';

/** This PC, as far as the plugin's traces go. */
export interface PluginPc {
  platform: NodeJS.Platform;
  env: NodeJS.ProcessEnv;
  home: string;
  run: RunTool;
  exists(path: string): boolean;
  read(path: string): Promise<string>;
}

export const thisPc = (run: RunTool, home: string): PluginPc => ({
  platform: process.platform,
  env: process.env,
  home,
  run,
  exists: existsSync,
  read: path => readFile(path, 'utf8'),
});

export interface FoundPlugin {
  /** Null where this PC can't tell. */
  installed: boolean | null;
  version: string;
}

const UNINSTALL = String.raw`Microsoft\Windows\CurrentVersion\Uninstall\SendaroOBS`;
/**
 * In the order they are searched; the first entry that holds good gives the version.
 */
const ENTRIES = [
  String.raw`HKLM\Software\WOW6432Node`,
  String.raw`HKLM\Software`,
  String.raw`HKCU\Software`,
].map(root => `${root}\\${UNINSTALL}`);
/** In the plugin's folder. OBS 34 loads it only from the second (October 2026). */
const LIBRARIES = [String.raw`bin\64bit\sendaro.dll`, 'sendaro.dll'];

/**
 * Asks for one value and cuts it out of the printed line: "    DisplayVersion    REG_SZ    1.9.2"
 * gives "1.9.2". Spaces inside a value stay, as folders need them. It is "" where the tool reports
 * no success or the line isn't there.
 */
async function registered(run: RunTool, key: string, name: string) {
  const { ok, stdout } = await run('reg', ['query', key, '/v', name], { timeoutMs: 5000, inUtf8: true });
  return (ok && new RegExp(`^\\s*${name}\\s+REG_\\w+\\s+(.+?)\\s*$`, 'm').exec(stdout)?.[1]) || '';
}

async function onWindows({ env, run, exists }: PluginPc): Promise<FoundPlugin> {
  const holdsPlugin = (folder: string) => LIBRARIES.some(file => exists(win32.join(folder, file)));
  for (const key of ENTRIES) {
    const version = await registered(run, key, 'DisplayVersion');
    if (!version) continue;
    // An entry without a folder can't be checked against the disk and is taken at its word.
    const folder = await registered(run, key, 'InstallLocation');
    // One whose folder was deleted by hand leaves its entry behind.
    if (!folder || holdsPlugin(folder)) return { installed: true, version };
  }
  // No entry held good, so look where a copy made by hand would lie. A variable that isn't set
  // leaves its folder out, and the version stays unknown.
  const folders = [
    ...[env.ProgramData, env.APPDATA].map(
      root => root && win32.join(root, String.raw`obs-studio\plugins\sendaro`),
    ),
    env.ProgramFiles && win32.join(env.ProgramFiles, String.raw`obs-studio\obs-plugins\64bit`),
  ];
  const installed = folders.some(folder => folder && holdsPlugin(folder));
  return { installed, version: '' };
}

async function onMac({ home, exists, read }: PluginPc): Promise<FoundPlugin> {
  const plugin = 'Library/Application Support/obs-studio/plugins/sendaro.plugin/Contents/Info.plist';
  // The copy in the user's own Library is looked for before the one for the whole Mac.
  const file = [posix.join(home, plugin), posix.join('/', plugin)].find(exists);
  if (!file) return { installed: false, version: '' };
  // The file's being there is proof enough: if it can't be read, the plugin still counts as
  // installed, without a version.
  const text = await read(file).catch(() => '');
  const version = /<key>CFBundleShortVersionString<\/key>\s*<string>([^<]*)<\/string>/.exec(text)?.[1];
  return { installed: true, version: version?.trim() ?? '' };
}

/** Looks for what the plugin's installer has left here. */
export async function findPlugin(pc: PluginPc): Promise<FoundPlugin> {
  if (pc.platform === 'win32') return onWindows(pc);
  return pc.platform === 'darwin' ? onMac(pc) : { installed: null, version: '' };
}

/** The plugin's own sign-in. */
export function accountFile({ platform, env, home }: PluginPc) {
  const file = ['obs-studio', 'plugin_config', 'sendaro', 'account.json'];
  // Without APPDATA there is no path to build, so it is "".
  if (platform === 'win32') return env.APPDATA ? win32.join(env.APPDATA, ...file) : '';
  return posix.join(home, platform === 'darwin' ? 'Library/Application Support' : '.config', ...file);
}
