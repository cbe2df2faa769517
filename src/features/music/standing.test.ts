/*
 * Checks the headline and the number of lacks that the standings give for a set of settings. Each
 * row names only what differs from a working setup, which the test bodies fill in. The texts of
 * the lacks aren't compared.
 */
import { expect, test } from 'vitest';
import type { PlatformId } from '#shared/platforms/ids.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { repliesStanding, requestsStanding } from './standing.ts';
import type { MusicSettings } from './useMusic.ts';

const user = { id: 'ann', display_name: 'Ann', product: 'premium' };
/**
 * A sign-in that lacks nothing: no problem, a Premium account and no wait.
 */
const signedIn = { connected: true, user, problem: '', waitsUntil: 0 };
const CANNOT = "Song requests are on, but can't play yet";

// The last column is the connected platforms. Left out, it becomes Twitch; an empty list stays
// empty, because a default replaces only undefined.
test.each<[Partial<MusicSettings>, Partial<typeof signedIn>, string, number, PlatformId[]?]>([
  [{ enabled: false }, { connected: false }, 'Song requests are off', 0],
  [{}, {}, 'Viewers ask for songs with !play', 0],
  [{}, { connected: false }, CANNOT, 1],
  [{}, { user: { ...user, product: 'free' } }, CANNOT, 1],
  [{}, { problem: 'Spotify refuses this app.' }, CANNOT, 1],
  [{ platforms: {} as MusicSettings['platforms'] }, {}, CANNOT, 1],
  [{}, {}, CANNOT, 1, []],
  // It can't ask until it is switched on.
  [{}, {}, CANNOT, 1, ['youtube']],
  [{ requestSource: 'redeem' }, {}, CANNOT, 1],
  [
    { requestSource: 'redeem', redeemRewardTitle: 'Song' },
    {},
    'Viewers ask for songs with channel points',
    0,
  ],
])('%j and %j: %s', (music, spotify, says, lacks, connected = ['twitch']) => {
  // The row is spread last, so it wins over the defaults and over enabled.
  const standing = requestsStanding(
    { ...DEFAULTS.settings.music, enabled: true, ...music },
    { ...signedIn, ...spotify },
    connected,
  );
  expect([standing.says, standing.lacks.length]).toEqual([says, lacks]);
});

// These rows count on replies being on in the default settings, as the headline would be another
// one otherwise.
test.each([
  [true, true, 'Song requests are answered in chat', 0],
  [false, true, "Song requests can't be answered right now", 1],
  [true, false, "Song requests can't be answered right now", 1],
])('requests on: %s, bot on: %s: %s', (enabled, isBotOn, says, lacks) => {
  const standing = repliesStanding({ ...DEFAULTS.settings.music, enabled }, isBotOn);
  expect([standing.says, standing.lacks.length]).toEqual([says, lacks]);
});
