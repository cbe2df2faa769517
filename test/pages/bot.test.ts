/*
 * Drives the bot's settings pages in a real browser, against one running server and local Twitch
 * and Kick services. A test typically opens a tab, changes something through the page, sends chat
 * lines from a viewer, and then polls the store, the chat log or the page until the effect shows.
 * Server, store, page and balances are shared and never reset, so the tests depend on their order:
 * the link filter switched on in one is needed by the next, and the 50 points given to ann are
 * read again later.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { type RunningServer, startServer } from '../server.ts';
import { type Kick, startKick } from '../services/kick.ts';
import { startTwitch, type Twitch } from '../services/twitch.ts';
import { signIn } from '../signIn.ts';
import { openTab, unfold } from './openTab.ts';

// From the streamer's page to the answer in chat.

let twitch: Twitch;
let kick: Kick;
let app: RunningServer;
let browser: TestBrowser;
let page: Page;

beforeAll(async () => {
  // These three don't need one another and start together. The server then needs both services,
  // and the page needs the server's address.
  [twitch, kick, browser] = await Promise.all([startTwitch(), startKick(), startBrowser()]);
  app = await startServer({
    withPages: true,
    services: { ...kick.services, ...twitch.services },
    prepare: store => signIn(store, twitch),
  });
  page = await browser.open(app.address);
  await page.getByRole('main').getByRole('heading').first().waitFor();
  // The tests send chat lines right away, so both chats have to be connected first.
  // arrayContaining ignores order and further platforms.
  await vi.waitFor(async () => {
    const { platforms } = await app.request('GET /api/platforms');
    const connected = platforms.filter(({ runtime }) => runtime.connected).map(({ id }) => id);
    expect(connected).toEqual(expect.arrayContaining(['twitch', 'kick']));
  }, 60_000);
});
// Browser and server end before the services they talk to.
afterAll(async () => {
  await browser.stop();
  await app.end();
  await Promise.all([twitch.stop(), kick.stop()]);
});

/**
 * Goes on only when a first card stands there. Loyalty is unfolded too, because its tests reach
 * straight for controls inside the cards.
 */
async function open(tab: string) {
  await openTab(page, `sendaroBot${tab}`);
  await page.locator('main .ui-card').first().waitFor();
  if (tab === 'Loyalty') await unfold(page);
}
/**
 * A function, because page is assigned only in beforeAll, after this line has run.
 */
const main = () => page.getByRole('main');
/**
 * Without exact, a name also matches as part of a longer one, whatever its case.
 */
const press = (name: string) => main().getByRole('button', { name, exact: true }).click();

/**
 * Texts of the log entries marked ok. The log grows from test to test, so the checks look for one
 * text in it and don't compare the whole.
 */
const posted = async () =>
  (await app.request('GET /api/chat-events/log')).entries.filter(({ ok }) => ok).map(({ text }) => text);
/**
 * Read anew on each call, so that a poll sees the settings of that moment.
 */
const bot = () => app.store.settings.sendaroBot;

test('a new command answers in chat, and one that a moderator adds meanwhile stays', async () => {
  await open('Commands');
  await press('+ Add command');
  // No box is looked up: the keys go to whatever has the focus, so adding a command must put it
  // into the new name box.
  await page.keyboard.type('!discord');
  const reply = main().getByLabel('Reply').first();
  await reply.fill('Join us, {user}');
  // The preview puts Robin in place of {user}; in chat it is the name of whoever wrote, here Ann.
  await main().getByText('Join us, Robin').waitFor();
  await expect.poll(() => bot().customCommands.map(({ response }) => response)).toEqual(['Join us, {user}']);
  twitch.chat({ user: 'Ann', text: '!discord' });
  await expect.poll(posted).toContain('Join us, Ann');

  // The page edits the list while the bot adds to it from chat. Neither may overwrite the other's
  // change, so both commands are expected at the end.
  await reply.fill('Join us, {user}!');
  const moderator = { badges: [{ set_id: 'moderator', id: '1' }] };
  twitch.chat({ user: 'Mo', text: '!addcom !socials Here', fields: moderator });
  await expect.poll(posted).toContain('Added !socials.');
  // End puts the caret behind the "!" just filled in, so two more make "{user}!!!".
  await reply.press('End');
  await reply.pressSequentially('!!');
  await main().getByText('!socials', { exact: true }).waitFor();
  await expect
    .poll(() => bot().customCommands.map(({ name, response }) => `${name} ${response}`))
    .toEqual(['!discord Join us, {user}!!!', '!socials Here']);

  await press('+ Add command');
  // "So" has a capital and no exclamation mark, and still has to be recognised as !so.
  await page.keyboard.type('So');
  await main().getByText('!so is a built-in command').waitFor();
});

