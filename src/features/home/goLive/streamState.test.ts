/*
 * Checks which card streamState picks for a phone's stream as the cloud relay is switched on or
 * off.
 */
import { expect, test } from 'vitest';
import type { FullRelayStatus } from '#shared/contract/relay.ts';
import { type HeardOfStream, streamState } from './streamState.ts';

const HEARD: HeardOfStream = {
  now: 0,
  isRemote: false,
  online: true,
  stream: null,
  obs: null,
  isCut: false,
  platforms: { broken: [], refused: [], readyChat: [{ key: 'twitch', label: 'Twitch' }] as never, onAir: [] },
  relayOn: false,
  isCloud: true,
  relay: null,
  relayFails: 0,
  silentSince: 0,
  signedOut: false,
  source: { ingestSource: 'obs', ingestApp: 'obs' },
  dropWarnPct: 5,
  quiet: true,
  forgottenAt: 0,
  verdict: null,
};

// The empty list matters: a switched-off cloud keeps a phone out only if it has a platform to send
// to.
test.each([
  ['is off', { enabled: false }, 'relayoff'],
  ['is off, and has no platform', { enabled: false, destinations: [] }, 'ready'],
  ['is on', { enabled: true }, 'ready'],
])('a phone that was connected on the website, while the cloud %s', (_, fields, key) => {
  // With relay null, this ingestSource wins over the 'obs' in HEARD.
  const cloud = { ingestSource: 'phone', destinations: [{}], ...fields } as FullRelayStatus;
  expect(streamState({ ...HEARD, cloud }).moment.key).toBe(key);
});
