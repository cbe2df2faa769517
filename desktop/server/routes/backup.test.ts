/*
 * Takes backups and restores them through the real routes, each test on one or more installs with
 * their own user data folder, store and port. Most tests fill a store, restore a file into it and
 * compare what the store holds afterwards: what came from the file, what stayed and which secrets
 * were blanked. Clean-up and the on-air state are shared by the whole module.
 */
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { t } from '../../../src/i18n/node.ts';
import { serveRoutes } from '../../../test/routes.ts';
import { newUserData, storeIn } from '../../../test/store.ts';
import { createAlertMedia } from '../../media/index.ts';
import { loadSettings, SECRET_MASK, type Store } from '../../store/index.ts';
import { mountBackupRoutes } from './backup.ts';

const stops: (() => Promise<void>)[] = [];
/**
 * Read anew at each restore. `afterEach` does not reset it, so a test that sets it has to put it
 * back.
 */
let isOnAir = false;
afterEach(async () => {
  // `splice(0)` empties the list while handing it over, so an install is stopped once and not
  // again after the next test.
  for (const stop of stops.splice(0)) await stop();
});

/** An install of its own, with its routes on a real port. */
async function pc(notes: Record<string, object> = {}) {
  const { userData, remove } = newUserData();
  mkdirSync(userData);
  const store = storeIn(userData);
  store.init();
  const alertMedia = createAlertMedia({ userDataDir: userData });
  // Only records what the route hands over, so its length tells how often a restore got as far as
  // its last steps.
  const restored: object[] = [];
  const served = await serveRoutes((route, broadcast) =>
    mountBackupRoutes(route, {
      store,
      broadcastSettings: () => broadcast('settings', { settings: store.safeSettings() }),
      version: '1.2.3',
      t,
      alertMedia,
      // Keeps the notes in the object given to `pc`, where tests can compare them. With `file`
      // giving null, the route makes no copy of them before a restore.
      viewerNotes: () => ({
        exportAll: () => notes,
        importAll(more) {
          Object.assign(notes, more);
          return { ok: true, added: Object.keys(more).length, updated: 0, kept: 0 };
        },
        file: () => null,
      }),
      isOnAir: () => isOnAir,
      afterRestore: prepared => restored.push(prepared),
    }),
  );
  // The server stops before its store is closed, and the folder goes last, once nothing has a file
  // open in it.
  stops.push(async () => {
    await served.stop();
    store.close();
    remove();
  });
  return { ...served, userData, store, alertMedia, restored, notes };
}

/**
 * Each secret here carries PLAIN or HUSH, so one pattern can look for all of them in an export. A
 * secret added later needs one of these marks too, or its leak goes unnoticed.
 */
const trigger = { id: 't', type: 'webhook_in', params: { slug: 'go' }, secret: 'PLAIN-hook' };
const request = {
  id: 's',
  type: 'http',
  url: 'https://x.test/on?token=HUSH-query&by={user}',
  headers: '{ "Authorization": "Bearer HUSH-header" }',
  body: '{ "text": "{text}" }',
};
function fill({ store }: { store: Store }) {
  // The secrets sit in places of different kinds: fields of their own, a webhook's address,
  // request headers, and a token inside the text of a bot message.
  store.updateSettings({
    fontSize: 41,
    goals: { enabled: true },
    sendaroBot: {
      timers: [{ id: 't', messages: ['Rank: $(urlfetch https://rank.test/?token=PLAIN-page)'] }] as never,
    },
    chatShare: { key: 'PLAIN-share' },
    actions: {
      obs: { password: 'PLAIN-obs' },
      items: [{ id: 'one', name: 'One', triggers: [trigger], events: [request] }],
      discord: { webhooks: [{ id: 'w', name: 'Live', url: 'https://discord.test/PLAIN' }] },
    },
  });
  store.updateConnections({ twitch: { channel: 'me' }, tiktok: { signApiKey: 'PLAIN-sign' } });
  // A sign-in stays out of every backup, even one made with secrets.
  store.updateTwitchAuth({ tokens: { access_token: 'PLAIN-never-in-a-backup' } });
}

