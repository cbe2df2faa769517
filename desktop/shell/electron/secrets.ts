import { randomBytes } from 'node:crypto';
import { safeStorage } from 'electron';
import { KEY_BYTES, openWith, sealWith } from '../textCipher.ts';
import type { Secrets } from '../types.ts';

/** Between a key and the text that it seals: no letter of Base64. */
const BESIDE = '.';

/**
 * The system's protected storage. It answers later, and macOS may first ask for the keychain's password, while the
 * settings are read and written in one go. So it seals a key, and the key the texts. Each text carries its key along,
 * sealed, so that a copy of its file is enough.
 */
export function createSecrets(): Secrets {
  /** What the protected storage has opened: keys, and texts that older versions gave it whole. */
  const opened = new Map<string, string>();
  /** Seals from now on. */
  let own: { sealed: string; key: Buffer } | null = null;

  const openLater = (sealed: string) => safeStorage.decryptStringAsync(Buffer.from(sealed, 'base64'));
  /** Of a file that was put there while the app runs, such as an old copy of the settings. */
  const openNow = (sealed: string) => safeStorage.decryptString(Buffer.from(sealed, 'base64'));
  const openedText = (sealed: string) => opened.get(sealed) ?? openNow(sealed);

  async function unlock(texts: readonly string[]) {
    if (!(await safeStorage.isAsyncEncryptionAvailable())) return;
    for (const sealed of new Set(texts.map(text => text.split(BESIDE)[0]!))) {
      try {
        const { result, shouldReEncrypt } = await openLater(sealed);
        opened.set(sealed, result);
        const key = Buffer.from(result, 'base64');
        const isKey = texts.some(text => text.startsWith(sealed + BESIDE)) && key.length === KEY_BYTES;
        if (isKey && !shouldReEncrypt) own ??= { sealed, key };
      } catch {
        // Another PC's, or a lost keychain's: whoever opens it hears of it.
      }
    }
    if (own) return;
    const key = randomBytes(KEY_BYTES);
    const sealed = (await safeStorage.encryptStringAsync(key.toString('base64'))).toString('base64');
    opened.set(sealed, key.toString('base64'));
    own = { sealed, key };
  }

  return {
    unlock,
    available: () => own !== null,
    seal(text) {
      if (!own) throw new Error('protected storage is not available');
      return own.sealed + BESIDE + sealWith(own.key, text);
    },
    open(sealed) {
      const [key = '', text] = sealed.split(BESIDE);
      return text === undefined ? openedText(key) : openWith(Buffer.from(openedText(key), 'base64'), text);
    },
  };
}
