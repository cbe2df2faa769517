/*
 * Changes stream details, polls, triggers and rewards through the pages of one running server,
 * with local Twitch, Kick and YouTube services behind it. A test sets up a service's state or the
 * settings, acts on the page, and then checks what reached the service, the store or the page.
 * Services, store and page are shared by all tests, so each sets the rewards or polls it needs
 * itself.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { SCOPES } from '../../desktop/connectors/kickAuth/index.ts';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { type RunningServer, startServer } from '../server.ts';
import { type Kick, startKick } from '../services/kick.ts';
import { startTwitch, type Twitch } from '../services/twitch.ts';
import { CHANNEL, startYoutube } from '../services/youtube.ts';
import { signIn } from '../signIn.ts';
import { openTab } from './openTab.ts';

// What the streamer changes on the platforms from the window: title and category, polls, channel-point rewards.

let twitch: Twitch;
let kick: Kick;
let youtube: Awaited<ReturnType<typeof startYoutube>>;
let app: RunningServer;
let browser: TestBrowser;
let page: Page;

beforeAll(async () => {
  [twitch, kick, youtube, browser] = await Promise.all([
    startTwitch(),
    startKick(),
    startYoutube(),
    startBrowser(),
  ]);
  // Set before the server starts, so that it finds a running YouTube stream and a Kick tag from
  // the beginning.
  youtube.goLive({ title: 'Night stream' });
  kick.state.tags = ['Cozy'];
  app = await startServer({
    withPages: true,
    services: { ...kick.services, ...twitch.services, ...youtube.services },
    // Signs in to Twitch, gives Kick every scope in SCOPES and YouTube a token obtained just now
    // that lasts an hour. YouTube and Kick are then added to the platforms a change applies to.
    prepare(store) {
      signIn(store, twitch);
      store.updateKickAuth({ scope: SCOPES.join(' ') });
      store.updateYoutubeAuth({
        tokens: { access_token: 'access-0', expires_in: 3600, obtained_at: Date.now() },
        user: { channelId: CHANNEL.id, title: CHANNEL.title, handle: '', avatarUrl: '', subscriberCount: 0 },
      });
      store.updateConnections({ youtube: { enabled: true } });
      Object.assign(store.settings.streamInfo.applyTo, { youtube: true, kick: true });
    },
  });
  await vi.waitFor(async () => {
    const { platforms } = await app.request('GET /api/stream-info');
    // An empty reason means nothing stands in the way of a change. A platform without a block
    // gives undefined and fails here too, so all three have to be ready.
    expect(Object.values(platforms).map(block => block?.reason)).toEqual(['', '', '']);
  }, 60_000);
  page = await browser.open(app.address);
  await page.getByRole('main').waitFor();
});
afterAll(async () => {
  await browser.stop();
  await app.end();
  await Promise.all([twitch.stop(), kick.stop(), youtube.stop()]);
});

const main = () => page.getByRole('main');
/**
 * Names match in part, and the first hit is taken; tests that need the whole name pass an anchored
 * pattern.
 */
const press = (name: string | RegExp) => main().getByRole('button', { name }).first().click();
const open = (tab: string) => openTab(page, tab);

