import { spawnSync } from 'node:child_process';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningApp, startApp } from '../app.ts';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { connectPage, type TestPage } from '../livePage.ts';
import { type Kick, startKick } from '../services/kick.ts';
import { type SpeakerBotStandIn, startSpeakerBot } from '../services/speakerBot.ts';
import { type SpeechServices, startSpeech } from '../services/speech.ts';
import { openTab } from './openTab.ts';

/**
 * A missing program doesn't throw here: spawnSync then gives a null status, which makes this
 * false.
 */
const hasVoice = spawnSync('espeak-ng', ['--version']).status === 0;

let kick: Kick;
let speech: SpeechServices;
let speakerBot: SpeakerBotStandIn;
let app: RunningApp;
let browser: TestBrowser;
let heard: TestPage;
let page: Page;

beforeAll(async () => {
  [kick, speech, speakerBot, browser] = await Promise.all([
    startKick(),
    startSpeech(),
    startSpeakerBot(),
    startBrowser(),
  ]);
  const SENDARO_SAY = join(import.meta.dirname, '..', 'services', 'say');
  app = await startApp({ services: { ...speech.services, ...kick.services }, env: { SENDARO_SAY } });
  // Connected before anything is spoken, so that the list of events has no gap at its beginning.
  heard = await connectPage(app.port);
  await app.request('POST /api/connections', { kick: { enabled: true, channel: 'Streamer' } });
  page = await browser.open(app.address);
  await page.getByRole('main').waitFor();
});
afterAll(async () => {
  heard.socket.terminate();
  await browser.stop();
  await Promise.all([app.stop(), kick.stop(), speech.stop(), speakerBot.stop()]);
});

const open = (tab: string) => openTab(page, tab);
/**
 * Names are otherwise matched in part: without exact, "Add" would also find "Add voice".
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
const stored = async () => (await app.request('GET /api/config')).settings;
/**
 * Events pile up from test to test, so later ones slice off what came before. The reason is part
 * of the text, so a line that stopped for another one wouldn't match "(ended)".
 */
const ended = () => heard.of('tts:speechEnd').map(({ item, reason }) => `${item.text} (${reason})`);

test('whoever skips the guide has read-aloud as it was before', async () => {
  const isRead = async () => (await stored()).tts.kick?.enabled ?? false;
  await open('ttsEngine');
  await press('Next');
  await page.getByRole('button', { name: 'Kick', pressed: true }).waitFor();
  await press('Next');
  // The guide switches reading on midway, before it is finished, and skipping must take that back.
  await expect.poll(isRead).toBe(true);
  await press('Skip setup');
  await expect.poll(isRead).toBe(false);
  // Removing the guide's saved state and loading the page anew brings the guide back for the next
  // test.
  await page.evaluate(() => localStorage.removeItem('sendaro.ttsSetup'));
  await page.reload();
});

test.skipIf(!hasVoice)('from a fresh start to the first line that viewers hear', async () => {
  await open('ttsEngine');
  await page.getByRole('region', { name: 'Read-aloud setup' }).waitFor();
  await press('Next');

  // The chat that is connected is chosen already.
  await expect.poll(() => page.getByRole('button', { name: 'Kick', pressed: true }).count()).toBe(1);
  const note = page.getByText('On Kick, Sendaro knows only who followed');
  await note.waitFor();
  await page.getByRole('radio', { name: 'Everyone' }).click();
  await note.waitFor({ state: 'detached' });
  await press('Next');

  const link = await page.getByText('?view=ttsaudio').textContent();
  // The user agent makes this second page pass for OBS's browser, which the guide is waiting to
  // see. The page isn't closed here, so it stays for the tests that follow.
  await browser.open(link!, { userAgent: 'Mozilla/5.0 (Windows NT 10.0) Chrome/127.0.0.0 OBS/31.0.0' });
  await page.getByText('OBS is playing it.').waitFor();
  await press('Next');
  await page.getByText('Read-aloud is on').waitFor();
  await press('Done');
  await page.getByRole('heading', { name: 'Voice service', exact: true }).waitFor();

  // As newly installed, the pill tells of a chat that isn't read.
  await open('ttsPill');
  await press('Show Kick');
  await expect.poll(async () => (await stored()).ttsPill.platform).toBe('kick');

  // The app must be listening to the chat first, or the message could be sent to nobody.
  await expect.poll(() => kick.chat.listening()).toBe(1);
  kick.chat.say({ user: 'Bob', text: 'hello everybody' });
  await expect.poll(ended).toEqual(['Bob: hello everybody (ended)']);
});

test.skipIf(!hasVoice)(
  'who is muted on the page falls silent, and who is locked keeps the voice',
  async () => {
    await open('ttsAudience');
    await page.getByRole('button', { name: 'Muted for this stream' }).click();
    // The name is taken over without the @ and in lower case, as the Remove button shows.
    await page.getByRole('textbox', { name: 'Username to mute' }).fill('@Mallory');
    await page.keyboard.press('Enter');
    await page.getByRole('button', { name: 'Remove mallory' }).waitFor();

    await open('ttsVoices');
    await press('Add voice');
    await page.getByRole('textbox', { name: 'Username to lock to a voice' }).pressSequentially('@Cat Smith ');
    await page.getByRole('combobox', { name: 'Voice to assign' }).click();
    await page.getByRole('option', { name: 'Voice 2' }).click();
    await press('Add');
    await expect.poll(async () => (await stored()).nativeTts.lockedVoices).toEqual(['cat smith']);

    // Mallory speaks first, so a line of hers that slipped through would show up in the list. The
    // voice command must neither be read out nor change the voice: Voice 2 stays.
    kick.chat.say({ user: 'Mallory', text: 'nobody hears this' });
    kick.chat.say({ user: 'Cat Smith', text: '!voice Voice 1' });
    kick.chat.say({ user: 'Cat Smith', text: 'and hello to you' });
    await page.getByText('Cat Smith: and hello to you').waitFor();
    // Bob's line from the previous test is at index 0, hence the slice here and the index 1 below.
    await expect.poll(() => ended().slice(1)).toEqual(['Cat Smith: and hello to you (ended)']);
    expect(heard.of('tts:speechEnd')[1]!.item.alias).toBe('Voice 2');
    await page.getByText('Spoken').waitFor();
  },
);

