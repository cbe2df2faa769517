/*
 * Checks the routes for voices, read-aloud trials and platform switches on one running server, by
 * plain fetch and mostly with the whole status and body. Settings are changed directly in the
 * store or through the routes, and they stay changed for the tests that follow.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningServer, startServer } from '../../../test/server.ts';

let server: RunningServer;
beforeAll(async () => {
  server = await startServer();
});
afterAll(() => server.end());

/** The status, and the answer where it is JSON. */
async function ask(route: string, body?: object, headers: Record<string, string> = {}) {
  const [method, path] = route.split(' ') as [string, string];
  const response = await fetch(server.address + path, {
    method,
    headers: { 'content-type': 'application/json', ...headers },
    ...(body && { body: JSON.stringify(body) }),
  });
  // Read as text first, since a body can be read only once and not every answer is JSON. Only text
  // that begins with a brace is parsed, so pages come back as they are.
  const text = await response.text();
  return [response.status, text.startsWith('{') ? JSON.parse(text) : text];
}

test('a voice test says what is missing, and a clip that failed says why', async () => {
  // The route's own short reason ends up in `detail`, and `error` carries a sentence for the
  // streamer.
  expect(await ask('POST /api/native-tts/test', {})).toEqual([
    ...[400, { error: 'No voice is set up yet. Add one in TTS, Voices.', detail: 'no alias configured' }],
  ]);
  expect(await ask('GET /api/native-tts/voices/gone')).toEqual([
    404,
    { error: 'unknown engine', voices: [] },
  ]);
  // A voice that is not saved anywhere can be tried too. It goes by the alias "preview".
  const unsaved = { overrides: { engine: 'sapi', voice: 'x' }, local: true };
  const [status, { id, src, alias }] = await ask('POST /api/native-tts/test', unsaved);
  expect([status, alias]).toEqual([200, 'preview']);
  // The test call answered 200 before there was any sound, so the failure shows only when the clip
  // is fetched. Only Linux is sure to lack this engine.
  if (process.platform === 'linux') {
    expect(await ask(`GET ${src}`)).toMatchObject([
      502,
      { error: expect.stringContaining('Windows and Mac') },
    ]);
  }
  // The rules are for viewers, and so are the limits.
  server.store.updateSettings({
    nativeTts: {
      users: { denyList: ['test'] },
      voiceGate: { minSessionChats: 3 },
      speaking: { maxQueueSize: 1, perUserMaxPending: 1, maxCharsPerClip: 5, onCharLimit: 'skip' },
    },
  });
  // Two in a row, because with one place in the queue and one pending clip per user the second
  // would be refused if the limits applied.
  for (let tries = 0; tries < 2; tries++) {
    expect(await ask('POST /api/native-tts/test', unsaved)).toMatchObject([200, { ok: true }]);
  }
  server.store.updateSettings({ nativeTts: { engines: { sapi: { enabled: false } } } });
  expect(await ask('POST /api/native-tts/test', unsaved)).toMatchObject([
    ...[502, { detail: 'engine sapi disabled' }],
  ]);

  expect(await ask('GET /api/native-tts/audio')).toEqual([400, { error: 'missing id' }]);
  expect(await ask('GET /api/native-tts/audio?id=x')).toEqual([
    410,
    { error: 'expired or unknown id', id: 'x' },
  ]);
  expect(await ask('POST /api/native-tts/event', { type: 'started' })).toEqual([
    400,
    { error: 'missing id' },
  ]);
  // The id is a real one from the first call, so it is the type that gets refused.
  expect(await ask('POST /api/native-tts/event', { type: 'paused', id })).toEqual([
    ...[400, { error: 'unknown event type' }],
  ]);
  expect(await ask('GET /api/native-tts/stop')).toEqual([200, { ok: true }]);
  // After the stop the clip is no longer in the queue. That is told by `ok: false`, not by an
  // error status.
  expect(await ask(`POST /api/native-tts/remove/${id}`)).toEqual([200, { ok: false }]);
});

