/*
 * Pins down where an edit is saved while a profile is chosen, and what the preview then draws. The
 * routing functions answer a pair of settings key and new value, which the tests compare with the
 * profile list or the global section. All cases share one `settings` object with a chat profile
 * and a music profile.
 */
import { expect, test } from 'vitest';
import { DEFAULTS, type Settings } from '#shared/settings/index.ts';
import { effectiveSettings, NO_PROFILES, routeNestedSetting, routeSetting } from './profileEdits.ts';

const settings = {
  ...DEFAULTS.settings,
  chatProfiles: [{ id: 'big', name: 'Big', overrides: { iconSize: 50 } }],
  musicProfiles: [{ id: 'dance', label: 'Dance', nowPlaying: { ...DEFAULTS.settings.nowPlaying, size: 2 } }],
} as Settings;

const CHAT = { ...NO_PROFILES, chat: 'big' };
const MUSIC = { ...NO_PROFILES, music: 'dance' };
/**
 * The expected pair when the edit lands in the chat profile: the whole list under its key, not
 * just the changed field.
 */
const inBig = (overrides: object) => ['chatProfiles', [{ id: 'big', name: 'Big', overrides }]];

// Columns: name, chosen profiles, key, value, expected pair.
test.each([
  ['a look', CHAT, 'fontSize', 20, inBig({ iconSize: 50, fontSize: 20 })],
  [
    'the word censor, which protects every look',
    CHAT,
    'censor',
    { enabled: true },
    ['censor', { enabled: true }],
  ],
  ['the lock of the tests', CHAT, 'productionMode', false, ['productionMode', false]],
  ['a setting of the stream', CHAT, 'goals', {}, ['goals', {}]],
  ['what hides private details', CHAT, 'streamerMode', 'always', ['streamerMode', 'always']],
  ['a look, with a profile that is gone', { ...CHAT, chat: 'old' }, 'fontSize', 20, ['fontSize', 20]],
  [
    'the playing track',
    MUSIC,
    'nowPlaying',
    { size: 3 },
    ['musicProfiles', [{ id: 'dance', label: 'Dance', nowPlaying: { size: 3 } }]],
  ],
  // The store keeps no song requests in a profile: there they would be lost.
  ['song requests', MUSIC, 'music', { enabled: true }, ['music', { enabled: true }]],
])('%s is saved where it belongs', (_, chosen, key, value, edit) => {
  expect(routeSetting(settings, chosen, key, value)).toEqual(edit);
});

test('one field is set in a copy of what the profile had, or else of the global section', () => {
  const [, [profile]] = routeNestedSetting(settings, CHAT, 'events', 'raid', false) as [
    'chatProfiles',
    Settings['chatProfiles'],
  ];
  // The profile had no `events` of its own, so its override holds just the one field and the rest
  // still follows the global section.
  expect(profile?.overrides.events).toEqual({ raid: false });
  const [, [music]] = routeNestedSetting(settings, MUSIC, 'nowPlaying', 'theme', 'card') as [
    'musicProfiles',
    Settings['musicProfiles'],
  ];
  // `size: 2` comes from the profile, which shows that its section was copied and not replaced.
  expect(music?.nowPlaying).toMatchObject({ size: 2, theme: 'card' });
  expect(routeNestedSetting(settings, NO_PROFILES, 'events', 'raid', false)).toEqual([
    'events',
    { ...settings.events, raid: false },
  ]);
});

test('the preview draws what the edited profile changes over everything else', () => {
  expect(effectiveSettings(settings, 'big')).toEqual({ ...settings, iconSize: 50 });
  // `toBe`: without a profile the very same object comes back, not a copy.
  expect(effectiveSettings(settings, null)).toBe(settings);
  const [change] = [{ id: 'big', name: 'Big', overrides: { events: { raid: false } } }];
  // Three layers meet here: `raid` comes from the profile, `follow` from the global section and
  // `sub` from the defaults.
  const global = { ...settings, chatProfiles: [change], events: { ...settings.events, follow: false } };
  expect(effectiveSettings(global as Settings, 'big').events).toMatchObject({
    raid: false,
    follow: false,
    sub: true,
  });
});