test('a timer is sent as it was typed a moment ago', async () => {
  await open('Timers');
  await press('+ Add timer');
  await main().getByLabel('Message 1').fill('Drink water');
  // Pressed without waiting for the typed text to reach the store: what is sent must be what
  // stands in the box.
  await press('Send now');
  await main().getByText('✓ Sent').waitFor();
  expect(await posted()).toContain('Drink water');
});

test('a message is tried under the filters as the page shows them', async () => {
  await open('Moderation');
  await press('Test a message');
  await main()
    .getByRole('button', { name: /^Filters/ })
    .click();
  const message = main().getByLabel('Message', { exact: true });
  await message.fill('buy at spam.com');
  await main().getByText('Every filter is off').waitFor();
  // The verdict has to follow the switch by itself, as the message isn't typed again.
  await main().getByRole('switch', { name: 'Links' }).click();
  await main().getByText('Caught by Links').waitFor();
  // A lone space counts as no message, so the verdict goes.
  await message.fill(' ');
  await main().getByText('Caught by Links').waitFor({ state: 'detached' });
});

test('a filter says what lets links stay, until the last of it is mended', async () => {
  await open('Moderation');
  // Builds on the test before, which left Links on while auto-mod is off.
  await main().getByText('Auto-mod is off, so this filter removes nothing.').waitFor();
  await press('Turn on auto-mod');
  // A line sent before the store has the change could pass unfiltered.
  await expect.poll(() => bot().autoMod.enabled).toBe(true);
  twitch.chat({ user: 'Spam', text: 'buy at spam.com' });
  const caught = async () => (await app.request('GET /api/automod/log')).entries.map(({ text }) => text);
  // Exactly one entry: the same words tried on the page in the test before must not have been
  // logged.
  await expect.poll(caught).toEqual(['buy at spam.com']);

  await app.request('POST /api/settings', { sendaroBot: { autoMod: { permitRole: 'follower' } } });
  await main().getByRole('button', { name: 'Check who really follows' }).first().click();
  await expect.poll(() => bot().strictFollowerCheck).toBe(true);
  await expect.poll(() => main().getByText('everyone counts as one').count()).toBe(0);
});

test('the first card opens with what the page is about, and one with a switch of its own with that', async () => {
  await app.request('POST /api/settings', { sendaroBot: { autoMod: { enabled: false } } });
  // A page of its own, so that what was folded or unfolded on the shared one plays no part. It is
  // closed with its whole context at the end.
  const fresh = await browser.open(app.address);
  await openTab(fresh, 'sendaroBotModeration');
  const filters = (expanded: boolean) => fresh.getByRole('button', { name: /^Filters/, expanded }).waitFor();
  await filters(false);
  await fresh.getByRole('button', { name: 'Turn on', exact: true }).click();
  await filters(true);

  const ladder = fresh.getByRole('switch', { name: 'Use the ladder' });
  const inside = fresh.getByLabel('Forgive after (min)');
  // The switch also unfolds its card: on, the field inside appears; off, it leaves the page.
  await ladder.click();
  await inside.waitFor();
  await ladder.click();
  await inside.waitFor({ state: 'detached' });

  // Folded by hand, it stays so.
  await fresh.getByRole('button', { name: /^Filters/, expanded: true }).click();
  await filters(false);
  // Auto-mod is still on, which opened the card before, yet the fold made by hand has to outlast a
  // reload.
  await fresh.reload();
  await filters(false);
  await fresh.context().close();
});