test('one title goes to every platform, and what one refuses the others still get', async () => {
  await open('streamInfo');
  const title = main().getByLabel('Title', { exact: true });
  await main().getByText('Cozy').waitFor();
  await title.fill('Game night');
  await main().getByLabel('Category', { exact: true }).fill('Minecraft');
  // Waits for Kick's search to come up empty, so that Apply is pressed with the outcome known:
  // Kick refuses, the other two go through.
  await main().getByText('No close match on Kick, pick one').waitFor();
  await press(/^Apply to Twitch, YouTube and Kick$/);
  await main().getByText('Twitch: updated title, category, tags').waitFor();
  await main().getByText('YouTube: updated title').waitFor();
  await main()
    .getByText('Kick: Kick has no category close to "Minecraft". Pick one from the Kick list.')
    .waitFor();
  // Read once, without polling: the page has already reported both updates.
  expect([twitch.state.channel.title, youtube.onAir()[0]!.title]).toEqual(['Game night', 'Game night']);

  // Picked for Kick alone: its older title must not come back with it.
  await press('Pick one');
  // Goes to the front of the list, as a tempting first hit for "Fort". If Enter took it, the
  // category further down would be 9 and not 8.
  kick.state.categories.unshift({ id: 9, name: 'Fortnite Festival' });
  const search = main().getByLabel('Kick category').first();
  await search.pressSequentially('Fort');
  await page.getByRole('option', { name: 'Fortnite Festival' }).waitFor();
  // Enter means what stands in the box by now, not the first of what its beginning has found.
  await search.pressSequentially('nite');
  await search.press('Enter');
  // The second such mark: the first alone could belong to another platform's category.
  await main().getByLabel('Close match').nth(1).waitFor();
  await press(/^Apply to/);
  // The title typed for everyone arrives on Kick together with the picked category, and the tag it
  // had before is kept.
  await expect.poll(() => kick.state).toMatchObject({ title: 'Game night', category: 8, tags: ['Cozy'] });

  await press('Save as preset');
  // Typed after the preset was saved, so it may neither get into the preset nor survive the undo.
  await title.fill('Something else');
  await press(/^Undo edits$/);
  await expect.poll(() => title.inputValue()).toBe('Game night');
  // The preset keeps the category picked for Kick, while the title of its own stays empty.
  await expect
    .poll(() => app.store.settings.streamInfo.presets)
    .toMatchObject([
      { title: 'Game night', tags: ['Cozy'], overrides: { kick: { title: '', category: 'Fortnite' } } },
    ]);

  // Only YouTube went live in the setup, so Twitch has no running stream to mark.
  await press('Create marker');
  await main().getByText("Twitch sets markers only while you're live").waitFor();
});

test('a vote in chat shows in the page and on stream at once', async () => {
  // Opened before there is a poll and never reloaded, so the question and the votes have to reach
  // it while it stands open.
  const overlay = await browser.open(`${app.address}/?view=poll`);
  await open('polls');
  await main().getByPlaceholder('Question').first().fill('Which map?');
  await main().getByPlaceholder('Option 1').fill('Dust');
  // Only one option is filled in, so the start is refused. The question and "Dust" stay, and the
  // second option is enough for the next try.
  await press('Start chat poll');
  await main().getByText('Add at least 2 options.').waitFor();
  await main().getByPlaceholder('Option 2').fill('Mirage');
  await press('Start chat poll');
  for (const place of [main(), overlay]) await place.getByText('Which map?').waitFor();
  // "2" votes for the second option, Mirage. As the only vote it makes 100% (1), in the page and
  // the overlay alike.
  twitch.chat({ user: 'Ann', text: '2' });
  for (const place of [main(), overlay]) await place.getByText('100% (1)').waitFor();
  await press('End poll now');
  await main().getByText('ended', { exact: true }).waitFor();
});