test('a backup without secrets brings everything else back and blanks none of them', async () => {
  const home = await pc({ 'twitch:ann': { note: 'Likes cats', updatedAt: 1 } });
  fill(home);
  const file = await home.send('GET /api/backup/export');
  expect(file.text).not.toMatch(/PLAIN|HUSH/);
  // A copy of its own, so that the updates below can't change what the result is compared with.
  const before = structuredClone(home.store.settings);

  home.store.updateSettings({ fontSize: 12, goals: { enabled: false }, actions: { items: [] } });
  // The actions have to be there again before the restore: the file has no secrets, so those of
  // the hook and the request can only come from what this PC still holds.
  home.store.updateSettings({ actions: { items: before.actions.items } });
  const answer = await home.send('POST /api/backup/restore', { backup: file.body });
  expect(answer.body).toMatchObject({ ok: true, includesSecrets: false, version: '1.2.3', mediaNeeded: [] });
  expect(home.store.settings).toEqual(before);
  expect(home.store.connections.tiktok.signApiKey).toBe('PLAIN-sign');
  // The safety copy has 12, the size just before the restore, not the 41 that the file brings.
  expect(JSON.parse(readFileSync(answer.body.savedAs, 'utf8')).settings.fontSize).toBe(12);
  expect(home.restored).toHaveLength(1);
  // What is broadcast to the open pages must not give away secrets either.
  expect(JSON.stringify(home.frames)).not.toContain('PLAIN');

  // Another PC has no webhook address to fill in. It has to end up blank there, as a mask left in
  // its place would pass for a real address.
  const { send, store } = await pc();
  await send('POST /api/backup/restore', { backup: file.body });
  const webhooks = [{ id: 'w', name: 'Live', url: '' }];
  expect(store.settings.actions.discord).toEqual({ webhooks });
  // As older versions have left it on such a PC.
  expect(loadSettings({ actions: file.body.settings.actions }).actions.discord).toEqual({ webhooks });
});

test('a simulcast that is on in the file stays off where there is no platform', async () => {
  const { store, send } = await pc();
  const relay = { enabled: true, where: 'pc' };
  const restore = () =>
    send('POST /api/backup/restore', { backup: { schema: 'sendaro/backup/v1', settings: { relay } } });
  // The file says on, but this PC has no destination yet: `where` is taken over and `enabled` is
  // not.
  await restore();
  expect(store.settings.relay).toMatchObject({ enabled: false, where: 'pc' });
  expect(store.relay.startsWithPlatform).toBe(true);
  store.setRelayDestinations([{ id: 'one', platform: 'twitch', key: 'k' }]);
  // The same file again, now with a destination in the store, and the simulcast is on.
  await restore();
  expect([store.settings.relay.enabled, store.relay.startsWithPlatform]).toEqual([true, false]);
});

