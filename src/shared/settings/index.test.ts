/*
 * Sends whole, partial and damaged saves through sanitizeSettingsPatch and checks what comes out,
 * mostly against DEFAULTS. A cleaned save holds only what was sent, in the type of its default,
 * and lacks what can't be brought to that type. The damaged saves are built by walking the default
 * tree, so a new setting is covered without a new case. Tests that could write into the shared
 * DEFAULTS copy it first and compare at the end.
 */
import { expect, test } from 'vitest';
import { DEFAULTS, sanitizeSettingsPatch } from './index.ts';
import { isObject, type Members, own } from './rules.ts';

const clean = (patch: unknown) => sanitizeSettingsPatch(patch) as Members;

test('a save of the whole settings keeps every one of them', () => {
  const { sendaroBot, ...rest } = structuredClone(DEFAULTS.settings);
  expect(clean(rest)).toEqual(rest);
  // These three are never emptied by a save: pages hold them blank until the app or the account fills them in.
  const filled = {
    ...sendaroBot,
    autoMod: { ...sendaroBot.autoMod, ai: { ...sendaroBot.autoMod.ai, apiKey: 'key' } },
    commandsPage: { ...sendaroBot.commandsPage, name: 'robin', url: 'https://sendaro.app/u/robin/commands' },
  };
  expect(clean({ sendaroBot: filled })).toEqual({ sendaroBot: filled });
});

test('a save of one key carries that key alone', () => {
  const patch = {
    vrChatOverlay: { edgeX: 5 },
    goals: { overlay: { width: 300 } },
    homeDashboard: { panels: { latestEvents: false } },
    nativeTts: { userVoices: { robin: 'a_1' } },
    actions: { enabled: false },
    sendaroBot: { autoMod: { ai: { strictness: 'strict' } } },
    customScenes: { windowWidth: 800 },
    censor: { enabled: true },
  };
  expect(clean(patch)).toEqual(patch);
});

test('a damaged part of an action holds up none of the others', () => {
  const trigger = { id: 't', type: 'follow', params: {} };
  const items = [null, { id: 'a', triggers: [trigger, null, { id: 'u', type: {} }], events: 'none' }];
  // The null item goes, and so do two of the three triggers: the null and the one whose type isn't
  // text. Events sent as text become an empty list.
  expect(clean({ actions: { items } })).toEqual({
    actions: { items: [{ id: 'a', triggers: [trigger], events: [] }] },
  });
});

test('settings are brought to the type of their default', () => {
  const sent = {
    maxMessages: '8',
    fontSize: 'large',
    iconSize: [3],
    overlayScale: 1e9,
    edgeless: true,
    groupMessages: 'false',
    showBadges: 0,
    fontFamily: 7,
    keywords: ['hi', 5, 'yo', ...Array(250).fill('x')],
    newsSeen: [5, ...Array(250).fill('news@1')],
    translation: 'de',
    logos: { twitch: `data:image/png;base64,${'A'.repeat(2_000_000)}`, kick: '/kick.png' },
  };
  const { keywords, newsSeen, ...rest } = clean(sent);
  // "8" is read as a number and 1e9 is clamped to 4. "false" turns into true because any text that
  // isn't empty is truthy. One oversized logo is dropped without taking its neighbour along.
  expect(rest).toEqual({
    maxMessages: 8,
    overlayScale: 4,
    groupMessages: true,
    showBadges: false,
    logos: { kick: '/kick.png' },
  });
  // Of 253 entries the first 200 are kept and then the 5 is dropped; filtering before the cut
  // would leave 200.
  expect(keywords).toHaveLength(199);
  expect(newsSeen).toHaveLength(250);
});

/** Every object of the settings with one member replaced by junk. */
function* spoiled(tree: Members, junk: unknown): Generator<Members> {
  for (const [name, value] of Object.entries(tree)) {
    // Each patch holds a single path from the root, such as { goals: junk } and then { goals: {
    // enabled: junk } }, so a failure points at one setting.
    yield { [name]: junk };
    if (isObject(value)) for (const inner of spoiled(value, junk)) yield { [name]: inner };
  }
}

/** Where a cleaned value has another type than its default. */
const misfits = (value: unknown, standard: unknown, path: string): string[] => {
  // A name without a default, or a default of null, has no type to compare with.
  if (standard === undefined || standard === null || value === null) return [];
  if (typeof value !== typeof standard || Array.isArray(value) !== Array.isArray(standard)) return [path];
  return isObject(value) && isObject(standard)
    ? Object.keys(value).flatMap(name => misfits(value[name], own(standard, name), `${path}.${name}`))
    : [];
};

// JSON.parse makes "__proto__" a member of its own; in an object literal it would set the
// prototype instead.
test.each([
  ['null', null],
  ['a number', 5],
  ['text', 'x'],
  ['a list of junk', [null, 5, 'x', [], {}, { id: {} }]],
  ['inherited names', JSON.parse('{"__proto__":{"polluted":true},"constructor":5,"id":[]}')],
])('%s anywhere in a save neither fails nor changes the type of a setting', (_, junk) => {
  const before = structuredClone(DEFAULTS);
  // Their readers check these: what an engine, a program or a step adds can't be known here.
  const { videoScheduler, nativeTts, actions, ...described } = DEFAULTS.settings;
  for (const patch of spoiled(DEFAULTS.settings, junk)) {
    expect(misfits(clean(patch), described, 'settings')).toEqual([]);
  }
  expect(clean(junk)).toEqual({});
  expect(({} as Members).polluted).toBeUndefined();
  expect(DEFAULTS).toEqual(before);
});

test('nothing that a save keeps is shared with the defaults', () => {
  const before = structuredClone(DEFAULTS);
  const kept = clean({ sendaroBot: { points: { name: 'gems' } }, streamInfo: { presets: [{ id: 'a' }] } });
  // Changes every list and object it can reach, so a single one shared with DEFAULTS shows up in
  // the comparison.
  const fill = (value: unknown): void => {
    if (Array.isArray(value)) value.push('changed');
    if (typeof value === 'object' && value) Object.values(value).forEach(fill);
    if (isObject(value)) value.changed = true;
  };
  fill(kept);
  expect(DEFAULTS).toEqual(before);
});
