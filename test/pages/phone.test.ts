import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { sanitizeSchedule } from '#shared/relay/videoStartTimes.ts';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { type RunningServer, startServer } from '../server.ts';
import { type Sendaro, startSendaro } from '../services/sendaro.ts';
import { openTab } from './openTab.ts';

let app: RunningServer;
let sendaro: Sendaro;
let browser: TestBrowser;
let page: Page;

beforeAll(async () => {
  [sendaro, browser] = await Promise.all([startSendaro(), startBrowser()]);
  // Only now, because the cloud's address and a sign-in made by it are both needed for the start.
  app = await startServer({
    withPages: true,
    services: { sendaro: sendaro.address },
    prepare: store => store.setRelayCloud(sendaro.signIns.newSignIn()),
  });
  Object.assign(sendaro.relay.status, { ingestSource: 'phone', phoneApp: 'moblin' });
  // Opened empty, because the clock has to be in place before the app's own code starts its
  // timers. Without touch, every tap in the tests would throw.
  page = await browser.open('about:blank', { hasTouch: true });
  await page.clock.install();
  await page.goto(app.address);
  await openTab(page, 'sendaroPhone');
});
afterAll(async () => {
  await browser.stop();
  await app.end();
  await sendaro.stop();
});

const see = (text: string | RegExp) => page.getByText(text).first().waitFor();

test('the second screen tells a live phone from a silent one, and ends the stream with two taps', async () => {
  const { relay } = sendaro;
  await see('Not live');
  relay.phone(5400);
  // Takes the page's clock three seconds ahead in one go, so that its next look at the relay comes
  // now.
  await page.clock.runFor(3000);
  await see('Coming in');
  // What a figure means shows where a finger taps it, and goes with the next tap.
  await page.getByText('Lost on the way').tap();
  const meaning = page.getByText('Packets lost between the phone and the cloud');
  await meaning.waitFor();
  await page.getByText('Coming in').last().tap();
  await meaning.waitFor({ state: 'detached' });
  relay.phone(0);
  await page.clock.runFor(3000);
  await see('Nothing coming in');
  // The silence is told in two stages: after three seconds nothing is coming in, and after nine in
  // all the phone has stopped sending.
  await page.clock.runFor(6000);
  await see('Your phone stopped sending.');

  await page.getByRole('button', { name: /End stream now|End the stream/ }).click();
  // One tap must not end anything. The feed is still online, and the button only asks for the
  // second tap.
  expect(relay.status.feeds.main.online).toBe(true);
  await page.getByRole('button', { name: 'Tap again: end on every platform' }).click();
  await see('Ended on every platform. Stop the stream in Moblin too');
  // The cloud keeps turning the phone away after the end, as Moblin may go on sending. This lasts
  // until the streamer lets it in again, which sets it back to null.
  expect(relay.status.refused?.why).toBe('ended');
  await page.getByRole('button', { name: 'Let it go live again' }).click();
  await see('Moblin can go live again now');
  expect(relay.status.refused).toBeNull();
});

test('whoever connects a phone streams with one, as the cloud and this PC both know', async () => {
  // Back to OBS and without a stream, so that the change to the phone below can't be left over
  // from the test before.
  Object.assign(sendaro.relay.status, { ingestSource: 'obs' });
  sendaro.relay.stream(false);
  await page.clock.runFor(3000);
  await page.getByRole('button', { name: 'Connect my phone' }).click();
  await expect.poll(() => app.store.settings.relay.ingestSource).toBe('phone');
  // The choice is kept in two places, the settings of this PC and the cloud. Both are checked,
  // here and on the way back to OBS.
  await expect.poll(() => sendaro.relay.status.ingestSource).toBe('phone');

  // Home asks somebody new the same.
  await page.getByRole('radio', { name: 'OBS Studio' }).click();
  await expect.poll(() => sendaro.relay.status.ingestSource).toBe('obs');
  await expect.poll(() => app.store.settings.relay.ingestSource).toBe('obs');
  await openTab(page, 'sendaroPhone');
});

