/*
 * Checks how the query of an overlay's address turns into changed settings, a platform filter and
 * a profile's section.
 */
import { expect, test } from 'vitest';
import { DEFAULTS, type Settings } from '#shared/settings/index.ts';
import { applyOverrides, onlyPlatforms, profileSection, urlOverrides } from './sourceAddress.ts';

const query = (text: string) => new URLSearchParams(text);

// Numbers out of range are clamped: max=50 becomes 30 and font=4 becomes 8. parseInt stops at the
// first letter, so 48px reads as 48, while a blank or abc gives NaN, which ends as undefined and
// is dropped by applyOverrides.
test.each([
  [
    'max=50&font=4&icon=OFF&scale=0.1',
    { maxMessages: 30, fontSize: 8, showLeftIcon: false, overlayScale: 0.25 },
  ],
  ['icon=200', { showLeftIcon: true, iconSize: 96 }],
  ['icon=48px&font=&max=abc', { showLeftIcon: true, iconSize: 48 }],
  ['icon=abc', {}],
])('the address "%s" changes what it names', (address, changes) => {
  expect(applyOverrides({}, urlOverrides(query(address)))).toEqual(changes);
});

test('platforms of the address are read as a streamer types them', () => {
  expect(onlyPlatforms(query('only=Twitch, ,kick'))).toEqual(new Set(['twitch', 'kick']));
  expect(onlyPlatforms(query('only=,'))).toBeNull();
});

test('a profile overrides with false and 0, not with null, and one without a section of its own has the global one', () => {
  expect(applyOverrides({ a: 1, b: true, c: 2 }, { a: 0, b: false, c: null })).toEqual({
    a: 0,
    b: false,
    c: 2,
  });
  // Profile m exists but has no nowPlaying, so the very same global object must come back.
  const settings = { ...DEFAULTS.settings, musicProfiles: [{ id: 'm', label: 'M' }] } as unknown as Settings;
  expect(profileSection(settings, 'nowPlaying', 'm')).toBe(settings.nowPlaying);
});
