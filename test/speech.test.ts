import { spawnSync } from 'node:child_process';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { TtsQueueEntry } from '#shared/contract/speech.ts';
import { type RunningApp, startApp } from './app.ts';
import { startBrowser, type TestBrowser } from './browser.ts';
import { connectPage, type TestPage } from './livePage.ts';
import { type Kick, startKick } from './services/kick.ts';
import { type SpeechServices, startSpeech } from './services/speech.ts';

/**
 * Without the program the status is null, not 0, and the tests that need a real voice are skipped.
 */
const hasVoice = spawnSync('espeak-ng', ['--version']).status === 0;

let app: RunningApp;
let kick: Kick;
let speech: SpeechServices;
let browser: TestBrowser;
let page: TestPage;

beforeAll(async () => {
  // The services must be up before the app, which is started with their addresses.
  [kick, speech, browser] = await Promise.all([startKick(), startSpeech(), startBrowser()]);
  const SENDARO_SAY = join(import.meta.dirname, 'services', 'say');
  app = await startApp({ services: { ...kick.services, ...speech.services }, env: { SENDARO_SAY } });
  page = await connectPage(app.port);
  await app.request('POST /api/connections', { kick: { enabled: true, channel: 'Streamer' } });
  await app.request('POST /api/settings', {
    tts: { kick: { enabled: true } },
    nativeTts: {
      aliases: [{ id: 'a', name: 'Ann', engine: 'sapi', voice: 'en-gb' }],
      users: { denyList: ['Mallory'] },
    },
  });
});
afterAll(async () => {
  // The page and the app go first, while the services they are connected to still run.
  page.socket.terminate();
  await app.stop();
  await Promise.all([browser.stop(), kick.stop(), speech.stop()]);
});

/** As OBS loads it. */
async function openSource() {
  // Starts out blank so that the console and the socket are listened to before the real address
  // loads. Otherwise the first lines could be lost.
  const source = await browser.open('about:blank');
  const played: string[] = [];
  source.on('console', message => {
    if (message.text().startsWith('[ttsAudio]')) played.push(message.text());
  });
  // An open socket isn't enough: the source counts as connected once a first frame has come in.
  const connected = source.waitForEvent('websocket').then(socket => socket.waitForEvent('framereceived'));
  await source.goto(`${app.address}/?view=ttsaudio`);
  await connected;
  return { source, played };
}
const ended = () => page.of('tts:speechEnd').map(({ item, reason }) => `${item.text} (${reason})`);

test.skipIf(!hasVoice)(
  'chat is read aloud by the page in OBS, line after line, as long as each takes',
  async () => {
    const { source, played } = await openSource();
    // What is said before the app listens to the chat would be lost.
    await expect.poll(() => kick.chat.listening()).toBe(1);
    for (const [user, text] of [
      ['Bob', 'hello everybody'],
      ['Mallory', 'nobody hears this'],
      ['Cat', 'and hello to you'],
    ] as const) {
      kick.chat.say({ user, text });
    }
    // Mallory is on the deny list from beforeAll, so her line leaves no trace between the other
    // two.
    await expect.poll(ended).toEqual(['Bob: hello everybody (ended)', 'Cat: and hello to you (ended)']);
    const startedAt = page.of('tts:speechStart').map(({ item }) => item.startedAt!);
    // The second one waited for the end of the first.
    expect(startedAt[1]! - startedAt[0]!).toBeGreaterThan(800);
    expect(page.of('tts').map(({ tts }) => tts.user)).toEqual(['Bob', 'Cat']);

    // What a moderator deletes is cut off.
    const deleted = kick.chat.say({ user: 'Mal', text: 'an awful story '.repeat(12) });
    // Waits until the line is being spoken, since the test is about cutting off a clip and not
    // about taking one from the queue.
    await expect.poll(() => page.of('tts:speechStart').at(-1)!.item.user).toBe('Mal');
    kick.chat.tell('MessageDeletedEvent', { message: { id: deleted } });
    await expect.poll(() => played.at(-1)).toBe('[ttsAudio] done: removed');

    // A page that is closed mid-sentence takes its clips along. What was taken out before never had its turn.
    const tell = (user: string) => kick.chat.say({ user, text: `${user} has a long story`.repeat(8) });
    ['Dan', 'Eve', 'Fay'].forEach(tell);
    // Six lines are queued by now: Bob, Cat, Mal, Dan, Eve and Fay. Four have started, and the
    // fourth is Dan.
    await expect.poll(() => page.of('tts:speechQueued').length).toBe(6);
    await expect.poll(() => page.of('tts:speechStart').length).toBe(4);
    // Index 4 is Eve, who still waits behind Dan.
    const id = page.of('tts:speechQueued')[4]!.item.id;
    await app.request('POST /api/native-tts/remove/:id', {}, `/api/native-tts/remove/${id}`);
    // Skipping ends Dan, and with Eve removed the next to start is Fay.
    await app.request('POST /api/native-tts/skip', {});
    await expect.poll(() => page.of('tts:speechStart').at(-1)!.item.user).toBe('Fay');
    // The source has reported on Bob, Cat, Mal and Dan. Eve never reached it, and Fay is still
    // speaking.
    await expect.poll(() => played).toHaveLength(4);
    await source.context().close();
    // Eve's removal and Fay's lost page count as ends too, which makes six.
    await expect.poll(() => ended().length).toBe(6);
    expect(await app.request('GET /api/native-tts/queue')).toEqual({ queue: [] });
  },
);

