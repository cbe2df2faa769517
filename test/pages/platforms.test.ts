import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { AccountConnectionsView, SignInHere } from '#shared/contract/accountConnections.ts';
import { type RunningApp, startApp } from '../app.ts';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { startServer } from '../server.ts';
import { RUMBLE_LINK, type RumbleStandIn, startRumble } from '../services/rumble.ts';
import { STREAMLABS_TOKEN, type StreamlabsStandIn, startStreamlabs } from '../services/streamlabs.ts';
import { startTiktok, type TiktokStandIn } from '../services/tiktok.ts';
import { startYoutube } from '../services/youtube.ts';
import { clickLikeSafari } from './safariButtons.ts';

// The dialog in which a new streamer connects their platforms, with the whole app behind it.

let tiktok: TiktokStandIn;
let rumble: RumbleStandIn;
let streamlabs: StreamlabsStandIn;
let app: RunningApp;
let browser: TestBrowser;
let page: Page;

beforeAll(async () => {
  // Their addresses have to be known before the app starts. The browser needs none of them, so it
  // can start beside the app.
  [tiktok, rumble, streamlabs] = await Promise.all([startTiktok(), startRumble(), startStreamlabs()]);
  const services = { ...tiktok.services, ...rumble.services, ...streamlabs.services };
  [app, browser] = await Promise.all([startApp({ services }), startBrowser()]);
  page = await browser.open(app.address);
  // From then on it hears what opens the dialog.
  await page.getByRole('button', { name: 'Platforms', exact: true }).waitFor();
});
// Anything may be missing here if the start broke off halfway, hence the question marks: what did
// start is still stopped.
afterAll(async () => {
  await browser?.stop();
  await app?.stop();
  await Promise.all([tiktok, rumble, streamlabs].map(service => service?.stop()));
});

/**
 * Has to match a single dialog, or the actions on it throw. Where one dialog takes the place of
 * another, a test first waits until the old one is gone.
 */
const dialog = () => page.getByRole('dialog');
const button = (name: string | RegExp) => dialog().getByRole('button', { name });
const says = (text: string | RegExp) => dialog().getByText(text).first().waitFor();
/**
 * Asks for the dialog by the app's own event, without clicking through to it. With no platform it
 * opens on the list.
 */
const open = (platform?: string) =>
  page.evaluate(
    detail => void window.dispatchEvent(new CustomEvent('sendaro:open-connections', { detail })),
    { platform },
  );

test('a pasted address is enough for TikTok, and a wrong name is told', async () => {
  await page.getByRole('button', { name: 'Platforms', exact: true }).click();
  await button('Set up TikTok LIVE').click();
  const name = dialog().getByRole('textbox', { name: 'Username' });
  await name.fill('@nobody');
  await name.press('Enter');
  await says(/did not recognise that name/);
  await name.fill('https://www.tiktok.com/@ann?lang=en');
  await name.press('Enter');
  await says('Reading your chat');
  // The box is left with the bare name: the host, the @ and the query are all cut off the pasted
  // address.
  expect(await name.inputValue()).toBe('ann');
  await dialog().getByRole('switch', { name: 'TikTok LIVE connection', checked: true }).waitFor();
});

test('neither Cancel nor Escape saves half a key, and Escape leaves the dialog open', async () => {
  // A click in Safari doesn't give a button the focus. A box that saves when it loses the focus
  // must not depend on where the focus went.
  await clickLikeSafari(page);
  const box = dialog().getByRole('textbox', { name: 'EulerStream sign key' });
  await box.fill('euler_0123456789abcdef');
  await box.press('Enter');
  // Of the saved key only the start "euler_" and the last four characters are shown, which is
  // enough to tell which key is in use below.
  await says('euler_••••••••cdef');
  for (const leave of [() => button('Cancel').click(), () => box.press('Escape')]) {
    await button('Replace').click();
    await box.fill('half');
    // Show is pressed with half a key in the box, which must not save it either.
    await button('Show').click();
    await leave();
    // Looked for inside the dialog, so this also shows that Escape has ended the editing but not
    // closed the dialog.
    await says('euler_••••••••cdef');
  }
  await button('Replace').click();
  await box.fill('euler_another-key-9876');
  // Moving the focus out of the box does save, unlike Cancel and Escape. The new ending 9876
  // proves it.
  await button('Close').focus();
  await says('euler_••••••••9876');
});

test('a link that Rumble would not know is explained, and the right one is never shown again', async () => {
  await open('rumble');
  const link = dialog().getByRole('textbox', { name: 'Rumble Live Stream API link' });
  await link.fill('https://rumble.com/luma');
  await link.press('Enter');
  await says(/not the Live Stream API one/);
  // A link of the right form with a wrong key. The page can't tell by looking, so this answer has
  // to come from Rumble's side.
  await link.fill(RUMBLE_LINK.replace('SECRET', 'WRONG'));
  await link.press('Enter');
  await says(/Rumble did not accept this link/);
  await link.fill(RUMBLE_LINK);
  await link.press('Enter');
  await says(/Reading your live/);
  // Searches the markup of the whole page, not just the dialog.
  expect(await page.content()).not.toContain('SECRET');
});

