import { isList, isObject, own } from '#shared/settings/rules.ts';
import { type Digest, digestFrom, isSame, partsIn } from './pieces.ts';

const isOfParts = (digest: Digest) => isList(digest) || isObject(digest);

/**
 * What a PC and an account that has been in use count as agreed when they first meet: this PC's version of whatever both
 * hold, and what it has as installed. So the account's values stand, and this PC adds the entries that are missing there.
 */
export function firstAgreement(
  here: Digest,
  there: Digest | undefined,
  installed: Digest | undefined,
): Digest | undefined {
  if (there === undefined) return isSame(here, installed) ? here : undefined;
  if (!isOfParts(here) || !isOfParts(there) || isList(here) !== isList(there)) return here;
  const [theirs, unset] = [partsIn(there), partsIn(installed)];
  const agreed = [...partsIn(here)].flatMap(([name, part]): [string, Digest][] => {
    const both = firstAgreement(part, theirs.get(name), unset.get(name));
    return both === undefined ? [] : [[name, both]];
  });
  return digestFrom(agreed, isList(here));
}

/** Whether nobody has set any of it. Members that only one of two versions of the app knows tell nothing. */
export function isAsInstalled(digest: Digest, installed: Digest): boolean {
  if (isList(digest) || !isObject(digest) || !isObject(installed)) return isSame(digest, installed);
  return Object.entries(digest).every(([name, part]) => {
    const unset = own(installed, name) as Digest | undefined;
    return unset === undefined || isAsInstalled(part, unset);
  });
}
