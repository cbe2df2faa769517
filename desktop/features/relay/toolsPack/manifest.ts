import { readFileSync } from 'node:fs';
import { isObject, itemsOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import { orElse } from '../../../lib/guard.ts';

export interface PackedFile {
  /** Of the program in its folder. */
  name: string;
  /** On the download site, packed with Brotli. */
  file: string;
  /** Of the program itself. */
  sha256: string;
  bytes: number;
  packedBytes: number;
  /** Nothing can be streamed without it. */
  required: boolean;
}
export interface Pack {
  id: string;
  files: PackedFile[];
}

/** A name from outside must never lead out of its folder. */
const PLAIN_NAME = /^[\w-][\w.-]*$/;

const readFile = (value: unknown): PackedFile => ({
  name: toText(own(value, 'name')),
  file: toText(own(value, 'file')),
  sha256: toText(own(value, 'sha256')),
  bytes: toNumber(own(value, 'bytes')) || 0,
  packedBytes: toNumber(own(value, 'packedBytes')) || 0,
  required: own(value, 'required') === true,
});

/** The programs for this computer, out of what the release was built with: one pack, or one for each processor. */
export function pickPack(
  manifest: unknown,
  { platform, arch }: Pick<NodeJS.Process, 'platform' | 'arch'> = process,
): Pack | null {
  const pack = own(manifest, 'id') ? manifest : own(manifest, `${platform}-${arch}`);
  const id = toText(own(pack, 'id'));
  const files = itemsOf(own(pack, 'files')).filter(isObject).map(readFile);
  const isSound = files.every(({ name, file }) => PLAIN_NAME.test(name) && PLAIN_NAME.test(file));
  return id && files.length > 0 && isSound ? { id, files } : null;
}

/** Null for a copy that brings its programs along. */
export const readPack = (path: string) =>
  pickPack(orElse(null, () => JSON.parse(readFileSync(path, 'utf8'))));
