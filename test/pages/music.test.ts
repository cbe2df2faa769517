import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { type RunningServer, startServer } from '../server.ts';
import { type LastFmStandIn, startLastFm } from '../services/lastFm.ts';
import { type SpotifyStandIn, startSpotify } from '../services/spotify.ts';
import { startTwitch, type Twitch } from '../services/twitch.ts';
import { signIn } from '../signIn.ts';
import { openTab, unfold } from './openTab.ts';

// From a streamer without Spotify to a viewer's song on stream.

let twitch: Twitch;
let spotify: SpotifyStandIn;
let lastFm: LastFmStandIn;
let app: RunningServer;
let browser: TestBrowser;
let page: Page;
let overlay: Page;

beforeAll(async () => {
  [twitch, spotify, lastFm, browser] = await Promise.all([
    startTwitch(),
    startSpotify(),
    startLastFm(),
    startBrowser(),
  ]);
  app = await startServer({
    withPages: true,
    services: { ...twitch.services, ...spotify.services, ...lastFm.services },
    prepare: store => signIn(store, twitch),
  });
  page = await browser.open(app.address);
  // The overlay stays open for the whole file, so it has to pick up songs as they change and isn't
  // loaded again for them.
  overlay = await browser.open(`${app.address}/?obs=nowplaying`, { viewport: { width: 400, height: 300 } });
  await page.getByRole('main').getByRole('heading').first().waitFor();
});
// From the outside in: the pages go before the server they talk to, and the server before the
// services it calls.
afterAll(async () => {
  await browser.stop();
  await app.end();
  await Promise.all([twitch, spotify, lastFm].map(service => service.stop()));
});

const main = () => page.getByRole('main');
const press = (name: string) => main().getByRole('button', { name, exact: true }).click();
/**
 * A function rather than a value, so that every poll reads the settings as they are at that
 * moment.
 */
const music = () => app.store.settings.music;

test('connects Spotify, switches requests on, and a viewer’s song is on stream with their name', async () => {
  await openTab(page, 'musicSetup');
  // The spaces are on purpose, as a paste may bring them along. The page must take the ID all the
  // same.
  await main().getByLabel('Spotify Client ID').fill(' client ');
  await press('Save Client ID');
  await main().getByText('Override active').waitFor();
  await main().getByRole('switch', { name: 'Let viewers ask for songs' }).click();
  // Attached is enough here: the text has to be in the page, but it may be out of sight.
  await page.getByText("Spotify isn't connected").first().waitFor({ state: 'attached' });
  await press('Connect Spotify');
  await expect.poll(() => app.opened.length).toBe(1);
  // The redirect is read and not followed. Only its path and query are kept and opened on this
  // server's address, which plays the part of the browser coming back from Spotify.
  const { headers } = await fetch(app.opened[0]!, { redirect: 'manual' });
  const back = new URL(headers.get('location')!);
  const visit = await browser.open(app.address + back.pathname + back.search);
  await visit.getByText('Logged in as The Streamer.').waitFor();
  await main().getByText('Signed in as The Streamer').waitFor();

  spotify.player.play('morning');
  await overlay.getByText('Slow Morning').first().waitFor();
  twitch.chat({ user: 'Ann', text: '!play northern shore' });
  // The request has to be in the queue before the player moves on, or the next song wouldn't be
  // Ann's.
  await expect.poll(() => spotify.player.queue().length).toBe(1);
  spotify.player.next();
  await overlay.getByText('Northern Shore').first().waitFor();
  await overlay.getByText('Ann').first().waitFor();
});

