/*
 * Runs one save of mixed good and bad values through sanitizeCensor and compares the whole result.
 */
import { expect, test } from 'vitest';
import { sanitizeCensor } from './censor.ts';

test('a censor save keeps what is valid, and rows that are still being typed', () => {
  const presets = [
    {
      id: 'my list!',
      rules: [{ from: '', to: null }, { from: 'heck', blockSimilar: true }, { blockSimilar: false }, 5],
    },
    { id: '!!' },
  ];
  // The numeric enabled and the unknown mode are left out, not reset to their defaults; the second
  // preset goes because nothing of '!!' survives in its id.
  expect(
    sanitizeCensor({ enabled: 1, mode: 'stars', censorChar: '#!', activePresetId: '', presets }),
  ).toEqual({
    censorChar: '#',
    activePresetId: '',
    presets: [
      {
        id: 'mylist',
        name: 'mylist',
        builtin: false,
        rules: [
          { from: '', to: '' },
          { from: 'heck', to: '' },
          { from: '', to: '', blockSimilar: false },
        ],
      },
    ],
  });
});
