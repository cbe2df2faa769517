/*
 * Changes alert settings in the browser and checks them both in the live preview beside them and
 * in the config that the server has saved. Each test opens its own page through openBeside, which
 * returns once the preview is connected, so an alert fired afterwards is not lost. The app is
 * shared, so rules made by one test are there for the next, and the second test clears them first.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningApp, startApp } from '../app.ts';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { silence } from '../silence.ts';
import { color, number, pick } from './changes.ts';
import { openTab, unfold } from './openTab.ts';

let browser: TestBrowser;
let app: RunningApp;

beforeAll(async () => {
  [browser, app] = await Promise.all([startBrowser(), startApp()]);
});
afterAll(async () => {
  await browser.stop();
  await app.stop();
});

/** A page of the window, once its preview hears what happens. */
async function openBeside(tab: string, overlay: string) {
  const page = await browser.open(app.address);
  await page.getByRole('main').waitFor();
  // The listener has to be in place before the tab opens, because the preview connects while it
  // loads. The first frame received, rather than the open socket, counts as connected.
  const connected = new Promise(resolve =>
    page.on('websocket', socket => {
      if (socket.url().includes(overlay)) socket.once('framereceived', resolve);
    }),
  );
  await openTab(page, tab);
  await connected;
  // Opens the folded sections, so that tests can reach the settings inside them.
  await unfold(page);
  return { page, preview: page.frameLocator('iframe') };
}

const stored = async () => (await app.request('GET /api/config')).settings;

test('a rule gives some alerts a look of their own, and the preview shows it', async () => {
  const { page, preview } = await openBeside('alertBox', 'alertbox');
  await page.getByRole('button', { name: 'New Kick Follow rule' }).click();
  await color('Title color', '#ff0000').act(page);
  await page.getByRole('textbox', { name: 'Username' }).fill('Ann');
  await page.getByRole('button', { name: 'Test selected alert' }).click();
  const title = preview.getByText('Ann', { exact: true });
  await title.waitFor();
  // Browsers report computed colors as rgb, so #ff0000 reads as rgb(255, 0, 0).
  expect(await title.evaluate(element => getComputedStyle(element).color)).toBe('rgb(255, 0, 0)');
  // The color was changed while the rule was selected, so it belongs in the rule's overrides. The
  // color shared by the other alerts stays as it was.
  const { titleColor, variants } = (await stored()).alertBoxOverlay;
  expect([titleColor, variants[0]!.overrides.titleColor]).toEqual(['#53fc18', '#ff0000']);

  await pick('Sound', 'Your own sound').act(page);
  const sound = page.locator('input[type=file][accept^=audio]');
  // silence(200) makes a file of 1.5 MB, which is too large to be taken. The rule has to be left
  // without a sound, not with half of one.
  await sound.setInputFiles({ name: 'long.wav', mimeType: 'audio/wav', buffer: silence(200) });
  await page.getByText('That file is 1.5 MB').waitFor();
  await page.getByText('No custom sound').waitFor();
  await sound.setInputFiles({ name: 'short.wav', mimeType: 'audio/wav', buffer: silence(1) });
  await page.getByText('Embedded audio file').waitFor();
  // The page speaks of an embedded file, but the saved setting has to be an address on the server.
  await expect
    .poll(async () => (await stored()).alertBoxOverlay.variants[0]!.overrides.soundUrl)
    .toMatch(/^.api.stored-files/);

  await page.getByRole('radio', { name: 'Custom image', exact: true }).click();
  const picture = page.locator('input[type=file][accept^=image]');
  // One byte that is no picture at all, so reading it fails.
  await picture.setInputFiles({ name: 'a.heic', mimeType: 'image/heic', buffer: Buffer.from('a') });
  await page.getByText("Couldn't read that picture.").waitFor();
  // As large as one save carries.
  const svg = Buffer.alloc(7 * 1024 * 1024, ' ');
  // The buffer is 7,340,032 spaces. With the opening tag at the start and the closing one in the
  // last 6 bytes, it is still a well-formed SVG of full size.
  svg.write('<svg xmlns="http://www.w3.org/2000/svg">');
  svg.write('</svg>', svg.length - 6);
  await picture.setInputFiles({ name: 'a.svg', mimeType: 'image/svg+xml', buffer: svg });
  await expect
    .poll(async () => (await stored()).alertBoxOverlay.variants[0]!.overrides.illustrationUrl)
    .toMatch(/^.api.overlay-images/);

  // A large video takes its time, and the streamer goes on.
  const url = '/api/alert-media/a.webm';
  // Holds back the answer to the upload until upload() is called, so that the color can be changed
  // in between.
  const { promise: uploaded, resolve: upload } = Promise.withResolvers<void>();
  await page.route('**/api/alert-media', route =>
    uploaded.then(() => route.fulfill({ json: { ok: true, url } })),
  );
  await page.getByRole('radio', { name: 'Video', exact: true }).click();
  const video = { name: 'a.webm', mimeType: 'video/webm', buffer: Buffer.from('a') };
  await page.locator('input[type=file][accept^=video]').setInputFiles(video);
  await page.getByText('Adding the video…').waitFor();
  const saves: (string | null)[] = [];
  // Records the saves from here on, when the sound and the picture are already stored.
  page.on('request', request => {
    if (request.url().includes('/api/settings?')) saves.push(request.postData());
  });
  await color('Title color', '#00ff00').act(page);
  upload();
  // Both have to be there in the end: the video that arrived late must not undo the color chosen
  // meanwhile, nor the other way round.
  await expect
    .poll(async () => (await stored()).alertBoxOverlay.variants[0]!.overrides)
    .toMatchObject({ illustrationVideoUrl: url, titleColor: '#00ff00' });
  // The sound beside them stays where it is.
  await expect.poll(() => saves.join()).toContain('#00ff00');
  // A 'data:' address in a save would mean that a whole file was sent again with a small change.
  // The wait before it makes sure that there is a save to look at.
  expect(saves.join()).not.toContain('data:');
});

