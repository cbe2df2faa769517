/*
 * Checks that fillTemplatePreview fills both token forms whatever their case, empties unknown
 * names, `constructor` included, and prefers the caller's own sample.
 */
import { expect, test } from 'vitest';
import { fillTemplatePreview } from './templatePreview.ts';

test.each([
  ['{User} got {track}', 'Robin got '],
  ['{random.5-15}', '57'],
  ['[{constructor}{unheard}]', '[]'],
  ['$(count) songs, $( touser @x )', '42 songs, Friend'],
  ['{args} for {user}', 'a clip for Robin'],
  ['', ''],
])('"%s" reads "%s"', (template, shown) => {
  expect(fillTemplatePreview(template, { args: 'a clip' })).toBe(shown);
});
