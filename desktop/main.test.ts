import { execFile, execFileSync } from 'node:child_process';
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { WINDOW_KEY, WINDOW_KEY_HEADER } from '#shared/windowKey.ts';
import { startApp } from '../test/app.ts';
import { built } from '../test/build.ts';
import { freePort } from '../test/ports.ts';
import { startStandIn } from '../test/services/standIn.ts';

const UNCLEAN = 'did not quit cleanly';
/** On a busy machine the first window takes its time. */
const BROWSER_STARTS = { timeout: 90_000, interval: 200 };

let folder = '';
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'sendaro-start-'));
});
// The retries are for files that a process which has just ended may still hold.
afterEach(() => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }));

/** A further launch on the same data folder, to its end. */
async function launchAgain(...args: string[]) {
  // The shared config folder makes this launch meet the running copy's lock, while a port of its
  // own keeps the two from clashing there.
  const env = { ...process.env, XDG_CONFIG_HOME: folder, SENDARO_TEST_PORT: String(await freePort()) };
  const program = join(await built('app'), 'desktop', 'start.js');
  // Resolves on failure too, since a nonzero exit code is a result that the tests compare.
  return new Promise<{ code: unknown; said: string }>(resolve => {
    execFile(process.execPath, [program, ...args], { env }, (error, said) =>
      resolve({ code: error ? error.code : 0, said }),
    );
  });
}

it('has one copy, which a link brings up and an installer ends', async () => {
  // Nobody runs who could be asked to make room.
  expect(await launchAgain('--quit-for-update')).toEqual({ code: 0, said: '' });

  const pages = await startStandIn({ 'GET /': () => ({ status: 204 }) });
  const isShown = () => pages.requests.some(({ method }) => method === 'GET');
  const app = await startApp({ folder, env: { SENDARO_PAGES: pages.address } });
  expect(isShown()).toBe(false);
  // This launch fails to get the lock and quits with 0; the running copy hears of it as
  // `secondLaunch` and shows its main window.
  expect(await launchAgain('sendaro://open')).toEqual({ code: 0, said: '' });
  await expect.poll(isShown, BROWSER_STARTS).toBe(true);
  // 3 tells the installer that a copy was running, so that it opens the app again afterwards. It
  // doesn't say that the copy agreed to quit, which is why its own end and log are checked too.
  expect(await launchAgain('--quit-for-update')).toEqual({ code: 3, said: '' });
  expect(await app.ended).toBe(0);
  expect(app.log()).toContain('[app] quitting: the installer is updating Sendaro');
  expect(app.log()).toContain('[run] quit cleanly');
  await pages.stop();
});

it('stays for its stream when an installer is opened', async () => {
  const app = await startApp({ folder, env: { SENDARO_FAKE_UPDATE: '1.1.0:live' } });
  // Still 3, because the second launch knows only that the lock is taken. The running copy decides
  // by `isLive()` and stays.
  expect(await launchAgain('--quit-for-update')).toEqual({ code: 3, said: '' });
  await expect.poll(app.log).toContain('[app] live: an installer wants to update Sendaro');
  expect((await fetch(`${app.address}/api/language`)).status).toBe(200);
  await app.stop();
});

it('names a killed run at the next start, and a clean quit never', async () => {
  const killed = await startApp({ folder });
  // SIGKILL can't be handled, so the app has no chance to note a clean quit.
  await killed.stop('SIGKILL');
  const next = await startApp({ folder });
  expect(next.log()).toContain(UNCLEAN);
  expect(next.log()).toMatch(/\[start\] up after \d+ ms: loading \d+, .*settings \d+, server \d+/);
  expect(await next.stop()).toBe(0);
  const last = await startApp({ folder });
  // The run before this one quit cleanly, so the earlier kill must not be named a second time.
  expect(last.log()).not.toContain(UNCLEAN);
  await last.stop('SIGINT');
});

it('finds what runs in a thread of its own', async () => {
  const app = await startApp({ folder });
  const backup = await fetch(`${app.address}/api/backup/export`);
  expect(await backup.json()).toMatchObject({ schema: 'sendaro/backup/v1' });
  await app.stop();
});

it('sees no crash in a terminal that closes while the app runs', async () => {
  const app = await startApp({ folder });
  app.closeTerminal();
  for (let line = 0; line < 3; line++) {
    await fetch(`${app.address}/api/chat/clear`, { headers: { 'Sec-Fetch-Site': 'cross-site' } });
  }
  expect(await app.stop()).toBe(0);
  // Read only after the app has ended, when it can add no more files. A missing folder would throw
  // here, so an empty list also shows that logs were kept.
  const logs = readdirSync(join(folder, 'Sendaro', 'logs'));
  expect(logs.filter(name => name.startsWith('crash-'))).toEqual([]);
});

