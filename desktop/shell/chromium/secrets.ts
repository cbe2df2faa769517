import { randomBytes } from 'node:crypto';
import { linkSync, readFileSync, rmSync } from 'node:fs';
import { writeWholeSync } from '../../lib/files.ts';
import { KEY_BYTES, openWith, sealWith } from '../textCipher.ts';
import type { Secrets } from '../types.ts';

/**
 * A random key that only this user can read. The key stands outside the user data folder, so
 * that a copied data folder doesn't open elsewhere.
 */
export function createSecrets(keyFile: string): Secrets {
  let key: Buffer | null = null;

  const readKey = () => {
    const read = readFileSync(keyFile);
    if (read.length !== KEY_BYTES) throw new Error(`The key in ${keyFile} is damaged.`);
    return read;
  };

  function theKey() {
    if (key) return key;
    try {
      key = readKey();
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'ENOENT') throw error;
      key = makeKey();
    }
    return key;
  }

  /** Two copies may start at the same moment: a link never replaces the key that the other one uses by now. */
  function makeKey() {
    const draft = `${keyFile}.${process.pid}.tmp`;
    writeWholeSync(draft, randomBytes(KEY_BYTES), { mode: 0o600 });
    try {
      linkSync(draft, keyFile);
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
    } finally {
      rmSync(draft, { force: true });
    }
    return readKey();
  }

  return {
    available() {
      try {
        theKey();
        return true;
      } catch {
        return false;
      }
    },
    seal: text => sealWith(theKey(), text),
    open: sealed => openWith(theKey(), sealed),
  };
}
