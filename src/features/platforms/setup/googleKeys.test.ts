/*
 * Checks that swapped Google keys are put right, that correct ones are left alone, and that the
 * message names the box that is wrong.
 */
import { expect, test } from 'vitest';
import { sortGoogleKeys, wrongGoogleKey } from './googleKeys.ts';

const ID = '12-ab.apps.googleusercontent.com';
const SECRET = 'GOCSPX-ab';

test('an id and a secret in each other’s box change places', () => {
  const right = { clientId: ID, clientSecret: SECRET };
  expect(sortGoogleKeys({ clientId: SECRET, clientSecret: ID })).toEqual(right);
  expect(sortGoogleKeys(right)).toEqual(right);
});

test.each([
  [ID, '', ''],
  // Google's older secrets have no form of their own.
  [ID, 'older', ''],
  ['', '', ''],
  [SECRET, '', 'The box for the Client ID holds the secret.'],
  [ID, ID, 'The box for the secret holds a Client ID.'],
  ['12-ab', SECRET, "That isn't a whole Client ID"],
])('"%s" and "%s": %s', (clientId, clientSecret, says) => {
  const wrong = wrongGoogleKey({ clientId, clientSecret });
  // An empty expectation needs its own exact comparison, because startsWith('') is true for any
  // string and would let a wrong message pass.
  expect(says ? wrong.startsWith(says) : wrong === '').toBe(true);
});
