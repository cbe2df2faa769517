/*
 * Checks that pages can follow the settings through edits alone, without secrets leaking and
 * without more being sent than needed. Each test gets a real store in a folder of its own. Asking
 * for the edits also uses them up: the next call tells only what has changed since, so the tests
 * first ask once and drop the answer to set the starting point.
 */
import { mkdirSync } from 'node:fs';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { withEdits } from '#shared/settings/edits.ts';
import type { Settings, SettingsPatch } from '#shared/settings/index.ts';
import { newUserData, storeIn } from '../../test/store.ts';
import type { Store } from './types.ts';

let store: Store;
let folder: ReturnType<typeof newUserData>;
beforeEach(() => {
  folder = newUserData();
  mkdirSync(folder.userData);
  store = storeIn(folder.userData);
  store.init();
});
// The store is closed before its folder is removed, so that it no longer works on files that are
// going away.
afterEach(() => {
  store.close();
  folder.remove();
});

/**
 * Goes into map through an arrow function: passed directly, it would get the index as its
 * response.
 */
const command = (id: string, response = 'Hi') => ({ id, name: `!${id}`, response });
/**
 * The same secret sits in the address and in the headers, so a leak from either is caught by one
 * pattern.
 */
const step = { id: 's', type: 'http', url: 'https://lamp.test/?key=S3CRET', headers: '{"X-Key": "S3CRET"}' };
const steps = (...events: object[]) => ({ actions: { items: [{ id: 'a', triggers: [], events }] } });
/**
 * Long enough to stand out: a run of its letters in the edits means that the sound itself was
 * sent.
 */
const sound = `data:audio/mpeg;base64,${'A'.repeat(5000)}`;

test('whoever follows the edits has what pages see, whatever has changed', () => {
  // The trip through JSON gives a copy that later changes in the store can't reach, in the form a
  // page would receive.
  const all = () => JSON.parse(JSON.stringify(store.safeSettings())) as Settings;
  const save = (patch: object) => () => store.updateSettings(patch as SettingsPatch);
  // Engines write straight into the live settings, without a save. The edits have to show such
  // changes as well.
  const variables = () => store.settings.actions.variables;
  // The order matters, as each change starts from what the earlier ones left: the reordered
  // commands need the three records saved before them.
  const changes: [what: string, change: () => void][] = [
    ['a value', save({ fontSize: 33 })],
    ['new records', save({ sendaroBot: { customCommands: ['a', 'b', 'c'].map(id => command(id)) } })],
    [
      'fewer, in another order, one changed',
      save({ sendaroBot: { customCommands: [command('c'), command('a', 'Yo')] } }),
    ],
    ['a list of texts', save({ keywords: ['one', 'two'] })],
    ['a map with one entry less', save({ nativeTts: { userVoices: { ann: 'x', bob: 'y' } } })],
    ['the same', save({ nativeTts: { userVoices: { bob: 'y' } } })],
    ['a password', save({ actions: { obs: { password: 'S3CRET' } } })],
    ['a key of which pages see a flag', save({ analytics: { claudeApiKey: 'S3CRET' } })],
    ['one deeper down', save({ sendaroBot: { autoMod: { ai: { apiKey: 'S3CRET' } } } })],
    ['keys in a request', save(steps(step))],
    ['its address alone, which gives them other ids', save(steps({ ...step, url: 'https://lamp.test:81/' }))],
    ['what a viewer has, which pages ask for', save({ actions: { userVariables: { ann: { wins: 1 } } } })],
    [
      'hundreds of records in another order, and a key elsewhere in their section',
      () => {
        // The second save renames all 400 and turns them round, so both content and order differ,
        // while a password changes beside the list.
        const hundreds = (name: string) =>
          Array.from({ length: 400 }, (_, index) => ({ id: `h${index}`, name, triggers: [], events: [] }));
        store.updateSettings({ actions: { items: hundreds('One') } } as SettingsPatch);
        const actions = { items: hundreds('Two').reverse(), obs: { password: 'S3CRET2' } };
        store.updateSettings({ actions } as SettingsPatch);
      },
    ],
    ['a sound', save({ customScenes: { scenes: [{ id: 's', name: 'S', elements: [], sound }] } })],
    [
      'an old backup',
      save({
        actions: { migratedFromLegacyTriggers: false },
        triggers: { enabled: true, events: [{ id: 'e', trigger: 'any_chat', actionIds: [] }] },
      }),
    ],
    ['an engine', () => Object.assign(variables(), { wins: 5 })],
    ['an engine again', () => void delete variables().wins],
    ['everything', () => store.replaceSettings({ fontSize: 12 })],
  ];
  // The page gets a full copy only here. From then on it lives on edits, so a mistake in one step
  // would also show in the following ones.
  let page = all();
  store.settingsEdits();
  for (const [what, change] of changes) {
    change();
    // Turned into text once, so that the search for secrets and the page both work on exactly what
    // would be sent.
    const frame = JSON.stringify(store.settingsEdits());
    expect(frame, what).not.toMatch(/S3CRET|AAAA/);
    page = withEdits(page, JSON.parse(frame));
    expect(page, what).toEqual(all());
  }
  // The last edits were fetched in the loop and nothing has changed since.
  expect(store.settingsEdits()).toEqual([]);
});

test('a save costs no more than what it changes', () => {
  store.updateSettings({ sendaroBot: { customCommands: ['a', 'b'].map(id => command(id)) } } as never);
  store.settingsEdits();
  // Both commands are saved again, but only the response of b is different. The font size below is
  // saved with the value it has, which must add nothing.
  store.updateSettings({ sendaroBot: { customCommands: [command('a'), command('b', 'Yo')] } } as never);
  store.updateSettings({ fontSize: store.settings.fontSize });
  // The path names the record by its id, b, and not by its place in the list, and goes down to the
  // one field that changed.
  expect(store.settingsEdits()).toEqual([
    { at: ['sendaroBot', 'customCommands', 'b', 'response'], to: 'Yo' },
  ]);

  // Of thousands, such as a backup's, each would be looked for among all others.
  const items = Array.from({ length: 3000 }, (_, index) => ({ id: `a${index}`, triggers: [], events: [] }));
  // For 3000 records at once a single edit of the whole section is expected, in place of one for
  // each record.
  store.updateSettings({ actions: { items } } as never);
  expect(store.settingsEdits().map(({ at }) => at)).toEqual([['actions']]);
});