test('the guide names a platform that turns the stream away, and waits for none that has given up', async () => {
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  await openTab(page, 'home');
  await page.getByRole('radio', { name: 'A phone' }).click();
  await press('Continue');
  await page.getByRole('button', { name: /^TikTok/ }).click();
  await page.getByLabel('Your TikTok username').fill('ann');
  await press('Connect');
  await page.getByRole('radio', { name: /^A streaming app/ }).click();
  await press('Set up my phone');
  const { relay } = sendaro;
  const kick = { id: 'kick', platform: 'kick', label: 'Kick', enabled: true, state: 'connecting' };
  relay.stream(true);
  Object.assign(relay.status, { destinations: [kick] });
  await page.clock.runFor(3000);
  await page.getByRole('button', { name: /^Step 3/ }).click();
  await see('Going live…');
  const error = { kind: 'key_rejected', message: 'Kick rejected the key.' };
  // The same destination with the same id, now failed, so the guide has to change the line it
  // already shows.
  Object.assign(relay.status, { destinations: [{ ...kick, state: 'failed', error }] });
  await page.clock.runFor(3000);
  await see('Not live on Kick');
  await see('Kick rejected the key.');
  // Doesn't wait, and needn't: the refusal is already on the page, so the text about connecting
  // has to be gone by then.
  expect(await page.getByText('Your platforms are connecting').count()).toBe(0);
  // Clears the platforms and the stream, or the next test would start in the middle of a live one.
  Object.assign(relay.status, { destinations: [] });
  relay.stream(false);
  await press('Finish later');
  await openTab(page, 'sendaroPhone');
});

test('with the relay on this PC, the page says what it takes', async () => {
  await page.getByText('You ended the stream here.').waitFor({ state: 'detached' });
  await app.request('POST /api/settings', { relay: { where: 'pc' } });
  await see('Phone streaming goes through Sendaro Cloud');
  await app.request('POST /api/relay/destinations', { platform: 'kick', key: 'sk_kick' });
  // One schedule with two videos, a day ahead: 86,400,000 ms are 24 hours. The question below says
  // "2 videos", so it counts the videos and not the schedules.
  const video = sanitizeSchedule({ id: 'v', ids: ['one', 'two'], startAt: Date.now() + 86_400_000 });
  app.store.setRelayVideoSchedules([video!]);
  await page.clock.runFor(3000);
  // What the cloud doesn't have is named before it is left behind.
  const question = page.getByRole('alertdialog', { name: 'Send from Sendaro Cloud?' });
  const pick = () => page.getByRole('radio', { name: 'Sendaro Cloud' }).click();
  await pick();
  await question.getByText(/ stay on this PC until you switch back: Kick\./).waitFor();
  await question.getByText(/can't start .*: 2 videos\./).waitFor();
  await question.getByRole('button', { name: 'Cancel' }).click();
  // Cancel must leave the relay where it was. Only the second round, with Switch, moves it.
  expect(app.store.settings.relay.where).toBe('pc');
  await pick();
  await question.getByRole('button', { name: 'Switch' }).click();
  await see('Not live');
});

test('a phone that can read nothing of the app says so, in its own language', async () => {
  const old = await browser.open('about:blank', { locale: 'de-DE', mayBreak: true });
  // Runs before any script of the page. Every pattern that is built with RegExp then throws, as in
  // a browser that doesn't know named or lookbehind groups.
  await old.addInitScript(() => {
    Object.assign(window, {
      RegExp: function Older() {
        throw new SyntaxError('Invalid regular expression: invalid group specifier name');
      },
    });
  });
  // None of the app's bundles arrive either, so the message has to come from the page itself. Its
  // German is due to the locale above.
  await old.route('**/assets/*.js', route => route.abort());
  await old.goto(app.address);
  await old.getByText('Aktualisiere dieses Gerät auf iOS 16.4').waitFor();
});
