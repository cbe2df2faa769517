import { SERVER_OWNED_PATHS, type ServerOwnedPath } from '#shared/ownedSettings.ts';
import { at, type Edit, withEdits } from '#shared/settings/edits.ts';
import { isList, itemsOf, type Members, own, toText } from '#shared/settings/rules.ts';
import { maskSecrets } from '../../store/index.ts';

const stepsOf = (path: string) => path.split('.');
/** A list of everybody who was ever greeted is nothing to send at each greeting. */
const SENT_PATHS = SERVER_OWNED_PATHS.filter(path => path !== 'actions.userVariables');

function readEdit(sent: unknown): Edit {
  const order = own(sent, 'order');
  return {
    at: itemsOf(own(sent, 'at')).map(toText),
    to: own(sent, 'to'),
    order: isList(order) ? order.map(toText) : undefined,
  };
}

/** The edits of a save. Without a place, one would replace all settings. */
export const readEdits = (body: unknown): Edit[] =>
  itemsOf(own(body, 'edits'))
    .map(readEdit)
    .filter(({ at }) => at.length > 0);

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

/** Masks the keys of a request whose address is edited: the store fills them in for the address they were saved for. */
const maskKeysFor = (settings: object, edits: readonly Edit[]): Edit[] =>
  edits
    .filter(({ at: place }) => place.at(-1) === 'url')
    .map(({ at: place }) => {
      const request = place.slice(0, -1);
      return { at: request, to: maskSecrets(at(settings, request), place.at(-3)) };
    });

/** The sections that edits change. What engines keep for thousands of viewers comes along only where an edit is. */
export function editedSections(settings: object, edits: readonly Edit[]): Members {
  const edited = withEdits(settings, [...maskKeysFor(settings, edits), ...edits]);
  const isEdited = (path: string) => at(edited, stepsOf(path)) !== at(settings, stepsOf(path));
  const sections = edits.map(({ at: [name = ''] }) => [name, own(edited, name)]);
  return withoutOwned(Object.fromEntries(sections), SERVER_OWNED_PATHS.filter(isEdited));
}

/** The engines' values as pages may see them; a value whose section is missing is left out. */
export function ownedValues(settings: object): Partial<Record<ServerOwnedPath, unknown>> {
  const found = SENT_PATHS.flatMap(path => {
    const steps = stepsOf(path);
    const value = at(settings, steps);
    const last = steps.pop()!;
    return value === undefined ? [] : [[path, maskSecrets({ [last]: value }, steps.at(-1))[last]]];
  });
  return Object.fromEntries(found);
}
