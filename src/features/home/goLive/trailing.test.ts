/*
 * Checks which of two on-air platforms trailingPlatforms still names once the sending is over. The
 * table varies OBS's state, the target and the age of the last picture. Two more tests cover an
 * end that the relay reports and an OBS that can't be reached. Times are counted back from
 * Date.now(), because the function reads the clock itself.
 */
import { expect, test } from 'vitest';
import type { ObsTarget } from '#shared/contract/obs.ts';
import type { FullRelayStatus } from '#shared/contract/relay.ts';
import type { ObsView } from './moment/index.ts';
import { trailingPlatforms } from './trailing.ts';

const onAir = [{ key: 'twitch', label: 'Twitch' } as const, { key: 'tiktok', label: 'TikTok' } as const];
/**
 * TikTok is on air but switched off here, so a simulcast that ended may name Twitch alone.
 */
const destinations = [
  { platform: 'twitch', enabled: true },
  { platform: 'tiktok', enabled: false },
];
const relay = { destinations } as FullRelayStatus;
const toTwitch: ObsTarget = { kind: 'service', name: 'Twitch' };
const idle = { connected: true, active: false, running: true };

test.each<[string, Partial<ObsView>, ObsTarget, minutesAgo: number, string[]]>([
  ['OBS ended its stream to Twitch, and a phone goes on', idle, toTwitch, 1, ['twitch']],
  ['OBS ended the simulcast', idle, { kind: 'sendaro', name: '' }, 1, ['twitch']],
  ['OBS was closed', { ...idle, connected: false, running: false }, toTwitch, 1, ['twitch']],
  ['only the link to OBS is gone', { ...idle, connected: false }, toTwitch, 1, []],
  ['OBS streams', { ...idle, active: true }, toTwitch, 0, []],
  ['Twitch is still live long after: something else streams', idle, toTwitch, 6, []],
])('%s', (_, obs, to, minutesAgo, trailing) => {
  // With isCut true a lost link proves no end, unless running is false. Six minutes are past the
  // five-minute limit, one minute is within it.
  const sent = { at: Date.now() - minutesAgo * 60_000, to, isCut: true };
  expect(trailingPlatforms(onAir, { obs: obs as ObsView, relay, sent }).map(({ key }) => key)).toEqual(
    trailing,
  );
});

test.each([null, idle as ObsView])('the relay tells of the end, with %s beside it', obs => {
  // This end is newer than sent.at, which is 0, so it replaces the null target with the simulcast.
  const report = { ...relay, lastReport: { endedAt: Date.now() - 60_000 } } as FullRelayStatus;
  const facts = { obs, relay: report, sent: { at: 0, to: null, isCut: false } };
  expect(trailingPlatforms(onAir, facts).map(({ key }) => key)).toEqual(['twitch']);
});

test('OBS ended its stream, and is out of reach since', () => {
  const sent = { at: Date.now() - 60_000, to: toTwitch, isCut: false };
  // running is null, not false, so isCut being false is what makes this count as an end.
  const obs = { ...idle, connected: false, running: null } as ObsView;
  expect(trailingPlatforms(onAir, { obs, relay: null, sent }).map(({ key }) => key)).toEqual(['twitch']);
});
