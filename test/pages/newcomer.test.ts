import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { ALERT_PLATFORMS, ALERT_TYPES, canSend } from '#shared/alertRules.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import { STARTERS } from '../../src/features/actions/starters.ts';
import { typeLabel } from '../../src/features/alerts/box/settings/variants.ts';
import { FILTERS } from '../../src/features/bot/moderation/filters.ts';
import { type Newcomer, startNewcomer } from '../newcomer.ts';
import { follow, gift } from '../services/tiktok.ts';
import { openTab, unfold } from './openTab.ts';

// Somebody new sets up what comes ready made, as the pages suggest it, and then the real thing happens.

// A stream that has ended doesn't come back.
vi.mock('../../desktop/hub/stream/signs.ts', async original => ({
  ...(await original<object>()),
  RESUME_GRACE_MS: 0,
}));

let my: Newcomer;
beforeAll(async () => {
  my = await startNewcomer();
});
// If the start failed there is nothing to stop, and an error from here would only cover up the
// first one.
afterAll(() => my?.stop());

const named = (name: string) => ({ name, exact: true });
const main = () => my.page.getByRole('main');

/**
 * Only messages that really went out count. They are joined into one text so that a case can look
 * for its own words among those of the cases before it.
 */
const posted = async () =>
  (await my.app.request('GET /api/chat-events/log')).entries
    .filter(({ ok }) => ok)
    .map(({ text }) => text)
    .join('\n');
const cost = () => my.twitch.state.rewards.find(({ title }) => title === 'Hydrate')?.cost;
const status = () => my.vrchat.state.user.statusDescription;

/**
 * One case: what is typed in, the event, where its result can be read, and what that has to equal.
 * As the result is compared with toEqual, "is" may also be a matcher such as
 * expect.stringContaining.
 */
interface ReadyMade {
  /** What the streamer puts in, by the name of its box. */
  blanks?: Record<string, string>;
  happens: () => unknown;
  /**
   * Read again and again until it matches, so it must return the present state and change nothing.
   */
  seen: () => unknown;
  is: unknown;
}

/** What comes of each one, in an order that an evening could have. */
const READY_MADE: Record<string, ReadyMade> = {
  preset_discord: {
    blanks: { Text: 'Join us: discord.gg/owls' },
    happens: () => my.twitch.chat({ user: 'Ann', text: '!discord' }),
    seen: posted,
    is: expect.stringContaining('Join us: discord.gg/owls'),
  },
  preset_first_chat_welcome: {
    happens: () => my.kick.chat.say({ user: 'Bob', text: 'hi' }),
    seen: posted,
    is: expect.stringContaining('Welcome Bob! 🎉'),
  },
  preset_stream_live_discord: {
    blanks: { Message: "We're live: twitch.tv/streamer" },
    happens: () => my.twitch.goLive(),
    // The list must hold exactly one post. This is the first case that goes live, so nothing can
    // have been posted before it.
    seen: () => my.discord.state.posts,
    is: [expect.objectContaining({ content: "We're live: twitch.tv/streamer" })],
  },
  preset_reward_free_live: {
    blanks: { 'Reward name': 'Hydrate' },
    // The reward is put in at 500, this takes it to 1, and the offline case further down to 100.
    // With three different numbers, no step can pass on what an earlier one left behind.
    happens: () => my.twitch.goLive(),
    seen: cost,
    is: 1,
  },
  preset_vrchat_live: { happens: () => my.twitch.goLive(), seen: status, is: 'Streaming live!' },
  preset_raid_shoutout: {
    happens: () => my.twitch.raid('Cat', 12),
    seen: posted,
    is: expect.stringContaining('Thanks for the raid Cat with 12 viewers!'),
  },
  preset_obs_panic: {
    happens() {
      // The badge makes Mo a moderator in the eyes of the chat, which Ann and her !discord didn't
      // need.
      const badges = [{ set_id: 'moderator', id: '1' }];
      my.twitch.chat({ user: 'Mo', text: '!brb', fields: { badges } });
    },
    seen: () => my.obs.state.scene,
    is: 'BRB',
  },
  preset_redeem_tts: {
    happens: () => my.twitch.redeem('Dan', 'TTS Message', 'hello everybody'),
    // All that was spoken so far is compared, so a message read out twice would fail as well.
    seen: () => my.speech.spoken.map(({ request }) => request),
    is: [expect.stringContaining('hello everybody')],
  },
  preset_reward_restore_offline: {
    blanks: { 'Reward name': 'Hydrate' },
    // Has to come after the cases that go live, because only a running stream can end.
    happens: () => my.twitch.endStream(),
    seen: cost,
    is: 100,
  },
  preset_vrchat_offline: { happens: () => my.twitch.endStream(), seen: status, is: "Just chillin'" },
};

