/*
 * Types chat lines at a whole bot, built anew for each test, and checks what it says. `type`
 * returns the reply directly: null for a line that is no command, an empty string for a command
 * that is met with silence. `answer` goes on to `postChat`, for tests about delivery. Twitch,
 * timeouts and sending are faked, and variables such as `unsaid` and `connected` steer what the
 * bot is told. Tests change the live settings and balances as they go, so the order of lines
 * within a test matters.
 */
import { afterEach, beforeEach, expect, it, test, vi } from 'vitest';
import { botCommands } from '#shared/chatCommands/allCommands.ts';
import { callsIn } from '#shared/chatCommands/calls.ts';
import type { ChatEventLogEntry } from '#shared/contract/hub.ts';
import type { ChatLine } from '#shared/records.ts';
import { createTranslator } from '../../../../src/i18n/core.ts';
import { line } from '../../../../test/hub.ts';
import { keeperIn } from '../../../../test/keeper.ts';
import { newUserData, storeIn } from '../../../../test/store.ts';
import type { TwitchActions } from '../../../adapters/index.ts';
import type { PostChat, Stream } from '../../../hub/index.ts';
import { createLiveLog } from '../../../hub/outbound/liveLog.ts';
import { normalize } from '../../../platforms/index.ts';
import { createBotData } from '../data/index.ts';
import { createBot } from '../index.ts';
import { createBets } from './bets.ts';

let home: ReturnType<typeof newUserData>;
let store: ReturnType<typeof storeIn>;
let bot: ReturnType<typeof createBot>;

/**
 * Shoutouts and the ad schedule always fail here. The first failure must not show in chat, and the
 * second has a sentence of its own.
 */
const twitch = {
  createClip: async () => ({ url: 'https://clips.test/1' }),
  shoutout: async () => {
    throw new Error('cooldown');
  },
  // The 90,000,000 ms are 25 hours, which read as "1d 1h". Null stands for somebody who doesn't
  // follow.
  getFollowAge: async (login: string) =>
    login === 'ann' ? { followed_at: new Date(Date.now() - 90_000_000).toISOString() } : null,
  getChannelInfo: async () => ({ game_name: 'Chess' }),
  getAdSchedule: async (): Promise<unknown> => {
    throw new Error('Missing scope: channel:read:ads');
  },
};
const cross = { timeoutChatter: vi.fn(async () => true) };

/** What the filters know. */
let unsaid = '-';
/**
 * Not refilled between tests: whoever empties it has to put "twitch" back.
 */
const connected = new Set(['twitch']);
/**
 * Sending succeeds unless a test says otherwise for one call. `mockClear` forgets the calls but
 * keeps this behaviour.
 */
const postChat = vi.fn<PostChat>(async () => ({ ok: true }));

let viewerWords: ReturnType<typeof createTranslator>;

beforeEach(() => {
  viewerWords = createTranslator();
  postChat.mockClear();
  unsaid = '-';
  home = newUserData();
  store = storeIn(home.userData);
  store.init();
  // Lets tests repeat a built-in command at once; those about waiting set their own times. Custom
  // commands aren't touched by this and keep their 5 seconds.
  for (const command of Object.values(store.settings.sendaroBot.commands)) {
    Object.assign(command, { cooldownSec: 0, userCooldownSec: 0 });
  }
  Object.assign(store.settings.sendaroBot.points, { enabled: true });
  bot = createBot({
    keeper: keeperIn(home.userData),
    store,
    // Hands the question straight to the fake, so its errors reach the command unchanged.
    askTwitch: (_, question) => question(twitch as unknown as TwitchActions),
    cross,
    // Started 7,200,000 ms ago, hence "2h 0m" in the uptime replies. The category shows up only
    // where the channel's game can't be had.
    stream: () => ({ startedAt: Date.now() - 7_200_000, platforms: {}, category: 'Music' }) as Stream,
    postChat,
    maySay: (_, words) => !words.includes(unsaid),
    // YouTube has a name of its own here; any other platform gets the Kick channel from the
    // connections.
    ownName: platform => (platform === 'youtube' ? 'Night Owl' : store.connections.kick.channel),
    isConnected: chat => connected.has(chat),
    // Commands on Kick count as taken, but the bot leaves the reply to another sender.
    cloudCovers: platform => platform === 'kick',
    hasSeen: () => false,
    log: createLiveLog<ChatEventLogEntry>(
      () => {},
      () => 10,
    ),
    twitchStats: () => ({ live: false, chatters: [], chattersTotal: 0, viewerCount: 0, serverNow: 0 }),
    viewerWords,
    t: text => text,
  });
});
// The bot stops before its store closes, and the files go last, when nothing uses them any more.
afterEach(() => {
  bot.stop();
  store.close();
  home.remove();
});

const callsOf = (message: ChatLine) => callsIn(message, botCommands(store.settings));
/**
 * The result says only whether the line was taken as a command. The reply is posted later, so
 * tests have to poll `postChat` for it.
 */