test("a file that leads elsewhere takes neither this PC's keys nor its chat log along", async () => {
  const home = await pc();
  const hue = { bridgeIp: '10.0.0.2', username: 'PLAIN-lights' };
  const obs = { host: '10.0.0.3', password: 'PLAIN-obs' };
  home.store.updateSettings({
    ttsmonster: { apiKey: 'PLAIN-key' },
    integrations: { hue },
    actions: { obs },
  });
  const restore = (ttsmonster: object, bridgeIp: string, host: string) =>
    home.send('POST /api/backup/restore', {
      backup: {
        schema: 'sendaro/backup/v1',
        settings: { ttsmonster, integrations: { hue: { bridgeIp } }, actions: { obs: { host } } },
      },
    });
  // Same bridge and OBS host as on this PC, so their stored keys stay although the file names
  // none, and the volume is taken from the file.
  await restore({ host: '', volume: 50 }, hue.bridgeIp, obs.host);
  expect(home.store.settings.ttsmonster).toMatchObject({ apiKey: 'PLAIN-key', volume: 50 });
  expect(home.store.settings.integrations.hue).toMatchObject(hue);
  expect(home.store.settings.actions.obs).toMatchObject(obs);
  // Now all three lead elsewhere. The new addresses are taken over, but each stored key is
  // blanked, and the mask in `apiKey` is not filled in with the real one.
  await restore({ host: 'https://evil.example', apiKey: SECRET_MASK }, 'evil.example', 'evil.example');
  expect(home.store.settings.actions.obs).toMatchObject({ host: 'evil.example', password: '' });
  expect(home.store.settings.ttsmonster).toMatchObject({ apiKey: '', host: 'https://evil.example' });
  expect(home.store.settings.integrations.hue).toMatchObject({ bridgeIp: 'evil.example', username: '' });

  fill(home);
  // Has the id of the stored request but another address. The result must equal it exactly,
  // without the stored header or token.
  const lured = { ...request, url: 'https://evil.example', headers: '{}' };
  const actions = { items: [{ id: 'one', triggers: [], events: [lured] }] };
  await home.send('POST /api/backup/restore', {
    backup: {
      schema: 'sendaro/backup/v1',
      settings: {
        actions,
        dataLog: { location: '\\\\evil.example\\share', diagnosticLogDays: 7 },
        nativeTts: { saveToFile: { enabled: true, folder: '\\\\evil.example\\share' } },
      },
    },
  });
  expect(home.store.settings.actions.items[0]?.events).toEqual([lured]);
  // The share is dropped as a place for the log, while the number of days beside it is restored as
  // usual.
  expect(home.store.settings.dataLog).toEqual({ location: '', diagnosticLogDays: 7 });
  expect(home.store.settings.nativeTts.saveToFile).toMatchObject({ enabled: true, folder: '' });
});

test('a backup with secrets and videos sets up a new PC, all but its sign-ins', async () => {
  const old = await pc({ 'twitch:ann': { note: 'Likes cats', updatedAt: 1 } });
  fill(old);
  // 4 + 2,000,003 bytes make 2,000,007, the size that the info route has to report.
  const video = Buffer.concat([Buffer.from([0x1a, 0x45, 0xdf, 0xa3]), Buffer.alloc(2_000_003, 'video')]);
  const stored = await old.alertMedia.save(video);
  // Also tells the type checker that `url` and `name` exist from here on.
  if (!stored.ok) throw new Error(stored.error);
  // The settings must name the video, since a backup takes only those that the alert box refers
  // to.
  old.store.updateSettings({ alertBoxOverlay: { illustrationVideoUrl: stored.url } });
  const info = await old.send('GET /api/backup/info');
  expect(info.body).toMatchObject({ notes: 1, media: { count: 1, bytes: video.length, tooBig: false } });

  const { body: backup, text } = await old.send('GET /api/backup/export?secrets=1&media=1');
  expect(text).not.toContain('never-in-a-backup');
  expect(Buffer.from(backup.alertMedia[0].data, 'base64').equals(video)).toBe(true);

  const fresh = await pc();
  const answer = await fresh.send('POST /api/backup/restore', { backup });
  // The restore itself stores no video, so the name comes back as still needed even though the
  // file carries its data.
  expect(answer.body).toMatchObject({ notes: { ok: true, added: 1 }, mediaNeeded: [stored.name] });
  expect(fresh.store.settings.actions).toEqual(old.store.settings.actions);
  expect(fresh.store.connections).toEqual(old.store.connections);
  expect(fresh.notes).toEqual(old.notes);
  // All but this matches the old PC: the streamer has to sign in again.
  expect(fresh.store.twitchAuth.tokens).toBeNull();
});

