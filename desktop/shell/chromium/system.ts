/*
 * Answers what the shell needs from the operating system: folders, a display, the user's
 * languages, and programs that open files and addresses. Each answer is worked out anew from the
 * platform and environment variables, and nothing is kept between calls. Opening goes through one
 * helper that starts the system's own opener as a separate process.
 */
import { spawn } from 'node:child_process';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';

const { platform, env } = process;

/** The folders that Electron uses on the same system, so that both shells find the same settings. */
export function systemFolders() {
  const home = homedir();
  if (platform === 'win32') {
    // An empty variable counts as unset here and below, which "??" would not do.
    const roaming = env.APPDATA || join(home, 'AppData', 'Roaming');
    const local = env.LOCALAPPDATA || join(home, 'AppData', 'Local');
    return { appData: roaming, keys: join(local, 'Sendaro Keys'), downloads: join(home, 'Downloads') };
  }
  if (platform === 'darwin') {
    const library = join(home, 'Library');
    return {
      appData: join(library, 'Application Support'),
      keys: join(library, 'Sendaro Keys'),
      downloads: join(home, 'Downloads'),
    };
  }
  return {
    appData: env.XDG_CONFIG_HOME || join(home, '.config'),
    keys: join(env.XDG_DATA_HOME || join(home, '.local', 'share'), 'sendaro'),
    downloads: env.XDG_DOWNLOAD_DIR || join(home, 'Downloads'),
  };
}

/**
 * Only Linux is asked, where either X11 or Wayland will do. Other systems count as having a
 * display.
 */
export const hasDisplay = () => platform !== 'linux' || Boolean(env.DISPLAY || env.WAYLAND_DISPLAY);

export function systemLanguages() {
  // LANGUAGE may list several, parted by colons. "de_DE.UTF-8" becomes "de-DE", while "C" and
  // "POSIX" name no language and drop out. Order is preference, and repeats are removed.
  const chosen = [env.LANGUAGE, env.LC_ALL, env.LC_MESSAGES, env.LANG]
    .flatMap(value => value?.split(':') ?? [])
    .map(tag => tag.replace(/[.@].*$/, '').replace('_', '-'))
    .filter(tag => /^[a-z]{2,3}(-|$)/i.test(tag));
  return chosen.length ? [...new Set(chosen)] : [Intl.DateTimeFormat().resolvedOptions().locale];
}

/** The system's own program for opening things. The target is one argument and never passes a command line. */
function openWith(target: string) {
  const [program, args] =
    platform === 'win32'
      ? ['rundll32', ['url.dll,FileProtocolHandler', target]]
      : [platform === 'darwin' ? 'open' : 'xdg-open', [target]];
  // Settles as soon as the program has started or failed to start. Its exit code isn't read, and
  // it may outlive the app.
  return new Promise<void>((resolve, reject) => {
    const child = spawn(program as string, args as string[], { stdio: 'ignore', detached: true });
    child.once('error', reject);
    child.once('spawn', () => {
      child.unref();
      resolve();
    });
  });
}

/**
 * Text that isn't a full address throws here, before any program starts.
 */
export const openAddress = (address: string) => openWith(new URL(address).href);

export async function openPath(path: string) {
  try {
    await openWith(path);
    return { ok: true };
  } catch (error) {
    return { ok: false, error: (error as Error).message };
  }
}

export function revealFile(path: string) {
  // Opens the folder around the file without selecting it. A failure ends in openPath's answer,
  // which nobody reads here.
  void openPath(dirname(path));
}
