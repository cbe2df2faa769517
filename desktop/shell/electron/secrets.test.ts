/*
 * Checks sealing and opening of secrets across two instances, as if the app had started twice,
 * with a fake of Electron's storage. The fake's `system` object is shared by the tests: `isOpen`
 * plays the keychain's state, and `askedInPlace` counts the synchronous decryptions, which would
 * hold the app up.
 */
import { expect, test, vi } from 'vitest';
import { createSecrets } from './secrets.ts';

// Electron's protected storage, whose cipher turns the text around here.
const system = vi.hoisted(() => ({ isOpen: true, askedInPlace: 0 }));
vi.mock('electron', () => {
  // 'one' becomes the bytes of 'v10eno', and `open` drops the three-letter mark and turns the rest
  // back.
  const seal = (text: string) => Buffer.from(`v10${text.split('').reverse().join('')}`);
  function open(sealed: Buffer) {
    const text = String(sealed);
    if (!text.startsWith('v10')) throw new Error('Error while decrypting the ciphertext');
    return text.slice(3).split('').reverse().join('');
  }
  return {
    safeStorage: {
      isAsyncEncryptionAvailable: async () => system.isOpen,
      encryptStringAsync: async (text: string) => seal(text),
      decryptStringAsync: async (sealed: Buffer) => ({ result: open(sealed), shouldReEncrypt: false }),
      decryptString(sealed: Buffer) {
        system.askedInPlace += 1;
        return open(sealed);
      },
    },
  };
});

const sealedBefore = (text: string) =>
  Buffer.from(`v10${text.split('').reverse().join('')}`).toString('base64');

test('opens what it and older versions sealed, and keeps the app waiting for neither', async () => {
  const first = createSecrets();
  expect(first.available()).toBe(false);
  const old = sealedBefore('{"access_token":"old"}');
  // 'damaged' decodes to bytes without the mark, so the fake throws for it; unlocking must still
  // succeed and open the good text.
  await first.unlock?.([old, 'damaged']);
  expect(first.open(old)).toBe('{"access_token":"old"}');
  const [one, two] = [first.seal('one'), first.seal('zwei ⚡')];
  expect(one).not.toContain(Buffer.from('one').toString('base64'));

  const next = createSecrets();
  await next.unlock?.([old, one]);
  // The same key goes on: a copy of the file needs no other.
  expect([one, two, old].map(next.open)).toEqual(['one', 'zwei ⚡', '{"access_token":"old"}']);
  // The part before the first dot is the same in texts sealed by both instances.
  expect(next.seal('three').split('.')[0]).toBe(one.split('.')[0]);
  // Counted before the next step, which opens a text that no `unlock` was given.
  expect(system.askedInPlace).toBe(0);

  // An old copy of the settings, which the streamer puts back.
  expect(next.open(sealedBefore('older'))).toBe('older');
  // Only the first dot gets the extra letter, and one more goes at the end: a changed text must
  // throw, not open as something else.
  expect(() => next.open(`${one}x`.replace('.', '.A'))).toThrow();
});

test('a keychain that stays closed loses nothing: it counts as not available', async () => {
  system.isOpen = false;
  const secrets = createSecrets();
  await secrets.unlock?.([]);
  expect(secrets.available()).toBe(false);
  expect(() => secrets.seal('text')).toThrow('not available');
  // The mock outlives this test, so the keychain is opened again.
  system.isOpen = true;
});
