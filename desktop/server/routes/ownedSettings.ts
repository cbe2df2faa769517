import { SERVER_OWNED_PATHS, type ServerOwnedPath } from '#shared/ownedSettings.ts';
import { type Edit, type Place, withEdits } from '#shared/settings/edits.ts';
import { isList, itemsOf, type Members, own, toText } from '#shared/settings/rules.ts';
import { requestAround, type Store } from '../../store/index.ts';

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
 * The sections that edits change. In a web request of which a part is edited, keys stand by their ids as pages see them:
 * none goes to a new address. What engines keep for thousands of viewers comes along only where an edit is.
 */
export function editedSections({ settings, shownAt }: Store, edits: readonly Edit[]): Members {
  const edited = SERVER_OWNED_PATHS.filter(path => edits.some(({ at }) => overlap(at, stepsOf(path))));
  const sections = Object.fromEntries(edits.map(({ at: [name = ''] }) => [name, own(settings, name)]));
  const requests = edits.flatMap(edit => [requestAround(edit.at)].filter(place => place !== null));
  // A request that isn't there any more takes no edit either.
  const shown = requests.map(place => ({ at: place, to: shownAt(place) }));
  return withEdits(withoutOwned(sections, edited), [...shown, ...edits]);
}

/** The engines' values as pages may see them; a value whose section is missing is left out. */
export function ownedValues({ shownAt }: Store): Partial<Record<ServerOwnedPath, unknown>> {
  const values = SENT_PATHS.map(path => [path, shownAt(stepsOf(path))] as const);
  return Object.fromEntries(values.filter(([, value]) => value !== undefined));
}
