import { createHash } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';

const THIN_64 = 0xfeedfacf;
const HEADER_BYTES = 32;
const LC_UUID = 0x1b;

/** As RFC 9562 marks one that was made from a name. */
export function uuidOf(name: string) {
  const uuid = createHash('sha256').update(name).digest().subarray(0, 16);
  uuid[6] = (uuid[6]! & 0x0f) | 0x80;
  uuid[8] = (uuid[8]! & 0x3f) | 0x80;
  return uuid;
}

/**
 * Gives a Mac program an id of its own. macOS tells apps apart by it when it asks whether one may use the home
 * network, and all apps with the same version of Electron come with the same.
 */
export function setOwnUuid(program: string, name: string) {
  const file = readFileSync(program);
  if (file.readUInt32LE(0) !== THIN_64) throw new Error(`${program} is no program for one kind of Mac`);
  const commands = file.readUInt32LE(16);
  let at = HEADER_BYTES;
  for (let done = 0; done < commands; done++) {
    if (file.readUInt32LE(at) === LC_UUID) {
      uuidOf(name).copy(file, at + 8);
      return writeFileSync(program, file);
    }
    at += file.readUInt32LE(at + 4);
  }
  throw new Error(`${program} has no id`);
}
