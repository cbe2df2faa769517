import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { isWebAddress } from './lib/outside.ts';

/**
 * What a release is built with, not chosen by the streamer. A file beside the program, `config.local.json`, replaces
 * single values: secrets of the app's own platform applications are only ever there.
 */
const BUILT_IN = {
  /** A public client: it has no secret. */
  TWITCH_CLIENT_ID: '',
  SPOTIFY_CLIENT_ID: '',
  /** Applications that are gone: a sign-in made with one can't be renewed. */
  RETIRED_SPOTIFY_CLIENT_IDS: [] as readonly string[],
  /** The service's relay worker, which posts as the shared bot and passes on Kick's follows. */
  CHAT_RELAY_URL: '',
  YOUTUBE_CLIENT_ID: '',
  YOUTUBE_CLIENT_SECRET: '',
  /** Off: every streamer needs a Google project of their own. */
  YOUTUBE_SHARED_SIGN_IN: true,
  /** A sign-in made with one is still renewed there; the next one uses the current client. */
  RETIRED_YOUTUBE_CLIENT_IDS: [] as readonly string[],
  KICK_CLIENT_ID: '',
  /** A module beside the program by which this build may use the voices of Edge's read-aloud. Without one it can't. */
  EDGE_ACCESS_MODULE: '',
};
export type Config = Readonly<typeof BUILT_IN>;

interface Options {
  /** Where the program's own files lie. */
  folder: string;
  /** The relay's address where neither the release nor the file names one. */
  relay: string;
}

/** A file that is there but can't be read stops the start: the app would run without its sign-ins. */
export function readConfig({ folder, relay }: Options): Config {
  let local: Partial<Config> = {};
  try {
    local = JSON.parse(readFileSync(join(folder, 'config.local.json'), 'utf8'));
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT') throw error;
  }
  const config = { ...BUILT_IN, ...local };
  const address = String(config.CHAT_RELAY_URL || relay).replace(/\/+$/, '');
  return { ...config, CHAT_RELAY_URL: isWebAddress(address) ? address : '' };
}
