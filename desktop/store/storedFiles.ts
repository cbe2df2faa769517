import { createHash } from 'node:crypto';
import { isText } from '#shared/settings/rules.ts';
import { STORED_FILES } from '#shared/storedFiles.ts';
import { replaceMembers } from './secrets.ts';

/** Shorter ones are no longer than much else in the settings. */
const MIN_CHARS = 4096;
/** Room for what the settings no longer hold: a page may still show it, and an undo brings it back. */
const MOST_CHARS = 100_000_000;

const FILE = /^data:([^;,]{0,100})[^,]{0,200};base64,/i;
/** Anything else might run in a browser. */
const MEDIA = /^(audio|image|video)\/[\w.+-]+$/i;

const isFile = (value: unknown): value is string =>
  isText(value) && value.length >= MIN_CHARS && FILE.test(value);

function contentOf(file: string) {
  const [start = '', type = ''] = FILE.exec(file) ?? [];
  return {
    type: MEDIA.test(type) ? type : 'application/octet-stream',
    bytes: Buffer.from(file.slice(start.length), 'base64'),
  };
}

/**
 * The sounds and pictures that stand in the settings as data addresses. Pages get a short address for each: with
 * megabytes in every frame, overlays stuttered at each save.
 */
export function createStoredFiles(settings: () => object) {
  /** By their text, the newest last. */
  const addresses = new Map<string, string>();
  let chars = 0;

  const shorten = (value: unknown) => (isFile(value) ? (addresses.get(value) ?? add(value)) : undefined);

  function add(file: string) {
    // Named by its contents: pages outlive a restart of the app, and browsers keep what they were sent.
    const address = STORED_FILES + createHash('sha256').update(file).digest('hex').slice(0, 32);
    addresses.set(file, address);
    chars += file.length;
    for (const [oldest] of addresses) {
      if (chars <= MOST_CHARS) break;
      addresses.delete(oldest);
      chars -= oldest.length;
    }
    return address;
  }

  function find(address: string): string | undefined {
    for (const [file, one] of addresses) if (one === address) return file;
    let found: string | undefined;
    replaceMembers(settings(), '', '', value => {
      if (shorten(value) === address) found = value as string;
      return undefined;
    });
    return found;
  }

  return {
    shorten,
    /** A copy for a frame: what the settings hold goes by its address, anything else as it is. */
    inFrame: <T>(frame: T): T =>
      replaceMembers(frame, '', '', value => (isFile(value) ? addresses.get(value) : undefined)),
    /** Puts the contents back where a page sent an address. */
    restore: <T>(patch: T): T =>
      replaceMembers(patch, '', '', value => {
        if (!isText(value) || !value.startsWith(STORED_FILES)) return undefined;
        const file = find(value);
        if (file === undefined) console.warn('[store] a page sent back a sound or picture that is gone');
        return file ?? '';
      }),
    read(name: string) {
      const file = find(STORED_FILES + name);
      return file === undefined ? null : contentOf(file);
    },
  };
}