it('tells the real service nothing of a copy that was started by hand for a try', async () => {
  // Loaded through `--import` before the app's own code, this replaces `fetch` with one that
  // prints the request and fails. It is URL-encoded because NODE_OPTIONS splits at spaces.
  const noNetwork = `globalThis.fetch = async (address, { method } = {}) => {
    console.log('asked', method, String(address));
    throw new Error('no network');
  }`;
  const app = await startApp({
    folder,
    env: {
      NODE_ENV: '',
      SENDARO_SERVICE_ADDRESSES: '',
      NODE_OPTIONS: `--import=data:text/javascript,${encodeURIComponent(noNetwork)}`,
    },
  });
  await app.stop();
  // The GET proves that the replaced `fetch` was in use; without it, the absence of a POST would
  // prove nothing.
  expect(app.log()).toContain('asked GET https://sendaro.app/api/app-rules');
  expect(app.log()).not.toContain('asked POST');
});

it('opens windows and plays an update through, as pages ask for it', async () => {
  const app = await startApp({ folder, window: true, env: { SENDARO_FAKE_UPDATE: '9.9.9:live' } });
  await expect.poll(app.log, BROWSER_STARTS).toContain('first window drawn');
  const resize = { width: 300, height: 300 };
  // With no chat window open the size has nothing to act on: the request succeeds but answers
  // `applied: false`, as it does again after the close.
  expect(await app.request('POST /api/desktopchat/size', resize)).toEqual({ ok: true, applied: false });
  expect(await app.request('POST /api/desktopchat/open', {})).toEqual({ ok: true });
  expect(await app.request('POST /api/desktopchat/size', resize)).toEqual({ ok: true, applied: true });
  expect(await app.request('POST /api/desktopchat/close')).toEqual({ ok: true });
  expect(await app.request('POST /api/desktopchat/size', resize)).toEqual({ ok: true, applied: false });

  const status = async () => (await app.request('GET /api/updates')).updates.app;
  expect(await status()).toMatchObject({ status: 'available', version: '9.9.9', fake: true });
  // The first request takes the update from `available` to `ready`. A further one would install
  // it, and while live that needs `liveOk`.
  await app.request('POST /api/updates/update', {});
  await expect.poll(async () => (await status()).status).toBe('ready');
  // Live, and nobody said yes.
  expect(await app.request('POST /api/updates/update', {})).toMatchObject({
    error: "You're live: update after your stream.",
  });
  expect(await app.request('POST /api/updates/update', { liveOk: true })).toMatchObject({
    ok: true,
    updates: { app: { installing: true } },
  });
  await app.stop();
});

it('knows its own main window, which proves itself to nobody else', async () => {
  // The page looks for its key every 50 ms, then tries a launch with the whole key and one with
  // its first character cut off. It reports the key reversed, so that the report itself doesn't
  // leave the key in a log or browser file searched below.
  const script = `
    const ask = (path, options) => fetch(path, options).then(({ status }) => status);
    const launch = headers => ask('/api/preflight/launch', { method: 'POST', headers });
    const waiting = setInterval(async () => {
      const key = globalThis.${WINDOW_KEY};
      if (!key) return;
      clearInterval(waiting);
      const known = await launch({ '${WINDOW_KEY_HEADER}': key });
      const stranger = await launch({ '${WINDOW_KEY_HEADER}': key.slice(1) });
      ask('/told?known=' + known + '&stranger=' + stranger + '&backwards=' + [...key].reverse().join(''));
    }, 50);`;
  // Its pages come from elsewhere, as they do while somebody works on them.
  const pages = await startStandIn({
    'GET /': () => ({ headers: { 'content-type': 'text/html' }, body: '<script src="/page.js"></script>' }),
    'GET /page.js': () => ({ headers: { 'content-type': 'text/javascript' }, body: script }),
    'GET /told': () => ({ status: 204 }),
  });
  const app = await startApp({ folder, window: true, env: { SENDARO_PAGES: pages.address } });
  const told = () => pages.requests.find(({ path }) => path === '/told')?.query;
  await expect.poll(told, BROWSER_STARTS).toBeTruthy();
  // The whole key gets past the check and ends in a 404; the shortened one is turned away with
  // 403.
  expect([told()!.get('known'), told()!.get('stranger')]).toEqual(['404', '403']);
  const key = [...told()!.get('backwards')!].reverse().join('');
  // `ps` lists the arguments of running processes, where other programs could read a key handed
  // over on a command line.
  const seen = execFileSync('ps', ['-eo', 'args'], { encoding: 'utf8' }) + app.log();
  expect(seen).not.toContain(key);
  expect(await app.stop()).toBe(0);
  // `grep` exits with 1 when it finds nothing, which makes `execFileSync` throw: here the throw
  // means that the key isn't on disk. The app has ended by then, so its last writes are searched
  // as well.
  expect(() => execFileSync('grep', ['-rlF', key, folder])).toThrow();
  await pages.stop();
});