test.skipIf(!hasVoice)(
  'what the streamer tries is heard whatever the rules for viewers, or says why not',
  async () => {
    await app.request('POST /api/settings', { nativeTts: { voiceGate: { minSessionChats: 3 } } });
    await open('ttsAudience');
    // Listening starts before the click, as the answer could otherwise come first.
    const sound = page.waitForResponse('**/api/native-tts/audio?*');
    await press('Hear it');
    expect((await sound).status()).toBe(200);
    await page.getByRole('button', { name: 'Hear it', exact: true }).waitFor();
    const { engines } = (await stored()).nativeTts;
    // Builds a change that switches each engine off by its id. The engines as they were are sent
    // back at the end, or later tests would find the built-in voices switched off.
    const off = Object.fromEntries(Object.keys(engines).map(id => [id, { enabled: false }]));
    await app.request('POST /api/settings', { nativeTts: { engines: off } });
    await press('Hear it');
    await page.getByText("The voice didn't play: This voice's service is turned off.").waitFor();
    await app.request('POST /api/settings', { nativeTts: { engines, voiceGate: { minSessionChats: 0 } } });
  },
);

test("another service's voices are there as soon as it is set up, and a choice can be taken back", async () => {
  await app.request('POST /api/settings', { tts: { kick: { enabled: true } } });
  await open('ttsEngine');
  const choose = async (list: string, option: string) => {
    await page.getByRole('combobox', { name: list, exact: true }).click();
    await page.getByRole('option', { name: option }).click();
  };
  await choose('Voice service', 'TTS Monster');
  await page.getByRole('textbox', { name: 'API key' }).fill('key');
  await page.keyboard.press('Enter');
  await choose('Voice', 'Luna');
  await press('Speak');
  await expect.poll(() => speech.spoken.length).toBeGreaterThan(0);

  await choose('Voice service', 'Speaker.bot');
  await page.getByRole('spinbutton', { name: 'Port' }).fill(String(speakerBot.port));
  await page.getByRole('switch', { name: 'Connect to Speaker.bot' }).click();
  const alias = page.getByRole('textbox', { name: 'Voice alias' });
  await expect.poll(() => alias.inputValue()).toBe('Brian');
  await alias.fill('');
  await press('Speak');
  // With the alias emptied, the message must carry no voice at all, and the field must not fill
  // itself with Brian again.
  await expect.poll(() => speakerBot.spoken).toEqual([{ message: 'Hello chat, this is a test.' }]);
  expect(await alias.inputValue()).toBe('');
});

test.skipIf(!hasVoice)('spoken alerts say what they lack, and speak once it is there', async () => {
  await app.request('POST /api/settings', { ttsEngine: 'native', nativeTts: { aliases: [] } });
  await open('ttsAudience');
  await press('Spoken alerts');
  await page.getByRole('switch', { name: 'TTS' }).click();
  const spokenBy = page.getByText('Spoken by Built-in TTS');
  await page.getByText('No voice is set up yet').waitFor();
  // count doesn't wait, so it is asked only after the note about the missing voice has appeared.
  expect(await spokenBy.count()).toBe(0);
  await press('Use a free voice');
  await spokenBy.waitFor();
  await expect.poll(async () => (await stored()).nativeTts.aliases).toHaveLength(1);
  const before = ended().length;
  await app.request('POST /api/alertbox/speak', { text: 'Ann tipped 5 dollars.', key: 'tip' });
  await expect.poll(() => ended().slice(before)).toEqual(['Ann tipped 5 dollars. (ended)']);
});

test('a folder that takes long to choose leaves alone what is changed meanwhile', async () => {
  await app.request('POST /api/settings', { ttsEngine: 'native', tts: { kick: { enabled: true } } });
  // Stands for a folder dialog left open: the page's request stays unanswered until this promise
  // is resolved.
  const folder = Promise.withResolvers<string>();
  await page.route('**/api/native-tts/pick-folder', async route =>
    route.fulfill({ json: { folder: await folder.promise } }),
  );
  const saveToFile = async () => (await stored()).nativeTts.saveToFile;
  await open('ttsEngine');
  await page.getByRole('button', { name: 'Save TTS audio to disk' }).click();
  await press('Browse…');
  await page.getByRole('switch', { name: 'Save every clip to disk' }).click();
  await expect.poll(saveToFile).toMatchObject({ enabled: true, folder: '' });
  // The wait is set up before the folder is resolved, so the request can't be missed. It must edit
  // that one path: sending all of saveToFile as it was when the dialog opened would undo the
  // switch.
  const saved = page.waitForRequest(request => Boolean(request.postData()?.includes('/clips')));
  folder.resolve('/clips');
  // The app takes it from its own window only.
  expect((await saved).postDataJSON()).toEqual({
    edits: [{ at: ['nativeTts', 'saveToFile', 'folder'], to: '/clips' }],
  });
});
