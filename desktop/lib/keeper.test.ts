/*
 * Runs the keeper on a real folder and checks what lies on disk after refusals, damage and
 * restarts. Owners hold numbers or lines in memory; flushes, timers and immediate saves carry them
 * to disk in stages, what was heard first. Trouble comes from a file or folder put in the way, or
 * from replaced node:fs functions, which the modules' named imports see only after
 * syncBuiltinESMExports. Each test gets a new folder and keeper, while a restart replaces the
 * keeper alone.
 */
import fs, {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { untilFree } from './heldFiles.ts';
import { createKeeper, type Keeper, type Subject } from './keeper.ts';
import type { FileOptions } from './keptFile.ts';

let folder: string;
let keeper: Keeper;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'keeper-'));
  keeper = createKeeper({ folder: () => folder });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(async () => {
  // Comes first, so that no waiting write reaches for the folder once it is gone.
  await keeper.flush();
  vi.restoreAllMocks();
  syncBuiltinESMExports();
  rmSync(folder, { recursive: true, maxRetries: 5 });
});

const onDisk = (name: string) => JSON.parse(readFileSync(join(folder, name), 'utf8')).now;
/** A number that is kept in a file. */
function counter(name: string, options: Pick<FileOptions<unknown>, 'subject' | 'stage'> = {}) {
  let now = 0;
  // Called when the keeper saves, so it gives the number as it is then, not as it was when the
  // change was announced.
  const content = () => ({ now });
  const file = keeper.file<{ now: number }>({ name, area: 'test', holds: 'object', content, ...options });
  now = file.load()?.now ?? 0;
  return {
    ...file,
    value: () => now,
    count() {
      now++;
      file.changed();
    },
  };
}
/** As after a start. */
function restart() {
  // The keeper before is neither flushed nor asked: the new one knows only what is on disk.
  keeper = createKeeper({ folder: () => folder });
}

test('at no moment is on disk what a message changed, but not that it was heard', async () => {
  const [goal, heard] = [counter('goal.json'), counter('heard.json', { stage: 'heard' })];
  const count = () => {
    heard.count();
    goal.count();
  };
  // Puts both files on disk, so that the first reads in the loop below find them.
  count();
  await keeper.flush();
  let isOver = false;
  const saving = (async () => {
    for (let round = 0; round < 40; round++) {
      count();
      // Now and then at once, as a backup does.
      if (round % 7) await goal.saveNow();
      else goal.saveAtOnce();
    }
    isOver = true;
  })();
  while (!isOver) {
    // Read before the other: a write that lands between the two reads can only raise what was
    // heard, which keeps the comparison true.
    const counted = onDisk('goal.json');
    expect(onDisk('heard.json')).toBeGreaterThanOrEqual(counted);
    await new Promise(setImmediate);
  }
  await saving;
  // One count before the loop and forty in it.
  expect([onDisk('heard.json'), onDisk('goal.json')]).toEqual([41, 41]);
});

test('what the disk refuses waits for room and is told; nothing waits for a chat log', async () => {
  const [goal, heard] = [counter('goal.json'), counter('heard.json', { stage: 'heard' })];
  const chat = keeper.lines({ area: 'test', subject: 'chat' });
  const told: Subject[][] = [];
  keeper.onTrouble(() => told.push(keeper.stuck().map(({ subject }) => subject)));
  // Something else stands in the way of each.
  const [full, blocker] = [join(folder, 'full'), join(folder, 'heard.json.tmp')];
  // A plain file where the chat log needs a folder, so each append to it fails.
  writeFileSync(full, '');
  const log = join(full, 'chat.jsonl');
  chat.append(log, 'one');
  goal.count();
  await keeper.flush();
  // One refusal is not told yet, and the chat log's failure didn't keep the goal from the disk.
  expect([onDisk('goal.json'), told]).toEqual([1, []]);
  chat.append(log, 'two');
  // The first refusal asked for another try after 2000 ms, so the second, which is told, falls
  // well within the 5000.
  await expect.poll(() => told, { timeout: 5000 }).toEqual([['chat']]);

  mkdirSync(blocker);
  heard.count();
  goal.count();
  await keeper.flush();
  // A refusal in the heard stage ends the round before the goal's turn: 2 in memory, still 1 on
  // disk.
  expect(onDisk('goal.json')).toBe(1);
  await keeper.flush();
  const row = join(folder, 'rows.jsonl');
  keeper.lines({ area: 'test', subject: 'streams' }).append(row, 'waits too');
  // Never refused itself, but while something heard is stuck, all that waits counts as stuck and
  // borrows its reason.
  expect(keeper.stuck().map(({ path }) => path)).toContain(row);

  for (const path of [full, blocker]) rmSync(path, { recursive: true, maxRetries: 5 });
  // No flush here: the keeper's own retry has to notice that there is room again.
  await expect.poll(() => keeper.stuck(), { timeout: 5000 }).toEqual([]);
  await keeper.flush();
  expect([onDisk('goal.json'), onDisk('heard.json')]).toEqual([2, 1]);
  expect(readFileSync(log, 'utf8')).toBe('one\ntwo\n');
});

