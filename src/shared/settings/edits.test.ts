/*
 * Checks that editsBetween and withEdits belong together: the edits found between two trees,
 * applied to the first, give the second. The last test applies two sets of edits made from the
 * same list.
 */
import { expect, test } from 'vitest';
import { editsBetween, withEdits } from './edits.ts';

/**
 * One record per letter, so 'aa' makes two records with the same id.
 */
const records = (text: string) => [...text].map(id => ({ id, name: id }));
const ids = (list: { id: string }[]) => list.map(({ id }) => id).join('');

test.each([
  ['a member', { a: 1, b: { c: 1, d: 2 } }, { a: 1, b: { c: 3 } }, 2],
  ['a list without ids', { list: ['a', 'b'] }, { list: ['b'] }, 1],
  ['records', { list: records('abcd') }, { list: [...records('dxa'), { id: 'c', name: 'new' }] }, 4],
  ['the first record', { list: [] }, { list: records('a') }, 1],
  ['two records with one id', { list: records('aa') }, { list: records('ba') }, 1],
  ['another kind of value', { a: [], b: { c: 1 }, d: null }, { a: {}, b: 'text', d: 0 }, 3],
  ['names that every object has', {}, JSON.parse('{"__proto__":{"wins":1},"constructor":2}'), 2],
])('%s: the edits make of one tree the other, and change neither', (_, before, after, count) => {
  // Taken as text beforehand, so that a change made in place would show. Comparing text also
  // checks the order of keys.
  const [old, next] = [JSON.stringify(before), JSON.stringify(after)];
  const edits = editsBetween(before, after);
  expect(edits).toHaveLength(count);
  // The edits go through JSON first, so they must survive being saved or sent.
  expect(JSON.stringify(withEdits(before, JSON.parse(JSON.stringify(edits))))).toBe(next);
  expect(JSON.stringify(before)).toBe(old);
  expect(editsBetween(after, JSON.parse(next))).toEqual([]);
});

test('of two who edit one list at once, both are heard; a deleted record stays deleted', () => {
  const list = records('abcd');
  const [a, b, c, d] = list as [(typeof list)[0], (typeof list)[0], (typeof list)[0], (typeof list)[0]];
  const mine = editsBetween(list, [d, a, { ...b, name: 'mine' }, c, ...records('x')]);
  const other = editsBetween(list, [...records('y'), a, { ...c, name: 'other' }, d]);
  // The other's deletion of b comes first, so my new name for b finds no record and doesn't bring
  // it back.
  const both = withEdits(withEdits(list, other), mine);
  expect(ids(both)).toBe('ydacx');
  expect(both.find(({ id }) => id === 'c')).toMatchObject({ name: 'other' });
  // An edit inside a record that is gone returns the very same list, not a copy.
  expect(withEdits(list, [{ at: ['gone', 'name'], to: 'x' }])).toBe(list);
});
