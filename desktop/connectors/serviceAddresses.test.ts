/*
 * Checks which address a service ends up with: overrides and single addresses count in an
 * unpackaged build, and a packaged one ignores both. Real addresses are matched by their scheme
 * alone, so a changed host breaks nothing here.
 */
import { expect, test } from 'vitest';
import { createServiceAddresses } from './serviceAddresses.ts';

/**
 * The closing slash is there to be cut, since paths get appended to the address.
 */
const overrides = '{"twitchHelix":"http://127.0.0.1:9001/helix/"}';

test('a service can be pointed at a stand-in, the others keep their addresses', () => {
  const addresses = createServiceAddresses({ packaged: false, overrides });
  expect(addresses.twitchHelix).toBe('http://127.0.0.1:9001/helix');
  expect(addresses.sendaro).toMatch(/^https:/);
});

test('an installed copy sends tokens to the real services only', () => {
  // The empty address must leave the real one in place.
  const given = { overrides, tipSockets: { streamlabs: 'ws://127.0.0.1:9002', streamelements: '' } };
  const installed = createServiceAddresses({ packaged: true, ...given });
  expect([installed.twitchHelix, installed.streamlabs]).toEqual([
    expect.stringMatching(/^https:/),
    expect.stringMatching(/^wss:/),
  ]);
  const { streamlabs, streamelements } = createServiceAddresses({ packaged: false, ...given });
  expect([streamlabs, streamelements]).toEqual(['ws://127.0.0.1:9002', expect.stringMatching(/^wss:/)]);
});

test('a misspelt service fails at once, not by reaching the real one', () => {
  // The error has to name the wrong key.
  expect(() => createServiceAddresses({ packaged: false, overrides: '{"twitchHelx":"http://x"}' })).toThrow(
    'twitchHelx',
  );
});
