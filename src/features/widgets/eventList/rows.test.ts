/*
 * Checks the row rules without drawing anything: which messages become rows, how long the list
 * grows, and when test events and samples appear. `say` sends a message through `rowOf` and
 * `withRow`, as the overlay does for a live one.
 */
import { expect, test } from 'vitest';
import type { ShownMessage } from '#shared/contract/hub.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { event } from '../../../../test/hub.ts';
import { type EventRow, rowOf, wantedRows, withRow } from './rows.ts';

function say(rows: readonly EventRow[], eventClass: string, rest: object = {}) {
  const row = rowOf({ ...event('any'), eventClass, ...rest } as ShownMessage);
  // A refused message returns the same array, which lets the tests use `toBe` to prove that
  // nothing was touched.
  return row ? withRow(rows, row) : rows;
}

test('the list takes supporters only, and never more than it can hold', () => {
  const one = say([], 'raid', { value: 128, user: ' Ann ' });
  expect(one).toMatchObject([{ user: 'Ann', detail: '128', quantity: 1 }]);
  expect(say(one, 'like')).toBe(one);
  expect(say(one, 'follow', { user: ' ' })).toBe(one);
  expect(say(one, 'follow', { kind: 'chat' })).toBe(one);
  let rows: readonly EventRow[] = [];
  for (let count = 0; count < 45; count++) rows = say(rows, 'cheer', { user: `viewer ${count}` });
  // Viewers 0 to 44 make 45 rows; the cut at 40 drops the oldest five, 0 to 4.
  expect([rows.length, rows[0]!.user]).toEqual([40, 'viewer 44']);
});

test('tests stay off the stream in Live mode, and a preview without support shows examples', () => {
  const { types } = DEFAULTS.settings.eventList;
  const tried = say([], 'cheer', { simulated: true });
  const shown = (rows: readonly EventRow[], where: { isLive?: boolean; isPreview?: boolean }, off = {}) => {
    const found = wantedRows(
      rows,
      { types: { ...types, ...off } },
      { isLive: false, isPreview: false, ...where },
    );
    return [found.rows.length, found.hasSamples];
  };
  expect(shown(tried, { isLive: true })).toEqual([0, false]);
  expect(shown(tried, {})).toEqual([1, false]);
  // One test cheer plus all six samples.
  expect(shown(tried, { isLive: true, isPreview: true })).toEqual([7, true]);
  // The cheer is filtered out, and so are two of the six samples, which leaves four.
  expect(shown(tried, { isPreview: true }, { cheer: false, raid: false })).toEqual([4, true]);
  expect(shown(say(tried, 'follow'), { isPreview: true })).toEqual([2, false]);
});
