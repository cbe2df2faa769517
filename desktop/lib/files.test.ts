/*
 * Tries the whole-file writers and the JSON reader on a real disk, in a temporary folder made for
 * each test and deleted after it. Trouble is real where it can be, as with a child process that
 * kills itself in mid-write, or comes from swapped fs functions. Several tests end by listing the
 * folder, since a temporary file left there is a failure too.
 */
import { spawnSync } from 'node:child_process';
import fs, { mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { copyOf, readJson, removeLeftovers, writeJson, writeJsonSync, writeWhole } from './files.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'files-'));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

test('a reader in the middle of many writes always finds one whole version', async () => {
  const path = join(folder, 'new', 'state.json');
  const version = (n: number) => ({ n, filler: 'x'.repeat(200_000) });
  // Written synchronously, so the folder and a first version exist before the loop below reads.
  writeJsonSync(path, version(0));

  let writing = true;
  // Twenty writes at once, each through its own temporary file, may finish in any order: wholeness
  // is checked, not which version wins.
  const writes = Promise.all(Array.from({ length: 20 }, (_, n) => writeJson(path, version(n)))).finally(
    () => {
      writing = false;
    },
  );
  while (writing) {
    expect(JSON.parse(readFileSync(path, 'utf8')).filler).toHaveLength(200_000);
    // Lets the writes go on; a loop that never yields would starve them and never end.
    await new Promise(setImmediate);
  }
  await writes;
  expect(readdirSync(join(folder, 'new'))).toEqual(['state.json']);
});

test('a write that fails keeps the old version and leaves nothing behind', async () => {
  const path = join(folder, 'state.json');
  await writeJson(path, { good: true });
  // Neither text nor bytes, so it is taken for blocks and fails when iterated, with the temporary
  // file already open.
  await expect(writeWhole(path, { not: 'text' } as never)).rejects.toThrow();
  expect(readJson(path, 'test')).toEqual({ good: true });
  expect(readdirSync(folder)).toEqual(['state.json']);
});

test('chat goes on while a large file is put together', async () => {
  const path = join(folder, 'state.json');
  let turns = 0;
  const count = () => {
    turns++;
    chat = setImmediate(count);
  };
  let chat = setImmediate(count);
  const before: number[] = [];
  function* content() {
    for (let step = 0; step < 5; step++) {
      before.push(turns);
      yield Buffer.alloc(0);
    }
    yield Buffer.from('5');
  }
  await writeWhole(path, content());
  clearImmediate(chat);
  // Five different counts mean that the event loop turned between the steps; a repeated one would
  // mean two steps in one turn.
  expect(new Set(before).size).toBe(5);
  expect(readFileSync(path, 'utf8')).toBe('5');
});

test('the next start removes what a killed write left behind, and nothing else', async () => {
  // The kill comes when the second block is asked for, with the first one written. No finally or
  // catch runs after SIGKILL, so the temporary file stays.
  const write = `
    import { writeWhole } from ${JSON.stringify(join(import.meta.dirname, 'files.ts'))};
    function* content() { yield Buffer.alloc(10); process.kill(process.pid, 'SIGKILL'); yield Buffer.alloc(10); }
    await writeWhole(${JSON.stringify(join(folder, 'videos', 'a.webm'))}, content());`;
  spawnSync(process.execPath, ['--input-type=module', '-e', write]);
  expect(readdirSync(join(folder, 'videos'))).toHaveLength(1);
  // Ends in .tmp, but without eight hex digits or bak before that, so LEFTOVER passes it over.
  writeFileSync(join(folder, 'videos', 'streamer.tmp'), '');
  removeLeftovers(folder);
  expect(readdirSync(join(folder, 'videos'))).toEqual(['streamer.tmp']);
});

/** As a virus scanner does on Windows: nobody may move or remove the file, by whichever of its names. */
function hold(path: string) {
  const { renameSync, rmSync: remove } = fs;
  // Hard links share one inode, so this recognises the file under its second name as well.
  const { ino } = statSync(path);
  const refuseHeld = (...paths: fs.PathLike[]) => {
    if (paths.some(one => statSync(one, { throwIfNoEntry: false })?.ino === ino))
      throw Object.assign(new Error('held'), { code: 'EPERM' });
  };
  fs.renameSync = (from, to) => {
    refuseHeld(from, to);
    renameSync(from, to);
  };
  fs.rmSync = (one, options) => {
    refuseHeld(one);
    remove(one, options);
  };
  // Named imports of node:fs, as in files.ts, see the replaced functions only after this.
  syncBuiltinESMExports();
  return () => {
    Object.assign(fs, { renameSync, rmSync: remove });
    syncBuiltinESMExports();
  };
}

test('a file that another program holds gathers no copies, and keeps the version before', () => {
  const path = join(folder, 'state.json');
  const save = (version: number) => writeJsonSync(path, { version }, { copy: copyOf(path), tries: 3 });
  [1, 2].forEach(save);
  const letGo = hold(path);
  try {
    for (const version of [3, 4]) expect(() => save(version)).toThrow('held');
    // The file, its copy, and state.json.bak.tmp, a link to the held file that can't be removed.
    // Its fixed name is why version 4 adds no fourth.
    expect(readdirSync(folder)).toHaveLength(3);
  } finally {
    letGo();
  }
  save(5);
  expect(readdirSync(folder)).toEqual(['state.json', 'state.json.bak']);
  // Versions 3 and 4 never took their place, so 2 is the one before 5.
  expect([path, copyOf(path)].map(one => readJson(one, 'test'))).toEqual([{ version: 5 }, { version: 2 }]);
});

test('a file that holds secrets is readable by its owner only', async () => {
  const path = join(folder, 'key');
  await writeWhole(path, 'secret', { mode: 0o600 });
  if (process.platform !== 'win32') expect(statSync(path).mode & 0o777).toBe(0o600);
});

test('a damaged file is set aside, so that the next write destroys nothing', async () => {
  const path = join(folder, 'state.json');
  writeFileSync(path, '{"half":');
  // Broken JSON with no copy beside it: the file is renamed and the answer is null.
  expect(readJson(path, 'test')).toBeNull();
  await writeJson(path, { fresh: true });
  const aside = readdirSync(folder).find(name => name.endsWith('.bak'));
  expect(readFileSync(join(folder, aside ?? 'missing'), 'utf8')).toBe('{"half":');
});
