/*
 * Starts small Node scripts through `createPrograms` and checks what its callbacks report, and in
 * which order. Lines and the end of a program land in one list, so a single comparison covers
 * content and order.
 */
import { expect, test } from 'vitest';
import { until } from '../../test/until.ts';
import { createPrograms } from './programs.ts';

const programs = createPrograms();
function run(script: string, program = process.execPath) {
  // Output lines are kept as plain strings, error lines as `{ line }` and the end as an object,
  // which tells them apart.
  const heard: unknown[] = [];
  const running = programs.run(program, ['-e', script], {
    name: 'test',
    onLine: line => void heard.push(line),
    onErrorLine: line => void heard.push({ line }),
    onEnd: end => void heard.push(end),
  });
  return { heard, running };
}

test('output comes in whole lines, and the end after the last of them', async () => {
  // "tw" and "o" arrive in separate chunks and must join to "two"; "three" has no line break and
  // comes out only when the stream ends.
  const { heard } = run(`
    process.stdout.write('one\\r\\ntw');
    setTimeout(() => { process.stdout.write('o\\nthree'); process.exitCode = 3; }, 50);`);
  await until(() => heard.length === 4);
  expect(heard).toEqual(['one', 'two', 'three', { code: 3 }]);
});

test('one that was ended is not heard any more', async () => {
  const { heard, running } = run(
    "process.on('SIGTERM', () => { console.log('last words'); process.exit(); }); console.log('up'); setInterval(() => {}, 1000);",
  );
  // Once "up" is heard the SIGTERM handler is in place, so the script does print its last words,
  // and `end` has to drop them along with the end report.
  await until(() => heard.length > 0);
  await running.end();
  expect(heard).toEqual(['up']);
});

test('one that is not there tells why', async () => {
  const { heard, running } = run('', 'no-such-program');
  await until(() => heard.length > 0);
  expect(heard).toEqual([{ code: null, failure: expect.stringContaining('ENOENT') }]);
  await running.end();
});

test('what one prints can be another one’s input', async () => {
  const heard: unknown[] = [];
  const reader = programs.run(process.execPath, ['-e', 'process.stdin.pipe(process.stdout)'], {
    name: 'test',
    farewell: '',
    onLine: line => void heard.push(line),
    onEnd: end => void heard.push(end),
  });
  // When this one's output ends, the pipe closes the reader's input, and the reader then exits by
  // itself with 0.
  programs.run(process.execPath, ['-e', "console.log('one')"], {
    name: 'test',
    output: reader.input!,
    onEnd() {},
  });
  await until(() => heard.length === 2);
  expect(heard).toEqual(['one', { code: 0 }]);
});
