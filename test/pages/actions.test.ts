/*
 * Plays a streamer who builds, runs, finds and reorders actions in one browser page, with OBS, Hue
 * and VRChat services started for the run. Steps go through the page, while checks mostly poll the
 * server's config, since the page saves on its own some time after an edit. The page and the app
 * are shared, so order matters: the notice test needs the 'Raid!' action of the first one, and the
 * grouping and reordering tests go on with the two doorbell actions. Several later tests put their
 * own action or viewer values in through the settings API.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningApp, startApp } from '../app.ts';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { heard } from '../heard.ts';
import { DISCORD_LINK } from '../services/discord.ts';
import { startHue } from '../services/hue.ts';
import { startObs } from '../services/obs.ts';
import { startVrchat, type VrchatStandIn } from '../services/vrchat.ts';
import { openTab } from './openTab.ts';

let app: RunningApp;
let browser: TestBrowser;
let page: Page;
let obs: Awaited<ReturnType<typeof startObs>>;
let hue: Awaited<ReturnType<typeof startHue>>;
let vrchat: VrchatStandIn;

beforeAll(async () => {
  // OBS is started here too but not handed to the app below: its port and password are typed into
  // the page by the first test.
  [obs, hue, vrchat, browser] = await Promise.all([startObs(), startHue(), startVrchat(), startBrowser()]);
  app = await startApp({ services: { ...hue.services, ...vrchat.services } });
  page = await browser.open(app.address, { permissions: ['clipboard-read', 'clipboard-write'] });
  await page.getByRole('heading', { level: 1 }).waitFor();
  // open is declared further down, which works because the hook runs after the whole module has
  // been evaluated.
  await open('triggers');
});
afterAll(async () => {
  // If the setup fails halfway, some of these are still undefined. The optional calls let the rest
  // be stopped anyway.
  await browser?.stop();
  await app?.stop();
  await Promise.all([obs, hue, vrchat].map(service => service?.stop()));
});

const open = (tab: string) => openTab(page, tab);
const button = (name: string) => page.getByRole('button', { name, exact: true });
const box = (name: string) => page.getByRole('textbox', { name, exact: true });

/**
 * What the server has saved, as text, so that a test can look for a fragment such as '"rings"'
 * wherever it is nested. Saving lags behind typing, so callers poll it.
 */
const stored = async () => JSON.stringify((await app.request('GET /api/config')).settings.actions.items);

/**
 * Needs an action open for editing. Enter takes the entry that the search has brought to the top,
 * so the words have to be specific enough to put the wanted one there.
 */
async function add(what: 'trigger' | 'event', words: string) {
  await button(`Add ${what}`).click();
  // The menu's search box has the focus once it is open.
  await page.locator('input:focus').fill(words);
  await page.keyboard.press('Enter');
}