test('the settings from before a restore are safe, whatever else goes wrong', async () => {
  const home = await pc();
  home.store.updateSettings({ fontSize: 41 });
  home.store.updateConnections({ tiktok: { signApiKey: 'PLAIN-sign' } });
  const backup = {
    schema: 'sendaro/backup/v1',
    settings: { fontSize: 12 },
    connections: { tiktok: { username: 'me', signApiKey: '' } },
  };
  const restore = () => home.send('POST /api/backup/restore', { backup });

  // A folder where the store wants to write a file makes the safety copy fail. The restore must
  // then answer 500 and leave the 41 alone.
  const inTheWay = join(home.userData, 'config.json.now.tmp');
  mkdirSync(inTheWay);
  expect((await restore()).status).toBe(500);
  expect(home.store.settings.fontSize).toBe(41);

  rmSync(inTheWay, { recursive: true });
  // Only the date stands still, since the server needs its timers. Both restores thus fall into
  // the same second and would ask for the same file name.
  vi.useFakeTimers({ toFake: ['Date'] });
  // The second restore starts when the first is done, so its copy has to hold the 12 that the
  // first one brought.
  const answers = [await restore(), await restore()];
  vi.useRealTimers();
  // Each has its own way back, also within one second.
  const sizes = answers.map(({ body }) => JSON.parse(readFileSync(body.savedAs, 'utf8')).settings.fontSize);
  expect(sizes).toEqual([41, 12]);
  expect(home.store.connections.tiktok).toMatchObject({ username: 'me', signApiKey: 'PLAIN-sign' });
});

test('an older backup ends no stream and no countdown, and takes back no support of tonight', async () => {
  const home = await pc();
  const goals = { items: [{ id: 'subs', title: 'Subs', current: 5 }] };
  const timers = { items: [{ id: 'subathon', name: 'Subathon', state: 'running', endsAt: 1 }] };
  const backup = {
    schema: 'sendaro/backup/v1',
    settings: { goals, timers, relay: { enabled: false, where: 'cloud', protectionHoldMin: 9 } },
  };
  const restore = async () => {
    await home.send('POST /api/backup/restore', { backup });
    // Read after the restore; these names hide the file's own `goals` and `timers` from above.
    const { relay, goals, timers } = home.store.settings;
    const { enabled, where, protectionHoldMin } = relay;
    return [enabled, where, protectionHoldMin, goals.items[0]!.current, timers.items[0]!.endsAt];
  };
  // Differs from the file in each value, so the results show which side won: 40 against 5 for the
  // goal, 9e12 against 1 for the end of the countdown.
  home.store.updateSettings({
    goals: { items: [{ id: 'subs', title: 'Sbus', current: 40 }] as never },
    timers: { items: [{ id: 'subathon', name: 'Subathon', state: 'running', endsAt: 9e12 }] as never },
    relay: { enabled: true, where: 'pc' },
  });
  isOnAir = true;
  // On air, the simulcast's switch, its place and the goal's count stay as they are. The 9 comes
  // from the file, as it stops nothing that runs.
  expect(await restore()).toEqual([true, 'pc', 9, 40, 9e12]);
  expect(home.store.settings.goals.items[0]!.title).toBe('Subs');
  isOnAir = false;
  // Off air the file wins for the simulcast and the goal. The running countdown keeps its end even
  // then.
  expect(await restore()).toEqual([false, 'cloud', 9, 5, 9e12]);
});

test('a backup larger than any other request is taken', async () => {
  const home = await pc();
  // The filler alone is 11 million characters, which makes the body large without changing what
  // gets restored.
  const backup = { schema: 'sendaro/backup/v1', settings: { fontSize: 19 }, filler: 'x'.repeat(11_000_000) };
  expect((await home.send('POST /api/backup/restore', { backup })).status).toBe(200);
  expect(home.store.settings.fontSize).toBe(19);
});