function answer(fields: Partial<ChatLine>) {
  const message = normalize(line(fields));
  return bot.answerCommand(message, callsOf(message));
}

/** What the bot says to it: nothing, a reply, or that it is no command. */
async function type(text: string, fields: Partial<ChatLine> = {}) {
  // Ann is the usual caller; fields given by a test come last and replace hers.
  const message = normalize(line({ user: 'Ann', userName: 'ann', text, ...fields }));
  // The bot has to meet the message first: that is how it learns the names and ids by which
  // commands find viewers.
  bot.onMessage(message);
  const { handled, reply } = await bot.processCommand(message, callsOf(message));
  return handled ? (reply ?? '') : null;
}
/** Whoever has this name on Twitch. */
const on = (name: string) => bot.data.called('twitch', name);
const MOD = { user: 'Mo', userName: 'mo', role: 'mod' } as const;

it('replies where it was asked, and leaves the rest to the account’s own bot', async () => {
  const ask = (fields: Partial<ChatLine>) => answer({ text: '!uptime', ...fields });
  // The line on Kick is taken as well, although nothing is posted for it; "hello" is no command.
  expect([ask({}), ask({ platform: 'kick' }), ask({ text: 'hello' })]).toEqual([true, true, false]);
  await expect.poll(() => postChat.mock.calls.length).toBe(1);
  const meta = {
    kind: 'command',
    user: 'Alice',
    channelId: undefined,
    words: { viewer: normalize(line({ text: '!uptime' })), others: undefined },
    isPast: expect.any(Function),
  };
  // Comparing the whole list of calls also proves that Kick got no post.
  expect(postChat.mock.calls).toEqual([['twitch', 'Live for 2h 0m', meta]]);
});

it('no longer wants to answer a command that was switched off or deleted meanwhile', async () => {
  bot.custom.add([{ name: '!spam', response: 'Spam!' }]);
  answer({ text: '!uptime' });
  answer({ text: '!spam' });
  await expect.poll(() => postChat.mock.calls.length).toBe(2);
  // `isPast` is asked again at each call, so the same two posts give other results once the
  // settings change. Sorting makes the order of sending irrelevant.
  const past = () => postChat.mock.calls.flatMap(([, text, { isPast }]) => (isPast?.() ? text : [])).sort();
  expect(past()).toEqual([]);
  store.settings.sendaroBot.commands.uptime.enabled = false;
  expect(past()).toEqual(['Live for 2h 0m']);
  bot.custom.persistCustom([]);
  expect(past()).toEqual(['Live for 2h 0m', 'Spam!']);
});

it('answers viewers on their platform, and nobody who may not ask', async () => {
  // A leading space, capitals and further words don't hide a command.
  expect(await type(' !UPTIME now')).toBe('Live for 2h 0m');
  viewerWords.addMessages('de', {
    'Live for {args}': 'Live seit {args}',
    '{h}h {m}m': '{h} Std. {m} Min.',
    'On air for {args}': 'Nobody translates this',
    '@{user} has {sum}.': '@{user} hat {sum}.',
    '{amount} points': { one: '{amount} Punkt', other: '{amount} Punkte' },
  });
  viewerWords.setLanguage('de');
  expect(await type('!uptime')).toBe('Live seit 2 Std. 0 Min.');
  // The streamer's own template stays as written although the catalogue has an entry for it; only
  // the duration inside is translated.
  store.settings.sendaroBot.commands.uptime.response = 'On air for {args}';
  expect(await type('!uptime')).toBe('On air for 2 Std. 0 Min.');
  bot.data.setPoints(on('ann'), 1);
  expect(await type('!points')).toBe('@ann hat 1 Punkt.');
  // A name chosen by the streamer replaces the translated word along with its singular and plural.
  store.settings.sendaroBot.points.name = 'Gold';
  expect(await type('!points')).toBe('@ann hat 1 Gold.');
  store.settings.sendaroBot.points.name = 'points';
  viewerWords.setLanguage('en');
  bot.custom.add([{ name: '!live', response: '{channel} {uptime}' }]);
  store.updateConnections({ kick: { channel: 'owl' } });
  expect(await type('!live', { platform: 'kick' })).toBe('owl 2h 0m');
  expect(await type('!fa')).toBe('@Ann has followed for 1d 1h');
  expect(await type('!fa', { user: 'Bob', userName: 'bob' })).toBe("@Bob isn't following.");
  expect(await type('!fa @ann', { user: 'Bob', userName: 'bob' })).toBe('@ann has followed for 1d 1h');
  expect(await type('!followage', { platform: 'kick' })).toBe('⚠ followage is Twitch-only');
  // The missing scope that the fake complains about stays out of chat.
  expect(await type('!adtimer')).toBe("I can't see the ad timer right now.");
  // Ann may not use this one: the command is recognised, hence an empty string and not null, but
  // nobody is told off.
  expect(await type('!clip')).toBe('');
  expect(await type('!clip', MOD)).toBe('Clip created: https://clips.test/1');
  expect(await type('!so @Bob', MOD)).toBe("Go check out @Bob: give 'em a follow!");
  // A link to a channel is read as the name in it, and the thanks behind it are dropped. The
  // shoutout that fails on Twitch doesn't spoil the reply.
  expect(await type('!so https://twitch.tv/n0va thanks!', MOD)).toMatch(/^Go check out @n0va:/);
  // Even a moderator sees only what everyone may use until the list goes by role.
  expect(await type('!commands', MOD)).toBe(
    'Commands: !uptime !followage !adtimer !quote !points !watchtime !commands !leaderboard !live',
  );
  // The two commands that only Twitch can answer are left out on Kick.
  expect(await type('!commands', { platform: 'kick' })).toBe(
    'Commands: !uptime !quote !points !watchtime !commands !leaderboard !live',
  );
  store.settings.sendaroBot.commandsListMode = 'role';
  // An empty template leaves the bare list, so the reply begins with the first name. "!help" is
  // another word for this command.
  store.settings.sendaroBot.commands.commands.response = '';
  expect(await type('!help', MOD)).toMatch(/^!clip .* !addcom/);
  // A mark alone, a longer word, a missing mark, a tab instead of a space and an unknown name:
  // none of them is a command.
  for (const text of ['!', '!uptimes', 'uptime', '!uptime\tnow', '!nothing'])
    expect(await type(text)).toBeNull();
  // The same text counts only as a chat line, not as an event.
  expect(answer({ text: '!uptime', kind: 'event' as 'chat' })).toBe(false);
  // The bot posts as the streamer, whose lines are commands like any other.
  store.settings.sendaroBot.platforms.kick = false;
  expect(await type('!uptime', { platform: 'kick' })).toBeNull();
  store.settings.sendaroBot.enabled = false;
  expect(await type('!uptime')).toBeNull();
});

