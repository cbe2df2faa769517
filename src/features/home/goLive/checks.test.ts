/*
 * Tests the chat line of goLiveChecks with the other facts kept neutral, so that it surely has
 * room among the lines shown.
 */
import { expect, test } from 'vitest';
import { goLiveChecks } from './checks.ts';
import type { Named } from './moment/index.ts';

const row = (key: Named['key'], state: string, on = true): Named => ({ key, label: key, state, on });

// Waiting for a live counts as connected, an error doesn't: two of the first three rows. A row
// that is off doesn't count as connecting either.
test.each<[string, Named[]]>([
  ['2 connected', [row('twitch', ''), row('tiktok', 'waiting_for_live'), row('kick', 'error')]],
  ['1 connected', [row('twitch', 'connecting'), row('kick', '')]],
  ['Connecting', [row('twitch', 'connecting'), row('kick', 'error')]],
  ['Not connected', [row('kick', 'error'), row('youtube', 'idle', false)]],
  ['Nothing connected yet', []],
])('counts the chats that a stream will have: %s', (expected, readyChat) => {
  const nothing = { online: true, obs: null, relayOn: false, relay: null, signedOut: false, broken: [] };
  const rows = goLiveChecks({ ...nothing, readyChat, verdict: null });
  expect(rows.find(({ id }) => id === 'chat')?.sub).toBe(expected);
});
