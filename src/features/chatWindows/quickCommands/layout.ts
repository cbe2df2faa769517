/*
 * Holds the rules for changing a layout. Each function returns new lists and leaves those it was
 * given alone. effectiveQuickCommands runs first and makes sure that each known action stands in
 * the layout once; the other functions then change a group or a tile by its id.
 */
import {
  makeDefaultQuickCommands,
  QUICK_COMMAND_DEFAULT_GROUPS,
  QUICK_COMMAND_KNOWN_ACTIONS,
  type QuickLayout,
  type QuickTile,
} from '#shared/settings/quickCommands.ts';

export type Category = QuickLayout['categories'][number];

const newTile = (actionId: string): QuickTile => ({
  actionId,
  hidden: false,
  label: null,
  icon: null,
  image: null,
  labelPlacement: null,
});

/** The layout with every action in it: one that is new, or whose group was deleted, stands at the end of its own. */
export function effectiveQuickCommands(saved: QuickLayout | undefined): QuickLayout {
  if (!saved?.categories) return makeDefaultQuickCommands();
  const placed = new Set<string>();
  // A filter that remembers: it runs over all groups in saved order, so of two tiles with one id
  // the earlier stays, with its looks. It must be through before the loop below asks placed what
  // is missing.
  const isFirst = ({ actionId }: QuickTile) => {
    const isKept = QUICK_COMMAND_KNOWN_ACTIONS.has(actionId) && !placed.has(actionId);
    placed.add(actionId);
    return isKept;
  };
  let categories = saved.categories.map(category => ({ ...category, tiles: category.tiles.filter(isFirst) }));
  for (const { id, name, actions } of QUICK_COMMAND_DEFAULT_GROUPS) {
    const missing = actions.filter(action => !placed.has(action)).map(newTile);
    if (missing.length === 0) continue;
    if (!categories.some(category => category.id === id))
      categories = [...categories, { id, name, tiles: [] }];
    categories = changeCategory(categories, id, ({ tiles }) => ({ tiles: [...tiles, ...missing] }));
  }
  return { ...saved, categories };
}

export const changeCategory = (
  categories: readonly Category[],
  id: string,
  change: (category: Category) => Partial<Category>,
): Category[] => {
  // Just the first group with the id is changed. For an unknown id the index is -1, and all groups
  // stay as they are.
  const index = categories.findIndex(category => category.id === id);
  return categories.map((category, at) => (at === index ? { ...category, ...change(category) } : category));
};

export const changeTile = (
  categories: readonly Category[],
  actionId: string,
  fields: Partial<QuickTile>,
): Category[] =>
  categories.map(category => ({
    ...category,
    tiles: category.tiles.map(tile => (tile.actionId === actionId ? { ...tile, ...fields } : tile)),
  }));

/** To the end of another group. */
export function moveTile(categories: readonly Category[], actionId: string, to: string): Category[] {
  // The tile itself is carried over, so its own label, icon and image survive the move. The target
  // must be a group of the list, since the tile is already out of its old one when it is added.
  const moved = categories.flatMap(({ tiles }) => tiles).filter(tile => tile.actionId === actionId);
  const without = categories.map(category => ({
    ...category,
    tiles: category.tiles.filter(tile => tile.actionId !== actionId),
  }));
  return changeCategory(without, to, ({ tiles }) => ({ tiles: [...tiles, ...moved] }));
}
