import { expect, test } from 'vitest';
import { createServiceAddresses } from './serviceAddresses.ts';

const overrides = '{"twitchHelix":"http://127.0.0.1:9001/helix/"}';

test('a service can be pointed at a stand-in, the others keep their addresses', () => {
  const addresses = createServiceAddresses({ packaged: false, overrides });
  expect(addresses.twitchHelix).toBe('http://127.0.0.1:9001/helix');
  expect(addresses.sendaro).toMatch(/^https:/);
});

test('an installed copy sends tokens to the real services only', () => {
  expect(createServiceAddresses({ packaged: true, overrides }).twitchHelix).toMatch(/^https:/);
});

test('a misspelt service fails at once, not by reaching the real one', () => {
  expect(() => createServiceAddresses({ packaged: false, overrides: '{"twitchHelx":"http://x"}' })).toThrow(
    'twitchHelx',
  );
});
