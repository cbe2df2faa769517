/*
 * Tests the crash logger on a temporary folder and reads back the day files that it writes there.
 * console.warn is replaced before the logger is created, so its warnings land in said.warn instead
 * of the test output. Tests that read the files first call end(), so that the lines are on disk,
 * and then parse them with records(). Errors that nobody catches are tried in a process of their
 * own.
 */
import { spawnSync } from 'node:child_process';
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Shell, ShellWindow } from '../shell/index.ts';
import { type CrashLogger, createCrashLogger } from './crashLogger.ts';

let home: string;
let logger: CrashLogger;
const said = { log: [] as string[], warn: [] as string[] };
const shell = (folder: string) =>
  ({ on: () => () => {}, paths: { userData: () => folder } }) as unknown as Pick<Shell, 'on' | 'paths'>;

beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'logs-'));
  said.warn = [];
  vi.spyOn(console, 'warn').mockImplementation((...args) => void said.warn.push(args.join(' ')));
  logger = createCrashLogger({ shell: shell(home) });
});
afterEach(async () => {
  await logger.end();
  vi.useRealTimers();
  rmSync(home, { recursive: true, force: true });
});

const records = (name: string) =>
  readFileSync(join(home, 'logs', name), 'utf8')
    .trim()
    .split('\n')
    .map(line => JSON.parse(line));

test('records keep their order, and midnight begins a new file', async () => {
  // Just the clock is faked, so timers and file writes run on as usual while the day changes.
  vi.useFakeTimers({ now: new Date(2026, 0, 31, 23, 59, 59), toFake: ['Date'] });
  logger.init();
  for (let n = 0; n < 500; n++) logger.record('perf', { n });
  vi.setSystemTime(new Date(2026, 1, 1, 0, 0, 1));
  logger.record('perf', { at: 7 });
  await logger.end();
  logger.record('perf', { after: 'the end' });

  expect(records('perf-2026-01-31.jsonl').map(record => record.n)).toEqual(
    Array.from({ length: 500 }, (_, n) => n),
  );
  const [first, last] = records('perf-2026-02-01.jsonl');
  expect(first).toEqual({ at: 7, iso: new Date(2026, 1, 1, 0, 0, 1).toISOString() });
  expect(last.after).toBe('the end');
});

test('without a folder nothing is written, and crashes still reach their listeners', () => {
  // A plain file where the folder should be makes creating the folder fail, so dir() and pathFor()
  // have nothing to give but null.
  writeFileSync(join(home, 'logs'), 'a file is in the way');
  logger.init();
  const heard: unknown[] = [];
  logger.onCrash(() => {
    throw new Error('a listener that fails');
  });
  logger.onCrash(crash => heard.push(crash));
  logger.recordSync('crash', { kind: 'uncaughtException' });
  expect([logger.dir(), logger.pathFor('crash')]).toEqual([null, null]);
  expect(heard).toEqual([{ kind: 'uncaughtException' }]);
});

test('a day file that cannot be opened is told of once, although the warning itself is a console line', () => {
  logger.init();
  logger.installConsoleMirror();
  // The folder vanishes after init(), so the day file can't be opened. The warning about it is
  // printed to the mirrored console too and would need the same file again; five lost lines must
  // still give one warning.
  rmSync(join(home, 'logs'), { recursive: true });
  for (let n = 0; n < 5; n++) console.log('lost');
  expect(said.warn.filter(line => line.includes('[crashLogger] open'))).toHaveLength(1);
});

test('everything printed is kept, whatever was printed', async () => {
  logger.init();
  logger.installConsoleMirror();
  // A second install must not wrap the console again, or the line below would be written twice.
  logger.installConsoleMirror();
  const loop: Record<string, unknown> = {};
  loop.self = loop;
  // Neither the loop nor the bigint can be turned into JSON, so they show up as [object Object]
  // and 10. The 9000 x's push the message past its limit of 8000 characters.
  console.warn('a', { b: 1 }, undefined, loop, 10n, 'x'.repeat(9000));
  await logger.end();
  const [name] = readdirSync(join(home, 'logs'));
  const all = records(name!);
  expect(all).toHaveLength(1);
  expect(all[0]).toMatchObject({ level: 'warn', source: 'main' });
  expect(all[0].message).toMatch(/^a \{"b":1\} undefined \[object Object\] 10 x+$/);
  expect(all[0].message).toHaveLength(8000);
});

