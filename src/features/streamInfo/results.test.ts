/*
 * Checks how readResults turns the server's answers into lines and a summary.
 */
import { expect, test } from 'vitest';
import { readResults } from './results.ts';

test('each channel that refused has a line of its own, and says why in plain words', () => {
  const scope = 'Missing scope: channel:manage:broadcast';
  const { lines, summary } = readResults({
    twitch: { ok: true, updated: ['title'], also: [{ name: 'Second', error: scope }] },
    kick: { ok: false, error: 'UND_ERR_SOCKET' },
  });
  // Twitch itself went through, yet its second channel fails on a line of its own. Refusals come
  // first, each group in platform order.
  expect(lines.map(({ name, ok }) => [name, ok])).toEqual([
    ['Second (Twitch)', false],
    ['Kick', false],
    ['Twitch', true],
  ]);
  expect(summary.ok).toBe(false);
  // A title kept for later replaces the "updated" words; the cut is added to either.
  const { lines: done } = readResults({
    youtube: { ok: true, updated: ['title'], cutTo: 100, isForNext: true },
    kick: { ok: true, updated: ['title'], cutTo: 140 },
  });
  expect(done.map(({ text }) => text)).toEqual([
    'kept for your next stream, title cut to 100 characters',
    'updated title, title cut to 140 characters',
  ]);
  expect(summary.text).not.toMatch(/scope:|UND_ERR/);
});