it('lets each chat wait for itself: nobody sees what another one was answered', async () => {
  store.settings.sendaroBot.commands.uptime.cooldownSec = 15;
  const ask = (platform: ChatLine['platform'], user: string) =>
    type('!uptime', { platform, user, userName: user.toLowerCase() });
  // Tom's use on TikTok doesn't make Twitch wait, but Tim's does, so Ann's question there falls
  // into his 15 seconds.
  expect([await ask('tiktok', 'Tom'), await ask('twitch', 'Tim'), await ask('twitch', 'Ann')]).toEqual([
    'Live for 2h 0m',
    'Live for 2h 0m',
    '',
  ]);
});

it('takes no reply that would set off what is kept for the streamer, wherever it is read', async () => {
  // One trigger is a single word and the other has two, so that a reply that completes only the
  // second word is covered, too.
  const triggers = ['endstream', 'all off'].map(command => ({
    id: command,
    type: 'chat_command',
    params: { command },
    permission: 'broadcaster',
  }));
  const action = { id: 'a', name: 'End', triggers, events: [] };
  store.updateSettings({ actions: { items: [action] } });
  const refused = 'That reply would set off what is kept for the streamer.';
  // Each could turn into a trigger once it is posted: by capitals, behind "/me", or when a
  // placeholder supplies the whole word, its end or the second word.
  for (const reply of ['!EndStream now', '/me !endstream', '!{args}', '!end$(1)', '!all {args}']) {
    expect(await type(`!addcom !x ${reply}`, MOD)).toBe(refused);
  }
  // No filling can turn "!hug" into one of the triggers.
  expect(await type('!addcom !y !hug {args}', MOD)).toBe('Added !y.');
  // Harmless here, because the trigger doesn't stand at the beginning of the reply.
  expect(await type('!addcom !x no !endstream', MOD)).toBe('Added !x.');
  expect(await type('!editcom !x !endstream', MOD)).toBe(refused);
  // The triggers are the broadcaster's own, so the same change is accepted from that role.
  expect(await type('!editcom !x !endstream', { role: 'broadcaster' })).toBe('Updated !x.');
});

