/*
 * Checks which sentence each kind of connection error leads to, with the name filled in.
 */
import { expect, test, vi } from 'vitest';

// Puts a translator made without arguments in place of the app's, so the sentences come out in
// their source wording.
vi.mock('../../i18n/index.ts', async () => {
  const { createTranslator, msg } = await import('../../i18n/core.ts');
  return { ...createTranslator(), msg };
});
const { connectionErrorText } = await import('./connectionErrorText.ts');

// The bare number 401 must count as a refused key, while the 401 inside 14013 must not.
test.each([
  [
    new Error('connect ECONNREFUSED 127.0.0.1:7580'),
    "Couldn't reach Speaker.bot. Make sure Speaker.bot is open and its connection is switched on.",
  ],
  [
    new Error('The operation was aborted due to timeout'),
    "Speaker.bot didn't answer in time. Check it is on and the address is right, then try again.",
  ],
  [401, "Speaker.bot didn't accept the password or key. Copy it again and paste it in."],
  [
    'port 14013 is odd',
    "Couldn't connect to Speaker.bot. Check it is on and your details are right, then try again.",
  ],
])('%s becomes a sentence with a next step', (error, sentence) => {
  expect(connectionErrorText(error, 'Speaker.bot')).toBe(sentence);
});