test('a number counts when its box is left, within its bounds', async () => {
  await open('Log');
  const kept = main().getByLabel('Keep the last');
  // Filling alone changes nothing yet: with 5 in the box the page still speaks of 200. Enter makes
  // 5000 count, cut to the upper bound of 1000.
  await kept.fill('5');
  await main().getByText('of the last 200 messages').waitFor();
  await kept.fill('5000');
  await kept.press('Enter');
  await main().getByText('of the last 1000 messages').waitFor();
  await expect.poll(() => bot().logMax).toBe(1000);
});

test('a command whose game is off leads to its switch, and the game to the currency', async () => {
  await open('Commands');
  await main().getByRole('button', { name: 'Gambling is off: turn it on in Loyalty' }).first().click();
  // No tab is opened here, since the button on the command has already led to Loyalty.
  await main().getByRole('switch', { name: 'Gambling on' }).click();
  await press('Turn on the currency');
  await expect.poll(() => bot().points).toMatchObject({ enabled: true, gambling: { enabled: true } });
  // Gives gus 100 points, so that a stake of 50 is covered. The pattern below accepts a win or a
  // loss.
  await app.request('POST /api/bot/points/adjust', { login: 'gus', delta: 100 });
  twitch.chat({ user: 'Gus', text: '!gamble 50' });
  await expect.poll(posted).toContainEqual(expect.stringMatching(/@gus (won|lost) 50 points/));
});

test('an amount that was applied leaves its box', async () => {
  await open('Loyalty');
  await main().getByRole('textbox', { name: 'Username' }).fill('ann');
  const amount = main().getByRole('spinbutton', { name: 'Amount to add or remove' });
  await amount.fill('50');
  await amount.press('Enter');
  // A total of 50 after adding 50 means that ann had nothing before. The next test counts on this
  // balance.
  await main().getByText('ann on Twitch now has 50.').waitFor();
  expect(await amount.inputValue()).toBe('');
});

test('the streamer says who is one person on two platforms, and can take it back', async () => {
  // The prefix picks the platform; a bare login, as with gus above, means Twitch. The page doesn't
  // learn of this change by itself, hence Refresh.
  await app.request('POST /api/bot/points/adjust', { login: 'kick:annika', set: 7 });
  await open('Loyalty');
  await press('Refresh');
  const rows = main().locator('.bot-balances > li');
  // Drops the first piece of each row, so a row of "1 ann 50" would give "ann 50". Rows found by a
  // search lack that piece, so the check further down keeps everything.
  const shown = async () => (await rows.allInnerTexts()).map(row => row.split(/\s+/).slice(1).join(' '));
  await expect.poll(shown).toEqual(expect.arrayContaining(['ann 50', 'annika 7']));
  const link = main().getByRole('button', { name: 'ann is the same person as …' });
  await link.click();
  await page.getByLabel('Name on another platform').fill('Annika');
  await page.getByRole('dialog').getByRole('button', { name: 'annika' }).click();
  await expect.poll(shown).toContain('ann 57');
  // Only the linked Kick name contains "anni", yet the joint row is found, with 50 + 7 = 57.
  // Taking the link back must restore 50 and 7.
  await main().getByLabel('Search viewers').fill('anni');
  await expect
    .poll(async () => (await rows.allInnerTexts()).map(row => row.split(/\s+/).join(' ')))
    .toEqual(['ann 57']);
  await main().getByLabel('Search viewers').fill('');
  await expect.poll(shown).toContain('ann 57');
  await link.click();
  await page.getByRole('button', { name: 'annika on Kick is somebody else' }).click();
  await expect.poll(shown).toEqual(expect.arrayContaining(['ann 50', 'annika 7']));
});

test('a giveaway takes entries from every chat, and draws each viewer once', async () => {
  await open('Giveaway');
  await press('Open');
  await main().getByText('Rules are fixed').waitFor();
  twitch.chat({ user: 'Ann', text: '!enter' });
  kick.chat.say({ user: 'Bob', text: '!enter' });
  await main().getByText('2 (Twitch 1, Kick 1)').waitFor();
  await press('Draw winner');
  await press('Draw another');
  // Two entries allow two draws. After them nobody is left, which shows that a winner isn't drawn
  // again.
  await main().getByText('Everyone who entered has already won.').waitFor();
  const winners = await main().locator('li b').allTextContents();
  // Sorted, because either viewer may be drawn first.
  expect(winners.sort()).toEqual(['Ann', 'Bob']);
});