test('a switch that the app did not take goes back, and says so', async () => {
  await open();
  const tiktokSwitch = dialog().getByRole('switch', { name: 'TikTok LIVE connection' });
  // Only this page's requests fail. The app itself goes on as before, so the connection stays on
  // and the switch has to return to that.
  await page.route('**/api/connections', route =>
    route.fulfill({ status: 500, json: { error: 'Disk full.' } }),
  );
  await tiktokSwitch.click();
  await page.getByText('That change was not saved: Disk full.').waitFor();
  expect(await tiktokSwitch.isChecked()).toBe(true);
  // With the failure taken away, the same click has to work. The switch can't have been left
  // stuck.
  await page.unroute('**/api/connections');
  await tiktokSwitch.click();
  await says('Chat off');
});

test('a tip service connects with its token, and a wrong one is asked for again', async () => {
  await open('more');
  await page
    .getByRole('dialog', { name: 'More platforms' })
    .getByRole('button', { name: /^Streamlabs/ })
    .click();
  // Until the list has gone there may be two dialogs, and the helper for the dialog needs one.
  await page.getByRole('dialog', { name: 'Platforms', exact: true }).waitFor({ state: 'detached' });
  const token = dialog().getByRole('textbox', { name: 'Streamlabs Socket API token' });
  await token.fill('wrong');
  await token.press('Enter');
  await says(/didn't accept this token/);
  await token.fill(STREAMLABS_TOKEN);
  await token.press('Enter');
  // In full: "Not connected" holds the word too, and a tip that comes too early is lost.
  await dialog().getByText('Connected', { exact: true }).waitFor();
  streamlabs.tip('Ann', 5);
  await says(/Last tip: \$5.00 from Ann/);
  await page.keyboard.press('Escape');
});

test('the address for a tip service takes any secret, and its tips arrive', async () => {
  await open('fourthwall');
  // Each of these characters means something in an address: a plus can be read as a space, & and #
  // end a value, and %20 would be decoded once too often.
  const secret = 'a+b & c#d%20';
  const box = dialog().getByRole('textbox', { name: 'Fourthwall shared secret' });
  await box.fill(secret);
  await box.press('Enter');
  await says('Secret saved');
  await dialog().getByRole('textbox', { name: 'Address of your tunnel' }).fill('luma.ngrok-free.app/x');
  // Not awaited yet: the promise ends only with the copy, and the replacement has to be in place
  // before the button is clicked.
  const copied = page.evaluate(
    () =>
      new Promise<string>(resolve => {
        navigator.clipboard.writeText = async text => resolve(text);
      }),
  );
  await button('Copy Fourthwall webhook address').click();
  const address = await copied;
  // Nothing listens at the tunnel's address, so its front part is swapped for the app's. The rest,
  // with the secret as it was encoded, is used just as copied.
  const answer = await fetch(address.replace('https://luma.ngrok-free.app', app.address), {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ type: 'DONATION', data: { username: 'Ann', amount: 3 } }),
  });
  expect([answer.status, await answer.json()]).toEqual([200, { ok: true }]);
});

test('the keyboard keeps its place between the list and a platform, and Enter saves', async () => {
  const more = page.getByRole('dialog', { name: /tips$/ });
  // The tests before leave a dialog open. It has to be gone first, as the next steps are about
  // where the focus lands.
  await page.keyboard.press('Escape');
  await more.waitFor({ state: 'detached' });
  const focused = () => page.evaluate(() => document.activeElement?.textContent);
  await open();
  await dialog().getByRole('button', { name: /^Kick/ }).focus();
  await page.keyboard.press('Enter');
  // Polled, because the focus moves only after the new view is drawn. Enter on Kick lands on
  // "Platforms", and Enter there leads back to the same Kick button.
  await expect.poll(focused).toBe('Platforms');
  await page.keyboard.press('Enter');
  await expect.poll(focused).toBe('Kick');

  await open('kofi');
  const token = dialog().getByRole('textbox', { name: 'Verification token' });
  await token.fill('kofi-token');
  await token.press('Enter');
  // Asks the app whether it has a token, as the dialog alone wouldn't prove that Enter saved it.
  await expect.poll(async () => (await app.request('GET /api/kofi/config')).tokenConfigured).toBe(true);
  await open('kick');
  await button('Use my own Kick app').click();
  await dialog().getByRole('textbox', { name: 'Kick Client ID' }).fill('id');
  const appSecret = dialog().getByRole('textbox', { name: 'Kick Client Secret' });
  await appSecret.fill('secret');
  // Enter is pressed only in the second box, and the ID typed before it goes along.
  await appSecret.press('Enter');
  await says('Credentials saved.');
});

/**
 * A platform with no sign-in on this PC. It stands in for all three in the answer below.
 */
const nowhere: SignInHere = {
  from: '',
  connId: '',
  name: '',
  inAccount: false,
  afterStream: '',
  off: false,
  error: '',
};
/**
 * An account that is signed in and has nothing to tell. The test copies it and changes only the
 * last sign-in.
 */