it('lets moderators add, change and delete commands, and says when it couldn’t', async () => {
  expect(await type('!addcom !hi Hello', {})).toBe('');
  expect(await type('!addcom hi', MOD)).toBe('Usage: !addcom !name <response>');
  // Joined, the reply holds "${user}", a line break and "$(args)": both spellings of a placeholder
  // and a response of two lines in one go.
  expect(await type('!addcom Hi Hello $'.concat('{user},\nand $(args)'), MOD)).toBe('Added !Hi.');
  expect(await type('!addcom !hi again', MOD)).toBe('@Mo !hi already exists: use !editcom.');
  // Full-width marks are read like ordinary ones and find the same command.
  expect(await type('！addcom ！hi again', MOD)).toBe('@Mo !hi already exists: use !editcom.');
  expect(await type('!addcom voice x', MOD)).toBe('@Mo !voice is a read-aloud command: pick another name.');
  expect(await type('!addcom Shoutout x', MOD)).toBe(
    '@Mo !Shoutout is a built-in command: pick another name.',
  );
  expect(await type(`!addcom ${'a'.repeat(50)} x`, MOD)).toBe('That name is too long.');
  expect(await type(`!editcom hi ${'x'.repeat(501)}`, MOD)).toBe('That reply is too long.');
  // Set on the stored command itself, since chat offers no way to add another word for it.
  bot.custom.list()[0]!.aliases = ['hello'];
  expect(await type('!addcom !hello x', MOD)).toBe('@Mo !hello is another word for !Hi: pick another name.');
  // What the caller types is put in as plain text: placeholders inside it aren't filled in a
  // second time.
  expect(await type('!hi  $(count) {user}')).toBe('Hello Ann,\nand $(count) {user}');
  // Silent because a new command waits 5 seconds.
  expect(await type('!hi')).toBe('');
  expect(await type('!editcom hi Bye', MOD)).toBe('Updated !hi.');
  // Editing under "hi" changes only the response: the stored name keeps its capital and the
  // cooldown stays.
  expect(store.settings.sendaroBot.customCommands).toMatchObject([
    { name: '!Hi', response: 'Bye', cooldownSec: 5 },
  ]);
  expect(await type('!delcom HI', MOD)).toBe('Deleted !HI.');
  expect(await type('!delcom hi', MOD)).toBe("@Mo !hi doesn't exist.");
  expect(await type('!editcom uptime x', MOD)).toBe('@Mo !uptime is a built-in command.');

  // Of 250 commands only 200 are kept, so the list is full for the next attempt.
  bot.custom.add(Array.from({ length: 250 }, (_, index) => ({ name: `!c${index}`, response: 'x' })));
  expect(bot.custom.list()).toHaveLength(200);
  expect(await type('!addcom !more x', MOD)).toBe(
    "@Mo !more wasn't added: there is no room for more commands.",
  );
  // Makes each save fail from here on. The store is rebuilt before the next test, so nothing needs
  // to be restored.
  store.updateSettings = () => {
    throw new Error('disk full');
  };
  expect(await type('!delcom !c1', MOD)).toBe("That couldn't be saved. Try again.");
});

it('names the streamer as the chat does where there is no Twitch', async () => {
  bot.custom.add([{ name: '!who', response: '{channel}' }]);
  expect(await type('!who', { platform: 'youtube' })).toBe('Night Owl');
});

it('takes the price of a command from its caller alone', async () => {
  bot.custom.add([{ name: '!sing', response: 'La' }]);
  // No cooldown, so that only the price can stop the second use: 50 less 30 leaves 20, which is
  // too little.
  Object.assign(bot.custom.list()[0]!, { cost: 30, cooldownSec: 0 });
  bot.data.setPoints(on('ann'), 50);
  expect(await type('!sing')).toBe('La');
  expect(await type('!sing')).toBe('@Ann you need 30 points.');
  // Anyone can call themselves Ann on YouTube.
  const stranger = { platform: 'youtube', userName: undefined } as const;
  store.settings.sendaroBot.points.platforms.youtube = true;
  const viewer = { ...stranger, user: '@Ann', youtubeChannelId: 'UC1' };
  expect(await type('!sing', viewer)).toBe('@@Ann you need 30 points.');
  bot.data.addPoints('youtube:UC1', 30);
  expect([await type('!sing', viewer), bot.data.getPoints('youtube:UC1')]).toEqual(['La', 0]);
  // Without a channel id there is no telling who this is, so nothing can be spent. The reply names
  // Twitch as the place to do so only while that chat is connected.
  expect(await type('!sing', stranger)).toBe('@Ann points can only be spent from Twitch chat.');
  connected.clear();
  expect(await type('!sing', stranger)).toBe("@Ann points can't be spent in chat.");
  connected.add('twitch');
  // The broadcaster isn't charged: the 20 points checked below are still those left from Ann's
  // first use.
  expect(await type('!sing', { role: 'broadcaster' })).toBe('La');
  expect(bot.data.getPoints(on('ann'))).toBe(20);
});

it('tells somebody once that they lack the points, and lets others use the command meanwhile', async () => {
  bot.custom.add([{ name: '!sing', response: 'La' }]);
  Object.assign(bot.custom.list()[0]!, { cost: 30 });
  bot.data.setPoints(on('bob'), 30);
  // The lack of points is Ann's alone. Repeating it gets silence, while Bob's use goes through
  // because her attempts started no wait for others.
  expect(await type('!sing')).toBe('@Ann you need 30 points.');
  expect(await type('!sing')).toBe('');
  expect(await type('!sing', { user: 'Bob', userName: 'bob' })).toBe('La');
});