test('a streamer sets services up, builds an action, tries it and reads why a step failed', async () => {
  await button('OBS').click();
  await page.getByRole('spinbutton', { name: 'Port' }).fill(String(obs.port));
  await box('Password').fill(obs.state.password);
  // The box that it leaves switches the link on as well.
  await button('Enabled').click();
  await page.getByTitle('OBS: connected. Click for settings.').waitFor();
  // The bridge pairs only after its button was pressed, so this has to be set before 'Pair'.
  hue.state.buttonPressed = true;
  await button('Hue lights').click();
  await button('Find').click();
  await page.getByText('Found a bridge.').waitFor();
  await button('Pair').click();
  await page.getByText('Paired.').waitFor();
  // Has the login ask for a code sent by email. The page is then expected to have chosen 'Email
  // code' by itself, without the test touching the list.
  vrchat.state.codes = ['emailOtp'];
  await button('VRChat').click();
  await box('VRChat username or email').fill(vrchat.state.login);
  await page.getByLabel('VRChat password').fill(vrchat.state.password);
  await button('Log in').click();
  await page.getByRole('combobox', { name: 'How VRChat sends the code' }).getByText('Email code').waitFor();
  await box('2FA code').fill(vrchat.state.code);
  await button('Verify').click();
  await page.getByText('Logged in!').waitFor();

  await button('Start from scratch').click();
  await box('Action name').fill('Raid!');
  await add('trigger', 'raid');
  await add('event', 'set scene');
  await page.getByRole('combobox', { name: 'Scene' }).click();
  await page.getByRole('option', { name: 'Starting soon' }).click();
  await add('event', 'send message');
  // Left unfinished on purpose: Enter takes the suggestion and completes '{fromUs' to
  // '{fromUser}', which the poll below waits for.
  await box('Text').fill('Thanks {fromUs');
  await page.keyboard.press('Enter');
  await expect.poll(() => box('Text').inputValue()).toBe('Thanks {fromUser}');
  await add('event', 'set light');
  await box('Color').fill('#0000ff');
  await add('event', 'vertical source');
  await page.getByRole('combobox', { name: 'Source' }).click();
  // OBS has more, and none of it on the vertical canvas.
  await expect.poll(() => page.getByRole('option').allTextContents()).toEqual(['Webcam']);
  await page.getByRole('combobox', { name: 'Source' }).fill('Webcam');
  // Counts from the end because the step just added is the last one, and earlier steps may have a
  // box of the same name.
  await page.getByRole('combobox', { name: 'Do this' }).last().click();
  await page.getByRole('option', { name: 'Show' }).click();
  await button('Run').click();

  // Nobody is signed in to Twitch.
  await page.getByText(/^Last run didn't finish: Twitch isn't signed in/).waitFor();
  // Sending the message is the second of four steps. The scene change before it has happened, and
  // the next two checks show that the light and the source after it were still dealt with.
  expect(obs.asked).toContainEqual({
    type: 'SetCurrentProgramScene',
    data: { sceneName: 'Starting soon' },
  });
  // An array has to match in length too, so this also says that the lights were changed exactly
  // once.
  expect(hue.state.changes).toMatchObject([['all', { on: true }]]);
  // The source is shown on the vertical canvas, which the OBS plugin keeps apart from the normal
  // scenes.
  expect(obs.state.plugin?.scenes.get('Vertical')).toMatchObject([{ source: 'Webcam', enabled: true }]);

  await open('actionsHistory');
  await page.getByRole('button', { name: /^A step failed Raid!|Raid!/ }).click();
  const lines = page.getByRole('main').getByRole('listitem');
  // One line for each step of the action, in their order, so nth(1) is the message that failed.
  await expect.poll(() => lines.allInnerTexts()).toHaveLength(4);
  expect(await lines.nth(1).innerText()).toMatch(/Chat: Send message\s+Twitch isn't signed in/);
  await open('triggers');
});

test('a notice leads to the action that failed, wherever it stands', async () => {
  const actions = (await app.request('GET /api/config')).settings.actions.items;
  const { id } = actions.find(({ name }) => name === 'Raid!')!;
  // Filters the action out of the list. The notice has to lead to it all the same.
  await page.getByRole('searchbox').fill('no such action');
  // Trying it has brought none.
  await button('Notifications').click();
  await page.getByText('No notifications.').waitFor();
  await page.keyboard.press('Escape');
  // The first argument is the route as the API declares it, the last one the real path with the id
  // filled in.
  const press = () => app.request('POST /api/actions/press/:id', {}, `/api/actions/press/${id}`);
  // Two failures of the same action are gathered in one notice: the button says 1 unread, and the
  // notice itself says 2 times.
  for (const _ of [1, 2]) await press();
  await button('Notifications, 1 unread').click();
  await page.getByText('2 times, last just now').waitFor();
  await page.getByText('Action failed: Raid!').click();
  await expect.poll(() => box('Action name').inputValue()).toBe('Raid!');

  // The same again from another tab. The notice has been read by now, so the button's name no
  // longer carries a count.
  await open('actionsHistory');
  await button('Notifications').click();
  await page.getByText('Action failed: Raid!').click();
  await expect.poll(() => box('Action name').inputValue()).toBe('Raid!');
});

test('a step whose service is missing says so, and leads to it', async () => {
  await button('New').click();
  await add('event', 'rich embed');
  const missing = page.getByText("Discord isn't connected, so this does nothing yet.");
  await missing.waitFor();
  await button('Connect Discord').click();
  await button('Add webhook').click();
  // The link is entered while the step is open. The warning has to go away without a reload.
  await page.getByLabel('Webhook URL').fill(DISCORD_LINK);
  await missing.waitFor({ state: 'detached' });
  await button('Discord').click();
});

test('a shortcut is recorded whole, also where the window has a use for it', async () => {
  await button('New').click();
  await add('trigger', 'hotkey');
  await button('Record a shortcut').click();
  // A key without Ctrl, Alt or Shift is refused, and the recording goes on, so the next press is
  // still caught.
  await page.keyboard.press('k');
  await page.getByText('Add Ctrl, Alt or Shift').waitFor();
  await page.keyboard.press('Control+k');
  await button('Shortcut Ctrl + K, click to change').waitFor();
  // The window itself answers to Ctrl+K, so an open dialog would mean that the shortcut got past
  // the recorder.
  expect(await page.getByRole('dialog').count()).toBe(0);
  await expect.poll(stored).toContain('"accelerator":"Ctrl+K"');
});

test('the link of an action works as it is shown, and a copy gets one of its own', async () => {
  await button('New').click();
  await box('Action name').fill('Doorbell');
  await add('trigger', 'webhook');
  await page.getByRole('textbox', { name: /^Path slug/ }).fill('door bell');
  const shown = () => page.locator('.sd-copy-value').innerText();
  const link = await shown();
  await add('event', 'increment');
  await box('Variable name').fill('rings');
  const ring = async (address: string) => (await fetch(address, { method: 'POST' })).status;
  // The link runs what the server has saved, so ringing before the step is stored would count
  // nothing.
  await expect.poll(stored).toContain('"rings"');
  expect(await ring(link)).toBe(200);
  await page.getByText('1 global · 0 user').waitFor();
  // Swaps the last character for an underscore. The answer is 401, so a link that is almost right
  // does not start the action and adds nothing to the count.
  expect(await ring(link.replace(/\w$/, '_'))).toBe(401);

  await button('Duplicate this action: Doorbell').first().click();
  await page.getByRole('button', { name: 'Expand trigger options' }).click();
  // Right after duplicating, the old link may still be on screen, so wait until a different one
  // shows.
  await expect.poll(shown).not.toBe(link);
  const second = await shown();
  // Polled because the copy may not be saved yet. Attempts that are turned away do not count.
  await expect.poll(() => ring(second)).toBe(200);

  // What the action counts meanwhile stays while the page is saved.
  await box('Action name').fill('Second doorbell');
  await expect.poll(stored).toContain('Second doorbell');
  await button('Variables 1 global · 0 user').click();
  // One ring through the first link and one through the copy's make 2. A save that sent the page's
  // older value along would have set it back.
  await expect.poll(() => box('Value of rings').inputValue()).toBe('2');
});

test('an action stays where it is while its name and its group are typed', async () => {
  await page.getByRole('searchbox').fill('second');
  // The list is filtered by 'second', and the new name no longer matches. The row has to stay, or
  // the next click would find nothing to edit.
  await box('Action name').fill('Bell');
  await button('Queue and group settings').click();
  await page.getByRole('combobox', { name: 'Group', exact: true }).click();
  await page.keyboard.type('Front door');
  await expect.poll(stored).toContain('"group":"Front door"');
  await page.getByRole('searchbox').fill('');
  // Closed so that the group's own heading, waited for next, shows where the action went.
  await button('Collapse action: Bell').click();
  await page.getByRole('button', { name: /^Front door/, expanded: true }).waitFor();
});

test('actions are put in order with the arrow keys, also into another group', async () => {
  // The doorbell actions in saved order with their group: 'Bell (Front door)' before the first key
  // press and 'Bell ()' once it has left the group.
  const bells = async () =>
    (await app.request('GET /api/config')).settings.actions.items
      .filter(({ name }) => name.includes('ell'))
      .map(({ name, group }) => `${name} (${group})`);
  const grip = button('Drag to reorder: Bell');
  await grip.focus();
  await page.keyboard.press('ArrowDown');
  // The first press only takes Bell out of its group. Waiting for the save keeps the second press
  // from acting on the old order.
  await expect.poll(bells).toContain('Bell ()');
  await page.keyboard.press('ArrowDown');
  await expect.poll(bells).toEqual(['Doorbell ()', 'Bell ()']);
  // Moving the row must not cost the grip its focus, or the next arrow key would go nowhere.
  expect(await grip.evaluate(element => element === document.activeElement)).toBe(true);
  await expect.poll(() => heard(page)).toContainEqual(expect.stringContaining('Bell: 2 of'));
  // Screen readers keep the arrow keys for themselves.
  await page.keyboard.press('Enter');
  // Enter on the grip offers the moves as buttons. This one puts Bell back above Doorbell but not
  // back into the group.
  await button('Move up').press('Enter');
  await expect.poll(bells).toEqual(['Bell ()', 'Doorbell ()']);
  expect(await grip.evaluate(element => element === document.activeElement)).toBe(true);
});

test('what is edited while Twitch makes a reward stays', async () => {
  // Two gates for the order of events: asked opens when the request for the reward has arrived,
  // and made holds the answer back until the name has been typed.
  const asked = Promise.withResolvers<void>();
  const made = Promise.withResolvers<void>();
  const reward = { id: 'reward-1', title: 'Hydrate', cost: 500 };
  await page.route('**/api/twitch/rewards', async route => {
    // Reading the rewards is answered at once with empty lists, so that only making one is held
    // up.
    if (route.request().method() !== 'POST') return route.fulfill({ json: { manageable: [], all: [] } });
    asked.resolve();
    await made.promise;
    await route.fulfill({ json: { ok: true, reward } });
  });
  await button('New').click();
  await add('trigger', 'redeem');
  await button('Create reward on Twitch').click();
  await asked.promise;
  await box('Action name').fill('Drink!');
  made.resolve();
  await expect.poll(stored).toContain('"rewardId":"reward-1"');
  // The answer brings the reward's id into the action. Had it written back the action as it was
  // when asked, 'Drink!' would be lost.
  expect(await box('Action name').inputValue()).toBe('Drink!');

  // Closed, it still says that nothing can start it.
  await button('Collapse action: Drink!').click();
  const row = page.getByRole('listitem').filter({ hasText: 'Drink!' });
  await row.getByTitle("Twitch isn't connected, so this does nothing yet.").waitFor();
});

test('what actions remember of a viewer is found, corrected and forgotten', async () => {
  // Forty viewers, twitch:v0 to twitch:v39, each with visits at 2.
  const values = Object.fromEntries(
    Array.from({ length: 40 }, (_, index) => [`twitch:v${index}`, { visits: 2 }]),
  );
  const body = { actions: { userVariables: values }, _ownedEdits: ['actions.userVariables'] };
  await app.request('POST /api/settings', body as object);
  await page.reload();
  await page.getByRole('button', { name: /^Variables .* 40 user$/ }).click();
  // Matches by part, yet v7 is the only one found: v17 and v27 have a digit between the v and the
  // 7.
  await page.getByRole('searchbox', { name: 'Search viewers' }).fill('v7');
  await box('Value of visits for twitch:v7').fill('3');
  // Enter confirms the new value before the search is changed and the row goes away.
  await page.keyboard.press('Enter');
  const known = async () => (await app.request('GET /api/actions/viewers')).viewers.map(one => one.values);
  await page.getByRole('searchbox', { name: 'Search viewers' }).fill('');
  // Asked without a search, the server hands out 12 of the 40 viewers rather than all of them.
  await expect.poll(known).toHaveLength(12);
  await box('Value of visits for twitch:v39').waitFor();
  await button('Drop user').first().click();
  // The first click only arms the button. It takes a second one to drop the viewer, after which 39
  // are left.
  await page.getByRole('button', { name: /^Click again to drop/ }).click();
  await page.getByText('39 user').waitFor();
});

test('a test comes from the chat that was connected while the page was open', async () => {
  const greeting = {
    id: 'greeting',
    name: 'Greeting',
    enabled: true,
    queue: 'default',
    events: [],
    triggers: [{ type: 'chat_command', params: { command: 'hi' } }],
  };
  await app.request('POST /api/settings', { actions: { items: [greeting] } } as object);
  async function testedFrom() {
    const row = page.getByRole('listitem').filter({ hasText: 'Greeting' });
    // Listening has to start before the click, or a quick request could be missed.
    const sent = page.waitForRequest('**/api/actions/run/greeting');
    await row.getByRole('button', { name: 'Test fire this action' }).click();
    return (await sent).postDataJSON().mock.platform;
  }
  // Twitch is what a test falls back to while no chat is connected.
  expect(await testedFrom()).toBe('twitch');

  await page.evaluate(
    detail => void window.dispatchEvent(new CustomEvent('sendaro:open-connections', { detail })),
    { platform: 'kick' },
  );
  await box('Your Kick name').fill('streamer');
  await page.keyboard.press('Enter');
  await page.getByText('Chat on').waitFor();
  await page.keyboard.press('Escape');
  // There was no reload since the first try, so the page must have picked up the new connection by
  // itself.
  expect(await testedFrom()).toBe('kick');
});

test('the least amount of a trigger counts once it is typed whole', async () => {
  const cheer = {
    id: 'cheer',
    name: 'Cheer',
    enabled: true,
    queue: 'default',
    events: [],
    triggers: [{ type: 'twitch_cheer', params: { minBits: 100 } }],
  };
  await app.request('POST /api/settings', { actions: { items: [cheer] } } as object);
  // Gathers the amounts from whatever the page sends. The pattern takes the digits that follow
  // minBits, so '"minBits":500' gives '500'.
  const amounts = new Set<string>();
  page.on('request', request => {
    for (const [amount] of (request.postData() ?? '').matchAll(/(?<=minBits"[^\d]*)\d+/g))
      amounts.add(amount);
  });
  await page
    .getByRole('listitem')
    .filter({ hasText: 'Cheer' })
    .getByRole('button', { name: 'Expand' })
    .click();
  const bits = page.getByRole('spinbutton', { name: 'Min bits' });
  await bits.fill('');
  // So slowly that what is typed in between would be saved.
  await bits.pressSequentially('500', { delay: 400 });
  await bits.press('Enter');
  await expect.poll(stored).toContain('"minBits":500');
  // A save after the first or second key would have added '5' or '50', and one of the old amount
  // '100'.
  expect([...amounts]).toEqual(['500']);
});