test('every ready-made action does what it says, once its blanks are filled in', async () => {
  // Sorted on both sides: the table follows the course of an evening, not the order of the
  // starters.
  expect(Object.keys(READY_MADE).sort()).toEqual(STARTERS.map(({ id }) => id).sort());
  // The actions refer to this scene and to the two rewards by name, so they have to exist before
  // any event comes.
  my.obs.state.addScene('BRB');
  for (const title of ['Hydrate', 'TTS Message'])
    my.twitch.state.rewards.push({ id: title, title, cost: 500, is_enabled: true, is_paused: false });

  await openTab(my.page, 'triggers');
  for (const [index, { id, name, summary }] of STARTERS.entries()) {
    // The first starter is taken from its card on the page and the others from the Presets menu,
    // so both ways of adding one are used.
    if (index === 0) {
      const card = main().getByRole('listitem').filter({ hasText: summary });
      await card.getByRole('button', named(`Use this: ${name}`)).click();
    } else {
      await main().getByRole('button', named('Presets')).click();
      await my.page.getByRole('button', named(`${name} ${summary}`)).click();
    }
    // The click needs exactly one match, so the action just added has to be the only open one. If
    // the one before stayed open, this would fail.
    const row = main().locator('.action-row[data-open]');
    const { blanks } = READY_MADE[id]!;
    if (blanks) await row.getByRole('button', { name: /^Expand event options/ }).click();
    for (const [box, text] of Object.entries(blanks ?? {}))
      await row.getByLabel(box, { exact: true }).fill(text);
    // Sets the switch and doesn't toggle it, so an action that is already on stays on.
    await row.getByRole('switch', { name: /^Action on/ }).setChecked(true);
  }
  const isOn = () => my.app.store.settings.actions.items.filter(({ enabled }) => enabled);
  // The events may only start when all actions are stored as on, or the first ones would find
  // nothing to run. Any further action that is on would fail here too.
  await expect.poll(isOn).toHaveLength(STARTERS.length);

  for (const { happens, seen, is } of Object.values(READY_MADE)) {
    // One event at a time: the next one waits until the result of this one is there.
    happens();
    await expect.poll(seen).toEqual(is);
  }
  const { history } = await my.app.request('GET /api/actions/history');
  // A step with an outcome is one that didn't simply go through. The list is compared with an
  // empty one so that a failure prints those steps.
  expect(history.flatMap(({ steps }) => steps.filter(({ outcome }) => outcome))).toEqual([]);
});

/**
 * Called when the event happens, so that a follower or a tip is dated then and not when the table
 * was built.
 */
const now = () => new Date().toISOString();