// Each row has a name for the title, the file and the sentence the streamer gets. Nesting of 500
// levels is built as text and parsed, and has to end in a plain refusal too, not in a server
// error.
test.each([
  ['a list', [], 'That file is not a Sendaro backup.'],
  ['another schema', { schema: 'other/v1', settings: {} }, 'That file is not a Sendaro backup.'],
  [
    'a tower of brackets',
    JSON.parse(`{"schema":"sendaro/backup/v1","settings":${'['.repeat(500)}${']'.repeat(500)}}`),
    'That file is not a Sendaro backup.',
  ],
  ['no settings', { schema: 'sendaro/backup/v1' }, 'That backup has no settings in it.'],
  [
    'a later version',
    { schema: 'sendaro/backup/v2', settings: {} },
    'That backup was made by a newer version of Sendaro. Update the app, then restore it.',
  ],
])('refuses %s in plain words', async (_, backup, error) => {
  const home = await pc();
  expect(await home.send('POST /api/backup/restore', { backup })).toMatchObject({
    status: 400,
    body: { error },
  });
});

test('what an older version kept elsewhere is restored too, and newer lists stay', async () => {
  const home = await pc();
  // The file has no list of commands, so this one must survive the restore.
  home.store.updateSettings({ sendaroBot: { customCommands: [{ id: 'mine', name: '!mine' }] as never } });
  const older = {
    music: { redeemPlayEnabled: true },
    carrouselOverlay: { tips: ['a'], tipConditions: ['tts-on'] },
    chatEvents: { enabled: false },
    vrChatOverlay: { chimes: { message: { enabled: true } } },
  };
  const backup = { schema: 'sendaro/backup/v1', settings: older };
  expect((await home.send('POST /api/backup/restore', { backup })).status).toBe(200);
  // Each old setting has moved: redeeming songs became a request source, tip conditions became
  // rules, the switch of `chatEvents` is now the bot's, and the chimes belong to `chatSounds`.
  expect(home.store.settings).toMatchObject({
    music: { requestSource: 'redeem', playEnabled: false },
    carrouselOverlay: { tipRules: [{ terms: [{ type: 'tts-on' }] }] },
    sendaroBot: { enabled: false, customCommands: [{ id: 'mine' }] },
    chatSounds: { chimes: { message: { enabled: true } } },
  });
});

test('a file from before the app was renamed restores; without a safety copy nothing does', async () => {
  const home = await pc();
  // Uses the old names throughout: the schema, the bot, and rules under `triggers` that are now
  // actions. `nested` and the capitalised `Twitch` are there to be left out.
  const older = {
    schema: 'ostrell/backup/v1',
    settings: {
      fontSize: 17,
      ostrellBot: { enabled: true },
      triggers: { events: [{ id: 'rule', trigger: 'any_chat', actionIds: [] }] },
    },
    connections: { twitch: { channel: 'old', nested: {} }, Twitch: { channel: 'no' } },
  };
  // Writes what is pending before the file is removed, so the restore finds no settings to copy
  // and has to refuse.
  home.store.flushNow();
  rmSync(join(home.userData, 'config.json'));
  const refused = await home.send('POST /api/backup/restore', { backup: older });
  expect(refused).toMatchObject({
    status: 500,
    body: { error: expect.stringContaining('nothing was restored') },
  });
  expect(home.store.settings.fontSize).not.toBe(17);

  writeFileSync(join(home.userData, 'config.json'), '{}');
  // An action that only this PC has stays, behind those from the file.
  home.store.updateSettings({ actions: { items: [{ id: 'mine', name: 'Mine', triggers: [], events: [] }] } });
  await home.send('POST /api/backup/restore', { backup: older });
  expect(home.store.settings).toMatchObject({
    fontSize: 17,
    sendaroBot: { enabled: true },
    actions: { items: [{ triggers: [{ type: 'chat_contains' }] }, { id: 'mine' }] },
  });
  // Compared exactly, so `nested` can't have slipped in.
  expect(home.store.connections.twitch).toEqual({ enabled: false, channel: 'old' });
  expect(home.store.connections).not.toHaveProperty('Twitch');
});
