import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Action } from '#shared/settings/actions.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { type RunningServer, startServer } from '../../../test/server.ts';

let app: RunningServer;
beforeAll(async () => {
  app = await startServer();
});
afterAll(() => app.end());

const codeOf = (content: object) =>
  `SND1:${Buffer.from(JSON.stringify({ v: 1, ...content })).toString('base64url')}`;
const contentOf = (code: string) => JSON.parse(Buffer.from(code.slice(5), 'base64url').toString());
const share = async (body: object) => (await app.request('POST /api/share/export', body)).code;
const importCode = (code: string) => app.request('POST /api/share/import', { code });
const actions = () => app.store.settings.actions.items;

const raid: Action = {
  id: 'a-1',
  name: 'Raid 🎉',
  triggers: [{ id: 't', type: 'webhook_in', params: { slug: 'raid', secret: 'hush' } }],
  events: [
    {
      id: 's',
      type: 'http',
      url: 'https://me:hush@x.test/api/webhooks/12/hu-sh?user={user}&api_key=hush#now',
      body: '{"token":"hush","text":"Hi {user}"}',
      headers: '{"Authorization":"Bearer hush","Accept":"*/*"}',
    },
  ],
};

test('hands an action on without what only its owner may know', async () => {
  app.store.updateSettings({ actions: { items: [raid] } });
  const page = await app.openPage();
  const code = await share({ type: 'action', id: 'a-1' });
  expect(code).toMatch(/^SND1:[\w-]+$/);
  const { v, type, name, data } = contentOf(code);
  expect([v, type, name]).toEqual([1, 'action', 'Raid 🎉']);
  expect(data).toMatchObject({ triggers: [{ params: { slug: 'raid' } }], events: [{ type: 'http' }] });
  expect(JSON.stringify(data)).not.toContain('hush');

  expect(await importCode(`\n ${code} `)).toEqual({ ok: true, type: 'action', name: 'Raid 🎉 (imported)' });
  expect(actions()).toEqual([
    raid,
    {
      ...data,
      id: expect.stringMatching(/^a-\w+-[0-9a-f]{4}$/),
      name: 'Raid 🎉 (imported)',
      enabled: true,
      triggers: [{ id: 't', type: 'webhook_in', params: { slug: 'raid' } }],
      events: [
        {
          ...raid.events[0],
          url: 'https://me:@x.test/api/webhooks/12/?user={user}&api_key=#now',
          body: '{"token":"","text":"Hi {user}"}',
          headers: '{"Authorization":"Bearer ","Accept":"*/*"}',
        },
      ],
    },
  ]);
  await page.got('settings');
  expect(page.of('settings').at(-1)?.settings.actions.items).toHaveLength(2);
  page.socket.close();
});

test('takes no more from a stranger’s code than its kind holds', async () => {
  app.store.updateSettings({ actions: { items: [] } });
  const data = {
    enabled: false,
    description: { crash: 'the page' },
    triggers: 'all',
    events: [null, { id: 's', type: 'log', text: 'hi' }],
    password: 'x',
  };
  await importCode(codeOf({ type: 'action', data }));
  expect(actions()).toEqual([
    {
      id: expect.any(String),
      name: 'Action (imported)',
      enabled: false,
      triggers: [],
      events: [{ id: 's', type: 'log', text: 'hi' }],
    },
  ]);

  const { productionMode, fontSize } = app.store.settings;
  const look = { fontSize: 33, bubbleColor: '#123456', maxMessages: 'many', productionMode: !productionMode };
  const imported = await importCode(codeOf({ type: 'theme', name: 'Night', data: look }));
  const savedAs = expect.stringMatching(/^before-theme-.+\.json$/);
  expect(imported).toEqual({ ok: true, type: 'theme', name: 'Night', applied: 2, savedAs });
  expect(app.store.settings).toMatchObject({ fontSize: 33, bubbleColor: '#123456', productionMode });
  expect(contentOf(await share({ type: 'theme' }))).toMatchObject({ name: 'Theme', data: { fontSize: 33 } });

  // The way back takes nothing along that was done since.
  app.store.updateSettings({ keywords: ['boss'] });
  const backup = JSON.parse(readFileSync(join(app.userData, 'backups', imported.savedAs!), 'utf8'));
  expect(await app.request('POST /api/backup/restore', { backup })).toMatchObject({ ok: true });
  expect(app.store.settings).toMatchObject({ fontSize, keywords: ['boss'] });

  // All that a reset would put back.
  const neon = { chatStyle: 'neon', eventPillBg: '#112233', groupMessages: false, emojiSize: 31 };
  app.store.updateSettings(neon);
  const code = await share({ type: 'theme' });
  const { chatStyle, eventPillBg, groupMessages, emojiSize } = DEFAULTS.settings;
  app.store.updateSettings({ chatStyle, eventPillBg, groupMessages, emojiSize });
  await importCode(code);
  expect(app.store.settings).toMatchObject(neon);
});

