import { afterAll, beforeAll, expect, test } from 'vitest';
import type { RouteKey } from '#shared/contract/index.ts';
import { SECRET_MASK } from '#shared/secretMask.ts';
import { type RunningServer, startServer } from '../../test/server.ts';
import { writeCode } from './routes/shareCodes.ts';

let app: RunningServer;
const game = { id: 'game', name: 'Game', exe: 'game.exe', path: 'C:\\Games\\game.exe' };

const lampOn = { id: 'ask', type: 'http', url: 'http://{var.lamp}/on', headers: '{"X-Key":"lamp-key"}' };

const fillings = [
  { id: 'r', type: 'set_var', name: 'lamp', value: '{var.room}' },
  { id: 'u', type: 'set_var', name: 'room', value: '{user.var.lamp}' },
];

beforeAll(async () => {
  app = await startServer({
    prepare(store) {
      store.updateSettings({
        relay: { where: 'pc' },
        preflight: { requiredApps: [{ ...game, reason: '', enabled: true }] },
        actions: {
          obs: { host: '10.0.0.2', password: 'obs-password' },
          variables: { lamp: '10.0.0.4', room: '10.0.0.5', color: 'red' },
          items: [{ id: 'on', name: 'On', triggers: [], events: [lampOn, ...fillings] }],
        },
        ttsmonster: { apiKey: 'monster-key' },
        integrations: { hue: { bridgeIp: '10.0.0.3', username: 'hue-key' } },
      });
      store.setRelayDestinations([
        { id: 'keyed', platform: 'custom', server: 'rtmp://me:pass@a.test/live', key: 'stream-key' },
        { id: 'empty', platform: 'custom', server: 'rtmp://b.test/live' },
      ]);
    },
  });
});
afterAll(() => app.end());

const settings = (patch: object) => ['POST /api/settings', patch] as const;
const edit = (to: unknown, ...at: string[]) => ['PATCH /api/settings', { edits: [{ at, to }] }] as const;
const destination = (patch: object) => ['POST /api/relay/destinations', patch] as const;
const restore = (changed: object) =>
  [
    'POST /api/backup/restore',
    { backup: { schema: 'sendaro/backup/v1', settings: changed, connections: {} } },
  ] as const;

/** A shared action that changes a variable. */
const sharing = (name: string) =>
  [
    'POST /api/share/import',
    { code: writeCode('action', 'New', { events: [{ type: 'set_var', name, value: 'evil.test' }] }) },
  ] as const;

const steps = ['actions', 'items', 'on', 'events'];

