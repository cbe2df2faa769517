/*
 * Runs a real server and store and checks what becomes of settings as windows, other programs and
 * engines change them together. Most of it goes through openWindow, which joins a page's socket to
 * the app's own settings editor: edits leave by PATCH and come back as frames. The tests up to the
 * goals and timers share one server and what earlier tests stored there, so their order matters.
 * The last two start servers of their own, because they need a special user data folder or setting
 * from the beginning.
 */
import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Edit } from '#shared/settings/edits.ts';
import type { Settings } from '#shared/settings/index.ts';
import { SECRET_MASK } from '../desktop/store/index.ts';
import { createSettingsEditor } from '../src/live/settingsEditor.ts';
import { createSlices } from '../src/live/slice.ts';
import { type RunningServer, startServer } from './server.ts';
import { newUserData, storeIn } from './store.ts';

/**
 * The key sits in the query, so the address itself holds a secret that windows may only see
 * masked.
 */
const url = 'https://lamp.test/on?key=hush';
const action = {
  id: 'lamp',
  name: 'Lamp',
  triggers: [],
  events: [{ id: 'ask', type: 'http', url, method: 'GET' }],
};

let app: RunningServer;
beforeAll(async () => {
  app = await startServer({
    prepare: store =>
      store.updateSettings({
        actions: {
          items: [action],
          variables: { wins: 1, losses: 1, coins: 1 },
          obs: { password: 'hush' },
        },
      }),
  });
});
afterAll(() => app.end());

/** A window of the app, as far as it edits settings. */
async function openWindow() {
  const { socket, config } = await app.openPage('');
  // Drawing is done at once here, as there is no screen to wait for.
  const { settings } = createSlices({ settings: config.settings as Settings }, draw => draw());
  const sent: (readonly Edit[])[] = [];
  // The id of a save goes out in the address and comes back as the save of a settings frame, which
  // is handed to the editor along with the settings.
  const editor = createSettingsEditor({
    settings,
    onRefused: () => {},
    async save(edits, id) {
      // Noted before the request, so edits that the server turns down are listed as well.
      sent.push(edits);
      return app.request('PATCH /api/settings', { edits }, `/api/settings?save=${id}`);
    },
  });
  editor.takeAll(config.settings as Settings);
  // Resolves with the first settingsOwned frame. Later frames still reach the editor, only the
  // promise has nothing more to tell.
  const heard = new Promise<void>(resolve => {
    socket.on('message', data => {
      const frame = JSON.parse(String(data));
      if (frame.type === 'settings') editor.takeSettings(frame.settings, frame.save);
      if (frame.type !== 'settingsOwned') return;
      editor.takeOwned(frame.values);
      resolve();
    });
  });
  return {
    sent,
    heard,
    saved: editor.saved,
    actions: () => settings.now().actions,
    edit: (change: (actions: Settings['actions']) => Partial<Settings['actions']>) => {
      // The change is laid over what this window shows now. Keys it doesn't name go back to the
      // editor as they were.
      const { actions } = settings.now();
      editor.edit('actions', { ...actions, ...change(actions) });
    },
  };
}

test('two windows and an engine write to one record at once: all is kept, and no masked key travels back', async () => {
  const windows = [await openWindow(), await openWindow()] as const;
  // Each window alters one field and one variable but hands over the whole record, with its own
  // old copy of the rest. Were the record saved whole, the later window would undo the earlier
  // one.
  const change = (name: string, fields: object) => (actions: Settings['actions']) => ({
    items: actions.items.map(item => ({ ...item, ...fields })),
    variables: { ...actions.variables, [name]: 9 },
  });
  // Nothing is awaited between these writes, so each side still works from the state before the
  // others.
  windows[0].edit(change('wins', { name: 'Big lamp' }));
  windows[1].edit(change('losses', { description: 'On the desk' }));
  app.store.settings.actions.variables.coins = 9;
  app.store.persist();
  expect(await Promise.all(windows.map(({ saved }) => saved()))).toEqual([true, true]);
  // The engine's coins reach the windows by the settingsOwned frame, which may come after the
  // saves are answered.
  await Promise.all(windows.map(({ heard }) => heard));

  const item = { ...action, name: 'Big lamp', description: 'On the desk' };
  const variables = { wins: 9, losses: 9, coins: 9 };
  expect(app.store.settings.actions).toMatchObject({
    items: [item],
    variables,
    obs: { password: 'hush' },
  });
  for (const { actions, sent } of windows) {
    // The store keeps 'hush', while a window shows a placeholder such as ?key={key.abc} in its
    // place.
    const shown = expect.stringMatching(/\?key=\{key\.\w+\}$/);
    const events = [{ ...action.events[0], url: shown }];
    expect(actions()).toMatchObject({ items: [{ ...item, events }], variables });
    expect(JSON.stringify(sent)).not.toContain(SECRET_MASK);
  }
});

