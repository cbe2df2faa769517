import { expect, test } from 'vitest';
import type { FullRelayStatus } from '#shared/contract/relay.ts';
import { receivingPlaces } from './places.ts';

test.each([
  ['twitch kick', [], 'twitch kick'],
  ['twitch kick', ['twitch'], 'kick'],
  // Nobody knows which of the two accounts OBS streams to, or whose server it is.
  ['twitch twitch', ['twitch'], 'twitch twitch'],
  ['custom', ['custom'], 'custom'],
])('of %s, with OBS itself on %o, the simulcast brings %s the stream', (added, direct, receiving) => {
  const destinations = added.split(' ').map(platform => ({ platform, enabled: true, state: 'idle' }));
  const told = receivingPlaces({ destinations, direct } as unknown as FullRelayStatus);
  expect(told.map(({ platform }) => platform).join(' ')).toBe(receiving);
});
