import { existsSync } from 'node:fs';
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { Shell } from '../../../shell/index.ts';

interface Deps {
  platform: NodeJS.Platform;
  shell: Pick<Shell, 'openExternal' | 'openPath'>;
  exists?: (path: string) => boolean;
  t: Translate;
}

/** What each system starts: programs of this PC, never a script or a file of another one. */
const RULES = {
  win32: {
    place: /^[a-z]:\\/i,
    kind: /\.(?:exe|lnk)$/i,
    notHere: msg('Launch path must be a program on this PC (like C:\\Games\\game.exe)'),
    notThat: msg('Launch path must be an .exe, shortcut, or steam:// link'),
  },
  darwin: {
    place: /^\//,
    kind: /\.app\/?$/i,
    notHere: msg('Launch path must be an app on this Mac (like /Applications/Game.app)'),
    notThat: msg('Launch path must be an .app or a steam:// link'),
  },
};

/** Starts a program from where the streamer says that it lies. Fails with a sentence for them. */
export async function launchProgram(typed: string, { platform, shell, exists = existsSync, t }: Deps) {
  // Windows' "Copy as path" puts it in quotes.
  const path = typed.trim().replace(/^"(.*)"$/, '$1');
  if (/^steam:/i.test(path)) {
    if (!/^steam:\/\/rungameid\/\d+$/i.test(path)) {
      throw new Error(t('Only steam://rungameid/<id> links can be launched'));
    }
    return shell.openExternal(path);
  }
  const rule = platform === 'darwin' ? RULES.darwin : RULES.win32;
  if (!rule.place.test(path) || path.includes('..')) throw new Error(t(rule.notHere));
  if (!rule.kind.test(path)) throw new Error(t(rule.notThat));
  if (!exists(path)) {
    throw new Error(t("There's no program at {path}. Check the path, or pick the program again.", { path }));
  }
  const { ok, error } = await shell.openPath(path);
  if (!ok) throw new Error(error);
}
