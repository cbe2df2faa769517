import { access, readFile, stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { isNewerVersion } from '#shared/isNewerVersion.ts';
import { own, toText } from '#shared/settings/rules.ts';

/** Stream Deck's name for our plugin. */
export const PLUGIN_UUID = 'app.sendaro.deck';
const MAC_PROGRAM = '/Applications/Elgato Stream Deck.app';

interface Pc {
  platform?: NodeJS.Platform;
  env?: NodeJS.ProcessEnv;
  home?: string;
}

/** Where Elgato's program keeps its data and plugins, and where it may be installed. */
export function streamDeckPaths({
  platform = process.platform,
  env = process.env,
  home = homedir(),
}: Pc = {}) {
  if (platform === 'darwin') {
    const data = join(home, 'Library', 'Application Support', 'com.elgato.StreamDeck');
    return { data, plugins: join(data, 'Plugins'), programs: [MAC_PROGRAM] };
  }
  const data = join(env.APPDATA || join(home, 'AppData', 'Roaming'), 'Elgato', 'StreamDeck');
  const folders = [env.ProgramFiles, env['ProgramFiles(x86)'], 'C:\\Program Files'].filter(
    Boolean,
  ) as string[];
  return {
    data,
    plugins: join(data, 'Plugins'),
    programs: [...new Set(folders)].map(folder => join(folder, 'Elgato', 'StreamDeck', 'StreamDeck.exe')),
  };
}

const exists = (path: string) =>
  access(path).then(
    () => true,
    () => false,
  );
const isFile = (path: string) =>
  stat(path).then(
    found => found.isFile(),
    () => false,
  );
/** Empty where it can't be read. */
const versionIn = (file: string, member: string) =>
  readFile(file, 'utf8')
    .then(text => toText(own(JSON.parse(text.replace(/^\uFEFF/, '')), member)))
    .catch(() => '');

interface Deps extends Pc {
  /** What ships beside the program; in a run from source, the project. */
  resources: string;
}

/** Elgato's program on this computer, and the plugin that the app brings along for it. */
export function createStreamDeckProgram({ resources, ...pc }: Deps) {
  /** The file that Stream Deck installs; undefined in a copy without one. */
  async function bundledPlugin() {
    for (const folder of ['streamdeck', 'streamdeck-plugin', 'package']) {
      const file = join(resources, folder, `${PLUGIN_UUID}.streamDeckPlugin`);
      if (await isFile(file)) return { file, versions: join(resources, folder, 'version.json') };
    }
    return undefined;
  }

  return {
    bundledPlugin,
    async look() {
      const { data, plugins, programs } = streamDeckPaths(pc);
      const found = await Promise.all([data, ...programs].map(exists));
      const manifest = join(plugins, `${PLUGIN_UUID}.sdPlugin`, 'manifest.json');
      const installedVersion = await versionIn(manifest, 'Version');
      const plugin = await bundledPlugin();
      const bundledVersion = plugin ? await versionIn(plugin.versions, 'version') : '';
      return {
        appFound: found.includes(true),
        installed: installedVersion !== '',
        installedVersion,
        bundledVersion,
        canInstall: plugin !== undefined,
        needsUpdate:
          Boolean(installedVersion && bundledVersion) && isNewerVersion(bundledVersion, installedVersion),
      };
    },
  };
}
export type StreamDeckProgram = ReturnType<typeof createStreamDeckProgram>;
