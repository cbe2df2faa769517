/*
 * Runs tryChange on a hand-made slice, once with a save that answers and once with one that
 * returns null.
 */
import { expect, test } from 'vitest';
import { tryChange } from './tryChange.ts';

test('a change shows at once, and what could not be saved goes back without touching what is newer', async () => {
  let value = { enabled: false, key: '' };
  const slice = {
    now: () => value,
    set(next: typeof value) {
      value = next;
    },
  };

  const saved = tryChange(slice, { key: 'secret' }, async () => ({ key: 'se••••' }));
  expect(value.key).toBe('secret');
  expect([await saved, value]).toEqual([true, { enabled: false, key: 'se••••' }]);

  const refused = tryChange(slice, { enabled: true, key: 'other' }, async () => null);
  // Changes key while the save is pending: it no longer equals the patch's value, so only enabled
  // goes back.
  value = { ...value, key: 'newer' };
  expect([await refused, value]).toEqual([false, { enabled: false, key: 'newer' }]);
});
