/*
 * Serves the config routes over a new store in a new folder for each test, and checks what a save
 * may change, what pages are told and what stays masked. The store, the server and the folder's
 * remover are shared variables that beforeEach fills. Tests mostly act over HTTP, then compare the
 * store or the frames that were broadcast. The followers are one array that is read through a
 * function, so a test can add to it after the routes are mounted.
 */
import { mkdirSync } from 'node:fs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { serveRoutes } from '../../../test/routes.ts';
import { newUserData, storeIn } from '../../../test/store.ts';
import type { Store } from '../../store/index.ts';
import { createSaveSettings, type SettingsFollower } from '../saveSettings.ts';
import { mountConfigRoutes } from './config.ts';

let store: Store;
let served: Awaited<ReturnType<typeof serveRoutes>>;
let remove: () => void;
const followers: SettingsFollower[] = [];

beforeEach(async () => {
  const data = newUserData();
  remove = data.remove;
  mkdirSync(data.userData);
  store = storeIn(data.userData);
  store.init();
  served = await serveRoutes((route, broadcast) =>
    mountConfigRoutes(route, {
      store,
      broadcast,
      broadcastEdits: () => {},
      saveSettings: createSaveSettings({
        store,
        broadcastSettings: () => broadcast('settings', { settings: store.safeSettings() }),
        followers: () => followers,
      }),
      buildId: 'build-1',
      appInfo: () => ({ version: '1', packaged: false, sandbox: false }),
      languages: () => ({ app: 'de', overlay: 'en' }),
      signIn: name => (name === 'sharedBot' ? { configured: true } : null) as never,
    }),
  );
});
afterEach(async () => {
  // Emptied in place, as it is one array for all tests: a follower left behind would take part in
  // the next test's saves.
  followers.length = 0;
  // The server stops before its store closes, and the folder goes last, when neither uses it.
  await served.stop();
  store.close();
  remove();
});

test("an editor's stale copy never undoes what the engines wrote", async () => {
  // Cloned, so that the changes below can't reach the copy and make it current.
  const stale = structuredClone(store.safeSettings());
  const command = { id: 'hi', name: '!hi', response: 'Hello' };
  store.updateSettings({ sendaroBot: { customCommands: [command as never] }, goals: { enabled: true } });
  // Set directly on the settings, as an engine does, and not through updateSettings.
  store.settings.actions.variables = { deaths: 3 };
  store.settings.actions.vrchat.authCookie = 'a cookie';

  // The copy still has no command, no variables and the goals as they were. Only fontSize is a
  // real edit.
  const body = { ...stale, fontSize: 40 };
  expect((await served.send('POST /api/settings', body)).body).toEqual({ ok: true });
  const { settings } = store;
  expect(settings.fontSize).toBe(40);
  expect(settings.goals.enabled).toBe(true);
  expect(settings.sendaroBot.customCommands).toHaveLength(1);
  expect(settings.actions).toMatchObject({ variables: { deaths: 3 }, vrchat: { authCookie: 'a cookie' } });

  // The streamer deleted the command here: the editor says so.
  await served.send('POST /api/settings', { ...body, _ownedEdits: ['sendaroBot.customCommands'] });
  // Once its path is named, the copy's empty list counts as a deletion. The variables are not
  // named, so the 3 survives the same stale body.
  expect(store.settings.sendaroBot.customCommands).toEqual([]);
  expect(store.settings.actions.variables).toEqual({ deaths: 3 });
});