/** By platform and type, what a rule shows below the viewer's name. */
const ALERTS: Record<string, [happens: (user: string) => unknown, message: string]> = {
  'twitch follow': [user => my.twitch.act('channel.follow', user), 'followed on Twitch'],
  'twitch sub': [
    user => my.twitch.act('channel.subscribe', user, { tier: '1000', is_gift: false }),
    'subscribed (Tier 1) on Twitch',
  ],
  'twitch gift_sub': [
    user => my.twitch.act('channel.subscription.gift', user, { total: 5, tier: '1000' }),
    'gifted 5 subs on Twitch',
  ],
  'twitch cheer': [user => my.twitch.act('channel.cheer', user, { bits: 100 }), 'cheered 100 bits on Twitch'],
  'twitch raid': [user => my.twitch.raid(user, 12), 'raided with 12 viewers on Twitch'],
  'kick follow': [user => my.kick.follow(user), 'followed on Kick'],
  'kick sub': [
    username => my.kick.chat.tell('SubscriptionEvent', { username, months: 2 }),
    'subscribed (2 months) on Kick',
  ],
  'kick gift_sub': [
    gifter_username => {
      // The message counts the names: two of them make "gifted 2 subs".
      const gifted_usernames = ['Dan', 'Eve'];
      my.kick.chat.tell('GiftedSubscriptionsEvent', { gifter_username, gifted_usernames });
    },
    'gifted 2 subs on Kick',
  ],
  'kick raid': [
    host_username => my.kick.chat.tell('StreamHostEvent', { host_username, number_viewers: 7 }),
    'raided with 7 viewers on Kick',
  ],
  'kick tip': [
    username => {
      // The amount of 500 is shown as $5.00, so a hundred of them make a dollar.
      const gift = { name: 'Hell Yeah', amount: 500 };
      my.kick.chat.tell('KicksGifted', { sender: { username }, gift });
    },
    'tipped $5.00 on Kick',
  ],
  'tiktok follow': [user => my.tiktok.send(follow(user)), 'followed on TikTok'],
  'tiktok gift': [user => my.tiktok.send(gift(user, 'Rose', 3, 5)), 'sent 3x Rose on TikTok'],
  'youtube gift': [user => my.youtube.say(user, 'Star', { gift: { jewels: 10 } }), 'sent Star on YouTube'],
  'youtube superchat': [
    user => my.youtube.say(user, 'gg', { paid: '$5.00' }),
    'sent a Super Chat $5.00 on YouTube',
  ],
  'youtube member': [
    user => my.youtube.say(user, 'Welcome to Owls!', { joins: true }),
    'became a member on YouTube',
  ],
  'youtube gift_sub': [user => my.youtube.say(user, '', { gifts: 5 }), 'gifted 5 memberships on YouTube'],
  'rumble follow': [
    username => my.rumble.state.followers.push({ username, followed_on: now() }),
    'followed on Rumble',
  ],
  'rumble sub': [
    username => my.rumble.state.subscribers.push({ username, subscribed_on: now() }),
    'subscribed on Rumble',
  ],
  'rumble gift_sub': [
    purchased_by => my.rumble.state.giftedSubs.push({ purchased_by, total_gifts: 5, created_on: now() }),
    'gifted 5 subs on Rumble',
  ],
  'rumble tip': [
    username => my.rumble.state.rants.push({ username, text: 'gg', amount: 5, created_on: now() }),
    'tipped $5.00 on Rumble',
  ],
  'kofi tip': [user => my.tipOnKofi(user, '5.00'), 'tipped $5.00 on Ko-fi'],
};