test.each(['!sing', '!redeem hydrate'])(
  '%s costs nothing where the answer never reaches chat',
  async text => {
    bot.custom.add([{ name: '!sing', response: 'La' }]);
    Object.assign(bot.custom.list()[0]!, { cost: 30 });
    store.settings.sendaroBot.loyaltyStore.redemptions = [
      { id: 'r', name: 'Hydrate', cost: 30, message: '', enabled: true },
    ];
    bot.data.setPoints(on('ann'), 50);
    // Records the balance at the moment of sending. The price is already gone by then, 50 less 30,
    // and returns once the post has failed: 20, then 50.
    const balances: number[] = [];
    postChat.mockImplementationOnce(async () => {
      balances.push(bot.data.getPoints(on('ann')));
      return { ok: false };
    });
    answer({ user: 'Ann', userName: 'ann', text });
    await expect.poll(() => [...balances, bot.data.getPoints(on('ann'))]).toEqual([20, 50]);
  },
);

it('takes the right try behind a wrong one, and says once what was wrong', async () => {
  const { commands, points } = store.settings.sendaroBot;
  for (const game of [points.gambling, points.betting]) game.enabled = true;
  for (const command of [commands.gamble, commands.duel]) command.userCooldownSec = 10;
  bot.data.setPoints(on('ann'), 50);
  // The same mistake is explained once and then met with silence, while a different one, more than
  // the balance, is explained again.
  expect([await type('!gamble'), await type('!gamble'), await type('!gamble 60')]).toEqual([
    'Usage: !gamble <amount|all>',
    '',
    '@ann you only have 50 points.',
  ]);
  // Mistakes didn't start the 10 seconds, so the first proper bet is played; it does start them,
  // and the second gets no reply.
  expect([await type('!gamble 20'), await type('!gamble 20')]).toEqual([expect.stringContaining('20'), '']);
  const said = [];
  // Won or lost, the bet leaves Ann 70 or 30 points, so 5000 is out of reach and 5 is not. The
  // 5001 repeats the same mistake and isn't answered.
  for (const stake of ['', '5000', '5001', '5']) said.push(await type(`!duel bob ${stake}`));
  expect(said).toEqual([
    expect.stringContaining('Usage'),
    "⚠ you don't have 5000 points",
    '',
    expect.stringContaining('challenges you'),
  ]);
});

it('repeats only what can be somebody’s name', async () => {
  // With recorded watch time, this viewer is found by the full name, space included.
  bot.data.addWatch('youtube:@bob smith', 3600);
  store.settings.sendaroBot.points.ranks.enabled = true;
  store.settings.sendaroBot.points.betting.enabled = true;
  const onYoutube = await type('!hours @Bob Smith', { platform: 'youtube' });
  expect(onYoutube).toBe('@bob smith has watched for 1h 0m');
  expect(await type('!hours someone_new')).toBe('@someone_new has no tracked watch time yet.');
  // Each of these takes a name. The text after it looks like a web address, and the reply must say
  // something without repeating it.
  const asked = ['hours', 'rank', 'points', 'followage', 'redeem', 'duel', 'points give'];
  for (const command of asked) {
    const reply = await type(`!${command} bad.xyz 5 is great`);
    expect(reply).not.toBe('');
    expect(reply).not.toContain('bad');
  }
  // A moderator's words are repeated even so.
  expect(await type('!rank bad.xyz', MOD)).toContain('@bad.xyz');
});

test('on Twitch, what a moderator adds behind a name is no part of it', async () => {
  // The comma and all behind it are cut off, and the name keeps its capital.
  expect(await type('!permit @Bob, for the link', MOD)).toBe('@Bob may post a link (60s).');
});

test('a viewer is found by the name that chat shows', async () => {
  bot.data.setPoints(on('ann'), 50);
  // Only lets the bot see a line from somebody, without any command in it.
  const met = (fields: Partial<ChatLine>) => bot.onMessage(normalize(line({ userId: '7', ...fields })));
  met({ user: '山田', userName: 'yamada' });
  // The name shown in chat leads to the login, and the points go to that account.
  expect(await type('!points give @山田 20')).toBe('Gave 20 points to @yamada.');
  expect(bot.data.getPoints(on('yamada'))).toBe(20);
  // Nobody gets another one's points by calling themselves so.
  met({ platform: 'kick', user: 'Bob_B', userName: 'bob-b' });
  // Shows the same name as the Twitch viewer, who must still be the one who receives points below.
  met({ platform: 'kick', user: '山田', userName: 'thief' });
  expect(await type('!points give @bob_b 10')).toBe('Gave 10 points to @bob_b.');
  expect(await type('!points give @山田 10')).toBe('Gave 10 points to @yamada.');
});

