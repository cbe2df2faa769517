import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import type { TestPage } from '../../../test/livePage.ts';
import { type RunningServer, startServer } from '../../../test/server.ts';
import { type SpeakerBotStandIn, startSpeakerBot } from '../../../test/services/speakerBot.ts';
import { EDGE_ACCESS_MODULE, type SpeechServices, startSpeech } from '../../../test/services/speech.ts';

let services: SpeechServices;
let speakerBot: SpeakerBotStandIn;
let server: RunningServer;
let page: TestPage;

beforeAll(async () => {
  [services, speakerBot] = await Promise.all([startSpeech(), startSpeakerBot()]);
  server = await startServer({ services: services.services, config: { EDGE_ACCESS_MODULE } });
  page = await server.openPage();
  // Without the user name the spoken text equals the chat line, which the tests compare. The limit
  // of 500 leaves the long line of the TTS Monster test whole.
  await save({ tts: { twitch: { enabled: true, readUsername: false, maxLength: 500 } } });
});
afterAll(async () => {
  page.socket.terminate();
  await server.end();
  // Stopped last, so the server does not lose its services while it is still running.
  await Promise.all([services.stop(), speakerBot.stop()]);
});
beforeEach(() => {
  services.spoken.length = 0;
  page.frames.length = 0;
});

const save = (settings: object) => server.request('POST /api/settings', settings);
let lines = 0;
/** A new line each time: nothing is read twice. */
async function say(text: string) {
  // The first `say('hello')` of a run sends "hello 1" from "Viewer 1". The counter runs on through
  // all tests, so expected texts are built from the returned line and not written out.
  const line = `${text} ${++lines}`;
  const message = { platform: 'twitch', user: `Viewer ${lines}`, text: line };
  await server.request('POST /api/chat/inject', { message });
  return line;
}
/** The status, and the answer or the type of a sound. */
async function ask(route: string, body?: object): Promise<[status: number, answer: unknown]> {
  const [method, path] = route.split(' ') as [string, string];
  const response = await fetch(server.address + path, {
    method,
    headers: { 'content-type': 'application/json' },
    ...(body && { body: JSON.stringify(body) }),
  });
  const type = response.headers.get('content-type') ?? '';
  if (type.includes('json')) return [response.status, await response.json()];
  const sound = Buffer.from(await response.arrayBuffer());
  // The type is returned only if the bytes begin with RIFF, and false otherwise. An expected
  // 'audio/mpeg' thus checks the header and the sound at once.
  return [response.status, sound.toString('latin1', 0, 4) === 'RIFF' && type];
}
/** As the page that plays speech does. */
const fetchSound = (at = -1) => ask(`GET ${page.of('ttsAudio').at(at)!.src}`);

// Azure's key carries blanks and a line break and Polly's region is empty, yet both rows must end
// like the others.
test.each([
  ['edge', 'en-US-AriaNeural', {}],
  ['streamelements', 'Amy', {}],
  ['elevenlabs', 'r1', { apiKey: 'key' }],
  ['azure', 'en-US-JennyNeural', { apiKey: ' key\n', region: 'eastus' }],
  ['polly', 'Joanna', { accessKeyId: 'key', secretAccessKey: 'secret', region: '' }],
  ['google', 'en-GB-Wavenet-A', { apiKey: 'key' }],
])('%s reads chat aloud', async (engine, voice, access) => {
  await save({
    ttsEngine: 'native',
    nativeTts: {
      aliases: [{ id: 'a', engine, voice }],
      engines: { [engine]: { enabled: true, ...access } },
    },
  });
  const { voices } = await server.request(
    'GET /api/native-tts/voices/:engine',
    {},
    `/api/native-tts/voices/${engine}`,
  );
  expect(voices.map(({ id }) => id)).toContain(voice);
  const text = await say('hello');
  await page.got('ttsAudio');
  expect(await fetchSound()).toEqual([200, 'audio/mpeg']);
  // The whole list is compared, so a line must lead to exactly one request, and asking for the
  // voices must not count as speech.
  expect(services.spoken).toEqual([{ engine, voice, request: expect.stringContaining(text) }]);
});

test('a key that a service refuses is told in its own words', async () => {
  await save({ nativeTts: { engines: { azure: { apiKey: 'old', region: 'eastus' } } } });
  // The service's 401 reaches the caller as a 502, with the original status and words kept in the
  // text.
  expect(await ask('GET /api/native-tts/voices/azure')).toMatchObject([
    ...[502, { error: 'Azure voices 401: who are you?' }],
  ]);
});

