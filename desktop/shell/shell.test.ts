import { type ChildProcess, execFileSync, spawn } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, describe, expect, it } from 'vitest';

const root = join(import.meta.dirname, '..', '..');
const program = join(root, 'out', 'probe', 'shellProbe.js');

/** Electron's program, once "npm start" has fetched it; it needs a display. */
function electron() {
  const folder = join(root, 'node_modules', 'electron');
  if (!existsSync(join(folder, 'path.txt')) || process.platform === 'linux') return null;
  return join(folder, 'dist', readFileSync(join(folder, 'path.txt'), 'utf8'));
}

const runtimes = Object.entries({ chromium: process.execPath, electron: electron() }).flatMap(
  ([name, path]) => (path ? [{ name, path }] : []),
);

beforeAll(() => {
  const options = {
    configFile: false,
    logLevel: 'error',
    ssr: { noExternal: true, external: ['playwright-core', 'electron', 'electron-updater'] },
    build: { ssr: 'test/shellProbe.ts', outDir: 'out/probe', target: 'node24', minify: false },
  };
  const script = `import { build } from 'vite'; await build(${JSON.stringify(options)})`;
  execFileSync(process.execPath, ['--input-type=module', '--eval', script], { cwd: root });
});

describe.each(runtimes)('the $name shell', ({ path }) => {
  let home = mkdtempSync(join(tmpdir(), 'sendaro-shell-'));
  const started = new Set<{ child: ChildProcess; ended: Promise<unknown> }>();

  afterEach(async () => {
    for (const { child, ended } of started) {
      child.kill('SIGKILL');
      await ended;
    }
    started.clear();
    rmSync(home, { recursive: true, force: true, maxRetries: 5 });
    home = mkdtempSync(join(tmpdir(), 'sendaro-shell-'));
  });
  afterAll(() => rmSync(home, { recursive: true, force: true }));

  function probe(args: string[], keys = 'keys') {
    const child = spawn(path, [program, '--', ...args], {
      env: { ...process.env, PROBE_FOLDER: join(home, 'data'), XDG_DATA_HOME: join(home, keys) },
      stdio: ['ignore', 'pipe', 'inherit'],
    });
    const said: [string, unknown][] = [];
    const waiting = new Set<() => void>();
    let rest = '';
    child.stdout.setEncoding('utf8').on('data', text => {
      const lines = (rest + text).split('\n');
      rest = lines.pop() ?? '';
      said.push(...lines.filter(line => line.startsWith('[')).map(line => JSON.parse(line)));
      for (const look of waiting) look();
    });
    const ended = new Promise<number | null>(resolve => child.once('close', code => resolve(code)));
    started.add({ child, ended });
    return {
      child,
      said,
      ended,
      hears: (word: string) =>
        new Promise<unknown>((resolve, reject) => {
          const look = () => {
            const line = said.find(([name]) => name === word);
            if (line) resolve(line[1]);
          };
          waiting.add(look);
          look();
          void ended.then(() => reject(new Error(`"${word}" was never said: ${JSON.stringify(said)}`)));
        }),
      all: async () => {
        await ended;
        return Object.fromEntries(said);
      },
    };
  }

  /** Programs that still use this test's folder, the browser's helpers included. */
  const leftRunning = () =>
    execFileSync('ps', ['-eo', 'args'], { encoding: 'utf8' })
      .split('\n')
      .filter(line => line.includes(home));

  it('keeps one copy per data folder, which hears of every further launch', async () => {
    const first = probe(['stay']);
    await first.hears('open');
    const second = probe(['stay', 'sendaro://open', '--quit-for-update']);
    expect(await second.ended).toBe(0);
    expect(second.said).toContainEqual(['handedOver', null]);
    expect(await first.hears('secondLaunch')).toEqual(['stay', 'sendaro://open', '--quit-for-update']);

    // Killed without a chance to tidy up, it leaves neither a lock nor a browser.
    first.child.kill('SIGKILL');
    await first.ended;
    const third = probe(['stay']);
    await third.hears('open');
    expect(third.said).not.toContainEqual(['handedOver', null]);
  });

  it.skipIf(process.platform === 'win32')(
    'ends in order on a signal and leaves nothing running',
    async () => {
      for (const signal of ['SIGTERM', 'SIGINT'] as const) {
        const app = probe(['stay']);
        await app.hears('open');
        app.child.kill('SIGCONT');
        await app.hears('resume');
        app.child.kill(signal);
        expect(await app.ended).toBe(0);
        expect(app.said.slice(-4)).toEqual(
          [
            ['resume', null],
            ['beforeQuit', 1],
            ['willQuit', 0],
            ['lastWrite', null],
          ].slice(-4),
        );
        // The browser's helpers notice its end a moment later.
        await expect.poll(leftRunning).toEqual([]);
      }
    },
  );

  it('ends with the last window that somebody works in', async () => {
    const app = probe(['background']);
    expect(await app.ended).toBe(0);
    expect(app.said).toEqual([
      ['held', false],
      ['allWindowsClosed', 1],
      ['willQuit', 0],
    ]);
  });

  it('opens its secrets again, and nobody else does', async () => {
    const { sealed } = await probe(['seal', 'oauth:größer']).all();
    const [available, text] = sealed as [boolean, string];
    expect(available).toBe(true);
    expect(Buffer.from(text, 'base64').toString()).not.toContain('oauth');
    expect(await probe(['unseal', text]).all()).toEqual({ opened: 'oauth:größer' });
    if (process.platform === 'linux') {
      expect(await probe(['unseal', text], 'otherKeys').all()).toEqual({ refused: null });
    }
  });

  describe('with a site', () => {
    let site: Server;
    let address = '';

    beforeAll(async () => {
      site = createServer(async (request, response) => {
        let body = '';
        for await (const chunk of request) body += chunk;
        if (request.url === '/echo') {
          const { cookie, 'user-agent': agent, 'accept-language': language, 'x-own': own } = request.headers;
          response.setHeader('set-cookie', 'visit=1; Max-Age=600');
          response.end(JSON.stringify({ method: request.method, body, cookie, agent, language, own }));
        } else if (request.url === '/redirected') {
          response.writeHead(302, { location: '/forbidden' }).end();
        } else if (request.url === '/gone') {
          request.socket.destroy();
        } else if (request.url === '/dot.svg') {
          response.setHeader('content-type', 'image/svg+xml');
          response.end('<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>');
        } else {
          response.setHeader('content-type', 'text/html');
          response.end(`<title>The page's own</title><img src="/dot.svg"><script>var secret = 7; console.warn('hey')</script>
            <a id="popUp" target="_blank" href="/popUp">a</a><a id="forbidden" href="/redirected">b</a>`);
        }
      });
      await new Promise<void>(resolve => site.listen(0, '127.0.0.1', resolve));
      address = `http://127.0.0.1:${(site.address() as AddressInfo).port}`;
    });
    afterAll(() => {
      site.closeAllConnections();
      site.close();
    });

    it('shows, guards and closes a window', async () => {
      const said = await probe(['window', address]).all();
      expect(said).toMatchObject({
        loading: true,
        loaded: [false, `${address}/page`],
        console: ['warn', 'hey'],
        microphone: 'granted',
        places: 'denied',
        worlds: [7, 'undefined'],
        throws: true,
        width: 640,
        title: ['Pinned', 'Pinned'],
        picture: 'PNG',
        popUp: `${address}/popUp`,
        navigate: `${address}/forbidden`,
        stayed: `${address}/page`,
        moved: `${address}/moved`,
        loadFailed: [-324, 'ERR_EMPTY_RESPONSE'],
        rejected: null,
        pageGone: 'crashed',
        again: 7,
        held: false,
        closed: 0,
        allWindowsClosed: null,
      });
      expect(said.agent).toMatch(/ Electron\/\d/);
      expect(said.agent).not.toContain('Headless');
    });

    it('keeps each partition to itself', async () => {
      const said = await probe(['partition', address]).all();
      const echo = { agent: 'Plain/1.0', language: 'de' };
      expect(said).toMatchObject({
        first: [200, { ...echo, method: 'POST', body: 'hello', own: 'yes' }],
        second: { ...echo, method: 'GET', cookie: 'visit=1' },
        atOnce: ['a', 'b', 'c'],
        cookies: ['1'],
        elsewhere: [],
        signedOut: [],
        cleared: [],
        changed: 'visit',
        filtered: 0,
        worker: 'worker',
      });
    });
  });
});