test('two viewers of one name share nothing until the streamer says that they are one', async () => {
  // Spreads both levels of settings into one object, so that `points` and `betting` can be taken
  // from it together.
  const { points, betting } = { ...store.settings.sendaroBot, ...store.settings.sendaroBot.points };
  Object.assign(points.platforms, { kick: true });
  betting.enabled = true;
  const twitch = { userId: '5' };
  // Shares the name "ann" with the Twitch viewer, but has another id and no login.
  const kick = { platform: 'kick', userName: undefined, user: 'ann', userId: '6' } as const;
  await type('hi', twitch);
  bot.data.addPoints('twitch:5', 1000);
  // The 1000 points belong to the Twitch id, and the same name on Kick doesn't open them.
  expect(await type('!points give troll 1000', kick)).toBe("You don't have 1000 points.");
  expect(await type('!duel ann 10', twitch)).toContain("can't duel yourself");
  // The duel before was turned down as one with oneself, so there is no challenge waiting for the
  // Kick viewer either.
  expect(await type('!duel accept', kick)).toContain('no one has challenged you');
  store.settings.sendaroBot.commands.watchtime.userCooldownSec = 60;
  const none = '@ann has no tracked watch time yet.';
  const hours = async () => [await type('!hours', twitch), await type('!hours', kick)];
  // Each of the two is answered once and then has to wait: one's 60 seconds don't count for the
  // other.
  expect([await hours(), await hours()]).toEqual([
    [none, none],
    ['', ''],
  ]);

  // Once joined, the Kick viewer spends the balance of the Twitch id. The receiver is looked up on
  // Kick, where the command was typed.
  bot.data.setSame('kick:6', 'twitch:5', true);
  expect(await type('!points give troll 1000', kick)).toBe('Gave 1000 points to @troll.');
  expect([bot.data.getPoints('twitch:5'), bot.data.getPoints('kick:@troll')]).toEqual([0, 1000]);
});

test('a viewer’s words are never a command, whoever posts them', async () => {
  bot.custom.add([{ name: '!say', response: '{args}' }]);
  // The mark in front is dropped from what the viewer typed, so the posted reply doesn't begin
  // like a command.
  expect(await type('!say !addcom !x y')).toBe('addcom !x y');
});

it('keeps quotes', async () => {
  expect(await type('!quote')).toBe('No quotes yet.');
  expect(await type('!quote add hi')).toBe('Only mods can add quotes.');
  // Spaces around the text aren't stored. The game comes from the faked channel.
  expect(await type('!quote add  I never lose ', MOD)).toBe('Quote #1 added.');
  expect(await type('!quote')).toBe('"I never lose" [Chess]: #1');
  expect(await type('!quote #7')).toBe('No quote #7.');
  expect(await type('!quote #1')).toBe('"I never lose" [Chess]: #1');
  expect(await type('!quote add "I lost" - Ann', MOD)).toBe('Quote #2 added.');
  // Full-width marks and digits are understood. The quote brought its own quotation marks, so none
  // are put around it.
  expect(await type('！quote ＃２')).toBe('"I lost" - Ann [Chess]: #2');
  expect(await type('!quote del #2', MOD)).toBe('Quote #2 deleted.');
  // Without a number the reply has nothing to name, and no quote is touched.
  expect(await type('!quote del', MOD)).toBe('No quote #.');
  expect(await type('!quote remove 1', MOD)).toBe('Quote #1 deleted.');
  // Without Twitch, the stream's own category.
  vi.spyOn(twitch, 'getChannelInfo').mockRejectedValueOnce(new Error('not signed in'));
  // Both earlier quotes are deleted, yet this one becomes the third: numbers aren't used again.
  expect(await type('!quote add La la', MOD)).toBe('Quote #3 added.');
  expect(await type('!quote 3')).toBe('"La la" [Music]: #3');
});

it('says how a command is used by the name that the streamer gave it', async () => {
  const { commands, points } = store.settings.sendaroBot;
  points.betting.enabled = true;
  for (const command of [commands.points, commands.bet, commands.duel, commands.permit, commands.addcom]) {
    // Stores the names without a mark. Viewers still type "!" in front, and the usage texts have
    // to show it that way.
    command.name = command.name.replace('!', 'x');
  }
  expect(await type('!xpoints give bob x')).toBe('Usage: !xpoints give <user> <amount>');
  expect(await type('!xbet open a', MOD)).toBe('⚠ usage: !xbet open <option 1> | <option 2>');
  expect(await type('!xduel bob x')).toBe('⚠ usage: !xduel @user <amount>');
  expect(await type('!xpermit', MOD)).toBe('Usage: !xpermit <user>');
  // The hint names the other command by its new name, too.
  expect(await type('!editcom a b', MOD)).toBe("@Mo !a doesn't exist: use !xaddcom.");
});