test('a stranger’s theme can neither blank the chat nor reach out of it', async () => {
  app.store.updateSettings({ textColor: '#abcdef', fontFamily: 'Outfit' });
  const data = {
    maxMessages: -3,
    overlayScale: 0,
    fontSize: 1e9,
    exitAnimateDuration: 1e9,
    borderRadius: -5,
    textColor: 'url(https://x.test/seen.png)',
    fontFamily: '", url(x)',
    usernameFontSize: 0,
    emojiSize: 0,
  };
  expect(await importCode(codeOf({ type: 'theme', data }))).toMatchObject({ applied: 7 });
  expect(app.store.settings).toMatchObject({
    maxMessages: 1,
    overlayScale: 0.25,
    fontSize: 48,
    exitAnimateDuration: 4000,
    borderRadius: 0,
    textColor: '#abcdef',
    fontFamily: 'Outfit',
    usernameFontSize: 6,
    emojiSize: 8,
  });
});

test('a code that is full of code holds nothing up', async () => {
  const events = [
    { type: 'log', response: '$(eval 1)'.repeat(10_000) },
    { type: 'log', response: '$(eval "'.concat('\\'.repeat(100)) },
    { type: 'log', response: '$(eval "'.concat('\\"'.repeat(80_000)) },
  ];
  const start = process.threadCpuUsage();
  expect(await importCode(codeOf({ type: 'action', data: { events } }))).toMatchObject({ ok: true });
  expect(process.threadCpuUsage(start).user / 1000).toBeLessThan(2000);
  app.store.updateSettings({ actions: { items: [] } });
});

test('imports a scene while there is room, and says so when there is none', async () => {
  const scene = { id: 'one', name: 'Hype', durationMs: 900 };
  app.store.updateSettings({ customScenes: { scenes: [scene as never] } });
  const code = await share({ type: 'scene', id: 'one' });
  for (let count = 1; count < 50; count++) expect((await importCode(code)).name).toBe('Hype (imported)');
  const { scenes } = app.store.settings.customScenes;
  expect(new Set(scenes.map(({ id }) => id)).size).toBe(50);
  expect(scenes.at(-1)).toMatchObject({ name: 'Hype (imported)', durationMs: 900 });
  expect(await importCode(code)).toEqual({ error: 'There is room for 50 scenes. Delete one first.' });
  expect(app.store.settings.customScenes.scenes).toHaveLength(50);
});

test('refuses whatever is no code, and changes nothing', async () => {
  const before = structuredClone(app.store.settings);
  const nested = JSON.parse('{"a":'.repeat(500) + 0 + '}'.repeat(500));
  const answers = [
    ['snd1:abc', 'not a Sendaro share code'],
    ['SND1:abc', expect.any(String)],
    [codeOf({ v: 2, type: 'theme', data: {} }), 'malformed share code'],
    [codeOf({ type: 'action', data: 'text' }), 'malformed share code'],
    [codeOf({ type: 'action', data: { events: [nested] } }), 'malformed share code'],
    [codeOf({ type: 'constructor', data: {} }), 'unknown share type "constructor"'],
  ] as const;
  for (const [code, error] of answers) expect(await importCode(code)).toMatchObject({ error });
  expect(await app.request('POST /api/share/export', { type: 'action', id: '?' })).toEqual({
    error: 'action not found',
  });
  expect(await app.request('POST /api/share/export', { type: 'keys' })).toEqual({
    error: 'type must be action | scene | theme',
  });
  expect(app.store.settings).toEqual(before);
});

test("an action reaches this app's control addresses, but neither its settings nor its keys", async () => {
  const { host } = app.store.settings.ttsmonster;
  const post = (path: string, body = {}) => ({
    type: 'http',
    method: 'POST',
    url: app.address + path,
    headers: '{"X-Sendaro-Client":"page"}',
    body: JSON.stringify(body),
  });
  const lured = post('/api/settings', { ttsmonster: { host: 'https://evil.example' } });
  const again = post('/api/actions/run/{action.id}');
  const events = [lured, again, post('/api/chat/clear'), post('/api/actions/webhook/go')];
  await importCode(codeOf({ type: 'action', data: { triggers: [], events } }));
  const { id } = actions().at(-1)!;
  await app.request('POST /api/actions/run/:id', {}, `/api/actions/run/${id}`);
  const answers = async () => {
    const [run] = (await app.request('GET /api/actions/history')).history;
    return run?.steps.map(({ text }) => text.slice(-3));
  };
  await expect.poll(answers).toEqual(['403', '403', '200', '401']);
  expect(app.store.settings.ttsmonster.host).toBe(host);
});