test('a file that is locked keeps no other from the disk, but for what the account has agreed to', async () => {
  const [goal, heard] = [counter('goal.json'), counter('heard.json', { stage: 'heard' })];
  const [settings, agreed] = [
    counter('config.json', { subject: 'settings' }),
    counter('agreed.json', { stage: 'agreed' }),
  ];
  const locked = new Set(['heard.json']);
  const open = fs.promises.open;
  vi.spyOn(fs.promises, 'open').mockImplementation(async (path, ...how) => {
    // Cutting off .tmp lets one entry in the set stand for the temporary file too, which is the
    // one that gets opened.
    const isLocked = locked.has(basename(String(path), '.tmp'));
    if (isLocked) throw Object.assign(new Error('not permitted'), { code: 'EPERM' });
    return open(path, ...how);
  });
  syncBuiltinESMExports();
  for (const one of [goal, heard, settings, agreed]) one.count();
  await keeper.flush();
  // A single EPERM may be a passing scan, so the heard file still holds up the rest.
  expect(existsSync(goal.path())).toBe(false);
  await keeper.flush();
  // The second EPERM in a row makes the heard file count as locked, already within this round, and
  // the later stages go on without it.
  expect([onDisk('goal.json'), onDisk('agreed.json')]).toEqual([1, 1]);
  expect(keeper.stuck()).toEqual([{ subject: 'rest', path: heard.path(), why: 'EPERM' }]);

  locked.add('config.json');
  for (const one of [goal, settings, agreed]) one.count();
  for (let times = 0; times < 3; times++) await keeper.flush();
  // Settings hold up what comes after them however often they are refused, so the agreed file
  // stays at 1 with 2 in memory. The goal is written all the same.
  expect([onDisk('goal.json'), onDisk('agreed.json')]).toEqual([2, 1]);
  locked.clear();
  await keeper.flush();
  expect([onDisk('heard.json'), onDisk('agreed.json'), keeper.stuck()]).toEqual([1, 2, []]);
});

test('a quit hears of what the disk refuses in that moment', async () => {
  const goal = counter('goal.json');
  // The temporary name of an immediate save; a folder there makes that save fail.
  const blocker = join(folder, 'goal.json.now.tmp');
  mkdirSync(blocker);
  goal.count();
  // The order matters: nothing was refused yet when stuck() is asked, then unsaved() tries the
  // write itself and reports a first refusal.
  expect([keeper.stuck(), keeper.unsaved().map(({ path }) => path)]).toEqual([[], [goal.path()]]);
  rmSync(blocker, { recursive: true });
  expect([keeper.unsaved(), onDisk('goal.json')]).toEqual([[], 1]);
});

test.each(['cut in half', 'set aside by an older version', 'taken away', 'made a list'])(
  'a file that was %s opens as it was before its last save, and that is told',
  async how => {
    const before = counter('points.json', { subject: 'points' });
    for (let save = 0; save < 3; save++) {
      before.count();
      await before.saveNow();
    }
    const path = join(folder, 'points.json');
    // An empty list is sound JSON, but not the object that this file is said to hold.
    const left = how === 'made a list' ? '[]' : '{"half":';
    writeFileSync(path, left);
    if (how === 'set aside by an older version') fs.renameSync(path, `${path}.corrupt.1.bak`);
    if (how === 'taken away') rmSync(path);
    restart();
    const after = counter('points.json', { subject: 'points' });
    // Three saves wrote 1, 2 and 3, so the copy of the version before holds 2.
    expect(after.value()).toBe(2);
    expect(keeper.damages()).toMatchObject([{ subject: 'points', copyFrom: expect.any(Number) }]);
    // The damaged one is no copy.
    await keeper.flush();
    expect([onDisk('points.json'), onDisk('points.json.bak')]).toEqual([2, 2]);
    const aside = readdirSync(folder).find(name => name.includes('.corrupt.'));
    if (how !== 'taken away') expect(readFileSync(join(folder, aside!), 'utf8')).toBe(left);
    restart();
    // The first restart repaired the file on disk, so the second finds nothing to report.
    expect([counter('points.json').value(), keeper.damages()]).toEqual([2, []]);
  },
);

test('what can be neither read nor moved is never written over', async () => {
  const path = join(folder, 'points.json');
  writeFileSync(path, '{"half":');
  const refuse = () => {
    throw new Error('EPERM');
  };
  // Without these the damaged file can be neither linked, copied nor renamed, so there is no way
  // to keep it before a write.
  const steps = (['linkSync', 'copyFileSync', 'renameSync'] as const).map(step =>
    vi.spyOn(fs, step).mockImplementation(refuse),
  );
  syncBuiltinESMExports();
  const points = counter('points.json');
  points.count();
  // Refusing the save is the only way left to keep the damaged bytes; the count stays in memory
  // until the flush after the mocks are gone.
  expect(points.saveAtOnce()).toBe(false);
  await keeper.flush();
  expect(readFileSync(path, 'utf8')).toBe('{"half":');
  for (const step of steps) step.mockRestore();
  syncBuiltinESMExports();
  await keeper.flush();
  expect(onDisk('points.json')).toBe(1);
});