it('counts points, hours and ranks', async () => {
  bot.data.setPoints(on('ann'), 70);
  bot.data.addWatch(on('ann'), 52.3 * 3600);
  expect(await type('!points')).toBe('@ann has 70 points.');
  // An "@" alone names nobody.
  expect(await type('!points give @ 50')).toBe('Usage: !points give <user> <amount>');
  expect(await type('!points give @Bob 50')).toBe('Gave 50 points to @Bob.');
  // The first gift left 20 of the 70 points.
  expect(await type('!points give bob 50')).toBe("You don't have 50 points.");
  // Signs, separators and letters make the amount invalid, so that "1,000" isn't taken for 1.
  for (const amount of ['-5', '1,000', '1.000', '5k'])
    expect(await type(`!points give bob ${amount}`)).toBe('Usage: !points give <user> <amount>');
  expect(await type('!top')).toBe('Top points: 1. bob (50), 2. ann (20)');
  const top = line({ text: '!top' });
  // The names go along in `others`, since the caller didn't type them.
  expect(await bot.processCommand(top, callsOf(top))).toMatchObject({ others: ['bob', 'ann'] });
  expect(await type('!top hours')).toBe('Top hours: 1. ann (52.3h)');
  // One name that the filters know silences nobody else's.
  unsaid = 'bob';
  // Bob is left out, and Ann keeps her second place.
  expect(await type('!top')).toBe('Top points: 2. ann (20)');
  expect(await type('!hours')).toBe('@Ann has watched for 2d 4h');
  store.settings.sendaroBot.points.ranks.enabled = true;
  // The next threshold is 150 hours, and 150 less 52.3 is 97.7.
  expect(await type('!rank')).toBe('@ann is Veteran (52.3h) — 97.7h to Legend');
  expect(await type('!rank @bob')).toBe('@bob is Newcomer (0.0h) — 10.0h to Regular');
  store.settings.sendaroBot.points.ranks.basis = 'points';
  // The same thresholds now count points: 20 are past 10, and 30 are missing to 50.
  expect(await type('!rank')).toBe('@ann is Regular (20 points) — 30 points to Veteran');
  store.settings.sendaroBot.loyaltyStore.redemptions = [
    { id: 'r', name: 'Hydrate', cost: 15, message: '{user} wants water', enabled: true },
  ];
  expect(await type('!redeem')).toBe('Redeem with: Hydrate (15)');
  expect(await type('!redeem hydrate')).toBe('Ann wants water');
  // The first redemption took 15 of the 20 points, so 5 are left.
  expect(await type('!redeem hydrate')).toBe('@ann you need 15 points for Hydrate.');
  expect(await type('!redeem x')).toBe('No reward "x". Available: Hydrate');
  const { redemptions } = store.settings.sendaroBot.loyaltyStore;
  // A hundred more offers make the list too long for one message; the end of the reply then counts
  // those left out, as in "+70".
  for (let cost = 100; cost < 200; cost++) redemptions.push({ ...redemptions[0]!, name: 'Song', cost });
  // Typed without its accents below, the name has to be found all the same. The price of 100 in
  // the reply proves which reward was meant.
  redemptions[1]!.name = 'Élève';
  expect(await type('!redeem eleve')).toContain('you need 100');
  redemptions[1]!.name = 'Song';
  const offers = await type('!redeem');
  expect(offers).toMatch(/^Redeem with: Hydrate \(15\), Song \(100\), .*\), \+\d+$/);
  expect(offers!.length).toBeLessThanOrEqual(500);
  store.settings.sendaroBot.points.enabled = false;
  expect(await type('!points top')).toBe('points are turned off.');
});

it('says once to all what holds for all', async () => {
  const { betting } = store.settings.sendaroBot.points;
  // Asks four times: Ann and Bob on Twitch, somebody on Kick, and a moderator.
  const ask = async (text: string) => {
    const said = [];
    for (const name of ['ann', 'bob']) said.push(await type(text, { user: name, userName: name }));
    return [...said, await type(text, { platform: 'kick' }), await type(text, MOD)];
  };
  const off = 'Gambling is disabled.';
  // Bob gets silence because Ann's answer in the same chat held for him, too. Kick hasn't seen it
  // yet, and a moderator is always told.
  expect(await ask('!gamble 50')).toEqual([off, '', off, off]);
  betting.enabled = true;
  store.settings.sendaroBot.points.platforms = { twitch: true, kick: true };
  await type('!bet open a | b', MOD);
  await type('!bet close', MOD);
  const closed = '⚠ betting is closed';
  expect(await ask('!bet 1 50')).toEqual([closed, '', closed, closed]);
});

