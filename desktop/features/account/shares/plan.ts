import {
  type Digest,
  digestFrom,
  digestOf,
  fromParts,
  hasEntries,
  isSame,
  type Parts,
  partsIn,
  partsOf,
  placeOf,
} from './pieces.ts';

interface Terms {
  /** When a part last changed here, and when anything of all did there. */
  changedHere: (path: string) => number;
  changedThere: number;
  /** The streamer lets other places change this PC. */
  mayTake?: boolean;
  /**
   * Whether a part was like this here until a moment ago. Two PCs may read the account before either writes to it: the
   * later one puts back what the other has changed, unheard.
   */
  wasBefore?: (path: string, part: Digest | string[] | undefined) => boolean;
  /** What was put back so is changed once more. Where two PCs both insist, one has to give way. */
  insists?: boolean;
}

interface Sides extends Terms {
  /** What this PC has, and what the account has. */
  here: unknown;
  there: unknown;
  /** What both last agreed on. The defaults stand in for it: what equals them was set by nobody. */
  agreed: Digest | undefined;
}

export interface Plan {
  /** What each side should hold. */
  here: unknown;
  there: unknown;
  /** What both have then agreed on. */
  agreed: Digest | undefined;
  /** There is something new for this PC, and for the account. */
  takes: boolean;
  sends: boolean;
}

interface Spot {
  place: string;
  path: string;
  /** Of a list: it may be deleted. */
  isEntry: boolean;
}

const isNewerThere = ({ changedHere, changedThere }: Terms, path: string) =>
  changedThere >= changedHere(path);

const never = () => false;

/** Whose value counts. Null where both stay as they are. */
function winnerOf({ path, isEntry }: Spot, terms: Terms, mine?: Digest, theirs?: Digest, before?: Digest) {
  const { mayTake = true, insists = true, wasBefore = never } = terms;
  // Nobody deletes a member: one side doesn't know it.
  const isUnknown = !isEntry && (mine === undefined || theirs === undefined);
  if (isUnknown && isSame(mine ?? theirs, before)) return null;
  const isOld = isSame(theirs, before);
  if (insists && !isOld && wasBefore(path, theirs)) return 'here';
  if (isSame(mine, before)) return mayTake ? 'there' : null;
  if (isOld) return insists || !mayTake ? 'here' : 'there';
  const isTheirs = mine === undefined || (theirs !== undefined && isNewerThere(terms, path));
  if (isTheirs && mayTake) return 'there';
  // What was changed there is not deleted from here.
  return mine === undefined ? null : 'here';
}

function planWhole(here: unknown, there: unknown, spot: Spot, terms: Terms, before?: Digest): Plan {
  const [mine, theirs] = [here, there].map(value =>
    value === undefined ? undefined : digestOf(value, spot.place),
  );
  const nothing = { here, there, takes: false, sends: false };
  if (isSame(mine, theirs)) return { ...nothing, agreed: mine };
  const winner = winnerOf(spot, terms, mine, theirs, before);
  if (winner === 'there') return { ...nothing, here: there, agreed: theirs, takes: true };
  // Until the account has it, nobody has agreed.
  if (winner === 'here') return { ...nothing, there: here, agreed: before, sends: true };
  return { ...nothing, there: spot.isEntry ? there : (there ?? here), agreed: before };
}

/** Whether a list stands in the account's order. */
function isTheirOrder(path: string, terms: Terms, mine: string[], theirs: string[], before: string[]) {
  const { insists = true, wasBefore = never } = terms;
  if (insists && (isSame(theirs, before) || wasBefore(path, theirs))) return false;
  if (isSame(mine, before)) return true;
  const known = new Set(before);
  const isMoved = (names: string[]) => {
    const left = new Set(names);
    return !isSame(
      names.filter(name => known.has(name)),
      before.filter(name => left.has(name)),
    );
  };
  return isMoved(mine) === isMoved(theirs) ? isNewerThere(terms, path) : isMoved(theirs);
}

/** One order for both lists: what only the second one has stays behind the same neighbour, if both have known that. */
function woven(first: string[], second: string[], agreed: string[]): string[] {
  const known = new Set(agreed);
  const placed = new Set(first);
  const shared = second.filter(name => placed.has(name) && known.has(name));
  const followers = new Map<string, string[]>([...shared, ''].map(name => [name, []]));
  const before: string[] = [];
  let neighbour = '';
  for (const name of second) {
    if (followers.has(name)) neighbour = name;
    else if (placed.has(name)) continue;
    else if (neighbour || shared.length === 0) followers.get(neighbour)!.push(name);
    else before.push(name);
  }
  const joined = first.flatMap(name => [
    ...(name === shared[0] ? before : []),
    name,
    ...(followers.get(name) ?? []),
  ]);
  return [...joined, ...followers.get('')!];
}

function planParts(here: Parts, there: Parts, spot: Spot, terms: Terms, digest?: Digest) {
  const { place, path, isEntry: isList } = spot;
  const before = partsIn(digest);
  const [mine, theirs, known] = [[...here.keys()], [...there.keys()], [...before.keys()]];
  const isTheirs = isList && isTheirOrder(path, terms, mine, theirs, known);
  // Also what one of them has deleted still tells where its neighbours stood.
  const [first, second] = (isTheirs ? [theirs, mine] : [mine, theirs]).map(names =>
    woven(names, known, known),
  );
  const names = woven(first!, second!, known).filter(name => here.has(name) || there.has(name));
  const plans = new Map(
    names.map(name => {
      const inner = { place: placeOf(place, name, isList), path: `${path}/${name}`, isEntry: isList };
      return [name, planOf(here.get(name), there.get(name), inner, terms, before.get(name))];
    }),
  );
  const partsFor = (side: 'here' | 'there'): Parts =>
    new Map(
      [...plans].map(([name, part]) => [name, part[side]] as const).filter(([, part]) => part !== undefined),
    );
  const next = { here: partsFor('here'), there: partsFor('there') };
  const isMoved = (parts: Parts, from: string[]) => isList && !isSame([...parts.keys()], from);

  const isOpen = isList && !isSame(mine, theirs) && (!isTheirs || terms.mayTake === false);
  const order = new Set([...(isOpen ? known : theirs), ...names]);
  const agreed = [...order].flatMap((name): [string, Digest][] => {
    const part = plans.get(name)?.agreed;
    return part === undefined ? [] : [[name, part]];
  });
  const all = [...plans.values()];
  return {
    ...next,
    agreed: digestFrom(agreed, isList),
    takes: all.some(part => part.takes) || (terms.mayTake !== false && isMoved(next.here, mine)),
    sends: all.some(part => part.sends) || isMoved(next.there, theirs),
  };
}

function planOf(here: unknown, there: unknown, spot: Spot, terms: Terms, before?: Digest): Plan {
  const [mine, theirs] = [partsOf(here, spot.place), partsOf(there, spot.place)];
  const isList = hasEntries(here, spot.place);
  if (!mine || !theirs || isList !== hasEntries(there, spot.place)) {
    return planWhole(here, there, spot, terms, before);
  }
  const next = planParts(mine, theirs, { ...spot, isEntry: isList }, terms, before);
  return {
    ...next,
    here: next.takes ? fromParts(next.here, here) : here,
    there: next.sends ? fromParts(next.there, there) : there,
  };
}

/**
 * What this PC and the account should hold of a section, worked out part by part. Where one side has changed a part,
 * that counts; where both have, the newer one, and any change before a deletion.
 */
export const plan = (section: string, { here, there, agreed, ...terms }: Sides): Plan =>
  planOf(here, there, { place: section, path: section, isEntry: false }, terms, agreed);