test.skipIf(!hasVoice)('an action speaks of what happens now, before the chat that waits', async () => {
  const { source } = await openSource();
  const events = [{ id: 's', type: 'speak', text: 'The goal is reached!' }];
  await app.request('POST /api/settings', {
    actions: { items: [{ id: 'a', name: 'Goal', triggers: [], events }] },
  });
  // An action's line goes by its trigger label, here 'Goal', and a chat line by its user.
  const speaker = (type: 'tts:speechStart' | 'tts:speechEnd') =>
    page.of(type).map(({ item }) => item.triggerLabel || item.user);
  // Ends from earlier tests are cut off by this number.
  const before = speaker('tts:speechEnd').length;
  for (const user of ['Gil', 'Hal', 'Ida']) kick.chat.say({ user, text: `${user} tells of a long day` });
  // Gil has to be speaking already. The action then lets him finish but goes ahead of Hal and Ida.
  await expect.poll(() => speaker('tts:speechStart').at(-1)).toBe('Gil');
  await app.request('POST /api/actions/run/:id', {}, '/api/actions/run/a');
  await expect.poll(() => speaker('tts:speechEnd').slice(before)).toEqual(['Gil', 'Goal', 'Hal', 'Ida']);
  await source.context().close();
});

test.skipIf(!hasVoice)('the streamer hears a voice before it is saved, and nobody else does', async () => {
  const before = page.of('ttsAudio').length;
  const overrides = { voice: 'en-us', rate: 5 };
  const answer = await app.request('POST /api/native-tts/test', {
    text: 'how is this?',
    overrides,
    local: true,
  });
  const sound = await fetch(app.address + answer.src);
  expect([sound.status, sound.headers.get('content-type')]).toEqual([200, 'audio/wav']);
  expect((await sound.arrayBuffer()).byteLength).toBeGreaterThan(10_000);
  // The clip can be fetched once. A second request finds it gone.
  expect((await fetch(app.address + answer.src)).status).toBe(410);
  // No new ttsAudio frame means that no source was told to play the test.
  expect(page.of('ttsAudio')).toHaveLength(before);
  expect(await app.request('GET /api/native-tts/queue')).toEqual({ queue: [] });
});

test('a source in each scene of OBS plays what any service speaks, each clip made once', async () => {
  const { source, played } = await openSource();
  // Two sources are open, and both are meant to play every line.
  const second = await openSource();
  // The first one has its sound long before.
  await second.source.route(/\/api\/(?:native-tts\/audio|tts\/)/, async route => {
    // Holds back the second source's request until the first has finished one more clip. The sound
    // must still be there for the late one.
    const before = second.played.length;
    await expect.poll(() => played.length).toBeGreaterThan(before);
    await route.continue();
  });
  await expect.poll(() => kick.chat.listening()).toBe(1);
  await app.request('POST /api/settings', {
    ttsmonster: { apiKey: 'key', voiceId: 'luna' },
    nativeTts: {
      aliases: [{ id: 'a', name: 'Ann', engine: 'elevenlabs', voice: 'r1' }],
      engines: { elevenlabs: { enabled: true, apiKey: 'key' } },
    },
  });
  const engines = ['talkmodachi', 'ttsmonster', 'native'];
  for (const [at, ttsEngine] of engines.entries()) {
    // The engine is switched before each line, and the line is played to its end in both sources
    // before the next switch.
    await app.request('POST /api/settings', { ttsEngine });
    kick.chat.say({ user: `Guest ${at}`, text: `it's "me" & (you) ~ ${ttsEngine}: 100% *ünï*` });
    // The whole list is compared, so after the second engine each source must show exactly two
    // lines, both 'ended'.
    for (const one of [played, second.played])
      await expect.poll(() => one).toEqual(Array(at + 1).fill('[ttsAudio] done: ended'));
  }
  await second.source.context().close();
  // Two sources played three lines each, yet the services were asked three times and not six.
  expect(speech.spoken.map(({ engine }) => engine)).toEqual(['talkmodachi', 'ttsmonster', 'elevenlabs']);

  // A service that hangs leaves the other overlays in OBS their connections.
  speech.trouble('/elevenlabs/v1/text-to-speech/r1', { silent: true });
  const queued = page.of('tts:speechQueued').length;
  // Twelve lines are more than the connections a browser usually opens to one host, so a waiting
  // request for each would block it.
  for (let guest = 0; guest < 12; guest++) kick.chat.say({ user: `Guest ${guest}`, text: `line ${guest}` });
  await expect.poll(() => page.of('tts:speechQueued').length).toBe(queued + 12);
  // The app gives the service twice that time. Nothing is spoken before there is a sound.
  const { queue } = await source.evaluate(async () =>
    (await fetch('/api/native-tts/queue', { signal: AbortSignal.timeout(10_000) })).json(),
  );
  // All twelve are still 'queued', none has been marked as started while the service is silent.
  expect(queue.slice(-12).map(({ state }: TtsQueueEntry) => state)).toEqual(Array(12).fill('queued'));
  await source.context().close();
});