test('a rule for each kind of alert shows the real one as it says', async () => {
  await my.readAll();
  // Facebook is read in a window, which these tests have none of.
  const kinds = ALERT_PLATFORMS.filter(platform => platform !== 'facebook').flatMap(platform =>
    ALERT_TYPES.filter(type => canSend(platform, type)).map(type => [platform, type] as const),
  );
  // The keys are built like those of the table: platform "twitch" and type "follow" make "twitch
  // follow". A kind that the shared rules newly allow fails here until it has a case.
  expect(Object.keys(ALERTS).sort()).toEqual(kinds.map(kind => kind.join(' ')).sort());
  const overlay = await my.browser.open(`${my.app.address}/?view=alertbox`);

  await openTab(my.page, 'alertBox');
  await unfold(my.page);
  // Otherwise every alert would have to wait for the one before it to leave the screen.
  await main().getByRole('radio', named('Replace the current one')).click();
  // The option is looked for in the whole page, since an open list need not lie inside main.
  async function choose(box: string, option: string) {
    await main().getByRole('combobox', named(box)).first().click();
    await my.page.getByRole('option', named(option)).click();
  }
  for (const [platform, type] of kinds) {
    await choose('Platform', platformLabel(platform));
    await choose('Event', typeLabel(type));
    // The button carries the platform and the event in its name, so it can only be found once both
    // choices have been taken over.
    const name = `New ${platformLabel(platform)} ${typeLabel(type)} rule`;
    await main().getByRole('button', named(name)).click();
  }
  // An event that came before its rule was stored would not show that rule's message.
  await expect.poll(() => my.app.store.settings.alertBoxOverlay.variants).toHaveLength(kinds.length);

  const shown: (string | undefined)[] = [];
  for (const [index, [happens]] of Object.values(ALERTS).entries()) {
    await happens(`Fan${index}`);
    // The number tells the alerts apart. "Fan1" is also part of "Fan10", but that one comes later,
    // so only one card can match at this point.
    const card = overlay.locator('.alert-card').filter({ hasText: `Fan${index}` });
    // Only the first line is the rule's message. What the viewer wrote may stand below it.
    shown.push((await card.locator('.alert-message').innerText()).split('\n')[0]);
  }
  // Compared all at once at the end, so that one run shows each message that is wrong. This relies
  // on the table keeping its order in both loops.
  expect(shown).toEqual(Object.values(ALERTS).map(([, message]) => message));
});

/** What breaks each rule as it comes, by its name. */
const BROKEN: Record<string, string> = {
  links: 'cheap viewers at spam.example.com',
  words: 'you absolute walnut',
  caps: 'WHY IS NOBODY LISTENING TO ME',
  symbols: '!!!???$$$!!!???$$$',
  ascii: '▀▄█▀▄█▀▄█▀▄█▀▄█▀▄█▀▄█▀▄█',
  length: 'so it begins '.repeat(35),
  spam: 'nooooooooooooooooo',
  repeat: 'follow me',
};

test('every filter takes off what it names, in both chats', async () => {
  // Not sorted, unlike the other two tables: this one has to list the filters in the app's own
  // order.
  expect(Object.keys(BROKEN)).toEqual(FILTERS.map(({ rule }) => rule));
  const rules = () => my.app.store.settings.sendaroBot.autoMod;
  await openTab(my.page, 'sendaroBotModeration');
  await main().getByRole('switch', named('Auto-mod on')).click();

  for (const { rule, key, title } of FILTERS) {
    const filter = main().getByRole('switch', named(title));
    // Each filter is on by itself and goes off at the end of its round. A text may break several
    // rules, and with two filters on the wrong one could catch it.
    await filter.click();
    if (rule === 'words') {
      await main().getByRole('textbox', named('Words')).fill('walnut');
      await my.page.keyboard.press('Enter');
      // This filter catches nothing without a word, so the word has to be stored before the
      // message comes.
      await expect.poll(() => rules().blockWords.words).toBe('walnut');
    }
    await expect.poll(() => rules()[key].enabled).toBe(true);
    // Only the second message is a repetition, so this rule needs the same text twice. The names
    // differ for each rule, so nobody brings a history from an earlier round.
    for (let times = rule === 'repeat' ? 2 : 1; times > 0; times--) {
      my.twitch.chat({ user: `A ${rule}`, text: BROKEN[rule] });
      my.kick.chat.say({ user: `B ${rule}`, text: BROKEN[rule] });
    }
    const caught = async () =>
      (await my.app.request('GET /api/automod/log')).entries
        .filter(entry => entry.rule === rule && entry.ok)
        .map(({ platform }) => platform)
        .sort();
    // Exactly one catch in each chat. For the repeated text that means the first message passes
    // and only the second is taken off.
    await expect.poll(caught).toEqual(['kick', 'twitch']);
    await filter.click();
    await expect.poll(() => rules()[key].enabled).toBe(false);
  }
});
