import { entryOf } from '../../../desktop/lib/maps.ts';

/** RTMP cuts its messages into chunks, so that a long picture never holds up the sound. */
export interface Message {
  type: number;
  /** In milliseconds. */
  time: number;
  body: Buffer;
}

export const KIND = { chunkSize: 1, ackSize: 5, bandwidth: 6, audio: 8, video: 9, data: 18, command: 20 };

const HEADER_BYTES = [11, 7, 3, 0];
const EXTENDED = 0xffffff;
/** So long that every message is one. */
const OUR_CHUNK = 0xffffff;

/** One of the lines that share the connection. A chunk leaves out what is as before. */
interface Line {
  type: number;
  length: number;
  time: number;
  /** What each further message adds. */
  step: number;
  extended: boolean;
  parts: Buffer[];
  got: number;
}
const newLine = (): Line => ({ type: 0, length: 0, time: 0, step: 0, extended: false, parts: [], got: 0 });

/** Answers the messages that each further piece of the connection completes. */
export function createChunkReader() {
  const lines = new Map<number, Line>();
  let rest: Buffer = Buffer.alloc(0);
  let chunkSize = 128;

  /** The line that was served, or null while the next chunk is not whole. */
  function readChunk(): Line | null {
    const short = (rest[0] ?? 0) & 63;
    const idBytes = short > 1 ? 1 : short + 2;
    if (rest.length < idBytes) return null;
    const id = idBytes === 1 ? short : idBytes === 2 ? rest[1]! + 64 : rest.readUInt16LE(1) + 64;
    const line = entryOf(lines, id, newLine);

    const kind = rest[0]! >> 6;
    let at = idBytes + HEADER_BYTES[kind]!;
    if (rest.length < at) return null;
    let step = kind < 3 ? rest.readUIntBE(idBytes, 3) : line.step;
    const extended = kind < 3 ? step === EXTENDED : line.extended;
    const length = kind < 2 ? rest.readUIntBE(idBytes + 3, 3) : line.length;
    const type = kind < 2 ? rest[idBytes + 6]! : line.type;
    if (extended) {
      if (rest.length < at + 4) return null;
      if (kind < 3) step = rest.readUInt32BE(at);
      at += 4;
    }
    const size = Math.min(chunkSize, length - line.got);
    if (rest.length < at + size) return null;

    if (line.got === 0) line.time = kind === 0 ? step : line.time + step;
    Object.assign(line, { type, length, extended, step: kind === 0 ? 0 : step });
    line.parts.push(rest.subarray(at, at + size));
    line.got += size;
    rest = rest.subarray(at + size);
    return line;
  }

  return (bytes: Buffer): Message[] => {
    rest = rest.length > 0 ? Buffer.concat([rest, bytes]) : bytes;
    const messages: Message[] = [];
    for (let line = readChunk(); line; line = readChunk()) {
      const { type, time, length, got } = line;
      if (got < length) continue;
      const body = Buffer.concat(line.parts);
      Object.assign(line, { parts: [], got: 0 });
      if (type === KIND.chunkSize) chunkSize = body.readUInt32BE(0);
      else messages.push({ type, time, body });
    }
    return messages;
  };
}

/** Every message of a server fits into one chunk, once `chunkSizeMessage` was sent. */
export function writeMessage(type: number, body: Buffer, { stream = 0, time = 0 } = {}) {
  const isLate = time >= EXTENDED;
  const header = Buffer.alloc(isLate ? 16 : 12);
  header[0] = type === KIND.command ? 3 : 2;
  header.writeUIntBE(isLate ? EXTENDED : time, 1, 3);
  header.writeUIntBE(body.length, 4, 3);
  header[7] = type;
  header.writeUInt32LE(stream, 8);
  if (isLate) header.writeUInt32BE(time, 12);
  return Buffer.concat([header, body]);
}

export function numberMessage(type: number, value: number, ...more: number[]) {
  const body = Buffer.alloc(4);
  body.writeUInt32BE(value);
  return writeMessage(type, Buffer.concat([body, Buffer.from(more)]));
}
export const chunkSizeMessage = () => numberMessage(KIND.chunkSize, OUR_CHUNK);
