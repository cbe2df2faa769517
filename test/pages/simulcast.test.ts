import { execFileSync } from 'node:child_process';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { type RunningServer, startServer } from '../server.ts';
import { startObs } from '../services/obs.ts';
import { type PlatformStandIn, startPlatform } from '../services/platform.ts';
import { canStream, type Streaming, startStreaming } from '../services/streamer.ts';
import { openTab } from './openTab.ts';

// The simulcast as a streamer sees it, with the whole road behind it: FFmpeg in place of OBS, and a platform at its end.

const MINUTE = 60_000;
let platform: PlatformStandIn;
let app: RunningServer;
let browser: TestBrowser;
let page: Page;
let streaming: Streaming | null = null;
/** What the streamer chooses in the system's dialog. */
let picked: string[] = [];

/**
 * Dialogs can lie on top of each other, and the last one in the page is taken. A question with the
 * role alertdialog isn't matched here, so turnOff looks for it on the page.
 */
const dialog = () => page.getByRole('dialog').last();
const button = (name: string | RegExp) => dialog().getByRole('button', { name });
const says = (text: string | RegExp) => dialog().getByText(text).first().waitFor({ timeout: MINUTE });
const box = (name: string) => dialog().getByRole('textbox', { name });
const ingest = async () => (await app.request('GET /api/relay/status')).status.ingest.main;

/**
 * The answer is the name of the button to press in the question. Nothing here waits for the
 * effect, so callers check for themselves what has ended.
 */
async function turnOff(answer: string) {
  await dialog().getByRole('switch', { name: 'Turn Sendaro off' }).click();
  const question = page.getByRole('alertdialog', { name: 'End your stream everywhere?' });
  await question.getByRole('button', { name: answer }).click();
}

/** A short video of one of FFmpeg's test pictures: a file, or with "-" its bytes. */
const makeVideo = (source: string, file = '-') => {
  const input = ['-f', 'lavfi', '-i', `${source}=s=320x180:d=3`];
  // If FFmpeg fails, this throws. With "-" the video goes to standard output and comes back as a
  // Buffer; with a file name that Buffer is empty.
  return execFileSync('ffmpeg', ['-v', 'error', ...input, '-f', 'matroska', file]);
};

/** As the clipboard brings it. */
const paste = (name: string, text: string) =>
  box(name).evaluate((input, pasted) => {
    // This runs inside the page, so the text is handed over as an argument. An event made by
    // script inserts nothing itself: the box changes only through the page's own paste handler.
    const clipboardData = new DataTransfer();
    clipboardData.setData('text', pasted);
    input.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  }, text);

