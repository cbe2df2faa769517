/*
 * Builds the app and searches its finished style sheets as text, because the build decides which
 * syntax reaches the browser.
 */
import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { built } from './build.ts';

test('the browser of OBS 28 reads every sheet: no rule in another one, and a plain form of what is newer', async () => {
  const folder = join(await built('app'), 'dist', 'assets');
  const sheets = globSync('*.css', { cwd: folder }).map(name => readFileSync(join(folder, name), 'utf8'));
  const alerts = sheets.find(sheet => sheet.includes('.alert-platform'))!;
  // Finds an `&` that opens a rule, as in `.a{&:hover{}}`, but not one inside an address like
  // `?a=1&b=2`.
  expect(sheets.filter(sheet => /[{};]&/.test(sheet))).toEqual([]);
  expect(alerts).toContain('.alert-platform{background:#0b0b10}');
  const all = sheets.join('');
  expect(all).toContain('@supports not (rotate:1deg){.jump-to-newest{transform:translate(-50%)}}');
  expect(all).toContain('.window-scroll::-webkit-scrollbar{display:none}');
});
