import type { ReactNode } from 'react';
import { searchLetters } from '#shared/searchLetters.ts';
import { getLanguage, msg, t } from '../../../i18n/index.ts';

/** One place to pick: a platform to stream to, or a service for tips. */
export interface TileItem {
  id: string;
  label: string;
  /** The brand's. */
  color?: string;
  category?: string;
  orientation?: 'vertical' | 'horizontal';
  blurb?: string;
  /** In place of the usual tooltip. */
  hint?: string;
  /** In place of the usual word once it is added. */
  tag?: ReactNode;
}
export interface TileGroup {
  id: string;
  title?: string;
}

/** As the relay sorts its platforms. */
export const TILE_GROUPS: readonly TileGroup[] = [
  { id: 'popular', title: msg('Popular') },
  { id: 'more', title: msg('More places to stream') },
  { id: 'services', title: msg('Video services') },
  { id: 'custom', title: msg('Any other server') },
];
const SORTED = ['more', 'services', 'tips'];

/** What a typed word finds, in the order of the items. */
export function searchTiles<Item extends TileItem>(items: readonly Item[], typed: string): Item[] {
  const word = searchLetters(typed.trim());
  return items.filter(({ id, label, blurb = '' }) =>
    [t(label), t(blurb), id].some(text => searchLetters(text).includes(word)),
  );
}

/** The groups that have something in them. */
export function groupTiles<Item extends TileItem>(items: readonly Item[], groups: readonly TileGroup[]) {
  const byName = new Intl.Collator(getLanguage());
  return groups.flatMap(group => {
    const own = items.filter(({ category = 'more' }) => category === group.id);
    if (own.length === 0) return [];
    const isSorted = SORTED.includes(group.id);
    return {
      ...group,
      items: isSorted ? own.toSorted((a, b) => byName.compare(t(a.label), t(b.label))) : own,
    };
  });
}