describe.skipIf(!canStream)('the simulcast', () => {
  beforeAll(async () => {
    // pickFiles reads the variable at each call, so a test can assign new paths long after the
    // server has started.
    [platform, app, browser] = await Promise.all([
      startPlatform(),
      startServer({ withPages: true, withTools: true, pickFiles: async () => picked }),
      startBrowser(),
    ]);
    page = await browser.open(app.address);
  });
  // The question marks let this run through when a start has failed and some of these were never
  // assigned.
  afterAll(async () => {
    await streaming?.stop();
    await browser?.stop();
    await app?.end();
    await platform?.stop();
  });

  test('without an account, this PC sends: what is wrong with a server or key stands at its box', async () => {
    await page.getByRole('button', { name: 'Platforms', exact: true }).click();
    await button('Sign in').click();
    await dialog().getByRole('radio', { name: 'This PC' }).click();
    await dialog().getByRole('switch', { name: 'Turn Sendaro on' }).click();
    await button('Add platform').click();
    await dialog().getByRole('searchbox').fill('nowhere tv');
    await button('Custom RTMP').click();
    await box('Server').fill('https://studio.example/live');
    // The whole address is pasted with the key at its end. Only "wrong-key" is to be kept, and the
    // bad server typed before must still be reported.
    await paste('Stream key', `${platform.server}/wrong-key`);
    await says(/doesn't look right: it starts with rtmp/);
    await says(/only the key was kept/);
    expect(await button('Add platform').isDisabled()).toBe(true);
    await box('Server').fill(platform.server);
    await box('Name').fill('Studio');
    await box('Name').press('Enter');
    await page.getByRole('dialog', { name: 'Add a custom server' }).waitFor({ state: 'detached' });
  });

  test('a refused key is told at its platform, and the right one brings the stream there at once', async () => {
    // The sender starts while the wrong key is still saved, so the platform has something to
    // refuse. It isn't restarted when the key is corrected.
    streaming = startStreaming(await ingest());
    await button('Platforms').click();
    await button(/^Custom RTMP/).click();
    await says(/refused the stream/);
    await button('Edit Studio').click();
    await box('Stream key').fill(platform.state.key);
    await button('Save').click();
    await says(/Live · .+ kbps/);
    await expect
      .poll(() => page.evaluate(() => document.activeElement?.getAttribute('aria-label')))
      .toBe('Edit Studio');
    expect(await button('Remove Studio').isDisabled()).toBe(true);
  });

  test('one press ends no stream that runs, and whoever ends it so ends it in OBS', async () => {
    const obs = await startObs();
    const { port, state } = obs;
    const { server } = (await app.request('GET /api/relay/status')).status.ingest;
    state.service.streamServiceSettings = { server, key: 'main' };
    state.stream.active = true;
    const link = { host: '127.0.0.1', port, password: state.password };
    await app.request('POST /api/settings', { actions: { obs: { enabled: true, ...link } } });
    const isFed = async () => (await app.request('GET /api/relay/status')).status.obsPointed;
    await expect.poll(isFed, { timeout: MINUTE }).toBe(true);

    await button('Platforms').click();
    await button(/^Live on 1 of 1 platform/).click();
    await turnOff('Cancel');
    expect([platform.isLive(), state.stream.active]).toEqual([true, true]);
    await turnOff('End the stream');
    await expect.poll(() => state.stream.active).toBe(false);
    await streaming?.stop();
    await dialog().getByRole('switch', { name: 'Turn Sendaro on' }).click();
    // The link is switched off before its other end stops, so the next test starts without OBS.
    await app.request('POST /api/settings', { actions: { obs: { enabled: false } } });
    await obs.stop();
    await page.keyboard.press('Escape');
  });

  test('of two clips with one name, viewers get the one that was taken over last', async () => {
    await openTab(page, 'sendaroProtection');
    await page.getByRole('switch', { name: 'Disconnect protection' }).click();
    // Nobody would tell the app that a stream has ended.
    await page.getByRole('button', { name: 'Link OBS' }).click();
    await page.getByText("OBS's password").waitFor();
    const tiles = page.locator('.brb-tile');
    // Gives one boolean for each tile, in page order. Only the attribute's presence counts,
    // whatever its value.
    const shown = () => tiles.evaluateAll(all => all.map(tile => 'current' in (tile as HTMLElement).dataset));
    const add = (clip: Buffer) =>
      page
        .locator('input[type=file]')
        .setInputFiles({ name: 'brb.mkv', mimeType: 'video/x-matroska', buffer: clip });
    await add(makeVideo('testsrc'));
    await expect.poll(shown, { timeout: MINUTE }).toEqual([true]);
    // Both clips bring up this same text. Unless the first has gone, the wait after the second
    // upload could be met by the old message.
    const converting = page.getByText(/^Getting it ready…/);
    // What was said of the first one fades away.
    await converting.waitFor({ state: 'detached' });
    await add(makeVideo('smptebars'));
    await converting.waitFor();
    // Nobody waits for it on the page.
    await page.reload();
    await openTab(page, 'sendaroProtection');
    await expect.poll(shown, { timeout: MINUTE }).toEqual([true, false]);
    await add(Buffer.from('no video'));
    await page.getByText(/brb.mkv couldn't be made into a BRB screen/).waitFor({ timeout: MINUTE });
    // The newest clip stands first. The failed one takes the front place but not the screen, so
    // [true, false] becomes [false, true, false]. The third tile is then the very first video.
    expect(await shown()).toEqual([false, true, false]);
    await tiles.nth(2).getByRole('button').first().click();
    await expect.poll(shown, { timeout: MINUTE }).toEqual([false, false, true]);
  });

  test('what is dropped on the clips is there, or the page says why not', async () => {
    const drop = (...names: string[]) =>
      page.locator('.brb-clips').evaluate((list, dropped) => {
        const dataTransfer = new DataTransfer();
        for (const name of dropped) dataTransfer.items.add(new File(['no video'], name));
        list.dispatchEvent(new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true }));
      }, names);
    const adder = page.getByRole('button', { name: /^Add a video or image/ });
    await expect.poll(() => adder.isEnabled(), { timeout: MINUTE }).toBe(true);
    // A gate for the upload: the request is held until send is called, so the page is still
    // sending when the third file is dropped.
    const { promise: sent, resolve: send } = Promise.withResolvers<void>();
    await page.route('**/api/brb-library', async route => {
      await sent;
      await route.continue();
    });
    await drop('first.mkv', 'second.mkv');
    await page.getByText('One at a time: only first.mkv was added.').waitFor();
    await drop('third.mkv');
    const refusal = page.getByText('A clip is being sent. Wait for it to finish.');
    await refusal.waitFor();
    send();
    await refusal.waitFor({ state: 'detached', timeout: MINUTE });
    await page.getByText(/first.mkv couldn't be made into a BRB screen/).waitFor({ timeout: MINUTE });
    await page.unroute('**/api/brb-library');
  });

  test('a video goes live without OBS, and every evening from then on', async () => {
    picked = ['one', 'two'].map(name => join(app.userData, `${name}.mkv`));
    makeVideo('testsrc', picked[0]);
    makeVideo('smptebars', picked[1]);
    await openTab(page, 'sendaroVideo');
    const press = (name: string | RegExp) => page.getByRole('button', { name }).click({ timeout: MINUTE });
    await press('Add videos');
    await page
      .getByText(/^Ready · /)
      .nth(1)
      .waitFor({ timeout: MINUTE });

    // The second press comes before the first is answered.
    await press('Move down: one');
    await press('Move up: one');
    await press('Move up: two');
    const names = async () => {
      const { status } = await app.request('GET /api/relay/status');
      return status.video?.library.map(({ name }) => name);
    };
    await expect.poll(names).toEqual(['two', 'one']);

    // What was left out stays out, whatever else is looked at meanwhile.
    const loop = page.getByRole('switch', { name: 'Loop' });
    const one = page.getByRole('checkbox', { name: 'one' });
    await loop.click();
    await one.uncheck();
    await openTab(page, 'sendaroProtection');
    await openTab(page, 'sendaroVideo');
    // The singular in the button's name shows that one video is left in the choice. The boxes are
    // read without waiting, so the tab must be drawn first.
    await page.getByRole('button', { name: 'Go live with this video' }).waitFor();
    expect([await one.isChecked(), await loop.isChecked()]).toEqual([false, true]);
    await one.check();
    await press('Go live with 2 videos');
    await expect.poll(platform.isLive, { timeout: MINUTE }).toBe(true);
    await press('Pick a date and time');
    await press('Done');
    await page.getByRole('radio', { name: 'Every day' }).click();
    await press('Schedule it');
    await page.getByText(/^Every day at .+ [AP]M$/).waitFor();
    // Ending takes two presses: after the first, the button is found under the name that the
    // second one uses.
    await press('End stream');
    await press('Click again to end the stream');
    await expect.poll(platform.isLive, { timeout: MINUTE }).toBe(false);

    // It would go on as soon as Sendaro is on again.
    await press('Go live with 2 videos');
    await expect.poll(platform.isLive, { timeout: MINUTE }).toBe(true);
    await press('Platforms');
    await button(/^Live on 1 of 1 platform/).click({ timeout: MINUTE });
    await turnOff('End the stream');
    await dialog().getByRole('switch', { name: 'Turn Sendaro on' }).waitFor();
    // The switch now offers to turn the app on, so it is off already and one reading of the status
    // is enough.
    const { status } = await app.request('GET /api/relay/status');
    expect(status.video?.player?.state).toBe('stopped');
  });
});
