/*
 * Holds the keys of folded groups as a set in state and writes the whole set to storage with each
 * change.
 */
import { useState } from 'react';
import { isText, itemsOf } from '#shared/settings/rules.ts';
import { keepJson, recallJson } from '../../../services/stored.ts';

const KEY = 'sendaro.actions.collapsedGroups';

/** Which groups are folded away, also after the next start. */
export function useCollapsedGroups() {
  const [collapsed, setCollapsed] = useState(() => new Set(itemsOf(recallJson(KEY)).filter(isText)));
  return {
    isCollapsed: (key: string) => collapsed.has(key),
    collapse(key: string, isFolded: boolean) {
      // A copy, since React sees no change when it is given the same Set again.
      const next = new Set(collapsed);
      if (isFolded) next.add(key);
      else next.delete(key);
      setCollapsed(next);
      keepJson(KEY, [...next]);
    },
  };
}