test('a line is tried with the rules that are shown, else with the saved ones', async () => {
  const tried = (body: object) => ask('POST /api/tts/try', body).then(([, answer]) => answer);
  server.store.updateSettings({ tts: { kick: { minLength: 5, readUsername: false } } });
  // "yes" has 3 characters, and the saved minimum for Kick is 5.
  expect(await tried({ text: 'yes', platform: 'kick' })).toEqual({
    skip: 'tooShort',
    limit: 5,
    removed: [],
    readUsername: false,
  });
  server.store.updateSettings({ censor: { enabled: true } });
  // With no platform named, the rules saved for Twitch apply.
  expect(await tried({ text: 'fuck yes' })).toMatchObject({ text: 'yes' });
  expect(await tried({ text: 'yes', platform: 'facebook' })).toEqual({
    text: 'yes',
    removed: [],
    readUsername: true,
  });
  // An empty `cfg` still replaces the saved rules. Nothing holds the command back, and a missing
  // `readUsername` comes out as false.
  expect(await tried({ text: '!yes', cfg: {} })).toEqual({ text: '!yes', removed: [], readUsername: false });
});

test('a key or a link switches read-aloud and its audience', async () => {
  const page = await server.openPage();
  const tab = { accept: 'text/html' };
  expect(await ask('GET /api/tts/twitch/toggle')).toEqual([
    ...[200, { platform: 'twitch', enabled: true, audience: 'everyone' }],
  ]);
  // The page hears of the change through its socket, so the message is awaited before it is read.
  await page.got('settings');
  expect(page.of('settings').at(-1)?.settings.tts.twitch?.enabled).toBe(true);

  const audienceOf = async (route: string) => (await ask(`POST /api/tts/twitch/${route}`))[1].audience;
  // Twitch does not list superFans, and the answer settles on subscribers, which it does list.
  expect(await audienceOf('audience/superFans')).toBe('subscribers');
  // The cycle goes from subscribers to vip, and from vip, the last one, round to everyone.
  expect([await audienceOf('cycle'), await audienceOf('audience/vip'), await audienceOf('cycle')]).toEqual([
    ...['vip', 'vip', 'everyone'],
  ]);
  // Nobody would be read.
  expect(await ask('POST /api/tts/twitch/audience/fansClub')).toEqual([
    ...[400, { error: 'invalid audience', allowed: ['everyone', 'followers', 'subscribers', 'vip'] }],
  ]);
  // Written straight into the settings, since it is not among the choices for Twitch. From such a
  // value the cycle starts at the first choice.
  server.store.settings.tts.twitch!.audience = 'mods_only';
  expect(await audienceOf('cycle')).toBe('everyone');
  // Case matters in a name. Six names are offered here, against four for fansClub above.
  const [status, { error, allowed }] = await ask('POST /api/tts/twitch/audience/Everyone');
  expect([status, error, allowed.length]).toEqual([400, 'invalid audience', 6]);

  const [, done] = await ask('GET /api/tts/twitch/disable', undefined, tab);
  // A browser tab asks for HTML and gets a sentence to read, while `state` further down stays JSON
  // even for a tab.
  expect(done).toContain('Twitch TTS is now off and reads Everyone.');
  const [refused, why] = await ask('GET /api/tts/twitch/audience/all', undefined, tab);
  expect([refused, why]).toEqual([400, expect.stringContaining('Use one of: everyone, followers, ')]);
  expect(await ask('GET /api/tts/twitch/state', undefined, tab)).toMatchObject([200, { enabled: false }]);
  // The answer tells the state as it is and not as it was asked for: Facebook stays off.
  expect(await ask('POST /api/tts/facebook/enable')).toEqual([
    ...[200, { platform: 'facebook', enabled: false, audience: 'followers' }],
  ]);
  page.socket.terminate();
});