test("a page's lines carry the label of that moment", async () => {
  logger.init();
  let print: (line: object) => void = () => {};
  const window = {
    on: (_: string, listener: typeof print) => {
      print = listener;
    },
  } as unknown as ShellWindow;
  // Changed between the two lines: an empty label becomes renderer:unknown, and false drops the
  // line, so one record is left.
  let label: string | false = '';
  logger.attachWebContentsConsole(window, () => label);
  logger.attachWebContentsConsole(window, 'twice');
  print({ level: 'info', text: 'one', source: 'http://x/y.js', line: 3 });
  label = false;
  print({ level: 'error', text: 'an outside sign-in page', source: '', line: 0 });
  await logger.end();
  const [name] = readdirSync(join(home, 'logs'));
  expect(records(name!)).toEqual([
    expect.objectContaining({
      source: 'renderer:unknown',
      message: 'one',
      line: 3,
      sourceId: 'http://x/y.js',
    }),
  ]);
});

test('a failure that repeats is written once a minute, with its count', () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const note = () => logger.noteFail('twitch.stats', new Error('HTTP 500'), { ms: 5 });
  // The first is written and the two after it are held back. Once 60 seconds have gone by, the
  // next is written and tells of those 2.
  expect([note(), note(), note()]).toEqual([true, false, false]);
  vi.advanceTimersByTime(60_000);
  expect(note()).toBe(true);
  expect(said.warn).toEqual([
    '[fail] twitch.stats: HTTP 500 {"ms":5}',
    '[fail] twitch.stats: HTTP 500 {"ms":5} (+2 more in the last minute)',
  ]);
  // The clock stands still here, so the tag would otherwise be held back. It is written because
  // 500 other tags have pushed it out.
  for (let n = 0; n < 500; n++) logger.noteFail(`tag ${n}`);
  expect(note(), 'the oldest of 501 tags is forgotten').toBe(true);
});

test('the process survives what nobody caught, and the crash is on disk', () => {
  // Run in a child process, since errors that nobody catches would also hit the test runner. To
  // get to its own exit it has to outlive the rejection, the TypeError and the 300 errors thrown
  // after end().
  const program = `
    import { createCrashLogger } from ${JSON.stringify(join(import.meta.dirname, 'crashLogger.ts'))};
    const logger = createCrashLogger({ shell: { on: () => () => {}, paths: { userData: () => ${JSON.stringify(home)} } } });
    logger.init();
    logger.installProcessHandlers();
    Promise.reject('a text');
    setTimeout(() => { throw new TypeError('boom'); });
    setTimeout(async () => {
      await logger.end();
      for (let n = 0; n < 300; n++) setTimeout(() => { throw new RangeError('while it quits'); });
      setTimeout(() => process.exit(7), 50);
    }, 50);
  `;
  const { status, stderr } = spawnSync(process.execPath, ['--input-type=module', '-e', program], {
    cwd: join(import.meta.dirname, '../..'),
    encoding: 'utf8',
  });
  expect(status, stderr).toBe(7);
  const [name] = readdirSync(join(home, 'logs')).filter(one => one.startsWith('crash-'));
  const crashes = records(name!);
  for (const crash of [
    { kind: 'uncaughtException', message: 'boom', name: 'TypeError' },
    { kind: 'uncaughtException', message: 'while it quits', name: 'RangeError' },
    { kind: 'unhandledRejection', message: 'a text', stack: null, name: null },
  ]) {
    expect(crashes).toContainEqual(expect.objectContaining(crash));
  }
  // 60 a minute, and a new minute may have begun.
  expect(crashes.length).toBeLessThanOrEqual(120);
});
