/** What the bytes of a line begin with. The key is only marked, since texts for millions of keys take time. */
export interface Head {
  at: number;
  keyFrom: number;
  keyTo: number;
}

const QUOTE = 34;
const COMMA = 44;
const BACKSLASH = 92;
const TIME = Buffer.from('{"at":');
const KEY = Buffer.from(',"k":"');
const TYPE = Buffer.from('"t":"');
const CHANNEL = '"s":"';

export function hasBytes(bytes: Buffer, from: number, expected: Buffer) {
  for (let index = 0; index < expected.length; index++) {
    if (bytes[from + index] !== expected[index]) return false;
  }
  return true;
}

/** False for a line that begins in any other way than ours. */
export function readHead(head: Head, bytes: Buffer, start: number): boolean {
  if (!hasBytes(bytes, start, TIME)) return false;
  let at = 0;
  let index = start + TIME.length;
  for (; bytes[index] !== COMMA; index++) {
    const digit = bytes[index]! - 48;
    if (!(digit >= 0 && digit <= 9)) return false;
    at = at * 10 + digit;
  }
  if (!hasBytes(bytes, index, KEY)) return false;
  head.at = at;
  head.keyFrom = index + KEY.length;
  for (index = head.keyFrom; bytes[index] !== QUOTE; index++) {
    if (index >= bytes.length || bytes[index] === BACKSLASH) return false;
  }
  head.keyTo = index;
  return true;
}

const wordOf = (type: string) => Buffer.from(type).readUInt32BE();
/** Their rows say no more than that somebody wrote, liked or joined. */
const PLAIN = new Map(['chat', 'like', 'join'].map(type => [wordOf(type), type]));

/** Finds the type of plain rows, which are most; undefined for any other one, and for those of other channels. */
export function createPlainType(channel: string) {
  const own = Buffer.from(JSON.stringify(channel).slice(1));
  let piece: Buffer | null = null;
  let nextChannel = 0;

  /** Most rows name no channel, and the next one that does may be far away. */
  function isElsewhere(bytes: Buffer, from: number, to: number) {
    if (!channel) return false;
    if (bytes !== piece || nextChannel < from) {
      piece = bytes;
      const found = bytes.indexOf(CHANNEL, from);
      nextChannel = found < 0 ? bytes.length : found;
    }
    return nextChannel < to && !hasBytes(bytes, nextChannel + CHANNEL.length, own);
  }

  return (bytes: Buffer, from: number, to: number): string | undefined => {
    // Faster than `indexOf`, which is a long way for the few bytes in between.
    let found = from;
    while (found < to && !(bytes[found] === QUOTE && hasBytes(bytes, found, TYPE))) found++;
    const at = found + TYPE.length;
    if (at + 4 >= to || bytes[at + 4] !== QUOTE) return undefined;
    return isElsewhere(bytes, from, found) ? undefined : PLAIN.get(bytes.readUInt32BE(at));
  };
}
