/** Where the keys stand: square, as many beside each other as have room. */
export const DECK_GAP = 8;
export const DECK_MIN_KEY = 58;
/** How near to the middle of a cell a dragged key has to be, in parts of a key: at its edge two keys would take turns. */
const NEAR = 0.38;

export interface Grid {
  columns: number;
  size: number;
}

export function gridOf(width: number): Grid {
  const columns = Math.max(2, Math.floor((width + DECK_GAP) / (DECK_MIN_KEY + DECK_GAP)));
  return { columns, size: width > 0 ? (width - DECK_GAP * (columns - 1)) / columns : DECK_MIN_KEY };
}

export const cellPlace = (index: number, { columns, size }: Grid) => ({
  x: (index % columns) * (size + DECK_GAP),
  y: Math.floor(index / columns) * (size + DECK_GAP),
});

/** The cell that the middle of a dragged key means; null between two of them. */
export function cellUnder(x: number, y: number, { columns, size }: Grid): number | null {
  const step = size + DECK_GAP;
  const column = Math.min(columns - 1, Math.max(0, Math.floor(x / step)));
  const row = Math.max(0, Math.floor(y / step));
  const isNear = (at: number, cell: number) => Math.abs(at - (cell * step + size / 2)) <= NEAR * size;
  return isNear(x, column) && isNear(y, row) ? row * columns + column : null;
}

export function movedTo<Item>(list: readonly Item[], item: Item, index: number): Item[] {
  const others = list.filter(one => one !== item);
  return others.toSpliced(Math.min(index, others.length), 0, item);
}
