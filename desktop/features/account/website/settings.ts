import { at, type Edit, editsBetween, withEdits } from '#shared/settings/edits.ts';
import { isObject, itemsOf, type Members, membersOf, own } from '#shared/settings/rules.ts';
import { backup } from '../../../store/index.ts';
import { forWeb, fromWeb } from '../shares/actions.ts';
import { type StaysHere, staysHere, withoutOwn } from '../staysHere.ts';
import { HIDDEN_SECTIONS } from './whatWebsiteMay.ts';

const isHidden = (section: string) => HIDDEN_SECTIONS.has(section) || staysHere(section, '');

/** A profile of the chat may hold a copy of any section. */
const stays: StaysHere = (name, parent) =>
  parent === 'overrides' ? isHidden(name) || name === 'actions' : staysHere(name, parent);

const mapSections = (sections: Members, change: (value: unknown, name: string) => unknown): Members =>
  Object.fromEntries(
    Object.entries(sections)
      .filter(([name]) => !isHidden(name))
      .map(([name, value]) => [name, change(value, name)]),
  );

/** What the website sees of the settings. */
export const shownSettings = (settings: object): Members =>
  mapSections(settings as Members, (value, name) =>
    withoutOwn(name === 'actions' ? forWeb(value) : value, stays, name),
  );

/** What a save of the website may change, with all that it never saw put back: lists are replaced whole. */
export function savedSections(sent: unknown, settings: object): Members {
  // Its copy of what the engines write is old, whatever it says.
  const { _ownedEdits: _, ...sections } = membersOf(sent);
  return mapSections(sections, (value, name) => {
    const here = own(settings, name);
    const brought = withoutOwn(value, stays, name);
    if (name === 'actions') return fromWeb(here, brought);
    return backup.keepCurrentSecrets(brought, here, stays, name);
  });
}

/** Whether the website finds there what it has changed. */
function hasArrived({ at: place, to, order }: Edit, shown: Members) {
  const now = at(shown, place);
  if (order) {
    const left = itemsOf(now).map(item => own(item, 'id'));
    return (
      editsBetween(
        left.filter(id => order.includes(id as string)),
        order.filter(id => left.includes(id)),
      ).length === 0
    );
  }
  // A step of another type is none that the website may make, and what was taken out of it isn't either.
  if (to === undefined) return now === undefined && at(shown, place.slice(0, -1)) !== undefined;
  return editsBetween(now, withoutOwn(to, stays, place.at(-2))).length === 0;
}

/** What edits of the website change on this PC, and those that it may not make, by their number. */
export function savedEdits(sent: readonly Edit[], settings: object) {
  const names = sent.map(({ at: [name = ''] }) => name).filter(name => own(settings, name) !== undefined);
  const here = Object.fromEntries(names.map(name => [name, own(settings, name)]));
  function save(edits: readonly Edit[]) {
    const { actions, ...sections } = savedSections(withEdits(shownSettings(here), edits), here);
    // Of this one, the website has but a part.
    return {
      ...here,
      ...sections,
      ...(isObject(actions) && { actions: { ...membersOf(here.actions), ...actions } }),
    };
  }
  const shown = shownSettings(save(sent));
  const allowed = sent.filter(edit => hasArrived(edit, shown));
  return {
    edits: editsBetween(here, save(allowed)),
    refused: sent.flatMap((edit, index) => (allowed.includes(edit) ? [] : [index])),
  };
}

/** The answer of `GET /api/config`, and the snapshot that opens a live connection, as the website may see them. */
export function shownConfig(config: unknown): unknown {
  if (!isObject(config)) return config;
  const members = Object.entries(config).map(([name, value]) => {
    if (name === 'settings') return [name, shownSettings(membersOf(value))];
    if (!name.endsWith('Auth') || !isObject(value)) return [name, value];
    // The app's pages need the rest of it, wherever they are shown.
    const { tokens: _keys, session: _cookies, ...view } = value;
    return [name, view];
  });
  return Object.fromEntries(members);
}
