/*
 * Builds a tiny program file by hand, lets `setOwnUuid` write into it, and compares the result
 * byte for byte.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, test } from 'vitest';
import { setOwnUuid, uuidOf } from '../scripts/ownUuid.ts';

const folder = mkdtempSync(join(tmpdir(), 'sendaro-uuid-'));
afterEach(() => rmSync(folder, { recursive: true, force: true }));

/** A program's header and its load commands, each with its kind and its length. */
function programWith(...commands: [kind: number, length: number][]) {
  const header = Buffer.alloc(32);
  header.writeUInt32LE(0xfeedfacf);
  header.writeUInt32LE(commands.length, 16);
  const list = commands.map(([kind, length]) => {
    // Filled with 0xaa, so that a byte changed in the wrong place shows in the comparison.
    const command = Buffer.alloc(length, 0xaa);
    command.writeUInt32LE(kind);
    command.writeUInt32LE(length, 4);
    return command;
  });
  return Buffer.concat([header, ...list]);
}

test('a Mac program gets the id of its app, and nothing else of it changes', () => {
  const file = join(folder, 'Sendaro');
  const before = programWith([0x19, 72], [0x1b, 24], [0x32, 24]);
  writeFileSync(file, before);
  setOwnUuid(file, 'app.sendaro');
  // The header's 32 bytes, the first command's 72, and 8 for the second one's kind and length: the
  // id takes bytes 112 to 127, and the third command starts at 128.
  const id = 32 + 72 + 8;
  const expected = Buffer.concat([before.subarray(0, id), uuidOf('app.sendaro'), before.subarray(id + 16)]);
  expect(readFileSync(file).equals(expected)).toBe(true);

  // Without a command of kind 0x1b it must throw.
  writeFileSync(file, programWith([0x19, 72]));
  expect(() => setOwnUuid(file, 'app.sendaro')).toThrow('has no id');
});
