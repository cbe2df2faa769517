/** AMF0, in which RTMP writes its commands. */
export type AmfValue = number | boolean | string | null | { [name: string]: AmfValue };

/**
 * The byte that opens a value and tells its kind. Numbers (0) and booleans (1) appear below as
 * bare digits.
 */
const STRING = 2;
const OBJECT = 3;
const NULL = 5;
const UNDEFINED = 6;
const MAP = 8;
const OBJECT_END = 9;

function text(value: string) {
  // The length counts UTF-8 bytes, not characters: "é" counts as 2. It has 16 bits, so a text of
  // more than 65535 bytes throws.
  const bytes = Buffer.from(value);
  const length = Buffer.alloc(2);
  length.writeUInt16BE(bytes.length);
  return Buffer.concat([length, bytes]);
}

const membersOf = (value: { [name: string]: AmfValue }) =>
  Buffer.concat([
    ...Object.entries(value).flatMap(([name, member]) => [text(name), encode(member)]),
    Buffer.from([0, 0, OBJECT_END]),
  ]);

/** An object in the form in which streams are described. */
export const encodeMap = (value: { [name: string]: AmfValue }) =>
  Buffer.concat([Buffer.from([MAP, 0, 0, 0, Object.keys(value).length]), membersOf(value)]);

/**
 * Values follow one another without a count or separator: "hi" becomes 2, 0, 2, 104, 105.
 */
export function encode(...values: AmfValue[]): Buffer {
  const parts = values.map(value => {
    if (value === null) return Buffer.from([NULL]);
    if (typeof value === 'boolean') return Buffer.from([1, Number(value)]);
    if (typeof value === 'string') return Buffer.concat([Buffer.from([STRING]), text(value)]);
    if (typeof value === 'number') {
      // The first byte stays 0, which is the kind of a number; the double fills the other eight.
      const bytes = Buffer.alloc(9);
      bytes.writeDoubleBE(value, 1);
      return bytes;
    }
    return Buffer.concat([Buffer.from([OBJECT]), membersOf(value)]);
  });
  return Buffer.concat(parts);
}

/**
 * The inner functions share `at`, and each leaves it just behind what it has read.
 */
export function decode(bytes: Buffer): AmfValue[] {
  let at = 0;
  const string = () => {
    const length = bytes.readUInt16BE(at);
    at += 2 + length;
    return bytes.toString('utf8', at - length, at);
  };
  function members() {
    const found: { [name: string]: AmfValue } = {};
    // The name is read before the end is looked for, because an empty name precedes the end
    // marker.
    for (let name = string(); bytes[at] !== OBJECT_END; name = string()) found[name] = value();
    at++;
    return found;
  }
  function value(): AmfValue {
    const kind = bytes[at++];
    if (kind === 0) {
      at += 8;
      return bytes.readDoubleBE(at - 8);
    }
    if (kind === 1) return bytes[at++] !== 0;
    if (kind === STRING) return string();
    if (kind === OBJECT) return members();
    if (kind === NULL || kind === UNDEFINED) return null;
    if (kind === MAP) {
      // Skips the count of members: the end marker closes a map too.
      at += 4;
      return members();
    }
    throw new Error(`AMF kind ${kind} is not known here`);
  }
  const values: AmfValue[] = [];
  while (at < bytes.length) values.push(value());
  return values;
}