it('plays for points within the streamer’s limits', async () => {
  const { points } = store.settings.sendaroBot;
  expect(await type('!gamble 5')).toBe('Gambling is disabled.');
  points.gambling.enabled = true;
  // Full-width letters are read as "all", which with an empty balance gets the reason and not the
  // usage.
  expect(await type('!gamble ＡＬＬ')).toBe('@ann you only have 0 points.');
  bot.data.setPoints(on('ann'), 25_000);
  const dice = vi.spyOn(Math, 'random').mockReturnValue(0.449);
  // "all" means 25,000, but the maximum lowers the stake to 10,000.
  expect(await type('!gamble ALL')).toBe('🎉 @ann won 10000 points! Balance: 35000.');
  // A draw of 0.449 won and 0.45 loses: the chance is 45 percent, and its upper edge doesn't
  // count.
  dice.mockReturnValue(0.45);
  expect(await type('!gamble 30')).toBe('💀 @ann lost 30 points. Balance: 34970.');
  expect(await type('!gamble')).toBe('Usage: !gamble <amount|all>');
  expect(await type('!gamble 50%')).toBe('Usage: !gamble <amount|all>');
  expect(await type('!gamble 9')).toBe('Minimum bet is 10 points.');
  // Now lies below the minimum of 10, so the following games are played for 10, even where 50 is
  // asked.
  points.gambling.maxBet = 5;
  dice.mockReturnValue(0.99);
  // Each draw of 0.99 picks the fifth symbol, and three alike win four stakes: 40 on top of
  // 34,970.
  expect(await type('!slots')).toBe('7️⃣ 7️⃣ 7️⃣: @ann won 40 points! Balance: 35010.');
  // These draws pick the first symbol, the second and the first again: two kinds win one stake.
  dice.mockReturnValueOnce(0).mockReturnValueOnce(0.3).mockReturnValueOnce(0);
  expect(await type('!slots 50')).toBe('🍒 🍋 🍒: @ann won 10 points! Balance: 35020.');
  // Three different symbols lose the stake.
  dice.mockReturnValueOnce(0).mockReturnValueOnce(0.3).mockReturnValueOnce(0.5);
  expect(await type('!slots 50')).toBe('🍒 🍋 🔔: @ann lost 10 points. Balance: 35010.');
  // The draw is 0.99 again, so nobody survives from here on.
  expect(await type('!roulette')).toBe('💥 BANG: @ann is out for 60s.');
  cross.timeoutChatter.mockClear();
  // A moderator loses the game but isn't timed out, as the next line checks.
  expect(await type('!roulette', MOD)).toMatch(/^💥 BANG: @\w+ is out!$/);
  expect(cross.timeoutChatter).not.toHaveBeenCalled();
  cross.timeoutChatter.mockRejectedValueOnce(new Error('no'));
  // The refused timeout shows in the wording alone: no seconds are named.
  expect(await type('!roulette')).toBe('💥 BANG: @ann is out!');
  expect(await type('!gamble 20', { userName: 'bob' })).toBe('@bob you only have 0 points.');
});

it('lets moderators hold a bet, whose stakes outlive the app', async () => {
  expect(await type('!bet')).toBe('Betting is disabled.');
  store.settings.sendaroBot.points.betting.enabled = true;
  bot.data.setPoints(on('ann'), 50);
  expect(await type('!bet open a | b')).toBe('Only mods can open a bet.');
  expect(await type('!bet')).toBe('No bet running. Mods: "!bet open <option> | <option>"');
  expect(await type('!bet open a | b', MOD)).toBe(
    '🎲 Betting open! [1] a  [2] b — stake with "!bet <option#> <amount>"',
  );
  expect(await type('！bet ２ ３０')).toBe('@ann staked 30 points on "b".');
  expect(await type('!bet 3 1')).toBe('⚠ pick an option 1-2');
  // Shows the stakes on each option while the bet is open; once closed, the number of stakes is
  // added in brackets.
  expect(await type('!bet')).toBe('Bet open: [1] a: 0 points  [2] b: 30 points');
  expect(await type('!bet close', MOD)).toBe('Betting closed. [1] a: 0 points (0)  [2] b: 30 points (1)');
  expect(await type('！bet resolve ２', MOD)).toBe('🏆 "b" wins! 1 winner split the 30 points pot.');
  await type('！bet open a｜b', MOD);
  // A bet that nobody joined can be resolved as well. "winner" is another word for "resolve", and
  // the full-width bar separated the options.
  expect(await type('!bet winner 2', MOD)).toBe('🏆 "b" wins! Nobody had bet on it.');
  await type('!bet open a | b', MOD);
  // Ann has her 30 points back from the bet before, so "all" stakes 50.
  await type('!bet 1 all');
  expect(bot.data.getPoints(on('ann'))).toBe(0);
  // The app is killed: nothing is tidied up.
  bot.data.persistNow();
  // A second set of bets on the same user data, as after a restart, has to find the open bet and
  // its stake.
  const next = createBets(
    createBotData(keeperIn(home.userData), () => ['twitch']),
    viewerWords,
    String,
  );
  // Options count from 1. The only stake won, so the pot of 50 goes back to it.
  expect(next.resolveBet(1)).toMatchObject({ label: 'a', paid: 50 });
  store.settings.sendaroBot.points.betting.enabled = false;
  expect(await type('!bet open c | d', MOD)).toBe('Betting is disabled.');
  // Cancelling works while betting is switched off, so stakes aren't stuck. The first bot still
  // has its bet open and refunds the 50.
  expect(await type('!bet cancel', MOD)).toBe('Bet canceled, 1 stake refunded.');
  expect(bot.data.getPoints(on('ann'))).toBe(50);
  store.settings.sendaroBot.points.betting.enabled = true;

  expect(await type('!duel @Bob ２０')).toBe(
    '⚔️ @bob: @ann challenges you for 20 points! Type "!duel accept" within 90s.',
  );
  // The challenged viewer is recognised although the login is written with a capital here.
  expect(await type('!duel decline', { userName: 'Bob' })).toBe("@bob declined @ann's duel.");
  // Declining ended the challenge, so there is nothing left to accept.
  expect(await type('!duel accept', { userName: 'Bob' })).toContain('⚠ no one has challenged you');
});
