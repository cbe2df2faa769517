/*
 * Tests the alert box's voice and videos on a small server that has just these routes. Each test
 * gets a new user folder, store and speech, so keys, files and settings never carry over. The
 * voice itself is replaced by functions: ordinary alerts end up in a list, while tests of the
 * voice go through sayAloud. What is checked is which texts get that far, when, and what the
 * caller is told.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Answer } from '#shared/contract/index.ts';
import { serveRoutes } from '../../../test/routes.ts';
import { newUserData, storeIn } from '../../../test/store.ts';
import type { SpeakNow } from '../../features/actions/speakNow.ts';
import { createAlertSpeech } from '../../features/widgets/alertSpeech.ts';
import { createAlertMedia } from '../../media/index.ts';
import type { Store } from '../../store/index.ts';
import { mountAlertBoxRoutes } from './alertbox.ts';

let store: Store;
let served: Awaited<ReturnType<typeof serveRoutes>>;
let speakNow: SpeakNow;
/**
 * What ordinary alerts have handed to the voice, in order.
 */
let said: Parameters<SpeakNow>[0][];
/**
 * Has no value until a test sets it, because only speaking with test: true gets here.
 */
let sayAloud: (text: string) => Promise<boolean>;
let noteRemoval: ReturnType<typeof createAlertSpeech>['noteRemoval'];
let end: () => Promise<unknown>;

beforeEach(async () => {
  const { userData, remove } = newUserData();
  store = storeIn(userData);
  store.init();
  // Off, because in production mode a test of the voice is refused.
  store.updateSettings({ productionMode: false });
  said = [];
  speakNow = async speech => {
    said.push(speech);
    return { ok: true, detail: '' };
  };
  const speech = createAlertSpeech({
    settings: () => store.settings,
    // Looks the variable up at each call. Passing speakNow itself would tie the speech to today's
    // function, and a test could no longer swap it.
    speakNow: speech => speakNow(speech),
    sayAloud: text => sayAloud(text),
    // A tiny word filter, enough to show that texts pass through it before they are spoken.
    aloud: text => text.replace('darn', '****'),
    isSpeakerBotConnected: () => false,
    t: text => text,
  });
  noteRemoval = speech.noteRemoval;
  served = await serveRoutes((route, _, app) =>
    mountAlertBoxRoutes(route, app, {
      store,
      productionMode: () => store.settings.productionMode,
      alertMedia: createAlertMedia({ userDataDir: userData }),
      speech,
    }),
  );
  // Speech and server stop before the store closes, and the folder goes last, when nothing uses it
  // anymore.
  end = async () => {
    speech.stop();
    await served.stop();
    store.close();
    remove();
  };
});
afterEach(async () => {
  vi.useRealTimers();
  await end();
});

const speak = (body: object) => served.send('POST /api/alertbox/speak', body);

test('keeps a video whatever its sender calls it, and deletes none that an alert plays', async () => {
  // Larger than any form may be, and sent as curl sends files.
  const video = Buffer.concat([Buffer.from([0x1a, 0x45, 0xdf, 0xa3]), Buffer.alloc(3_000_000, 7)]);
  // The default type is that of a form, which would run into a form's size limit if the body were
  // parsed as one.
  const upload = async (body: Buffer, type = 'application/x-www-form-urlencoded') => {
    const headers = { 'content-type': type };
    const response = await fetch(`${served.address}/api/alert-media`, { method: 'POST', headers, body });
    return { status: response.status, body: (await response.json()) as Answer<'POST /api/alert-media'> };
  };
  const { body: saved } = await upload(video);
  expect(saved).toEqual({
    ok: true,
    name: expect.stringMatching(/^[0-9a-f]{16}\.webm$/),
    url: `/alert-media/${saved.name}`,
    bytes: video.length,
    kind: 'webm',
  });
  // The same bytes give the same name, whatever type is claimed. The next upload shows the
  // reverse: claimed or not, content that is no video is refused.
  expect((await upload(video, 'application/json')).body).toEqual(saved);
  expect(await upload(Buffer.from('{"not": "a video"}'), 'application/json')).toEqual({
    status: 400,
    body: { error: 'only WebM and MP4 video files can be used' },
  });
  expect(await upload(Buffer.alloc(0))).toMatchObject({ status: 400, body: { error: 'the file is empty' } });

  // Asks for the first four bytes only, as players do when they seek. 206 means that a part was
  // sent.
  const shown = await fetch(served.address + saved.url, { headers: { range: 'bytes=0-3' } });
  expect([shown.status, shown.headers.get('content-type'), shown.headers.get('cache-control')]).toEqual([
    206,
    'video/webm',
    'public, max-age=31536000, immutable',
  ]);
  expect(Buffer.from(await shown.arrayBuffer())).toEqual(video.subarray(0, 4));
  // %2F is an encoded slash, so this name tries to climb out of the media folder to the settings.
  expect(await served.send('GET /alert-media/..%2Fconfig.json')).toMatchObject({
    status: 404,
    text: 'No such alert video.',
  });

  const overrides = { illustrationVideoUrl: saved.url };
  // The video is named only in a variant's overrides, so those must be searched too before a file
  // counts as unused.
  store.updateSettings({ alertBoxOverlay: { variants: [{ id: 'raid', overrides } as never] } });
  expect((await served.send('GET /api/alert-media')).body).toMatchObject({
    maxBytes: 83_886_080,
    files: [{ name: saved.name, inUse: true }],
  });
  const remove = () => served.send(`DELETE /api/alert-media/${saved.name}`);
  expect((await remove()).status).toBe(409);
  store.updateSettings({ alertBoxOverlay: { variants: [] } });
  // The first call deletes the file, the second finds nothing left.
  expect([(await remove()).status, (await remove()).status]).toEqual([200, 404]);
});

