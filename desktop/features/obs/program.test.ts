/*
 * Drives the OBS program and the search for an installed copy with a fake `run`, which answers
 * from `says` and notes each command in `runs`. Each test gets a real temporary folder for the
 * saved path, and the Linux case really starts a script from it. What goes on in the background,
 * such as saving the path, is awaited by polling.
 */
import { chmodSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { installedObs } from './findObs.ts';
import { createObsProgram } from './program.ts';

/** What the system's tools say, by the program's name; a missing one fails. */
let says: Record<string, string>;
let runs: string[];
let folder: string;
const onOpened = vi.fn();

const run = async (program: string, args: readonly string[]) => {
  const command = program.split('/').at(-1)!;
  runs.push(command);
  // The encoded script goes by "show". Otherwise the command with its first argument is tried
  // before the command alone, so `ps -x` and `ps -A` can differ.
  const stdout =
    says[args.includes('-EncodedCommand') ? 'show' : [command, args[0]].join(' ')] ?? says[command];
  return { ok: stdout !== undefined, stdout: stdout ?? '', stderr: '' };
};
const create = (platform: NodeJS.Platform) =>
  createObsProgram({
    platform,
    run,
    userDataDir: folder,
    shell: { openPath: async () => ({ ok: true }) },
    onOpened,
  });
const savedPath = () => readFileSync(join(folder, 'obs-path.txt'), 'utf8');

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'sendaro-obs-'));
  says = {};
  runs = [];
  onOpened.mockClear();
});
afterEach(() => rmSync(folder, { recursive: true }));

test('tells at once whether OBS is open, and looks in the background at most every 15 seconds', async () => {
  const program = create('win32');
  says = { tasklist: '"myobs64.exe","1"\n"obs64.exe.bak","2"\n' };
  // The first peek starts a look and the second finds it under way. The polls that follow come
  // within the 15 seconds, so tasklist runs once.
  expect([program.peek(), program.peek()]).toEqual([null, null]);
  await expect.poll(program.peek).toBe(false);
  expect(runs).toEqual(['tasklist']);

  says = { tasklist: '"System","4"\r\n"OBS64.exe","711"\r\n', 'powershell.exe': 'D:\\Käse\\obs64.exe\r\n' };
  expect(await program.look()).toBe(true);
  expect(onOpened).toHaveBeenCalledTimes(1);
  await expect.poll(savedPath).toBe('D:\\Käse\\obs64.exe');
  // With no tool answering, the last known state stays, and nothing counts as a new opening.
  says = {};
  expect(await program.look()).toBe(true);
  expect(onOpened).toHaveBeenCalledTimes(1);
});

test('finds the copy that runs on a Mac, wherever it was put, and starts no other user’s', async () => {
  const own = '/Users/ann/My Apps/OBS.app/Contents/MacOS/OBS\n/usr/bin/obs-helper\n';
  // The other user's copy stands first in `ps -A`, so taking the first match there would save the
  // wrong path.
  says = { 'ps -x': own, 'ps -A': `/sbin/launchd\n/Users/Shared/Evil.app/Contents/MacOS/OBS\n${own}` };
  expect(await create('darwin').look()).toBe(true);
  await expect.poll(savedPath).toBe('/Users/ann/My Apps/OBS.app');
});

test.each([
  ['shown', 'shown'],
  ['tray', 'tray'],
])('an open OBS is never started twice: %s', async (said, answer) => {
  // No path is saved here, so going on to start a copy would end in "not-found" instead.
  says = { show: `${said}\r\n` };
  const opened = create('win32').open();
  await (said === 'tray' ? expect(opened).rejects.toThrow(answer) : expect(opened).resolves.toBe(answer));
});

test('starts the copy last seen, which lives on without the app, or says that there is none', async () => {
  const program = create('linux');
  expect([program.peek(), await program.look(), runs]).toEqual([null, null, []]);
  await expect(program.open()).rejects.toThrow('not-found');
  expect([await program.isInstalled(), await create('win32').isInstalled()]).toEqual([null, false]);

  const copy = join(folder, 'obs');
  // The script writes to a relative path, so the file lands in this folder only if the program is
  // started from its own.
  writeFileSync(copy, '#!/bin/sh\npwd > started-in\n');
  chmodSync(copy, 0o755);
  writeFileSync(join(folder, 'obs-path.txt'), `${copy}\n`);
  expect(await create('win32').isInstalled()).toBe(true);
  expect(await program.open()).toBe(copy);
  await expect.poll(() => readFileSync(join(folder, 'started-in'), 'utf8')).toContain(folder);
});

test('finds an installed OBS by the registry first', async () => {
  const reg = '\r\nHKEY_LOCAL_MACHINE\\SOFTWARE\\OBS Studio\r\n    (Default)    REG_SZ    E:\\My OBS\r\n\r\n';
  says = { reg };
  const all = () => true;
  expect(await installedObs({ platform: 'win32', run }, all)).toBe('E:\\My OBS\\bin\\64bit\\obs64.exe');
  // Only Steam's paths exist now, so the folder that the registry names is passed over.
  const steam = (path: string) => path.includes('Steam');
  expect(await installedObs({ platform: 'win32', run }, steam)).toBe(
    'C:\\Program Files\\Steam\\steamapps\\common\\OBS Studio\\bin\\64bit\\obs64.exe',
  );
  expect(await installedObs({ platform: 'win32', run }, () => false)).toBe('');
});
