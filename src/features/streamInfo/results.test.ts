import { expect, test } from 'vitest';
import { readResults } from './results.ts';

test('each channel that refused has a line of its own, and says why in plain words', () => {
  const scope = 'Missing scope: channel:manage:broadcast';
  const { lines, summary } = readResults({
    twitch: { ok: true, updated: ['title'], also: [{ name: 'Second', error: scope }] },
    kick: { ok: false, error: 'UND_ERR_SOCKET' },
  });
  expect(lines.map(({ name, ok }) => [name, ok])).toEqual([
    ['Second (Twitch)', false],
    ['Kick', false],
    ['Twitch', true],
  ]);
  expect(summary.ok).toBe(false);
  expect(summary.text).not.toMatch(/scope:|UND_ERR/);
});