const account: AccountConnectionsView = {
  signedIn: true,
  active: true,
  read: true,
  older: false,
  problem: '',
  live: false,
  connections: [],
  here: { twitch: nowhere, kick: nowhere, youtube: nowhere },
  signingIn: null,
  lastSignIn: null,
};

test('how a sign-in in the browser ended is told once, the first one included', async () => {
  let view = account;
  // The view is looked up at each request, so a new value in the variable is what the page gets
  // next time.
  await page.route('**/api/account-connections*', route => route.fulfill({ json: { ok: true, ...view } }));
  await page.reload();
  const opener = page.getByRole('button', { name: 'Platforms', exact: true });
  const told = page.getByText('Elk (Kick) is connected to your Sendaro account.');
  await opener.click();
  await says(/are the same as on your Sendaro account/);
  view = { ...account, lastSignIn: { platform: 'kick', state: 'done', name: 'Elk', error: '', at: 5 } };
  // Closing and opening makes the dialog ask again. It has been told of no earlier sign-in, and
  // still has to report this one.
  await button('Close').click();
  await opener.click();
  await told.waitFor();

  // Another window opens later: that is no news there.
  const asked = page.waitForResponse(/account-connections\?fresh/);
  await page.reload();
  await opener.click();
  await asked;
  await says(/are the same as on your Sendaro account/);
  // The same sign-in is still in the answer, which has arrived by now. A count of zero therefore
  // means it was kept quiet, not that it is late.
  expect(await told.count()).toBe(0);
});

test('YouTube is switched on once it is connected, and not by a sign-in that was broken off', async () => {
  const youtube = await startYoutube();
  const server = await startServer({ services: youtube.services, withPages: true });
  await server.request('POST /api/youtube/auth/client-id', { clientId: 'mine' });
  // Goes into the shared variable because the helpers for the dialog work on that page.
  page = await browser.open(server.address);
  await page.getByRole('button', { name: 'Platforms', exact: true }).click();
  await button('Set up YouTube').click();
  const isOn = () => server.store.connections.youtube.enabled;
  // Started twice and finished neither time: each click opens one more address, and YouTube must
  // stay off after both.
  for (const times of [1, 2]) {
    const told = page.getByText('Finish signing in to YouTube in your browser.');
    await button('Authorize with YouTube').click();
    await expect.poll(() => server.opened.length).toBe(times);
    await told.first().waitFor();
    expect(isOn()).toBe(false);
  }

  // Plays the streamer who agrees: takes the address opened last, reads the redirect without
  // following it, and hands its query to the app. Earlier addresses belong to sign-ins that were
  // given up.
  const agree = async () => {
    const { headers } = await fetch(server.opened.at(-1)!, { redirect: 'manual' });
    const { searchParams } = new URL(headers.get('location')!);
    await server.request('POST /api/youtube/auth/complete', Object.fromEntries(searchParams));
  };
  await agree();
  await expect.poll(isOn).toBe(true);

  // Also by whoever only wants its stream key.
  await server.request('POST /api/youtube/auth/disconnect');
  await server.request('POST /api/settings', { relay: { where: 'pc' } } as object);
  // Off again by hand, so that the last check can only pass if the second sign-in has switched it
  // on.
  server.store.updateConnections({ youtube: { enabled: false } });
  await page.reload();
  await page.getByRole('button', { name: 'Platforms', exact: true }).click();
  await button('Set up YouTube').click();
  await button('Add stream key').click();
  await page
    .getByRole('dialog', { name: 'Add YouTube' })
    .getByRole('button', { name: 'Sign in with YouTube' })
    .click();
  // The third address in all, after the two from the loop above.
  await expect.poll(() => server.opened.length).toBe(3);
  expect(isOn()).toBe(false);
  await agree();
  await expect.poll(isOn).toBe(true);
  // The page goes before its server, and the server before the YouTube it calls.
  await page.close();
  await server.end();
  await youtube.stop();
});

test('reminders that are hidden one after the other all stay away', async () => {
  await app.request('POST /api/settings', { relay: { where: 'pc' } } as object);
  page = await browser.open(app.address);
  const reminder = (id: string) => ({ id, level: 'info', title: `Mind ${id}.`, detail: '', hideable: true });
  const items = ['one', 'two'].map(reminder);
  // As it is until the check has run again, which takes seconds.
  await page.route('**/api/relay/preflight', route =>
    route.fulfill({ json: { preflight: { ok: true, items, hidden: [] } } }),
  );
  await page.getByRole('button', { name: 'Platforms', exact: true }).waitFor();
  await open('stream');
  await button('2 reminders').click();
  const hidden = async () => (await app.request('GET /api/config')).settings.relay.hiddenChecks;
  for (const name of ['one', 'two']) {
    const item = dialog()
      .getByRole('listitem')
      .filter({ hasText: `Mind ${name}.` });
    await item.getByRole('button', { name: "Don't show again" }).click();
    // The config is asked and not the page, since that is where a lost entry would show.
    await expect.poll(hidden).toContain(name);
  }
  // Both, in the order they were hidden, and neither of them twice.
  expect(await hidden()).toEqual(['one', 'two']);
});