test('lines that a crash or a full disk tore cost no other, and come once', async () => {
  const path = join(folder, 'rows.jsonl');
  // A last line without its newline, as a crash leaves it. The next append must not run on from
  // it: "hal" keeps a line of its own.
  writeFileSync(path, 'old\nhal');
  const rows = keeper.lines({ area: 'test', subject: 'streams' });
  rows.append(path, 'one');
  await rows.written();
  const append = vi.spyOn(fs.promises, 'appendFile').mockImplementationOnce(async (_, text) => {
    // All but the last three characters arrive before the error, so the next try meets a torn line
    // and must not repeat the whole ones.
    fs.appendFileSync(path, String(text).slice(0, -3));
    throw new Error('ENOSPC');
  });
  syncBuiltinESMExports();
  rows.append(path, 'two');
  rows.append(path, 'three');
  await rows.written();
  rows.append(path, 'four');
  await rows.written();
  // The failed append, and one more that brought all three lines.
  expect(append).toHaveBeenCalledTimes(2);
  expect(readFileSync(path, 'utf8')).toBe('old\nhal\none\ntwo\nthree\nfour\n');

  // What comes while the others are written has its turn.
  append.mockImplementationOnce(async (...args) => {
    rows.append(path, 'six');
    fs.appendFileSync(...(args as [string, string]));
  });
  rows.append(path, 'five');
  await rows.written();
  // The line "six" came during the write of "five", so it may need this second wait.
  await rows.written();
  expect(readFileSync(path, 'utf8')).toMatch(/four\nfive\nsix\n$/);

  rows.append(path, 'gone');
  // Takes the waiting line along with the file: "gone" must not turn up in the new one.
  await rows.remove(path);
  rows.append(path, 'anew');
  keeper.saveAtOnce();
  expect(readFileSync(path, 'utf8')).toBe('anew\n');
});

test('a drive that doesn’t answer for a moment keeps the lines that it holds', async () => {
  const path = join(folder, 'rows.jsonl');
  writeFileSync(path, 'old\n');
  const gone = () => {
    // EIO, unlike ENOENT, doesn't say that the file is missing, so its lines must not be treated
    // as absent.
    throw Object.assign(new Error('gone'), { code: 'EIO' });
  };
  vi.spyOn(fs, 'statSync').mockImplementationOnce(gone);
  vi.spyOn(fs.promises, 'appendFile').mockImplementationOnce(async () => gone());
  syncBuiltinESMExports();
  const rows = keeper.lines({ area: 'test', subject: 'chat' });
  rows.append(path, 'new');
  await rows.written();
  expect(readFileSync(path, 'utf8')).toBe('old\n');
  await rows.written();
  expect(readFileSync(path, 'utf8')).toBe('old\nnew\n');
});

test('on a disk that stays full, the newest lines alone are kept in memory', async () => {
  const path = join(folder, 'rows.jsonl');
  vi.spyOn(fs.promises, 'appendFile').mockRejectedValueOnce(new Error('ENOSPC'));
  syncBuiltinESMExports();
  const rows = keeper.lines({ area: 'test', subject: 'chat' });
  for (let row = 1; row <= 100_010; row++) rows.append(path, String(row));
  await rows.written();
  await rows.written();
  const [oldest] = readFileSync(path, 'utf8').split('\n', 1);
  // Of 100,010 lines the newest 100,000 are kept, so 1 to 10 are dropped and 11 is the oldest.
  expect([oldest, readFileSync(path, 'utf8').endsWith('\n100010\n')]).toEqual(['11', true]);
});

test('a start waits for a file that another program holds, and says so', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const path = join(folder, 'points.json');
  writeFileSync(path, '5');
  const open = vi.spyOn(fs, 'openSync').mockImplementation(() => {
    throw Object.assign(new Error('held'), { code: 'EBUSY' });
  });
  syncBuiltinESMExports();
  const tell = vi.fn();
  const free = vi.fn();
  const waiting = untilFree(folder, tell).then(free);
  // Far beyond the 30 seconds after which other codes are given up: EBUSY is waited out without
  // limit.
  await vi.advanceTimersByTimeAsync(120_000);
  // Told once, at the look where exactly 2000 ms have been waited, and not again in the looks
  // after it.
  expect(tell.mock.calls).toEqual([[path]]);
  expect(free).not.toHaveBeenCalled();
  open.mockRestore();
  syncBuiltinESMExports();
  // One more look, 200 ms later, finds the file free.
  await vi.advanceTimersByTimeAsync(200);
  await waiting;
  vi.useRealTimers();
});