test('leaves links out, but for a name that looks like one', async () => {
  // ann.live has the shape of a web address but is the user's name, so it stays. "$5. see" is no
  // link either, in spite of its dot.
  await speak({ text: 'ann.live tips $5. see https://x.example/watch?v=123 now', user: 'ann.live' });
  expect(said[0]?.text.replace(/\s+/g, ' ')).toBe('ann.live tips $5. see now');
  // The letter e is found all over this text, even inside the link. Sparing the name must not
  // spare the link or harm the other words.
  await speak({ text: 'e tips $5. see https://x.example/watch?v=123 now', user: 'e' });
  expect(said.at(-1)?.text.replace(/\s+/g, ' ')).toBe('e tips $5. see now');
});

test('speaks an alert once, however many pages show it', async () => {
  const alert = { text: ' Ann followed ', key: 'follow-1', platform: 'Kick', user: 'Ann', userId: '7' };
  expect((await speak(alert)).body).toEqual({ ok: true, engine: 'native' });
  // The key tells that this alert was spoken already, and the second page still gets an ok.
  expect((await speak(alert)).body).toEqual({ ok: true, duplicate: true });
  // The text is trimmed and the platform is in small letters, whatever the page sent.
  const spoken = {
    text: 'Ann followed',
    msg: { platform: 'kick', user: 'Ann', userId: '7' },
    label: 'Alert',
  };
  expect(said).toEqual([spoken]);

  // After 61 seconds the key is forgotten and the same alert may be spoken again.
  vi.useFakeTimers({ now: Date.now() + 61_000, toFake: ['Date'] });
  expect((await speak(alert)).body).toEqual({ ok: true, engine: 'native' });
  store.updateSettings({ productionMode: true });
  expect((await speak({ ...alert, test: true })).status).toBe(403);
  expect((await speak({ text: ' ' })).body).toEqual({ error: 'nothing to say' });
  // Once at first and once after the wait; neither the refused test nor the blank text adds to it.
  expect(said).toHaveLength(2);
});

test('an alert that waits for its sound is not spoken once a moderator has removed what it reads', async () => {
  // Faking just these two holds the delayed alerts back while requests run as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const say = (text: string, messageId: string) => speak({ text, messageId, userId: '7', delayMs: 2000 });
  await say('bad', 'm1');
  noteRemoval({ platform: 'twitch', msgId: 'm1', userId: '7', all: false });
  // Clearing the chat names no message and no user, and the waiting "good" survives it. It also
  // came after the removal of m1, so sharing user 7 with "bad" does it no harm.
  await say('good', 'm2');
  // The chat is cleared.
  noteRemoval({ platform: 'twitch', msgId: null, userId: null, all: true });
  vi.advanceTimersByTime(2000);
  expect(said.map(({ text }) => text)).toEqual(['good']);
});

test('a test of the voice says whether there was a sound', async () => {
  const tried: string[] = [];
  // push answers the new length, so this notes the text and reports a sound in one go.
  sayAloud = async text => tried.push(text) > 0;
  expect((await speak({ text: 'darn, Ann followed', test: true })).body).toEqual({
    ok: true,
    engine: 'native',
  });
  expect(tried).toEqual(['****, Ann followed']);
  const refusal = async () => (await speak({ text: 'hi', test: true })).body.error;
  // False stands for silence and gets a general hint, while a thrown error's own sentence is
  // passed on as it is.
  sayAloud = async () => false;
  expect(await refusal()).toContain("The engine didn't answer");
  sayAloud = () => Promise.reject(new Error('Pick another engine.'));
  expect(await refusal()).toBe('Pick another engine.');
});

test('says what keeps an alert from being spoken, and counts it as spoken all the same', async () => {
  store.updateSettings({ ttsEngine: 'SpeakerBot' });
  const reason = 'Speaker.bot is not connected';
  expect((await served.send('GET /api/alertbox/tts')).body).toEqual({
    ok: true,
    engine: 'speakerbot',
    label: 'Speaker.bot',
    ready: false,
    reason,
    productionMode: false,
  });
  // The key "a" is used up by this refusal, so choosing another engine doesn't bring the old alert
  // back. Without a key, the next alert is judged anew.
  const refused = { status: 409, body: { error: reason, engine: 'speakerbot' } };
  expect(await speak({ text: 'hi', key: 'a' })).toMatchObject(refused);
  store.updateSettings({ ttsEngine: 'ttsmonster' });
  expect((await speak({ text: 'hi', key: 'a' })).body).toEqual({ ok: true, duplicate: true });
  expect((await speak({ text: 'hi' })).body.error).toBe('TTS Monster needs its API key and a voice');

  store.updateSettings({ ttsEngine: 'native' });
  // The engine is ready here, but the voice itself declines, and its detail becomes the error.
  speakNow = async () => ({ ok: false, detail: 'skipped (blockedUser)' });
  expect(await speak({ text: 'hi' })).toMatchObject({
    status: 409,
    body: { error: 'skipped (blockedUser)' },
  });
});

test('leaves room for the alert’s own sound, but never more than ten seconds', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // The 50 seconds are cut to 10. The answer says queued at once and doesn't wait for the voice.
  const answer = speak({ text: 'hi', delayMs: 50_000 });
  expect((await answer).body).toEqual({ ok: true, queued: true, engine: 'native' });
  // Still silent at 9,999 ms, spoken at 10,000.
  vi.advanceTimersByTime(9999);
  expect(said).toHaveLength(0);
  vi.advanceTimersByTime(1);
  expect(said).toHaveLength(1);
});
