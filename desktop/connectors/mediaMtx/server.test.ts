/*
 * Starts and stops the real media server through `createMediaMtx`, and puts obstacles in its way:
 * taken ports, an unwritable config, a leftover process, a missing program. Each test gets its own
 * temporary folder and free ports, and `open` records "ready" and "exit" in the order they come.
 * Where a test expects recovery, it removes the obstacle and waits for "ready" without calling
 * `start` again.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer as createHttpServer } from 'node:http';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test as testAnywhere } from 'vitest';
import { t } from '../../../src/i18n/node.ts';
import { freePort } from '../../../test/ports.ts';
import { canStream } from '../../../test/services/streamer.ts';
import { until } from '../../../test/until.ts';
import { createPrograms } from '../../lib/programs.ts';
import { buildConfig } from './config.ts';
import { createMediaMtx } from './server.ts';

const test = testAnywhere.skipIf(!canStream);
const PROGRAM = join(import.meta.dirname, '../../../tools/other/mediamtx');
let workDir: string;
beforeEach(() => {
  workDir = mkdtempSync(join(tmpdir(), 'relay-'));
});
afterEach(() => rmSync(workDir, { recursive: true, force: true }));

const pidFile = () => join(workDir, 'mediamtx.pid');
/**
 * A child ended by a signal keeps `exitCode` at null, so both fields are needed.
 */
const isGone = (child: ChildProcess) => child.exitCode !== null || child.signalCode !== null;

async function open(program = PROGRAM) {
  const ports = { rtmp: await freePort(), api: await freePort() };
  const heard: string[] = [];
  const server = createMediaMtx({
    programs: createPrograms(),
    program: () => program,
    workDir,
    ports,
    protection: () => ({}),
    t,
    onLine() {},
    onReady: () => void heard.push('ready'),
    onExit: () => void heard.push('exit'),
  });
  return { server, ports, heard };
}

test('overlapping starts make one, and a stop in the middle of them leaves none', async () => {
  const { server, heard } = await open();
  await Promise.all([server.start(), server.start(), server.start()]);
  expect(heard).toEqual(['ready']);
  // Here the stop comes while a start is still under way; both must settle, and the stop wins
  // although it was asked for later.
  const starting = server.start();
  await Promise.all([server.stop(), starting]);
  expect(server.current()).toBeNull();
  const again = server.start();
  await server.stop();
  await again;
  expect([server.current(), existsSync(pidFile())]).toEqual([null, false]);
});

test('a taken port is named, and the server comes up once it is free', async () => {
  const { server, ports, heard } = await open();
  // Holds the RTMP port, so the media server can't listen there. `start` still resolves instead of
  // throwing; the trouble shows in `error()` and in the two exits heard by then.
  const blocker = createServer().listen(ports.rtmp, '127.0.0.1');
  await once(blocker, 'listening');
  await server.start();
  expect(server.error()).toMatch(/^Another program on this PC is in the way/);
  expect(heard).toEqual(['exit', 'exit']);
  blocker.close();
  await until(() => heard.includes('ready'));
  expect(server.error()).toBeNull();
  await server.stop();
});

test('a program that waits where it will be reached learns no password', async () => {
  const { server, ports, heard } = await open();
  const passwords: unknown[] = [];
  const waiting = createHttpServer((request, answer) => {
    // Recorded even when the header is absent: a request without a password would leave
    // `[undefined]`. The empty list expected below therefore means that no request arrived at all.
    passwords.push(request.headers.authorization);
    answer.end('{}');
    // In time for the media server to come up with this password.
    waiting.close();
    waiting.closeAllConnections();
  }).listen(ports.api, '127.0.0.1');
  await once(waiting, 'listening');
  await server.start();
  expect([passwords, heard]).toEqual([[], ['exit', 'exit']]);
  waiting.close();
  await until(() => heard.includes('ready'));
  await server.stop();
});

test('a disk that takes nothing is named, and the server comes up once it does', async () => {
  const { server, heard } = await open();
  const inTheWay = join(workDir, 'mediamtx.yml');
  // A folder under the config's name makes writing that file fail, whatever rights the user has.
  mkdirSync(inTheWay);
  await server.start();
  expect(server.error()).toMatch(/^Couldn't start the relay/);
  expect(heard).toEqual(['exit']);
  rmSync(inTheWay, { recursive: true });
  await until(() => heard.includes('ready'));
  expect(server.error()).toBeNull();
  await server.stop();
});

test('one that outlived a killed app is ended first, and another program with its old id is left alone', async () => {
  const { server, ports } = await open();
  const config = join(workDir, 'old.yml');
  // The password differs from the one the new server makes for itself, so the leftover can be
  // recognised only by how it answers a request without credentials.
  writeFileSync(config, buildConfig({ ports, apiAuth: { user: 'sendaro', pass: 'of the last run' } }));
  const leftover = spawn(PROGRAM, [config], { stdio: ['ignore', 'pipe', 'inherit'] });
  // The first output shows that the program is running before its id is written down and it is
  // frozen.
  await once(leftover.stdout, 'data');
  writeFileSync(pidFile(), String(leftover.pid));
  // The PC is so busy that it answers late.
  leftover.kill('SIGSTOP');
  // One look at the API gives up after 1500 ms. Waking the process after 2000 ms means that the
  // first look fails, and `endLeftover` must look again rather than take silence for absence.
  setTimeout(() => leftover.kill('SIGCONT'), 2000);
  await server.start();
  expect(isGone(leftover)).toBe(true);
  expect(Number(readFileSync(pidFile(), 'utf8'))).toBe(server.current()?.pid);
  await server.stop();

  // Alive under the noted id, but nothing listens on the API port. The refused connection settles
  // that this is no media server, so it gets no signal.
  const stranger = spawn(process.execPath, ['-e', 'setInterval(() => {}, 1000)']);
  writeFileSync(pidFile(), String(stranger.pid));
  await server.start();
  expect(isGone(stranger)).toBe(false);
  stranger.kill();
  await server.stop();
});

test('a program that can’t be started is no reason to try again and again', async () => {
  const { server, heard } = await open(join(tmpdir(), 'no-such-program'));
  await server.start();
  expect(server.error()).toMatch(/^Couldn't start the relay: .*ENOENT/);
  // One exit, where a taken port gave two: a missing program isn't tried a second time before
  // `start` resolves.
  expect(heard).toEqual(['exit']);
  await server.stop();
});
