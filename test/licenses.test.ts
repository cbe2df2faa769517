/*
 * Checks the license notices in two places: in the built `licenses.txt`, and in `noticesOf`, which
 * has to throw for a library it can't accept.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { noticesOf } from '../scripts/licenses/index.ts';
import { built } from './build.ts';

it('every font and library of a release is named with its license', async () => {
  const text = readFileSync(join(await built('app'), 'dist', 'licenses.txt'), 'utf8');
  const { dependencies } = JSON.parse(readFileSync('package.json', 'utf8'));
  // Libraries of libraries travel along too.
  const names = [...Object.keys(dependencies), 'axios', '@bufbuild/protobuf'];
  // A name counts only at the start of a line and with a blank after it, so being part of a longer
  // name isn't enough.
  expect(names.filter(name => !text.includes(`\n${name} `))).toEqual([]);
  expect(text).toMatch(/^mediabunny .*\n\nSource: https:\/\/.*mediabunny\n/m);
});

it('a license that nobody has read, or none at all, stops the build', () => {
  const library = { name: 'chat-lib', version: '2.4.2', text: 'Anybody may use it.' };
  const build = (identifier?: string, more = {}) =>
    noticesOf([{ ...library, identifier, ...more }], ['FFmpeg: LGPL']);
  expect(build('(MIT AND ISC)')).toContain('FFmpeg: LGPL');
  // With AND both licenses apply, so MIT doesn't carry the other one through.
  for (const identifier of ['AGPL-3.0', '(MIT AND AGPL-3.0-only)', undefined]) {
    expect(() => build(identifier)).toThrow('chat-lib 2.4.2');
  }
  expect(() => build('MIT', { text: '' })).toThrow('chat-lib 2.4.2 has no license text');
});
