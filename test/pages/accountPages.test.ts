/*
 * Walks one browser page through the account pages while the app talks to a Sendaro service
 * started for the run. The tests share that page, the app's store and the state of the Sendaro
 * service, and they build on each other: the first one signs in, and later ones rely on that until
 * the browser sign-in test signs out through the API. That test also ends signed out, which is
 * where the last one starts. Checks look at what the page shows and at what arrived in the store
 * or at Sendaro.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { type RunningServer, startServer } from '../server.ts';
import { type Sendaro, startSendaro } from '../services/sendaro.ts';
import { openTab } from './openTab.ts';

let app: RunningServer;
let sendaro: Sendaro;
let browser: TestBrowser;
let page: Page;

// Sendaro has to run before the app server starts, because its address is handed to the server as
// a service.
beforeAll(async () => {
  [sendaro, browser] = await Promise.all([startSendaro(), startBrowser()]);
  app = await startServer({
    withPages: true,
    services: { sendaro: sendaro.address },
    prepare: store => store.updateSettings({ streamerMode: 'off' }),
  });
  page = await browser.open(app.address, { inWindow: true });
});
// The page goes first, then the app that serves it, then the service the app talks to, so that
// nothing loses its other side while it is still running.
afterAll(async () => {
  await browser.stop();
  await app.end();
  await sendaro.stop();
});

/**
 * Playwright matches names by part unless told otherwise, and a click on several matches throws.
 * Without exact, 'Take back' would also find 'Take back the invite'.
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
/**
 * Works as an assertion: it times out if the text never becomes visible. first() is needed because
 * waiting on a text that stands in several places would throw.
 */
const see = (text: string | RegExp) => page.getByText(text).first().waitFor();
const field = (name: string) => page.getByLabel(name, { exact: true });

/**
 * Expects the sign-in form to be on screen. It returns after the last click without waiting for
 * the answer, so the caller's next step has to wait for something that only shows up once signed
 * in.
 */
async function signIn() {
  await press('Use email and password instead');
  await field('Email').fill('streamer@example.com');
  await field('Password').fill('pass word');
  await press('Sign in');
}

test('one sign-in opens the channel page, and what was typed outlives one that ran out', async () => {
  await openTab(page, 'channelPage');
  await signIn();
  await field('Address').fill('Sendaro!');
  // The field corrects what is typed: the capital becomes small and the exclamation mark is
  // dropped, so 'Sendaro!' turns into 'sendaro'. That address is taken, which the next check
  // relies on.
  expect(await field('Address').inputValue()).toBe('sendaro');
  await see('Somebody else has that address.');
  expect(await page.getByRole('button', { name: 'Save' }).isDisabled()).toBe(true);
  // An empty address brings up the length rule instead of the message about a taken one.
  await field('Address').fill('');
  await see('3 to 25 letters');

  await field('Address').fill('owl-casts');
  await field('Short bio (optional)').fill('Nightly');
  // Signed out on the website. The app may find that out by itself before anybody presses anything.
  app.store.setRelayCloud({ ...sendaro.signIns.newSignIn(), token: 'ended' });
  // If the app has noticed already, the button may be hidden behind the sign-in. includeHidden
  // still finds it, and a dispatched event skips the visibility checks on which a real click would
  // wait.
  await page.getByRole('button', { name: 'Save', exact: true, includeHidden: true }).dispatchEvent('click');
  await see('Sign in to Sendaro');
  await signIn();
  // The bio was filled in before the sign-in ended and never saved, so it can only come from what
  // the page kept.
  expect(await field('Short bio (optional)').inputValue()).toBe('Nightly');
  await page.getByRole('switch', { name: 'Page is on' }).click();
  await see('https://sendaro.test/u/owl-casts');
  // The test typed neither the link nor the theme, so they have to be on the saved page without
  // the streamer's doing.
  expect(sendaro.channelPage.page).toMatchObject({
    enabled: true,
    bio: 'Nightly',
    links: [{ platform: 'twitch', url: 'https://www.twitch.tv/owlcasts' }],
    theme: 'indigo',
  });
});