test('TTS Monster reads chat in one voice or in several, and its key never leaves', async () => {
  const status = () => server.request('GET /api/ttsmonster/status');
  expect((await ask('GET /api/ttsmonster/voices'))[0]).toBe(401);
  await save({ ttsEngine: 'ttsmonster', ttsmonster: { apiKey: 'key', voiceId: 'luna', voiceName: 'Luna' } });
  // `toEqual` allows no further field, so an answer that also held the key would fail here.
  expect(await status()).toEqual({
    enabled: true,
    hasApiKey: true,
    voiceId: 'luna',
    voiceName: 'Luna',
    host: '',
  });
  expect(await ask('GET /api/ttsmonster/voices')).toMatchObject([
    200,
    {
      voices: [
        { voice_id: 'luna', type: 'standard', language: 'en' },
        { voice_id: 'me', name: 'Myself', type: 'custom' },
      ],
    },
  ]);

  // The 60 words make 409 characters before `say` adds its number: under the 500 of the chat
  // setting, over the 200 that the service is sent.
  const long = await say(Array.from({ length: 60 }, (_, at) => `word${at}`).join(' '));
  await page.got('ttsAudio');
  expect(page.of('ttsAudio')[0]!.text).toBe(long);
  expect(await fetchSound()).toEqual([200, 'audio/mpeg']);
  // The frame keeps the full text while the service gets 199 characters and an ellipsis, 200 in
  // all.
  expect(services.spoken[0]).toMatchObject({ voice: 'luna', request: `${long.slice(0, 199)}…` });
  // For the source in another scene.
  expect((await fetchSound())[0]).toBe(200);

  const multiVoiceVoices = [{ voiceId: 'r', voiceName: 'Rex' }];
  await save({ ttsmonster: { multiVoiceEnabled: true, multiVoiceVoices } });
  const text = await say('hi all Rex: roar');
  // One frame is left from the long line, and the two voices add one each.
  await page.got('ttsAudio', 3);
  const [first, second] = page.of('ttsAudio').slice(1);
  expect(second).toMatchObject({
    groupId: first!.groupId,
    segmentIndex: 1,
    segmentCount: 2,
    voiceName: 'Rex',
  });
  // "hi all Rex: " is 12 characters long, so the slice leaves "roar" and its number. The voice's
  // name is not read out.
  expect([first!.text, second!.text]).toEqual(['hi all', text.slice(12)]);
  expect((await fetchSound())[0]).toBe(200);

  // Whoever calls may choose the voice, never where the key goes.
  const overrides = { voiceId: 'me', host: 'http://127.0.0.1:9', apiKey: 'other' };
  expect(await ask('POST /api/ttsmonster/test', { text: 'hear me', overrides })).toMatchObject([
    200,
    { ok: true },
  ]);
  expect(services.spoken.at(-1)).toMatchObject({ request: 'hear me', voice: 'me' });
  await save({ ttsmonster: { apiKey: 'old' } });
  const refused = { ok: false, error: 'TTS Monster generate failed: Invalid API key' };
  expect(await ask('POST /api/ttsmonster/test', {})).toMatchObject([502, refused]);
  await say('nobody speaks');
  // Three frames from chat, one from the test that worked and one from this line. The refused test
  // adds none, because it fails before anything is spoken.
  await page.got('ttsAudio', 5);
  expect(await fetchSound()).toMatchObject([502, { error: refused.error }]);
});

test('Talkmodachi reads chat through the app, and says what the service said', async () => {
  await save({ ttsEngine: 'talkmodachi', talkmodachi: { pitch: 70 } });
  const text = await say("it's me & you, ünï");
  await page.got('ttsAudio');
  expect(await fetchSound()).toEqual([200, 'audio/wav']);
  const voice = 'pitch=70&speed=50&quality=50&tone=50&accent=50&intonation=2&lang=useng';
  const [spoken] = services.spoken;
  // Only the pitch was saved, so the other values are the defaults.
  expect([spoken!.request, spoken!.voice.endsWith(`&${voice}`)]).toEqual([text, true]);
  // The source in another scene plays the same one.
  expect((await fetchSound())[0]).toBe(200);
  // Two fetches but one request: the second sound came from what the app had kept.
  expect(services.spoken).toHaveLength(1);

  const overrides = { pitch: 150, speed: 'fast', intonation: 0, lang: 'xx', url: 'http://127.0.0.1:9' };
  const { src, upstreamSrc } = await server.request('POST /api/talkmodachi/test', {
    text: 'x'.repeat(300),
    overrides,
  });
  expect(src).toMatch(/pitch=150&speed=fast.*&lang=xx$/);
  // Upstream, the 300 characters are cut to 200, pitch 150 becomes 100, speed 'fast' falls back to
  // 50, intonation 0 becomes 1, the unknown language is dropped and the caller's address is
  // ignored. `src` above still carries the values as they were asked.
  expect(upstreamSrc).toBe(
    `${services.services.talkmodachi}/tts?text=${'x'.repeat(200)}&pitch=100&speed=50&quality=50&tone=50&accent=50&intonation=1`,
  );

  services.trouble('/talkmodachi/tts', { status: 429 });
  expect(await ask('POST /api/talkmodachi/test', {})).toMatchObject([
    ...[429, { ok: false, detail: 'upstream 429 Too Many Requests', body: '{"error":"trouble"}' }],
  ]);
  services.trouble('/talkmodachi/tts', null);
  await save({ talkmodachi: { url: 'http://127.0.0.1:9/' } });
  // Nothing answers at the saved address, so the fetch itself fails. Its closing slash must not be
  // doubled in `src`.
  expect(await ask('GET /api/tts/talkmodachi?text=hi')).toMatchObject([
    ...[
      502,
      {
        detail: expect.stringMatching(/^fetch failed: /),
        src: expect.stringMatching(/^http:\/\/127.0.0.1:9\/tts\?/),
      },
    ],
  ]);
  expect((await ask('GET /api/tts/talkmodachi'))[0]).toBe(400);
});