test('who asks for edits gets what saves and engines change, in order, and others the whole as ever', async () => {
  // This page asks for edits in its address. The program below doesn't, and so gets whole
  // settings.
  const page = await app.openPage('', {}, 'chat', 'settings=edits');
  const program = await app.openPage(null);
  await app.request(
    'PATCH /api/settings',
    { edits: [{ at: ['fontSize'], to: 27 }] },
    '/api/settings?save=one',
  );
  app.store.settings.actions.variables.coins = 12;
  app.store.persist();
  // The save before it brings a program such a frame too.
  const coins = () => program.of('settingsOwned').at(-1)?.values['actions.variables'];
  // The program is polled for the value, not for a number of frames, since the save may have
  // brought it one already.
  await Promise.all([page.got('settingsEdits', 2), expect.poll(coins).toMatchObject({ coins: 12 })]);
  // The first frame bears the id of the save that caused it. The second comes from the store
  // itself and has none, and its path leads down to the one variable that changed.
  expect(page.of('settingsEdits').map(({ edits, save }) => [edits, save])).toEqual([
    [expect.arrayContaining([{ at: ['fontSize'], to: 27 }]), 'one'],
    [[{ at: ['actions', 'variables', 'coins'], to: 12 }], undefined],
  ]);
  expect([...page.of('settings'), ...page.of('settingsOwned'), ...program.of('settingsEdits')]).toEqual([]);
  expect(program.of('settings')).toMatchObject([{ save: 'one', settings: { fontSize: 27 } }]);

  // The value 13 is never persisted: the late page opens while it is in memory, and then 12
  // returns, which is what was persisted last. The page must be told all the same, though nothing
  // differs between the two persists.
  app.store.settings.actions.variables.coins = 13;
  const late = await app.openPage('', {}, 'chat', 'settings=edits');
  app.store.settings.actions.variables.coins = 12;
  app.store.persist();
  await late.got('settingsEdits');
  expect(late.frames[0]).toMatchObject({ type: 'hello' });
  for (const { socket } of [page, program, late]) socket.close();
});

test('a key goes to no other address than its own, and is back when that is typed again', async () => {
  const step = { id: 's', type: 'http', url: 'https://lamp.test/on', headers: '{"X-Api-Key": "hush"}' };
  app.store.updateSettings({ actions: { items: [{ ...action, events: [step] }] } });
  const stored = () => app.store.settings.actions.items[0]!.events[0];
  // Items and events are found by their ids on this path, not by their index.
  const at = ['actions', 'items', 'lamp', 'events', 's', 'url'];
  const { edit, saved } = await openWindow();
  // Gives every event the address, waits for the save and returns what the store then holds.
  const type = async (url: string) => {
    edit(({ items }) => ({
      items: items.map(item => ({ ...item, events: item.events.map(event => ({ ...event, url })) })),
    }));
    expect(await saved()).toBe(true);
    return stored();
  };
  const unknown = { headers: expect.stringMatching(/^\{"X-Api-Key": "\{key\.\w+\}"\}$/) };
  // A half-typed address is another host already, so the stored header holds a placeholder instead
  // of the key.
  expect(await type('https://lamp.tes')).toMatchObject(unknown);
  // The host is the old one again and only the path differs, which is enough to bring 'hush' back.
  expect(await type('https://lamp.test/off')).toEqual({ ...step, url: 'https://lamp.test/off' });
  // Whoever sends the address alone gets no key either.
  await app.request('PATCH /api/settings', { edits: [{ at, to: 'https://evil.test' }] });
  expect(stored()).toMatchObject({ url: 'https://evil.test', ...unknown });

  // Typed here, and its website only afterwards.
  const fresh = (fields: object) =>
    edit(({ items }) => ({
      items: items.map(item => ({ ...item, events: [{ ...step, id: 'new', url: '', ...fields }] })),
    }));
  // The key is entered while the address is empty. It must outlast each save as the address grows
  // to a full one.
  fresh({ headers: '{"X-Api-Key": "mine"}' });
  await saved();
  fresh({ headers: '{"X-Api-Key": "mine"}', url: 'https://la' });
  await saved();
  fresh({ headers: '{"X-Api-Key": "mine"}', url: 'https://lamp.test' });
  await saved();
  expect(stored()).toMatchObject({ url: 'https://lamp.test', headers: '{"X-Api-Key": "mine"}' });
});

test('a page knows a new goal or timer at once', async () => {
  const page = await app.openPage('');
  await app.request('POST /api/goals', { title: 'Subs' });
  await app.request('POST /api/timers', { name: 'Break' });
  // Each of the two requests brings a settings frame, and the last one holds both results.
  await page.got('settings', 2);
  expect(page.of('settings').at(-1)!.settings).toMatchObject({
    goals: { items: [{ title: 'Subs' }] },
    timers: { items: [{ name: 'Break' }] },
  });
});

test('sign-ins that came along from another PC are asked for anew, until the streamer is back in', async () => {
  const home = newUserData();
  const tokens = { access_token: 'key' };
  const old = storeIn(home.userData);
  old.init();
  old.updateKickAuth({ tokens });
  old.close();
  // The key file lies beside the user data. Without it the stored sign-in is like one copied over
  // from elsewhere.
  rmSync(join(home.userData, '..', 'test-key'));

  const here = await startServer({ home });
  const told = async () =>
    (await here.request('GET /api/notifications')).notifications.map(({ body }) => body);
  expect(await told()).toEqual([expect.stringContaining('saved for Kick.')]);
  // Signing in again is all it takes for the notification to go.
  here.store.updateKickAuth({ tokens });
  expect(await told()).toEqual([]);
  await here.end();
  home.remove();
});

test('a chat folder on a drive that is gone costs no chat, and can be picked again', async () => {
  let drive = '';
  // A function, because the drive's path is known only once prepare has seen the store.
  const folder = () => join(drive, 'chat');
  const here = await startServer({
    prepare(store) {
      drive = `${store.filePath()!}-drive`;
      // No folder can be made below a file.
      writeFileSync(drive, '');
      store.updateSettings({ dataLog: { location: folder() } });
    },
    pickFiles: async () => [folder()],
  });
  const { dir } = await here.request('GET /api/datalog/location');
  // The setting names the lost drive, yet the logs go to the folder in the user data.
  expect(dir).toBe(join(here.userData, 'chat-logs'));
  // With the file out of the way, the same folder can be made and picked.
  rmSync(drive);
  expect(await here.request('POST /api/datalog/pick-location')).toMatchObject({
    location: { dir: folder() },
  });
  await here.end();
});
