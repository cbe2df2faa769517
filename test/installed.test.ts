/*
 * Copies the built app to a folder outside the project and starts it in a child process, once as
 * Windows and once as macOS. A module from `test/electron` is loaded ahead of it. The child
 * reports by messages whose first word is a name, which `told` looks up, and the test steers it
 * with `does` and over HTTP. Reports only pile up, so a check reads the whole list, its first
 * entry or its last.
 */
import { fork } from 'node:child_process';
import { cpSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, test } from 'vitest';
import { WINDOW_KEY, WINDOW_KEY_HEADER } from '#shared/windowKey.ts';
import { built } from './build.ts';
import { freePort } from './ports.ts';

const root = join(import.meta.dirname, '..');
let folder = '';
// The retries help on Windows, where files of a process that has just ended can still be locked.
afterEach(() => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }));

/** Starts what an installer takes along, far from the libraries of this project. */
async function install(platform: 'win32' | 'darwin') {
  const out = await built('app');
  // Blanks and an umlaut in the path bring out any place that doesn't quote or encode it properly.
  folder = mkdtempSync(join(tmpdir(), 'Für Ann '));
  const files = join(folder, 'app');
  // No `node_modules` come along, so a library that the build failed to bundle can't be found.
  for (const part of ['desktop', 'dist'])
    cpSync(join(out, part), join(files, 'out', part), { recursive: true });
  cpSync(join(root, 'package.json'), join(files, 'package.json'));

  const port = await freePort();
  const app = fork(join(files, 'out', 'desktop', 'start.js'), [platform, join(folder, 'home')], {
    execArgv: ['--import', join(import.meta.dirname, 'electron', 'index.ts')],
    env: { ...process.env, SENDARO_TEST_PORT: String(port), SENDARO_NO_BROWSER: '1' },
    silent: true,
  });
  const told: unknown[][] = [];
  let log = '';
  app.on('message', (words: unknown[]) => void told.push(words));
  app.stdout?.on('data', text => (log += text));
  app.stderr?.on('data', text => (log += text));
  const ended = new Promise(resolve => app.once('exit', resolve));
  return {
    address: `http://127.0.0.1:${port}`,
    // Takes the name off and keeps the rest: the message ['replaced', 'hello'] is given back as
    // [['hello']].
    told: (name: string) => told.filter(([one]) => one === name).map(([, ...details]) => details),
    does: (what: 'right-click' | 'come back' | 'quit') => void app.send(what),
    ended,
    log: () => log,
    kill: () => app.kill('SIGKILL'),
  };
}

test.each(['win32', 'darwin'] as const)(
  'an installed copy opens and ends under Electron (%s)',
  async platform => {
    const app = await install(platform);
    try {
      await expect
        .poll(() => app.told('loaded')[0], { message: app.log() })
        .toEqual([200, expect.stringContaining('<title>Sendaro')]);
      const onMac = platform === 'darwin';
      // On Windows, Electron's own menu would close a window at Ctrl+W.
      const keys = ['reload', 'resetZoom', 'zoomIn', 'zoomOut', 'togglefullscreen'];
      const bar = [true, ['Sendaro', 'Edit', 'View', 'Window'], expect.arrayContaining(['paste', 'close'])];
      // On Windows two menus are expected in this order, an empty one and one with a single
      // unnamed entry that holds the keys. A Mac gets exactly one.
      const unseen = [
        [false, [], []],
        [true, [''], keys],
      ];
      await expect.poll(() => app.told('menu')).toEqual(onMac ? [bar] : unseen);
      expect(app.told('menu bar')).toEqual(onMac ? [] : [[false]]);

      // The main window's page is handed what proves it.
      await expect.poll(() => app.told('ran')[0]).toEqual([expect.stringContaining(WINDOW_KEY)]);
      const [, key = ''] = /"(.+)"/.exec(String(app.told('ran')[0])) ?? [];
      const headers = { [WINDOW_KEY_HEADER]: key };
      const launched = await fetch(`${app.address}/api/preflight/launch`, { method: 'POST', headers });
      expect(launched.status).toBe(404);

      app.does('right-click');
      await expect.poll(() => app.told('popup')).toEqual([[['hello', '', 'Paste', 'Select All']]]);
      await expect.poll(() => app.told('replaced')).toEqual([['hello']]);

      const panel = onMac ? 'panel' : '';
      const others = [
        ['docks', 'Sendaro: Docks', '', '1200×760'],
        ['customscenes', 'Custom Scene Overlay', panel, '1536×864'],
        ['giftalert', 'Gift & Sub Alerts', panel, '560×220'],
      ] as const;
      // The first column is the route and the rest is the expected window. Each is awaited before
      // the next opens, so the last report belongs to it.
      for (const [page, ...window] of others) {
        await fetch(`${app.address}/api/${page}/open`, { method: 'POST' });
        await expect.poll(() => app.told('window').at(-1)).toEqual(window);
      }
      // Once it is closed, nothing may be asked of it any more.
      await fetch(`${app.address}/api/giftalert/close`, { method: 'POST' });
      // The main window and these three make four.
      await expect.poll(() => app.told('loaded')).toHaveLength(1 + others.length);
      expect(app.told('error')).toEqual([]);

      // Somebody wants it back while its windows close.
      app.does('come back');
      app.does('quit');
      expect(await app.ended).toBe(0);
      expect(app.told('relaunch')).toHaveLength(1);
    } finally {
      // After a failed check the child would otherwise live on and hold its folder.
      app.kill();
    }
  },
);
