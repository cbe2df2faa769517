/*
 * Checks goesPast against one relay status that should count as passed by, then against variations
 * that each break one of its conditions. Phase, age of the stream and unanswered polls default to
 * values that pass, so a row names what it changes.
 */
import { expect, test } from 'vitest';
import type { FullRelayStatus } from '#shared/contract/relay.ts';
import type { StreamPhase } from '#shared/live.ts';
import { goesPast } from './watchable.ts';

/**
 * Passed in as the clock, so no result depends on when the tests run.
 */
const NOW = Date.UTC(2026, 5, 1, 20);
const silent = { online: false, holdingSince: 0 };
const status = (fields: object) =>
  ({
    enabled: true,
    feeds: { main: silent, vertical: silent },
    destinations: [{ state: 'waiting' }],
    ...fields,
  }) as unknown as FullRelayStatus;

// The trailing columns are phase, seconds since the stream became steady, and unanswered polls.
// NOW / 1000 seconds makes steadySince 0, which means not steady yet.
test.each<[string, boolean, object, StreamPhase?, number?, number?]>([
  ['of which nothing comes in', true, {}],
  ['that has just begun', false, {}, 'live', 9],
  ['that OBS is starting', false, {}, 'connecting', NOW / 1000],
  ['that nobody but the streamer sees', false, {}, 'private'],
  ['that comes in', false, { feeds: { main: { ...silent, online: true }, vertical: silent } }],
  ['that is held', false, { feeds: { main: { ...silent, holdingSince: NOW }, vertical: silent } }],
  ['that a platform still gets', false, { destinations: [{ state: 'live' }] }],
  ['while Sendaro is off', false, { enabled: false }],
  ['that began since the relay has last answered', false, {}, 'live', 10, 2],
])('a stream %s goes past Sendaro: %s', (_, expected, fields, phase = 'live', seconds = 10, fails = 0) => {
  // Ten seconds is exactly the 10,000 ms that goesPast waits for, so the default passes and 9 does
  // not.
  const heard = { phase, steadySince: NOW - seconds * 1000, fails };
  expect(goesPast(status(fields), heard, NOW)).toBe(expected);
});
