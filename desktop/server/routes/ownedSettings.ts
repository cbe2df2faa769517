import { SERVER_OWNED_PATHS, type ServerOwnedPath } from '#shared/ownedSettings.ts';
import { at, type Edit, type Place, withEdits } from '#shared/settings/edits.ts';
import { isList, itemsOf, type Members, own, toText } from '#shared/settings/rules.ts';
import type { Store } from '../../store/index.ts';

const stepsOf = (path: string) => path.split('.');
/** A list of everybody who was ever greeted is nothing to send at each greeting. */
const SENT_PATHS = SERVER_OWNED_PATHS.filter(path => path !== 'actions.userVariables');

/** A patch of whole sections without the engines' own values, except those that `edits` names. */
export function withoutOwned(patch: Members, edits: unknown): Members {
  // Older pages also name the entry that was edited.
  const kept = new Set(itemsOf(edits).map(edit => toText(isList(edit) ? edit[0] : edit)));
  const others = SERVER_OWNED_PATHS.filter(path => !kept.has(path));
  return withEdits(
    patch,
    others.map(path => ({ at: stepsOf(path) })),
  );
}

const overlap = (one: Place, other: Place) =>
  one.slice(0, other.length).every((step, index) => step === other[index]);

/**
 * The sections that edits change, as a page would send them: a key stands there by its id, and goes to no new address.
 * What engines keep for thousands of viewers comes along only where an edit is.
 */
export function editedSections({ settings, withKeyIds }: Store, edits: readonly Edit[]): Members {
  const edited = SERVER_OWNED_PATHS.filter(path => edits.some(({ at }) => overlap(at, stepsOf(path))));
  const sections = Object.fromEntries(edits.map(({ at: [name = ''] }) => [name, own(settings, name)]));
  return withEdits(withKeyIds(withoutOwned(sections, edited)), edits);
}

/** The engines' values as pages may see them; a value whose section is missing is left out. */
export function ownedValues({ settings, shown }: Store): Partial<Record<ServerOwnedPath, unknown>> {
  const found = SENT_PATHS.flatMap(path => {
    const steps = stepsOf(path);
    const value = at(settings, steps);
    const last = steps.pop()!;
    return value === undefined ? [] : [[path, shown({ [last]: value }, steps.at(-1))[last]]];
  });
  return Object.fromEntries(found);
}