test('a trigger names what is in its way: a reward that is gone, or the same command of the bot', async () => {
  // The channel has one reward, with the id "new". So t1 has a lost id but a title that still
  // exists, t2 has lost both, t3 names only a title that isn't there, and t4 shares !clip with the
  // bot.
  twitch.state.rewards = [{ id: 'new', title: 'Hydrate', cost: 250, is_enabled: true, is_paused: false }];
  const triggers = [
    { id: 't1', type: 'twitch_redeem', params: { rewardId: 'old', rewardTitle: 'Hydrate' } },
    { id: 't2', type: 'twitch_redeem', params: { rewardId: 'gone', rewardTitle: 'Stretch' } },
    { id: 't3', type: 'twitch_redeem', params: { rewardTitle: 'Spin' } },
    { id: 't4', type: 'chat_command', params: { command: 'clip' } },
  ];
  const items = [{ id: 'a1', name: 'Drink', enabled: true, triggers, steps: [] }];
  const sendaroBot = { enabled: true };
  await app.request('POST /api/settings', {
    sendaroBot,
    actions: { items },
    _ownedEdits: ['actions.items'],
  } as object);
  await open('triggers');
  await press(/^Drink/);
  const lost = main().getByRole('img', { name: "This reward isn't on your channel any more.", exact: true });
  // Two, for t1 and t2. The trigger without an id gets a message of its own, as it was never bound
  // to a reward.
  await expect.poll(() => lost.count()).toBe(2);
  await main().getByRole('img', { name: 'Your channel has no reward of this name.' }).waitFor();
  await main().getByRole('img', { name: 'Sendaro Bot answers !clip, too, so both happen.' }).waitFor();
  await press('Expand trigger options');
  // Offered for t1, whose title matches the new reward. Its id goes from "old" to "new".
  await press('Use the new “Hydrate”');
  const bound = () => app.store.settings.actions.items[0]!.triggers[0]!.params;
  await expect.poll(bound).toMatchObject({ rewardId: 'new', rewardTitle: 'Hydrate' });
});

test('rewards are changed and redemptions settled, and a refusal is told where it was caused', async () => {
  const reward = { is_enabled: true, is_paused: false };
  const hydrate = { ...reward, id: 'w1', title: 'Hydrate', cost: 250 };
  const limit = { max_per_stream_setting: { is_enabled: true, max_per_stream: 5 } };
  twitch.state.rewards = [{ ...hydrate, ...limit }];
  // A reward that the page shows but can't change, next to one that it can.
  twitch.state.otherRewards = [{ ...reward, id: 'o1', title: 'Not ours', cost: 1 }];
  const waiting = { status: 'UNFULFILLED', reward: hydrate, user_input: '', redeemed_at: '' };
  twitch.state.redemptions = [{ ...waiting, id: 'r1', user_name: 'Ann' }];
  await open('redeems');
  await main().getByLabel("Can't be changed here").waitFor();
  await press('Complete');
  await main().getByText('Nothing is waiting.').waitFor();
  expect(twitch.state.redemptions[0]!.status).toBe('FULFILLED');
  // Settles r1 a second time, now as a refund. It is no longer waiting, so the answer is an error
  // and not a second change.
  const again = await app.request(
    'POST /api/twitch/redemptions/:id',
    { rewardId: 'w1', status: 'CANCELED' },
    '/api/twitch/redemptions/r1',
  );
  expect(again).toEqual({
    error: 'That redemption was already completed or refunded somewhere else.',
  });

  await press('Edit');
  const most = main().getByLabel('Max per stream');
  // Empties the box on each try and reads it back, going on only once it has stayed empty. An
  // empty box means no limit, so saving has to switch the old limit of 5 off.
  await expect
    .poll(async () => {
      await most.fill('');
      return most.inputValue();
    })
    .toBe('');
  // The form still unfolds on a busy machine, and the button would move away from under a pointer.
  await main().getByRole('button', { name: 'Save changes' }).press('Enter');
  await expect.poll(() => twitch.state.rewards[0]).toMatchObject({ is_max_per_stream_enabled: false });

  // From here on Twitch refuses changes to rewards. The alert is looked for inside Hydrate's own
  // list item, where the switch was pressed.
  twitch.trouble('/helix/channel_points/custom_rewards', { status: 403 });
  const canRedeem = main().getByRole('switch', { name: 'Viewers can redeem Hydrate' });
  await canRedeem.click();
  await main().getByRole('listitem').filter({ hasText: 'Hydrate' }).getByRole('alert').waitFor();
  // The refused change must not stay on screen: the switch has to stand at on again.
  await expect.poll(() => canRedeem.getAttribute('aria-checked')).toBe('true');
});
