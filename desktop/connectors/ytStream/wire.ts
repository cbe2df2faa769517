/** Protobuf's wire format, as far as YouTube's chat stream needs it. */

const VARINT = 0;
const FIXED_64 = 1;
const BYTES = 2;
const FIXED_32 = 5;
const VARINT_MAX = 11;

type Value = number | Buffer;
/** By field number, in the order of their coming. */
export type Fields = Map<number, Value[]>;

/** Numbers above 2^53 lose precision. */
export function decode(bytes: Buffer): Fields {
  const fields: Fields = new Map();
  let at = 0;

  // Works on the shared `at` and leaves it just behind the last byte read, so calls must follow
  // the order of the bytes. An eleventh byte that still has its high bit set is refused.
  function varint() {
    let value = 0;
    for (let place = 0; place < VARINT_MAX; place++) {
      const byte = bytes[at++];
      if (byte === undefined) throw new Error('truncated varint');
      // Multiplied rather than shifted, because JavaScript's bit operators cut to 32 bits. The
      // lowest seven bits come first: ac 02 gives 44 + 2 × 128 = 300.
      value += (byte & 0x7f) * 2 ** (7 * place);
      if (byte < 0x80) return value;
    }
    throw new Error('varint too long');
  }
  function takeBytes(length: number) {
    // Checked by hand, since subarray would quietly return a shorter piece at the end of the
    // buffer. The piece returned shares its memory with the input.
    if (at + length > bytes.length) throw new Error('truncated field');
    at += length;
    return bytes.subarray(at - length, at);
  }
  function read(type: number): Value {
    switch (type) {
      case VARINT:
        return varint();
      case BYTES:
        return takeBytes(varint());
      case FIXED_64:
        return takeBytes(8);
      case FIXED_32:
        return takeBytes(4);
      default:
        throw new Error(`unsupported wire type ${type}`);
    }
  }

  while (at < bytes.length) {
    const key = varint();
    // The low three bits of a key are the wire type and the rest is the field number: 0x0a is 10,
    // so field 1 with type 2.
    const field = Math.floor(key / 8);
    const value = read(key % 8);
    const known = fields.get(field);
    if (known) known.push(value);
    else fields.set(field, [value]);
  }
  return fields;
}

/** Reads a message by field number: the first value counts, and a missing one is empty. */
export function reader(bytes: Buffer) {
  const fields = decode(bytes);
  const first = (field: number) => fields.get(field)?.[0];
  const text = (field: number) => {
    const value = first(field);
    return Buffer.isBuffer(value) ? value.toString() : '';
  };
  const number = (field: number) => {
    const value = first(field);
    return typeof value === 'number' ? value : 0;
  };
  const message = (field: number): Reader | null => {
    const value = first(field);
    // Nested messages are decoded when they are asked for, so damaged bytes inside one throw here
    // and not while the outer message is read.
    return Buffer.isBuffer(value) ? reader(value) : null;
  };
  return {
    text,
    number,
    flag: (field: number) => number(field) === 1,
    message,
    /** Every message under this number. */
    messages: (field: number) => (fields.get(field) ?? []).filter(Buffer.isBuffer).map(reader),
  };
}
export interface Reader {
  text(field: number): string;
  number(field: number): number;
  flag(field: number): boolean;
  message(field: number): Reader | null;
  messages(field: number): Reader[];
}

function varintOf(value: number) {
  const bytes: number[] = [];
  let rest = value;
  // Needs a whole number from zero up. The key of field 101 with type 2 is 810: 42 with the high
  // bit set, then 6, so aa 06.
  for (; rest >= 0x80; rest = Math.floor(rest / 0x80)) bytes.push((rest % 0x80) | 0x80);
  return Buffer.from([...bytes, rest]);
}

const num = (field: number, value: number) => Buffer.concat([varintOf(field * 8 + VARINT), varintOf(value)]);
const msg = (field: number, bytes: Buffer) =>
  Buffer.concat([varintOf(field * 8 + BYTES), varintOf(bytes.length), bytes]);

/** Writes fields; a message is its fields joined. */
export const pb = {
  num,
  msg,
  str: (field: number, text: string) => msg(field, Buffer.from(text)),
  bool: (field: number, flag: boolean) => num(field, flag ? 1 : 0),
  cat: (...pieces: (Buffer | null | undefined | false)[]) =>
    Buffer.concat(pieces.filter(piece => Buffer.isBuffer(piece))),
};

/** What gRPC sends: a flag that says "not compressed", the length, the message. */
export function frame(message: Buffer) {
  const head = Buffer.alloc(5);
  // Offset 1 leaves the flag byte at zero. A message of 36 bytes gets the head 00 00 00 00 24.
  head.writeUInt32BE(message.length, 1);
  return Buffer.concat([head, message]);
}