test.each([['talkmodachi'], ['native']])(
  'a full queue takes what viewers give for, and nothing else: %s',
  async ttsEngine => {
    // One id names the action, its trigger and the spoken text, so the queue shows which event got
    // in.
    const onEvent = (id: string) => ({
      id,
      name: id,
      triggers: [{ id, type: id, params: {} }],
      events: [{ id, type: 'speak', text: `${id} by {user}` }],
    });
    await save({
      ttsEngine,
      nativeTts: {
        aliases: [{ id: 'a', engine: 'streamelements', voice: 'Amy' }],
        speaking: { maxQueueSize: 1 },
      },
      actions: { items: ['twitch_follow', 'twitch_redeem', 'twitch_cheer'].map(onEvent) },
    });
    // The queue has to start empty, as the check below compares all of it.
    await server.request('POST /api/native-tts/stop', {});
    const waiting = async () =>
      (await server.request('GET /api/native-tts/queue')).queue.map(({ text }) => text);
    const first = await say('hello');
    await say('one too many');
    const event = { platform: 'twitch', kind: 'event', user: 'Ann' };
    for (const more of [
      { type: 'follow' },
      { type: 'redeem', rewardTitle: 'Read my message' },
      { type: 'cheer', bits: 1000, value: 1000 },
    ]) {
      await server.request('POST /api/chat/inject', { message: { ...event, ...more } });
    }
    // The first line fills the single place, so the second line and the follow are dropped. The
    // redeem and the cheer get in beyond the limit, in the order they came.
    await expect.poll(waiting).toEqual([first, 'twitch_redeem by Ann', 'twitch_cheer by Ann']);
    // Settings outlive the test, so the limit of 1 is taken back.
    await save({ nativeTts: { speaking: { maxQueueSize: 0 } } });
  },
);

test('Speaker.bot is connected as soon as it is chosen, and speaks for itself', async () => {
  const connected = () => server.request('GET /api/speakerbot/status').then(status => status.connected);
  expect(await ask('POST /api/speakerbot/test', {})).toMatchObject([
    503,
    { error: 'Speaker.bot not connected' },
  ]);
  await save({
    ttsEngine: 'speakerbot',
    speakerBot: { enabled: true, host: `localhost:${speakerBot.port}` },
  });
  // Polled, because the connection may come about after the save has been answered.
  await expect.poll(connected).toBe(true);
  expect(await server.request('GET /api/speakerbot/voices')).toMatchObject({
    connected: true,
    voices: [{ alias: 'Brian' }, { alias: 'Amy' }],
  });
  const text = await say('hello');
  // No voice was chosen in these settings, and the line goes out with the first one listed.
  await expect.poll(() => speakerBot.spoken).toEqual([{ message: text, voice: 'Brian' }]);
  expect(await ask('POST /api/speakerbot/test', { voice: 'Amy' })).toMatchObject([
    200,
    { reply: { queued: true } },
  ]);
  expect(speakerBot.spoken.at(-1)).toEqual({ message: 'Sendaro Speaker.bot test', voice: 'Amy' });

  speakerBot.quit();
  // The app has to notice the loss first, or the next line could still be sent to the program that
  // quit.
  await expect.poll(connected).toBe(false);
  await say('nobody hears this');
  await page.got('ttsEngineDown');
  expect(page.of('ttsEngineDown').at(-1)).toMatchObject({ state: 'down', engine: 'speakerbot' });
});
