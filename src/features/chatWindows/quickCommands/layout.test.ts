/*
 * Checks that a layout stays complete however it was saved, that a tile can change its group, and
 * that the actions here and the ids known to the settings are the same set.
 */
import { expect, test } from 'vitest';
import { makeDefaultQuickCommands, QUICK_COMMAND_KNOWN_ACTIONS } from '#shared/settings/quickCommands.ts';
import { QUICK_ACTIONS } from './actions.ts';
import { effectiveQuickCommands, moveTile } from './layout.ts';

/**
 * Boils a layout down to its action ids by group, such as { music: ['songs-toggle', 'skip-track']
 * }, so that looks don't matter to a comparison.
 */
const actionsOf = ({ categories }: ReturnType<typeof effectiveQuickCommands>) =>
  Object.fromEntries(categories.map(({ id, tiles }) => [id, tiles.map(({ actionId }) => actionId)]));

test('no saved layout can lose an action', () => {
  const { categories } = makeDefaultQuickCommands();
  const music = categories.find(({ id }) => id === 'music')!;
  const songs = music.tiles[0]!;
  // A known tile, an unknown one and a duplicate: just the first may stay.
  const tiles = [{ ...songs, hidden: true }, { ...songs, actionId: 'gone' }, songs];
  const own = { id: 'own', name: 'Mine', tiles };
  const layout = effectiveQuickCommands({
    labelPlacement: 'hidden',
    categories: [own, ...categories.filter(one => one !== music)],
  });
  // skip-track was nowhere in the saved layout, so its default group is made again, at the end,
  // for it alone.
  expect(actionsOf(layout)).toMatchObject({ own: ['songs-toggle'], music: ['skip-track'] });
  expect(layout.categories.at(-1)?.id).toBe('music');
  expect(effectiveQuickCommands(undefined)).toEqual(makeDefaultQuickCommands());
});

test('a tile moves to the end of another group', () => {
  const { categories } = makeDefaultQuickCommands();
  const moved = actionsOf({ labelPlacement: 'bottom', categories: moveTile(categories, 'test', 'music') });
  expect(moved).toMatchObject({ music: ['songs-toggle', 'skip-track', 'test'], stream: ['prod-toggle'] });
});

test('every action of a layout has its tile', () => {
  expect(new Set(Object.keys(QUICK_ACTIONS))).toEqual(QUICK_COMMAND_KNOWN_ACTIONS);
});
