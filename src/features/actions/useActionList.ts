/*
 * Filters the actions by the search, sorts them into groups and offers the handlers that change
 * the list. Changes are handed to changeItems as functions of the current list, not as finished
 * lists. The search, the open id and the held action live in this hook. Opening an action, moving
 * one or typing a search lets go of the held one, which then goes where its new name or group puts
 * it.
 */
import { useState } from 'react';
import { searchLetters } from '#shared/searchLetters.ts';
import type { Action } from '#shared/settings/actions.ts';
import { sayPlace } from '../../components/controls/useDragReorder.ts';
import { toast } from '../../components/layers/index.ts';
import { t } from '../../i18n/index.ts';
import { useConnected } from '../../live/useConnected.ts';
import { say } from '../../services/say.ts';
import { newActionId, withNewIds } from './actions.ts';
import { type Drop, groupsOf, keyOf, moveAction, stepAction, UNGROUPED } from './groups.ts';
import { NEW_NAME } from './library/ActionRow.tsx';
import { useCollapsedGroups } from './library/useCollapsedGroups.ts';
import { useLibraryDrag } from './library/useLibraryDrag.ts';
import { inAnyChat, missingPart, type Starter } from './starters.ts';
import { useAskedAction } from './useAskedAction.ts';
import type { Library } from './useLibrary.ts';

/** Which actions the page shows, which one is open, and every way to change the list. */
export function useActionList({ items, changeItems }: Pick<Library, 'items' | 'changeItems'>) {
  const groups = useCollapsedGroups();
  const connected = useConnected();
  const [search, setSearch] = useState('');
  const [openId, showOpen] = useState('');
  /** The action that is being edited stays in its place: another name or group must not carry its editor away. */
  const [held, setHeld] = useState<{ id: string; key: string }>();

  const wanted = searchLetters(search);
  const isHeld = ({ id }: Action) => id === held?.id;
  // The held action passes any search and is sorted by the key it had at its first edit, not by
  // its present one.
  const shown = groupsOf(
    items.filter(action => isHeld(action) || searchLetters(action.name).includes(wanted)),
    action => (isHeld(action) ? held!.key : keyOf(action)),
  );

  function setOpenId(id: string) {
    showOpen(id);
    setHeld(undefined);
  }
  useAskedAction(id => {
    const action = items.find(one => one.id === id);
    if (!action) return toast(t("That action isn't there anymore"), 'info');
    // The search is cleared and the group unfolded before the action is opened, since
    // useAskedAction looks for the open row in the next frame.
    setSearch('');
    groups.collapse(keyOf(action), false);
    setOpenId(id);
  });
  function move(id: string, drop: Drop) {
    // Without this, a held action would still be drawn in its old group after the move.
    setHeld(undefined);
    changeItems(now => moveAction(now, id, drop));
    if (drop.kind === 'group') groups.collapse(drop.key, false);
  }
  const drag = useLibraryDrag(move, (id, step, name) => {
    // The step is counted in the groups as they are shown, so a search changes what the neighbours
    // are. Nothing happens when there is nowhere to go.
    const found = stepAction(shown, id, step);
    if (!found) return;
    const { moved, drop, at, count, joins } = found;
    if (joins) groups.collapse(joins, false);
    move(moved, drop);
    if (joins) say(t('Moved to {group}', { group: joins === UNGROUPED ? t('Ungrouped') : joins }));
    sayPlace(name, at, count);
  });
  const replace = (action: Action) =>
    changeItems(now => now.map(old => (old.id === action.id ? action : old)));

  function addOnTop(action: Action) {
    // Whatever hides other actions must not hide this one.
    setSearch('');
    groups.collapse(UNGROUPED, false);
    changeItems(now => [action, ...now]);
    setOpenId(action.id);
  }
  const addNew = () =>
    addOnTop({
      id: newActionId(),
      name: t(NEW_NAME),
      enabled: true,
      queue: 'concurrent',
      triggers: [],
      events: [],
    });
  function use({ build, needs }: Starter) {
    // The new action goes on top and is opened first; the notice about a part still to be put in
    // comes after.
    addOnTop(inAnyChat(build(), connected));
    if (needs)
      toast(t('Added switched off: put in {needs}, then switch it on.', { needs: t(needs) }), 'info');
  }
  function duplicate(action: Action) {
    const [copy] = withNewIds([action]);
    const named = { ...copy!, name: t('{name} (copy)', { name: action.name || t('Action') }) };
    // The copy lands right behind its original. If that has gone from the list meanwhile, nothing
    // is added.
    changeItems(now => now.flatMap(old => (old.id === action.id ? [old, named] : [old])));
    setOpenId(named.id);
  }
  function toggleOn(action: Action) {
    // Only switching on looks for a missing part. An action without the enabled field counts as
    // on, so toggling it gives false.
    const needs = action.enabled === false && missingPart(action);
    if (!needs) return replace({ ...action, enabled: action.enabled === false });
    setOpenId(action.id);
    toast(t('Put in {needs} first, then switch it on.', { needs: t(needs) }), 'info');
  }

  function edit(action: Action, next: Action) {
    // Only the first edit sets the key. If a group is retyped letter by letter, the action stays
    // under the old one throughout.
    setHeld(now => now ?? { id: action.id, key: keyOf(action) });
    replace(next);
  }
  function remove(id: string) {
    setOpenId('');
    changeItems(now => now.filter(old => old.id !== id));
  }

  return {
    groups,
    search,
    setSearch(text: string) {
      // A search typed by the streamer lets go of the edited action, so that one is filtered like
      // the others.
      setHeld(undefined);
      setSearch(text);
    },
    shown,
    openId,
    setOpenId,
    drag,
    addNew,
    use,
    duplicate,
    toggleOn,
    edit,
    remove,
  };
}