test('the reward’s price and an edit made a moment ago both survive', async () => {
  await openTab(page, 'musicRequests');
  await unfold(page);
  await main().getByText('Managed by Sendaro').click();
  await main().getByLabel('Cost in channel points').fill('750');
  // Nothing waits for this switch to be saved before the button is pressed. Creating the reward
  // writes settings too, and must not undo the switch: redeemRefundOnRevoke has to be true below.
  await main().getByRole('switch', { name: 'The viewer takes it back' }).click();
  await press('Create reward on Twitch');
  // Requests don't come from redeems yet, so the new reward is paused. The next test changes the
  // source and sees it open.
  await main().getByText('Paused', { exact: true }).waitFor();
  expect(music()).toMatchObject({
    redeemManaged: true,
    redeemRefundOnFailure: true,
    redeemRefundOnRevoke: true,
  });

  await press('Edit');
  const prompt = main().getByLabel('Prompt');
  await prompt.fill('No {BlockedGenres}, please');
  // No genre is blocked so far, so the preview puts "(none)" where the placeholder stands. Twitch
  // gets that finished text, never the placeholder.
  await main().getByText('No (none), please').waitFor();
  await press('Save to Twitch');
  await main().getByText('Updated on Twitch.').waitFor();
  // Only the prompt was edited, so the price of 750 from the creation must still be there.
  expect(twitch.state.rewards[0]).toMatchObject({ cost: 750, prompt: 'No (none), please' });

  // The tag that begins with the letters, as it is listed.
  await main().getByPlaceholder('Search genres').fill('polk');
  await page.getByRole('option', { name: 'polka' }).waitFor();
  await page.keyboard.press('Enter');
  // Nobody presses Save here: blocking a genre changes the prompt on Twitch by itself, from "No
  // (none), please" to "No polka, please".
  await expect.poll(() => twitch.state.rewards[0]!.prompt).toBe('No polka, please');
  // Enter means what stands in the box, however long the search for it takes.
  const artists = main().getByPlaceholder('Search artists on Spotify…');
  await artists.fill('iron');
  await page.getByRole('option', { name: 'Iron Vale' }).waitFor();
  await artists.fill('mira');
  // Unlike above, no option is waited for. The list may still hold Iron Vale from the search
  // before, and taking that one would block the wrong artist.
  await artists.press('Enter');
  await expect.poll(() => music().blockedArtists).toEqual(['Mira Olsen']);
  await main().getByPlaceholder('paste your 32-char').fill('key');
  await press('Test');
  await main().getByText('✓ Working').waitFor();
  await expect.poll(() => music().lastFmApiKey).toBe('key');
});

test('a song that waits for its turn isn’t one that waits for the streamer', async () => {
  await app.request('POST /api/settings', { music: { requestSource: 'redeem' } } as object);
  // The redeem has to wait for this, since a paused reward can't be redeemed on Twitch.
  await expect.poll(() => twitch.state.rewards[0]).toMatchObject({ is_paused: false, is_enabled: true });
  twitch.redeem('Cat', 'Song Request', 'slow morning');
  await openTab(page, 'redeems');
  await main().getByText('Sendaro completes these once their songs have played:').waitFor();
  await main().getByText('Nothing is waiting.').waitFor();
  // Back to chat, because the next test asks for its song with !play.
  await app.request('POST /api/settings', { music: { requestSource: 'chat' } } as object);
});

test('says why a song didn’t go in, and answers in the streamer’s own words', async () => {
  await openTab(page, 'musicBot');
  await main()
    .getByRole('button', { name: /^A request is turned down/ })
    .click();
  await main()
    .getByRole('button', { name: /^Explicit blocked/ })
    .click();
  await main().getByLabel('Message: Explicit blocked').fill('Not that one, {user}');
  await main().getByText('Not that one, Robin').waitFor();
  // The message goes out only after the new words are stored. Sent earlier, it could still be
  // answered with the old ones.
  await expect.poll(() => music().chatEvents.types.explicit?.template).toBe('Not that one, {user}');
  twitch.chat({ user: 'Bob', text: '!play static crown' });
  const posted = async () => (await app.request('GET /api/chat-events/log')).entries.map(({ text }) => text);
  await expect.poll(posted).toContain('Not that one, Bob');

  await openTab(page, 'musicDebug');
  await main().getByText('@Bob').first().waitFor();
  await main().getByText('Explicit blocked').waitFor();
  await main().getByLabel('Song', { exact: true }).fill('static crown');
  await press('Inspect');
  await main().getByText('Pipeline would refuse:').waitFor();
  // The same song gets two answers: Inspect says that it would be refused, while the dry run,
  // which goes by the rules only, would queue it.
  await press('Dry run (rules only)');
  await main().getByText('✓ Allowed: would queue').waitFor();
});

test('says which commands stand in the way of songs, while they do', async () => {
  const switchBot = (enabled: boolean) =>
    app.request('POST /api/settings', { sendaroBot: { enabled } } as object);
  await switchBot(true);
  await openTab(page, 'musicRequests');
  await main().getByRole('textbox', { name: 'Request', exact: true }).fill('!uptime');
  const warning = main().getByText('!uptime is also a command of Sendaro Bot');
  await warning.waitFor();
  // Switched through the API and not on the page, so the open page has to learn of it and drop the
  // warning without a reload.
  await switchBot(false);
  await warning.waitFor({ state: 'detached' });

  const shared = main().getByText('!skip skips the message, not the song');
  await shared.waitFor();
  await openTab(page, 'ttsBehavior');
  await press('Skip setup');
  // The same warning is found on the speech page too. Both sides own !skip, so it goes from here
  // once one of them takes another word.
  await shared.waitFor();
  await main().getByRole('textbox', { name: 'Chat trigger for Skip current' }).fill('!next');
  await shared.waitFor({ state: 'detached' });
});
