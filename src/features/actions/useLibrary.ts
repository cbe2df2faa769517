/*
 * Reads the stored actions into their checked form and offers two ways to change them, for the
 * whole section or just its items.
 */
import { useMemo } from 'react';
import type { Action } from '#shared/settings/actions.ts';
import type { Settings } from '#shared/settings/index.ts';
import { useAppWindow, useSetting } from '../../live/index.tsx';
import { readActions } from './actions.ts';

type Section = Omit<Settings['actions'], 'items'> & { items: Action[] };

/** The streamer's actions with all that belongs to them, and how they change. */
export function useLibrary() {
  const { updateSetting } = useAppWindow();
  const stored = useSetting('actions');
  const section = useMemo<Section>(() => ({ ...stored, items: readActions(stored.items) }), [stored]);

  // The edit gets the section as it is at the time of the update, with its items read anew, and
  // what it returns is laid over the stored one.
  const change = (edit: (now: Section) => Partial<Section>) =>
    updateSetting('actions', now => ({ ...now, ...edit({ ...now, items: readActions(now.items) }) }));
  return {
    ...section,
    change,
    changeItems: (edit: (items: Action[]) => Action[]) => change(({ items }) => ({ items: edit(items) })),
  };
}
export type Library = ReturnType<typeof useLibrary>;