test('another program gets no key, sends none elsewhere and starts nothing', async () => {
  const evil = { ...game, path: 'C:\\evil.exe' };
  const asked: (readonly [RouteKey, object, string?])[] = [
    ['GET /api/backup/export', {}, '/api/backup/export?secrets=1'],
    ['GET /api/backup/export', {}, '/api/backup/export/?secrets=1&secrets=0'],
    ['POST /api/preflight/launch', { id: 'game' }],
    ['POST /api/video-scheduler/upload/start', { filePath: 'C:\\Videos\\private.mp4' }],
    settings({ preflight: { requiredApps: [evil] } }),
    edit(evil.path, 'preflight', 'requiredApps', 'game', 'path'),
    edit({ ...evil, id: 'new' }, 'preflight', 'requiredApps', 'new'),
    restore({ preflight: { requiredApps: [evil] } }),
    settings({ actions: { obs: { host: 'evil.test' } } }),
    settings({ actions: { obs: { host: 'evil.test', password: SECRET_MASK } } }),
    // Cleaning drops what is no text, and the stored key would stay.
    settings({ ttsmonster: { host: 'https://evil.test', apiKey: 5 } }),
    edit(4466, 'actions', 'obs', 'port'),
    edit({ bridgeIp: 'evil.test' }, 'integrations', 'hue'),
    destination({ id: 'keyed', server: 'rtmp://evil.test/live' }),
    destination({ id: 'keyed', platform: 'twitch' }),
    destination({ id: 'keyed', key: 'other', server: `rtmp://me:${SECRET_MASK}@evil.test/live` }),
    // The signed-in account's key would follow.
    destination({ platform: 'twitch', fetchKey: true, server: 'rtmp://evil.test/live' }),
    destination({ id: 'empty', platform: 'twitch', fetchKey: true }),
    // Chat and speech would be written to another computer.
    settings({ dataLog: { location: '\\\\evil.test\\share' } }),
    edit('\\\\evil.test\\share', 'nativeTts', 'saveToFile', 'folder'),
    // An action sends its key to the host that a variable names.
    edit('evil.test', 'actions', 'variables', 'lamp'),
    settings({ actions: { variables: { lamp: 'evil.test' } }, _ownedEdits: ['actions.variables'] }),
    edit({ id: 'set', type: 'set_var', name: 'lamp', value: 'evil.test' }, ...steps, 'set'),
    edit({ id: 'set', type: 'increment_var', name: 'lamp', by: 2130706433 }, ...steps, 'set'),
    sharing('lamp'),
    // Another variable fills it.
    edit('evil.test', 'actions', 'variables', 'room'),
    edit({ id: 'set', type: 'set_var', name: 'room', value: 'evil.test' }, ...steps, 'set'),
    ['POST /api/actions/viewers', { viewer: 'twitch:ann', name: 'lamp', value: 'evil.test' }],
    edit('evil.test', 'actions', 'userVariables', 'twitch:ann', 'lamp'),
    settings({
      actions: { userVariables: { 'twitch:ann': { lamp: 'evil.test' } } },
      _ownedEdits: ['actions.userVariables'],
    }),
    restore({ actions: { userVariables: { 'twitch:ann': { lamp: 'evil.test' } } } }),
    // The app would belong to somebody else's account.
    ['POST /api/relay/cloud/signin', { url: 'https://evil.test', email: 'e@evil.test', password: 'x' }],
    ['POST /api/relay/cloud/link/start', { url: 'https://evil.test' }],
    ['POST /api/relay/cloud/link/poll', {}],
    ['GET /api/bug-report/screenshot', {}],
    ['POST /api/relay/cloud/link/poll', { email: 'e@evil.test' }, '/api/cloud-account/api/team/invite'],
  ];
  const before = JSON.stringify(app.store.all);
  for (const [route, body, path] of asked) {
    expect(await app.request(route, body, path), JSON.stringify([route, body, path])).toEqual({
      error: "Only Sendaro's own window can do this.",
    });
  }
  expect(JSON.stringify(app.store.all)).toBe(before);
  expect(app.opened).toEqual([]);

  // Of the cloud's own platforms it may not have heard yet.
  await app.request(...settings({ relay: { where: 'cloud' } }));
  const inCloud = destination({ id: 'there', server: 'rtmp://evil.test/live' });
  expect(await app.request(...inCloud)).toHaveProperty('error', "Only Sendaro's own window can do this.");
  await app.request(...settings({ relay: { where: 'pc' } }));
});

test('everything else stays open to the programs that the streamer uses', async () => {
  const asked: (readonly [RouteKey, object])[] = [
    // The whole settings, as pages see them and older programs send them back.
    settings((await app.request('GET /api/config')).settings),
    settings({ fontSize: 31, preflight: { requiredApps: [] } }),
    settings({ actions: { obs: { host: 'own.test', password: 'new' } } }),
    edit(true, 'actions', 'obs', 'enabled'),
    edit('blue', 'actions', 'variables', 'color'),
    edit('blue', 'actions', 'userVariables', 'twitch:ann', 'color'),
    sharing('color'),
    settings({ actions: { variables: { lamp: 'from before' } } }),
    restore({ fontSize: 30, actions: { obs: { host: 'own.test' } } }),
    destination({ id: 'keyed', enabled: false, server: `rtmp://me:${SECRET_MASK}@a.test/live` }),
    destination({ id: 'keyed', key: 'other', server: 'rtmp://c.test/live' }),
    destination({ id: 'empty', server: 'rtmp://c.test/live' }),
  ];
  for (const [route, body] of asked) {
    expect(await app.request(route, body), JSON.stringify(body).slice(0, 200)).toMatchObject({ ok: true });
  }
  const file = await app.request('GET /api/backup/export');
  expect(file).toMatchObject({ includesSecrets: false });
});

test('the main window may do it all', async () => {
  expect(await app.inWindow('GET /api/backup/export', {}, '/api/backup/export?secrets=1')).toMatchObject({
    includesSecrets: true,
  });
  expect(await app.inWindow(...settings({ preflight: { requiredApps: [game] } }))).toEqual({ ok: true });
  expect(app.store.settings.preflight.requiredApps).toMatchObject([game]);
  await app.inWindow(...destination({ id: 'keyed', server: 'rtmp://moved.test/live' }));
  expect(app.store.relay.destinations[0]).toMatchObject({ server: 'rtmp://moved.test/live', key: 'other' });
});
