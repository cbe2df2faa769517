/*
 * Checks the status while the cloud gives no news: the last known one as long as the account is
 * signed in, and null after that.
 */
import { expect, test } from 'vitest';
import { createRelayInUse } from './relayInUse.ts';

test('a cloud that is out of reach ends no stream, and a sign-out does', async () => {
  let signedIn = true;
  const live = { destinations: [] };
  const { status } = createRelayInUse({
    onCloud: () => true,
    cloud: { status: () => ({ signedIn }) },
    cloudRelay: { status: async () => null, last: () => live },
  } as never);
  expect(await status()).toBe(live);
  signedIn = false;
  expect(await status()).toBe(null);
});