test('the size of the alerts that a rule is for counts once it is typed whole', async () => {
  // Removes the rule left by the test before, so the amounts seen below belong to the new one.
  await app.request('POST /api/settings', { alertBoxOverlay: { variants: [] } } as object);
  const { page } = await openBeside('alertBox', 'alertbox');
  await page.getByRole('button', { name: 'New Kick Follow rule' }).click();
  const sizes = new Set<string>();
  page.on('request', request => {
    // The first digit has to be 1 to 9, so a minimum of 0, meaning none was set, is not gathered.
    for (const [size] of (request.postData() ?? '').matchAll(/(?<=minAmount"[^\d]*)[1-9]\d*/g))
      sizes.add(size);
  });
  const from = page.getByRole('spinbutton', { name: 'Only from' });
  await from.fill('');
  // So slowly that what is typed in between would be saved.
  await from.pressSequentially('500', { delay: 400 });
  await from.press('Enter');
  await expect
    .poll(async () => (await stored()).alertBoxOverlay.variants.map(({ minAmount }) => minAmount))
    .toContain(500);
  // A save in the middle of typing would have added '5' or '50'.
  expect([...sizes]).toEqual(['500']);
});

test('gift cards are tried out beside their settings, and an open window follows its size once', async () => {
  const { page, preview } = await openBeside('vrAlerts', 'giftalert');
  await page.getByRole('button', { name: 'Try it' }).click();
  const galaxy = page.getByRole('button', { name: 'Galaxy' });
  await galaxy.click();
  // The second click on the same gift raises its count instead of showing a second card, hence the
  // x2.
  await galaxy.click();
  await preview.getByText('x2').waitFor();
  await page.getByText('TikTok not connected').waitFor();

  const sizes: unknown[] = [];
  page.on('request', request => {
    if (request.url().endsWith('/api/giftalert/size')) sizes.push(request.postDataJSON());
  });
  // Waiting starts before the width changes, or a quick answer could be missed.
  const resized = page.waitForResponse('**/api/giftalert/size');
  await number('Window width', 900).act(page);
  await resized;
  await expect.poll(async () => (await stored()).giftAlertOverlay.windowWidth).toBe(900);
  // The height was not touched, yet it goes along, since the window is given its whole size.
  expect(sizes.at(-1)).toEqual({ width: 900, height: 220 });
});