test('the link that confirms an address can be sent again, also after it failed', async () => {
  const { channelPage } = sendaro;
  // Changes the service's own state object in place. The page has loaded the old state by now,
  // hence the reload that follows.
  Object.assign(channelPage, { emailVerified: false, page: { ...channelPage.page, enabled: false } });
  await page.reload();
  await openTab(page, 'channelPage');
  // Answers in the browser, so this attempt does not reach Sendaro. That is why mailsSent is 1 at
  // the end although the button was pressed twice.
  await page.route('**/account/verify-email', route => route.fulfill({ status: 500, json: {} }));
  await press('Send the link again');
  await see(/^The email wasn't sent/);
  await page.unroute('**/account/verify-email');
  await press('Send the link again');
  await see('Sent: check your inbox.');
  expect(channelPage.mailsSent).toBe(1);
});

test('a choice about notices that could not be saved shows as it was', async () => {
  const row = page.locator('[data-notify-kind=drop]');
  const pill = (name: string) => row.getByRole('button', { name, exact: true });
  const pressed = () =>
    Promise.all(['Email', 'In the app'].map(name => pill(name).getAttribute('aria-pressed')));
  // Has to be set before the tab opens, since the page reads it to decide which row to flash.
  await page.evaluate(() => localStorage.setItem('notifications:focus', 'drop'));
  // It shows for two seconds, which a busy machine may look past.
  const flashes = page.evaluate(
    () =>
      new Promise<void>(resolve => {
        const look = () => document.querySelector('[data-notify-kind=drop][data-flash]') && resolve();
        new MutationObserver(look).observe(document.body, { subtree: true, attributeFilter: ['data-flash'] });
      }),
  );
  await openTab(page, 'emailNotifications');
  await flashes;
  await pill('In the app').click();
  await see('Saved just now');
  // This choice is kept in the app's own settings, while the email choices further down are
  // checked at Sendaro.
  expect(app.store.settings.notify.bell.drop).toBe(false);

  // Fails saving but lets reads through, so the page can still load the choices it has to fall
  // back to.
  await page.route('**/api/account/notifications', route =>
    route.request().method() === 'POST' ? route.fulfill({ status: 500, json: {} }) : route.continue(),
  );
  await pill('Email').click();
  await pill('On the website').click();
  await see("That wasn't saved");
  // Email shows as on again after the failed save. 'In the app' is off because of the earlier
  // click, which was saved.
  expect(await pressed()).toEqual(['true', 'false']);
  await page.unroute('**/api/account/notifications');

  await press('Stop all optional emails');
  // The choice travels from the page through the app to Sendaro, so it is polled rather than read
  // once.
  await expect.poll(() => sendaro.notices.prefs.email.news).toBe(false);
  await page.getByRole('radio', { name: /^Only the must-haves/, checked: true }).waitFor();
});

test('a teammate is invited, gets other rights, joins, and stays when the invite is taken back too late', async () => {
  const { teams, signIns } = sendaro;
  // An invite that the streamer can join, unlike the one sent below. It has to exist before the
  // tab opens and is used at the end of the test.
  const invite = teams.invite(signIns.newAccount('mia@example.com'), 'Mia');
  await openTab(page, 'team');
  await field('Their email').fill('ann@example.com');
  // The first try is stopped for lack of a name, so no invite goes out before the name is filled
  // in.
  await press('Send invite to ann@example.com');
  await see('Add your name first');
  await field('Your name on their screen').fill('Owl');
  teams.state.mails = false;
  await press('Send invite to ann@example.com');
  // No mail could be sent: the streamer passes the link on.
  await see(/^https:\/\/sendaro\.test\/dashboard\/team\?join=/);
  await page.getByRole('switch', { name: 'Read chat for' }).click();
  await page.getByText('Turn on Read chat first.').waitFor();
  const seat = teams.seats.find(({ email }) => email === 'ann@example.com')!;
  // Switching off Read chat took 'Chat and moderate' with it, because that right depends on
  // reading. What remains are the two that do not.
  expect(seat.perms).toEqual(['bot', 'info']);
  await see('took Read chat, Chat and moderate away from ann@example.com');
  await app.request('POST /api/settings', { streamerMode: 'always' });
  await see('took Read chat, Chat and moderate away from a•••@example.com');
  await see('invited a•••@example.com');
  await app.request('POST /api/settings', { streamerMode: 'off' });

  // Ann joins at the service while the page still shows her as invited, so the button to take the
  // invite back is still there to be pressed too late.
  teams.accept(seat);
  await press('Take back the invite');
  await press('Take back');
  await see("They've already joined");
  await see('Joined');

  // The same race the other way round: the invite is gone at the service while the page still
  // offers to join.
  teams.takeBack(invite);
  await press('Join');
  await see('That invite was taken back.');
});

test('a command with a key says that the account keeps it', async () => {
  // The key sits in the query of the address that the command fetches, which is what brings up the
  // note.
  const command = { name: '!elo', response: 'Rank $(urlfetch https://rank.test/?key=hush)' };
  app.store.updateSettings({ sendaroBot: { customCommands: [command as never] } });
  await openTab(page, 'sendaroBotCommands');
  await page.getByText('!elo', { exact: true }).click();
  await see('Your Sendaro account keeps this key too');
});

test('a sign-in that was allowed in the browser reaches the window, whatever page is open by then', async () => {
  // Signs out behind the page's back, so the page has to be reloaded to show the sign-in form.
  await app.request('POST /api/relay/cloud/signout');
  await page.reload();
  await openTab(page, 'channelPage');
  await press('Sign in with your browser');
  await see('Finish in your browser, then come back here.');
  const code = await page.locator('code').innerText();
  await openTab(page, 'about');
  // Stands for the streamer allowing the code in the browser. It happens after the tab was
  // changed, so the page that showed the code is no longer open.
  await fetch(sendaro.signIns.allow(code));
  await page.getByTitle('Account', { exact: true }).getByText('ST', { exact: true }).waitFor();
  await openTab(page, 'channelPage');
  await field('Address').waitFor();

  // On the website, while the page is open.
  sendaro.link.tell('signed-out');
  await see('Sign in to Sendaro');
});

test('whoever signs in on the way to a platform is back there afterwards', async () => {
  const dialog = page.getByRole('dialog').filter({ hasText: 'Your Kick name' });
  // Opens the connections the way other parts of the window do, by an event. The streamer is
  // signed out here because of how the test before ended.
  await page.evaluate(() => {
    window.dispatchEvent(new CustomEvent('sendaro:open-connections', { detail: { platform: 'kick' } }));
  });
  await dialog.getByRole('button', { name: 'Sign in to Sendaro' }).click();
  // The dialog has to be gone first. Otherwise the last wait would be met by the old one instead
  // of by its return.
  await dialog.waitFor({ state: 'detached' });
  await signIn();
  await dialog.waitFor();
});
