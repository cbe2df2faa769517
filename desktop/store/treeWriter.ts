import { isList, isObject, isText, type Members } from '#shared/settings/rules.ts';
import { type Change, itemName, replaceMembers } from './secrets.ts';

/** A part above this weight is kept in smaller ones, so that one changed item doesn't cost its whole list. */
const LARGE = 8_192;
const BLOCK = 262_144;
const COMMA = Buffer.from(',');

/** A written value: a copy to compare with the next time, and its bytes with the name in front. */
interface Leaf {
  copy: unknown;
  bytes: Buffer;
}
/** A large value, kept member by member. */
interface Branch {
  /** A member's bytes begin with its name, a list item's don't. */
  inList: boolean;
  parts: Map<string, Part>;
}
type Part = Leaf | Branch;
const isBranch = (part: Part | undefined): part is Branch => part !== undefined && 'parts' in part;

interface Spot {
  /** Null for a list item, which isn't a member. */
  name: string | null;
  parent: string;
  path: string;
  /** What stands in front of the value: its line and its name. */
  lead: string;
  indent: string;
}

const isContainer = (value: unknown): value is Members | unknown[] => isObject(value) || isList(value);

/** Equal to the last letter of their JSON: the order of members counts too. Plain loops, since it sees every value. */
function same(a: unknown, b: unknown): boolean {
  if (a === b) return true;
  if (!isContainer(a) || !isContainer(b) || isList(a) !== isList(b)) return false;
  const names = Object.keys(a);
  const others = Object.keys(b);
  if (names.length !== others.length) return false;
  for (let at = 0; at < names.length; at++) {
    const name = names[at]!;
    if (name !== others[at] || !same((a as Members)[name], (b as Members)[name])) return false;
  }
  return true;
}

function copyOf(value: unknown): unknown {
  if (isList(value)) return value.map(copyOf);
  if (!isObject(value)) return value;
  return Object.fromEntries(Object.entries(value).map(([name, member]) => [name, copyOf(member)]));
}

/** The rough length as text, counted no further than `limit`. */
function weigh(value: unknown, limit: number): number {
  if (isText(value)) return value.length;
  if (!isContainer(value)) return 5;
  let weight = 0;
  for (const [name, member] of Object.entries(value)) {
    weight += name.length + weigh(member, limit - weight);
    if (weight >= limit) break;
  }
  return weight;
}

/**
 * Writes the same tree as JSON again and again, with some members changed on the way. Modules change the tree in
 * place and say no more than "changed"; comparing megabytes is many times quicker than writing them.
 */
export function createTreeWriter(change: Change, { indented }: { indented: boolean }) {
  const [step, colon] = indented ? ['  ', ': '] : ['', ':'];
  const newLine = (indent: string) => (indented ? `\n${indent}` : '');
  let root: Part | undefined;

  function writePart(value: unknown, old: Part | undefined, spot: Spot, out: Buffer[]): Part {
    const { name, parent, path, lead, indent } = spot;
    const changed = change(value, name ?? '', parent, path);
    if (changed === undefined && isContainer(value) && (isBranch(old) || weigh(value, LARGE) >= LARGE)) {
      return writeMembers(value, isBranch(old) ? old : null, spot, out);
    }
    const next = changed === undefined ? replaceMembers(value, name ?? parent, path, change) : changed;
    const text = JSON.stringify(next ?? null, null, step);
    const bytes = Buffer.from(lead + (indent ? text.replaceAll('\n', `\n${indent}`) : text));
    out.push(bytes);
    return { copy: copyOf(value), bytes };
  }

  function writeMembers(value: Members | unknown[], old: Branch | null, spot: Spot, out: Buffer[]): Branch {
    const inList = isList(value);
    const known = old?.inList === inList ? old.parts : null;
    const parent = spot.name ?? spot.parent;
    const indent = spot.indent + step;
    const parts = new Map<string, Part>();
    out.push(Buffer.from(spot.lead + (inList ? '[' : '{')));
    for (const name of Object.keys(value)) {
      const member = (value as Members)[name];
      if (member === undefined && !inList) continue;
      if (parts.size > 0) out.push(COMMA);
      const key = inList ? itemName(member, name) : name;
      let part = known?.get(key);
      if (part && !isBranch(part) && same(part.copy, member)) out.push(part.bytes);
      else {
        const path = `${spot.path}.${key}`;
        const lead = newLine(indent) + (inList ? '' : JSON.stringify(name) + colon);
        part = writePart(member, part, { name: inList ? null : name, parent, path, lead, indent }, out);
      }
      parts.set(key, part);
    }
    out.push(Buffer.from((parts.size > 0 ? newLine(spot.indent) : '') + (inList ? ']' : '}')));
    return { inList, parts };
  }

  return {
    /** The JSON in pieces. They never change afterwards, whatever happens to the tree. */
    write(tree: object): Buffer[] {
      const out: Buffer[] = [];
      root = writePart(tree, root, { name: null, parent: '', path: '', lead: '', indent: '' }, out);
      return out;
    },
    /** The next write looks at every member again. */
    forget() {
      root = undefined;
    },
  };
}

/** Thousands of small pieces as a few larger ones, made one after the other while the file is written. */
export function* inBlocks(pieces: Buffer[]): Generator<Buffer> {
  let from = 0;
  let size = 0;
  for (const [index, piece] of pieces.entries()) {
    size += piece.length;
    if (size < BLOCK && index < pieces.length - 1) continue;
    yield Buffer.concat(pieces.slice(from, index + 1), size);
    from = index + 1;
    size = 0;
  }
}
