import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Answer, RouteKey } from '#shared/contract/index.ts';
import { createServiceAddresses, type ServiceAddresses } from '../desktop/connectors/serviceAddresses.ts';
import { built } from './build.ts';
import { freePort } from './ports.ts';

/** No test reaches an outside service: whatever has no stand-in is out of reach at once. */
export const NOWHERE = Object.fromEntries(
  Object.entries(createServiceAddresses({ packaged: false, overrides: '' })).map(([name, address]) => [
    name,
    address.startsWith('ws') ? 'ws://127.0.0.1:9' : 'http://127.0.0.1:9',
  ]),
);

interface Options {
  /** Keeps data between two runs; without it each run starts fresh and leaves nothing. */
  folder?: string;
  /** The address of an earlier run, for pages that are still open. */
  port?: number;
  /** Opens the app's own window too, which takes a browser of its own. */
  window?: boolean;
  env?: Record<string, string>;
  args?: string[];
  /** Another build than the one that ships. */
  build?: 'pseudo';
  /** The addresses of stand-ins. */
  services?: Partial<ServiceAddresses>;
}

/** Starts the built app on a free port with its own data folder, and answers once it serves pages. */
export async function startApp({
  folder,
  port: wanted,
  window,
  env = {},
  args = [],
  build,
  services = {},
}: Options = {}) {
  const program = join(await built(build ?? 'app'), 'desktop', 'start.js');
  const home = folder ?? mkdtempSync(join(tmpdir(), 'sendaro-'));
  const port = wanted ?? (await freePort());
  const address = `http://127.0.0.1:${port}`;
  let log = '';
  const child: ChildProcess = spawn(process.execPath, [program, ...args], {
    env: {
      ...process.env,
      SENDARO_TEST_PORT: String(port),
      SENDARO_NO_BROWSER: '1',
      SENDARO_NO_WINDOW: window ? '' : '1',
      XDG_CONFIG_HOME: home,
      SENDARO_SERVICE_ADDRESSES: JSON.stringify({ ...NOWHERE, ...services }),
      ...env,
    },
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  child.stdout?.on('data', text => (log += text));
  child.stderr?.on('data', text => (log += text));
  const ended = new Promise<number | null>(resolve => child.once('exit', code => resolve(code)));

  async function stop(signal: NodeJS.Signals = 'SIGTERM') {
    if (child.exitCode === null && child.signalCode === null) child.kill(signal);
    const code = await ended;
    if (!folder) rmSync(home, { recursive: true, force: true, maxRetries: 5 });
    return code;
  }

  const deadline = Date.now() + 100_000;
  while (
    !(await fetch(address, { method: 'HEAD' }).then(
      () => true,
      () => false,
    ))
  ) {
    if (child.exitCode !== null || Date.now() > deadline) {
      await stop('SIGKILL');
      throw new Error(`The app did not start:\n${log}`);
    }
    await new Promise(resolve => setTimeout(resolve, 50));
  }

  return {
    address,
    port,
    home,
    pid: child.pid as number,
    ended,
    log: () => log,
    /** Nobody reads any more what it prints. */
    closeTerminal() {
      child.stdout?.destroy();
      child.stderr?.destroy();
    },
    stop,
    /** A request as a program on this PC sends it. */
    async request<K extends RouteKey>(key: K, body?: unknown, path?: string): Promise<Answer<K>> {
      const [method, pattern] = key.split(' ') as [string, string];
      const response = await fetch(address + (path ?? pattern), {
        method,
        headers: body === undefined ? {} : { 'content-type': 'application/json' },
        body: body === undefined ? undefined : JSON.stringify(body),
      });
      return response.json() as Promise<Answer<K>>;
    },
  };
}
export type RunningApp = Awaited<ReturnType<typeof startApp>>;
