/*
 * Pins down which "<3" becomes a heart and which keeps a lookalike of its sign.
 */
import { expect, it } from 'vitest';
import { titleForYoutube } from './title.ts';

it.each([
  ['I <3 you <333', 'I ❤ you ❤'],
  ['Any% in <30 minutes', 'Any% in ‹30 minutes'],
  ['<3.5 hours, <3h -> go', '‹3.5 hours, ‹3h -› go'],
])('writes "%s" as YouTube takes it', (title, taken) => {
  expect(titleForYoutube(title)).toBe(taken);
});
