/*
 * Checks how actions are grouped, dropped, renamed and removed. Short strings are turned into
 * actions by made, and results back into strings by told, so one comparison covers both order and
 * group.
 */
import { expect, test } from 'vitest';
import { readActions } from './actions.ts';
import { type Drop, groupsOf, moveAction, removeGroup, renameGroup, UNGROUPED } from './groups.ts';

/** "a:X" is the action a in the group X. */
const made = (...names: string[]) =>
  readActions(
    names.map(name => {
      // "a" has no second part, so its group is undefined here; after readActions, told prints it
      // as "a:".
      const [id, group] = name.split(':');
      return { id, group };
    }),
  );
const told = (actions: ReturnType<typeof made>) => actions.map(({ id, group }) => `${id}:${group}`).join(' ');

test('groups stand in the order of their first actions, and what has none comes last', () => {
  const groups = groupsOf(made('a', 'b:X', 'c:Y', 'd:X'));
  expect(groups.map(({ key, actions }) => [key, actions.map(({ id }) => id).join('')])).toEqual([
    ['X', 'bd'],
    ['Y', 'c'],
    [UNGROUPED, 'a'],
  ]);
});

const row = (id: string, position: 'above' | 'below'): Drop => ({ kind: 'row', id, position });
// Taking b out of its group puts it behind c, the last action without a group, and not at the end
// of the list. A drop beside a missing row changes nothing.
test.each<[string, string, Drop, string]>([
  ['above another', 'c', row('a', 'above'), 'c: a: b:X d:X'],
  ['below another, into its group', 'a', row('b', 'below'), 'b:X a:X c: d:X'],
  ['onto a group', 'a', { kind: 'group', key: 'X' }, 'b:X c: d:X a:X'],
  ['out of its group', 'b', { kind: 'group', key: UNGROUPED }, 'a: c: b: d:X'],
  ['beside one that is gone', 'a', row('z', 'above'), 'a: b:X c: d:X'],
])('an action is dropped %s', (_, id, drop, after) => {
  expect(told(moveAction(made('a', 'b:X', 'c', 'd:X'), id, drop))).toBe(after);
});

test('a group takes its look along to a new name, and leaves nothing behind', () => {
  // Y has a look but no actions, and it has to survive every change to X.
  const library = { items: made('a', 'b:X'), groupMeta: { X: { icon: 'Star' }, Y: {} } };
  const renamed = renameGroup(library, 'X', ' Z ');
  expect([told(renamed.items), renamed.groupMeta]).toEqual(['a: b:Z', { Y: {}, Z: { icon: 'Star' } }]);
  // Dissolving keeps b and drops only the look of X, whereas removeGroup below takes b away too.
  const dissolved = renameGroup(library, 'X', '');
  expect([told(dissolved.items), dissolved.groupMeta]).toEqual(['a: b:', { Y: {} }]);
  expect(told(renameGroup(library, UNGROUPED, 'New').items)).toBe('a:New b:X');
  expect(told(removeGroup(library, 'X').items)).toBe('a:');
});
