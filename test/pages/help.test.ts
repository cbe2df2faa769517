/*
 * Drives the help chat in a real browser page, against a running app and a Sendaro service that
 * the tests steer themselves. Each test sets the service's state or holds back an answer, acts as
 * the streamer would, and then reads both the page and what the service stored. The last three
 * tests share one page and one service, so their order matters: the second test makes the ticket
 * that the third takes up, and the last one spoils the sign-in. The first test opens a page of its
 * own and leaves the shared one blank.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { pass, stopClock } from '../clock.ts';
import { type RunningServer, startServer } from '../server.ts';
import { type Sendaro, startSendaro } from '../services/sendaro.ts';
import { openTab } from './openTab.ts';

let app: RunningServer;
let sendaro: Sendaro;
let browser: TestBrowser;
let page: Page;

const START = new Date('2026-05-04T12:00:00');

beforeAll(async () => {
  [sendaro, browser] = await Promise.all([startSendaro(), startBrowser()]);
  app = await startServer({
    withPages: true,
    services: { sendaro: sendaro.address },
    prepare: store => store.setRelayCloud(sendaro.signIns.newSignIn()),
  });
  // The page stays blank until its clock is installed, so that the app's very first timers already
  // run on it. From then on runFor can skip minutes without a real wait.
  page = await browser.open('about:blank', { inWindow: true });
  await page.clock.install({ time: START });
  await page.goto(app.address);
});
afterAll(async () => {
  await browser.stop();
  await app.end();
  await sendaro.stop();
});

/**
 * A string has to match the whole name, while a pattern ignores exact and may match a part.
 */
const press = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).click();
const see = (text: string | RegExp) => page.getByText(text).first().waitFor();
const box = () => page.getByRole('textbox', { name: 'Your message' });
const attach = (name: string, text: string) =>
  page
    .getByRole('dialog')
    .locator('input[type=file]')
    .setInputFiles({ name, mimeType: '', buffer: Buffer.from(text) });

test('the invitation to ask never lies over what can be pressed', async () => {
  // It would go by itself in the end.
  const still = await browser.open('about:blank', { inWindow: true });
  // With the clock stopped, time in this page moves only through pass. That is why even the wait
  // for the switch below has to hand it 100 ms at each try.
  await stopClock(still);
  await still.goto(app.address);
  await openTab(still, 'sounds');
  const last = still.getByRole('switch', { name: 'TikTok joins and likes' });
  await expect.poll(() => pass(still, 100).then(() => last.count())).toBe(1);
  const isFree = () =>
    last.evaluate(one => {
      // The topmost element at the middle of the switch has to be the switch or something inside
      // it. With left 100 and right 140, the point looked at is x = 120. Null means that the point
      // lies outside the window, where nothing can cover it.
      const { left, right, top, bottom } = one.getBoundingClientRect();
      const there = document.elementFromPoint((left + right) / 2, (top + bottom) / 2);
      return there === null || one.contains(there);
    });
  // The height of the window decides what lies beneath it.
  for (let height = 620; height <= 760; height += 20) {
    await still.setViewportSize({ width: 1280, height });
    await pass(still, 1000);
    expect(await isFree(), `${height} px`).toBe(true);
  }
  // Without the invitation on the page, the loop above would have proved nothing.
  expect(await still.getByText('Need help?').count()).toBe(1);
  await still.close();
});

test('a question with a picture reaches the team, and nothing typed is lost on the way', async () => {
  const { help } = sendaro;
  await press('Help: message the Sendaro team');
  await box().fill('My alerts would be nice');
  help.state.refusal = 'That type can’t be sent.';
  await attach('notes.exe', 'x');
  await see('notes.exe: That type can’t be sent.');
  help.state.refusal = '';
  await attach('picture.svg', '<svg xmlns="http://www.w3.org/2000/svg" onload="alert(1)"/>');
  await attach('settings.json', '{"a":1}');
  await see('1 KB');

  // The failed send has to leave the text in the box and both files attached, because the next
  // Enter sends them without attaching anything again.
  sendaro.trouble('/api/inbox/tickets', { status: 503 });
  await box().press('Enter');
  await page.getByRole('dialog').getByRole('alert').waitFor();
  expect(await box().inputValue()).toBe('My alerts would be nice');

  const answer = Promise.withResolvers<void>();
  // The answer is held until the promise resolves, which leaves time to see the sending state and
  // to go on typing.
  sendaro.trouble('/api/inbox/tickets', { until: answer.promise });
  // The Enter that ends a Japanese word.
  await box().dispatchEvent('keydown', { key: 'Enter', isComposing: true });
  expect(await page.getByText('Sending…').count()).toBe(0);
  await box().press('Enter');
  await see('Sending…');
  // The box still begins with the text under way. Once that is accepted, only this part is cut off
  // the front, with the space after it, and "and the second one" stays.
  await box().fill('My alerts would be nice and the second one');
  answer.resolve();
  await see('Other streamers in our Discord');
  expect(await box().inputValue()).toBe('and the second one');
  expect(new URL(page.url()).searchParams.get('inbox')).toBe('41');
  const [ticket] = help.tickets;
  // Lists have to agree in length too, so this also proves that notes.exe was not sent and that
  // the failed try left no second message.
  expect(ticket!.messages).toMatchObject([
    { body: 'My alerts would be nice', files: [{ name: 'picture.svg' }, { name: 'settings.json' }] },
  ]);
  expect([...help.files.values()].at(-1)!.bytes.toString()).toBe('{"a":1}');
});

