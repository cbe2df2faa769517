/*
 * Checks when simulcastWord calls a stream private, that is, when nobody can be watching it. Each
 * row lays its own fields over a status with one feed and no destinations.
 */
import { expect, test } from 'vitest';
import type { RelayStatus } from '#shared/contract/relay.ts';
import { simulcastWord } from './simulcastWord.ts';

test.each([
  ['no platform', {}, true],
  ['no platform, and OBS on Twitch itself', { direct: ['twitch'] }, false],
  ['the same in a test', { direct: ['twitch'], testHold: true }, true],
  ['a platform', { destinations: [{ enabled: true, state: 'live' }] }, false],
  [
    'a platform that gets nothing',
    { enabled: false, destinations: [{ enabled: true, state: 'idle' }] },
    true,
  ],
  [
    'a platform, which the cloud has turned away',
    { refused: { until: Date.now() + 600_000 }, destinations: [{ enabled: true, state: 'idle' }] },
    true,
  ],
])('a stream with %s', (_, fields, isPrivate) => {
  // The refused row needs its feed offline, since a refusal counts only while no feed is online or
  // held.
  const feeds = { main: { online: !('refused' in fields), holdingSince: 0, since: 1 } };
  const status = { feeds, destinations: [], ...fields } as unknown as RelayStatus;
  expect(simulcastWord(status).isPrivate).toBe(isPrivate);
});