test('an edit by its place leaves all else as it is, whatever stands there', async () => {
  store.updateSettings({ actions: { items: [{ id: 'a', name: 'Lamp', triggers: [], events: [] }] } });
  const before = structuredClone(store.all);
  // Only the first edit has an effect: 'a' is the item's id, not its position. Of the others, one
  // names an item that is gone, goals are dropped by save, 'constructor' is no section and
  // fontSize comes without a value. The last group has no usable place or shape. None of them
  // fails the request.
  const edits = [
    { at: ['actions', 'items', 'a', 'name'], to: 'Light' },
    { at: ['actions', 'items', 'gone', 'name'], to: 'x' },
    ...[
      { at: ['goals', 'enabled'], to: true },
      { at: ['constructor', 'name'], to: 'x' },
      { at: ['fontSize'] },
    ],
    ...[{ at: [], to: {} }, { at: ['keywords'], order: { length: 9 } }, {}, null, 'odd'],
  ];
  expect((await served.send('PATCH /api/settings', { edits })).body).toEqual({ ok: true });
  // The copy gets the one expected change, so the comparison of the whole store finds any other.
  before.settings.actions.items[0]!.name = 'Light';
  expect(store.all).toEqual(before);
});

test('pages see every save masked, and parts of the app follow it, each on its own', async () => {
  const heard: unknown[] = [];
  followers.push(
    {
      area: 'broken',
      // Stands first in the list, so the music follower is only reached if this error is
      // contained.
      apply() {
        throw new Error('no OBS here');
      },
    },
    {
      area: 'music',
      // Read ahead of the save and handed to apply, which is how a follower can tell old from new.
      before: () => store.settings.fontSize,
      apply: before => heard.push([before, store.settings.fontSize]),
    },
  );
  const was = store.settings.fontSize;
  await served.send('POST /api/settings', { fontSize: 41, actions: { obs: { password: 'PLAIN' } } });
  expect(heard).toEqual([[was, 41]]);
  // The lengths must match too, so this save made exactly one frame.
  expect(served.frames).toMatchObject([{ type: 'settings', settings: { fontSize: 41 } }]);
  store.updateConnections({ tiktok: { signApiKey: 'PLAIN' } });
  const config = await served.send('GET /api/config');
  expect(config.body).toMatchObject({ sharedBot: { configured: true }, kickAuth: null });
  // Both secrets have the same text, so one search covers settings, connections and frames.
  expect(config.text + JSON.stringify(served.frames)).not.toContain('PLAIN');
});

test('a page that saves back all that it was shown changes nothing', async () => {
  // Each secret has its own text, so a mask resolved to the wrong one would show in the
  // comparison.
  store.updateSettings({
    analytics: { claudeApiKey: 'one' },
    sendaroBot: { autoMod: { ai: { apiKey: 'two' } } },
    chatShare: { room: 'room', key: 'three' },
    videoScheduler: { ...store.settings.videoScheduler, supabaseKey: 'four' },
    actions: { discord: { webhooks: [{ id: 'w', name: 'Live', url: 'five' }] } },
    nativeTts: { wsApi: { password: 'six' } },
  });
  store.updateConnections({ tiktok: { signApiKey: 'seven' } });
  const before = structuredClone(store.all);
  const { body } = await served.send('GET /api/config');
  // These settings hold masks where the secrets are. Saving them must bring back the stored
  // values, not store the masks.
  await served.send('POST /api/settings', body.settings);
  store.updateConnections(body.connections);
  expect(store.all).toEqual(before);
});

test('a burst of engine changes is one small frame, and other changes are none', () => {
  // Works although the routes are already mounted, because sendOwnedValues looks up setTimeout at
  // each persist.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  for (let deaths = 0; deaths < 10; deaths++) {
    store.settings.actions.variables = { deaths };
    // Of everybody who was ever greeted, no page is told.
    store.settings.actions.userVariables[`twitch:viewer${deaths}`] = { greeted: 'yes' };
    store.persist();
  }
  // The variables went from 0 to 9 within one delay. The values are read when the timer fires, so
  // the single frame says 9.
  vi.advanceTimersByTime(300);
  // The font size is no owned value: the next comparison finds the same text and sends nothing.
  store.updateSettings({ fontSize: 42 });
  vi.advanceTimersByTime(300);
  vi.useRealTimers();
  expect(served.frames).toMatchObject([
    { type: 'settingsOwned', values: { 'actions.variables': { deaths: 9 } } },
  ]);
  expect(JSON.stringify([served.frames, store.safeSettings()])).not.toContain('greeted');
});