test('an answer comes into the open chat, and is counted on the button once that is closed', async () => {
  const { help } = sendaro;
  const ticket = help.tickets[0]!;
  ticket.helperWriting = true;
  await page.clock.runFor(10_000);
  await see('Sendaro helper is writing an answer…');
  help.replyByHelper(ticket, 'Look at the **Alerts** page.');
  await page.clock.runFor(2500);
  await press('No, ask a person');
  await see('A person of the team will answer you.');
  help.reply(ticket, 'Hi, this is Ann.');
  await page.clock.runFor(10_000);
  await press("Yes, it's solved");
  await see('You marked this solved.');

  await page.keyboard.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  expect(new URL(page.url()).searchParams.has('inbox')).toBe(false);
  help.reply(ticket, 'One more thing.');
  await page.clock.runFor(60_000);
  // Only the reply that came after closing counts. The two that were read in the open chat do not.
  await press('Help: 1 unread');
  await page.getByRole('button', { name: /One more thing/ }).click();
  await see('One more thing.');
  await page.goBack();
  await press(/^Send us a message/);
  await box().fill('Half a question');
  await press('Close');
  await press('Help: message the Sendaro team');
  await press(/^Send us a message/);
  expect(await box().inputValue()).toBe('Half a question');

  // Closed while it is sent, the chat stays closed.
  let release = () => {};
  // The request waits inside the browser. The service sees it only after release, which the
  // handler replaces with its own resolver.
  await page.route('**/api/inbox/tickets', async route => {
    await new Promise<void>(resolve => {
      release = resolve;
    });
    await route.continue();
  });
  await box().press('Enter');
  await see('Sending…');
  await press('Close');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  // Listening starts before the release, or the response could pass unnoticed.
  const isSent = page.waitForResponse('**/api/inbox/tickets');
  release();
  await isSent;
  // The first ticket is from the test before, the second is the message that was sent while the
  // chat was closed.
  expect(help.tickets).toHaveLength(2);
  await press('Help: message the Sendaro team');
  await press(/^Send us a message/);
  await expect.poll(() => box().inputValue()).toBe('');

  // One that fails then is told of, and still there.
  await page.unroute('**/api/inbox/tickets');
  const late = Promise.withResolvers<void>();
  // This request never gets to the service: the browser is handed the refusal directly.
  await page.route('**/api/inbox/tickets', async route => {
    await late.promise;
    await route.fulfill({ status: 400, json: { error: 'Too many at once.' } });
  });
  await box().fill('A third one');
  await box().press('Enter');
  await see('Sending…');
  await press('Close');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  late.resolve();
  await see("Your message wasn't sent: Too many at once.");
  await page.unroute('**/api/inbox/tickets');
  await press('Help: message the Sendaro team');
  await press(/^Send us a message/);
  expect(await box().inputValue()).toBe('A third one');
  await press('Close');
});

test('signed out on the website, the chat says how to come back', async () => {
  app.store.setRelayCloud({ ...sendaro.signIns.newSignIn(), token: 'ended' });
  await press('Help: message the Sendaro team');
  await press('Sign in or make a free account');
  await see('Sign in to Sendaro');
  await page.getByRole('dialog').waitFor({ state: 'detached' });

  // Given up, a sign-in in the browser is asked about no more.
  const asked: string[] = [];
  page.on('request', request => asked.push(new URL(request.url()).pathname));
  await press('Sign in with your browser');
  await press('Cancel');
  // A timer left over from the cancelled sign-in would fire within these five seconds, and its
  // poll would show up in the list.
  await page.clock.runFor(5000);
  await press('Sign in with your browser');
  await see('Finish in your browser');
  // Finding both starts shows that the list does record requests, which gives the missing poll its
  // meaning.
  expect(asked.filter(path => path.endsWith('/link/start'))).toHaveLength(2);
  expect(asked).not.toContain('/api/relay/cloud/link/poll');
});
