/*
 * Runs the server against local services for Twitch, Kick, a language model and translation, and
 * checks what the moderation lets into the chat, what it punishes and what the bot may say. All
 * tests share one server and one page. `seen` counts the chat frames already dealt with: `shows`
 * compares what came since and moves it on, and a test that looks at frames in another way has to
 * move it itself. Settings last from one test to the next, so tests switch off the rules that
 * would disturb later ones.
 */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import type { SettingsPatch } from '#shared/settings/index.ts';
import { customCommand } from '#shared/settings/sendaroBot/commands.ts';
import { type RunningServer, startServer } from './server.ts';
import { type Anthropic, startAnthropic } from './services/anthropic.ts';
import { type Kick, startKick } from './services/kick.ts';
import { startTranslate, type TranslateStandIn } from './services/translate.ts';
import { startTwitch, type Twitch } from './services/twitch.ts';
import { signIn } from './signIn.ts';

let twitch: Twitch;
let kick: Kick;
let model: Anthropic;
let translate: TranslateStandIn;
let app: RunningServer;
let page: Awaited<ReturnType<RunningServer['openPage']>>;

beforeAll(async () => {
  [twitch, kick, model, translate] = await Promise.all([
    startTwitch(),
    startKick(),
    startAnthropic(),
    startTranslate(),
  ]);
  app = await startServer({
    services: { ...kick.services, ...twitch.services, ...model.services, ...translate.services },
    prepare(store) {
      // Both are in the store before the server starts. The bot writes from the broadcaster's
      // account, which is why its lines read 'Streamer: ...' below.
      signIn(store, twitch);
      store.updateSettings({ sendaroBot: { account: 'broadcaster' } });
    },
  });
  page = await app.openPage();
  const types = () => twitch.events.subscriptions.map(({ type }) => type);
  const wanted = ['channel.chat.message', 'channel.raid', 'channel.ad_break.begin'];
  const states = () => page.of('status').map(({ status }) => `${status.platform} ${status.state}`);
  // A line sent before the subscriptions stand would be lost, so the tests wait for both
  // platforms. Twitch may have more subscriptions than the three wanted.
  await vi.waitFor(() => {
    expect(types()).toEqual(expect.arrayContaining(wanted));
    expect(states()).toContain('kick connected');
  }, 60_000);
});
afterAll(async () => {
  page.socket.close();
  await app.end();
  await Promise.all([twitch.stop(), kick.stop(), model.stop(), translate.stop()]);
});
beforeEach(async () => {
  // Emptied in place, since the service goes on writing to this same array. A search then finds
  // only requests made from here on.
  twitch.requests.length = 0;
  await app.request('POST /api/automod/clear');
});

type AutoMod = NonNullable<NonNullable<SettingsPatch['sendaroBot']>['autoMod']>;
/**
 * `enabled` comes before the spread, so a caller can still pass false. Rules that aren't named
 * keep what an earlier call has set.
 */
const moderate = (autoMod: AutoMod) =>
  app.request('POST /api/settings', { sendaroBot: { autoMod: { enabled: true, ...autoMod } } });
const log = async () => (await app.request('GET /api/automod/log')).entries;

/** What the chat has shown since the last look. */
let seen = 0;
/**
 * Expects exactly the new lines, in order. A surplus line that comes late isn't lost: `seen` moves
 * only by the expected number, so the next call stumbles over it.
 */
async function shows(...expected: string[]) {
  const lines = () =>
    page
      .of('chat')
      .slice(seen)
      .map(({ message }) => `${message.user}: ${message.text}`);
  await expect.poll(lines).toEqual(expected);
  seen += expected.length;
}
const MODERATOR = { badges: [{ set_id: 'moderator', id: '1' }] };

test('a spammer is timed out before anybody sees the line, and a permit lets one link pass', async () => {
  await moderate({ blockLinks: { enabled: true, action: 'timeout', timeoutSec: 90 } });
  twitch.chat({ user: 'Spam', text: 'free stuff at bad.xyz' });
  // The bot's answer is the only new line, which proves that the spam itself never reached the
  // page.
  await shows("Streamer: @Spam that's not allowed here.");
  const spammer = twitch.state.userOf('Spam').id;
  expect(twitch.requests.find(({ path }) => path.endsWith('/bans'))?.body).toEqual({
    data: { user_id: spammer, duration: 90, reason: 'auto-mod: links' },
  });
  expect(await log()).toMatchObject([
    { user: 'Spam', userName: 'spam', rule: 'links', action: 'timeout', timeoutSec: 90, ok: true },
  ]);

  kick.chat.say({ user: 'Spam', text: 'bad.xyz' });
  await shows("Streamer: @Spam that's not allowed here.");
  // Kick counts in minutes: the 90 seconds of the rule are 1.5, and 2 are asked for.
  expect([...kick.state.banned.values()]).toEqual([{ minutes: 2, reason: 'auto-mod: links' }]);

  twitch.chat({ user: 'Mo', text: '!permit @spam', fields: MODERATOR });
  // Two frames are expected here. Their words aren't checked, so `seen` is moved by hand.
  await expect.poll(() => page.of('chat').length).toBe(seen + 2);
  seen += 2;
  twitch.chat({ user: 'Spam', text: 'good.xyz' });
  await shows('Spam: good.xyz');
  // The permit was used up by the first link, so the very same line is refused now.
  twitch.chat({ user: 'Spam', text: 'good.xyz' });
  await shows("Streamer: @Spam that's not allowed here.");
});

test('whoever types the word of a giveaway is entered, and not moderated for it', async () => {
  await moderate({ blockLinks: { enabled: false }, blockSymbols: { enabled: true } });
  // Six emojis are enough to break the symbol rule, as Ann's line shows. Her extra '!' makes it
  // differ from the keyword, so she is neither entered nor spared, while Bob's exact word is both.
  const keyword = '🍕🍕🍕🍕🍕🍕';
  await app.request('POST /api/bot/giveaway/open', { keyword, platforms: { kick: false } });
  twitch.chat({ user: 'Ann', text: `${keyword}!` });
  twitch.chat({ user: 'Bob', text: keyword });
  await shows(
    `Streamer: 🎉 Giveaway open! Type ${keyword} to enter.`,
    `Bob: ${keyword}`,
    "Streamer: @Ann that's not allowed here.",
  );
  expect((await app.request('GET /api/bot/giveaway')).entrants).toEqual(['Bob']);
  await app.request('POST /api/bot/giveaway/reset');
  await moderate({ blockSymbols: { enabled: false } });
});

test('neither a command nor an event nor the bot carries words past the rules', async () => {
  await moderate({
    blockLinks: { enabled: false },
    blockWords: { enabled: true, words: 'damn', action: 'delete' },
    blockRepeat: { enabled: true },
  });
  // Without a cooldown each call is answered, also when the same command comes twice in a row.
  const command = (name: string, response: string) => customCommand({ name, response, cooldownSec: 0 })!;
  app.store.updateSettings({
    sendaroBot: { customCommands: [command('!say', '{user} says {args}'), command('!join', '{arg1}{arg2}')] },
  });
  // The list says 'damn' and the line 'Damn': capitals make no difference, and being a command
  // doesn't help.
  twitch.chat({ user: 'Troll', text: '!say Damn you' });
  await shows("Streamer: @Troll that's not allowed here.");
  expect(await log()).toMatchObject([{ user: 'Troll', rule: 'words', text: '!say Damn you', ok: true }]);
  // Commands are said again and again.
  for (let times = 0; times < 2; times++) {
    twitch.chat({ user: 'Troll', text: '!say hello' });
    await shows('Troll: !say hello', 'Streamer: Troll says hello');
  }

  // Harmless as typed, and a word of the list as the bot would say it.
  twitch.chat({ user: 'Troll', text: '!join da @mn' });
  await shows('Troll: !join da @mn');
  const refused = async () => (await app.request('GET /api/chat-events/log')).entries.filter(({ ok }) => !ok);
  await expect.poll(refused).toMatchObject([{ text: 'damn', error: 'would repeat filtered words' }]);
  // The streamer's own words are.
  twitch.chat({ user: 'Mo', text: '!addcom !rules No damn links', fields: MODERATOR });
  await shows('Mo: !addcom !rules No damn links', 'Streamer: Added !rules.');
  twitch.chat({ user: 'Troll', text: '!rules' });
  // This 'damn' stands in the answer that a moderator wrote, so it passes although Troll calls the
  // command. With !join the word came from the caller.
  await shows('Troll: !rules', 'Streamer: No damn links');

  // The first message loses its words, but the sub itself and its five months still have to be
  // shown. The second passes unchanged.
  for (const text of ['damn it', 'love it']) {
    const message = { text, emotes: null };
    twitch.act('channel.subscription.message', 'Ann', { tier: '1000', cumulative_months: 5, message });
  }
  await page.got('chat', seen + 2);
  expect(page.of('chat').slice(seen)).toMatchObject([
    { message: { type: 'sub', user: 'Ann', months: 5, text: '' } },
    { message: { type: 'sub', text: 'love it' } },
  ]);
  seen += 2;
  // The one entry is Troll's '!say Damn you'. Neither the answer that the bot held back nor the
  // emptied sub message is logged as an offence.
  expect(await log()).toHaveLength(1);
  await moderate({ blockWords: { enabled: false }, blockRepeat: { enabled: false } });
});

test('no other way leads into the chat or the overlay for what the filters take off', async () => {
  await moderate({ blockLinks: { enabled: true }, blockWords: { enabled: true, words: 'damn' } });
  const said = 'damn at scam.xyz';
  // A harmless word whose translation is on the list, for the check at the end of this test.
  translate.state.known.set('maldito', ['damn']);
  // `step` is spread last and can replace the kind of step: 'crown' turns the sending into setting
  // a variable.
  const action = (id: string, type: string, params: object, text: string, step = {}) => ({
    id,
    name: id,
    triggers: [{ id: 't', type, params }],
    events: [{ id: 's', type: 'send_chat', platform: 'twitch', text, ...step }],
  });
  await app.request('POST /api/settings', {
    actions: {
      enabled: true,
      items: [
        action('shout', 'chat_command', { command: '!shout' }, '{user}: {args}'),
        action('follow', 'tiktok_follow', {}, 'Thanks for following, {user}!'),
        action('bridge', 'chat_contains', { contains: 'bridge' }, '{text}'),
        action('crown', 'chat_command', { command: '!crown' }, '', {
          type: 'set_var',
          name: 'king',
          value: '{args}',
        }),
        action('king', 'chat_command', { command: '!king' }, 'Our king: {var.king}'),
      ],
    },
  } as object);
  await app.request('POST /api/chat-events/clear');
  const refused = async () =>
    (await app.request('GET /api/chat-events/log')).entries.map(({ text, error }) => `${text} (${error})`);
  const why = '(would repeat filtered words)';
  // Hands a message straight to the app, so viewers of YouTube and TikTok need no service of their
  // own here.
  const from = (message: object) => app.request('POST /api/chat/inject', { message });

  // A partner's viewer, whom nobody punishes.
  twitch.chat({ user: 'Troll', text: said, from: 'Neighbour' });
  twitch.chat({ user: 'Ann', text: 'hello', from: 'Neighbour' });
  await shows('Ann: hello');
  // Troll's line was kept from the page, yet nothing is logged: lines from the partner's chat are
  // filtered without a punishment.
  expect(await log()).toEqual([]);

  await from({ platform: 'youtube', user: 'Troll', text: `!shout ${said}` });
  await expect.poll(refused).toEqual([`Troll: ${said} ${why}`]);
  // Here the viewer's name carries the words, and they get into the answer through {user}.
  await from({ kind: 'event', type: 'follow', platform: 'tiktok', user: said });
  await expect.poll(refused).toContain(`Thanks for following, ${said}! ${why}`);
  // No command of ours.
  await from({ platform: 'youtube', user: 'Troll', text: '!damn bridge' });
  // The action repeats '!damn bridge', and the text arrives without its leading '!'. The check has
  // to catch the word all the same.
  await expect.poll(refused).toContain(`damn bridge ${why}`);
  // Troll only stores the words, and Ann's harmless !king would say them later. So it is the
  // finished text that counts, not the line of whoever calls.
  await from({ platform: 'youtube', user: 'Troll', text: `!crown ${said}` });
  await from({ platform: 'youtube', user: 'Ann', text: '!king' });
  await expect.poll(refused).toContain(`Our king: ${said} ${why}`);

  await app.request('POST /api/bot/giveaway/open', { keyword: '!me', platforms: { kick: false } });
  await from({ platform: 'tiktok', user: said, text: '!me' });
  await from({ platform: 'twitch', user: 'Ann', text: '!me' });
  const draws = [await app.request('POST /api/bot/giveaway/draw', {})];
  draws.push(await app.request('POST /api/bot/giveaway/draw', {}));
  // Which of the two is drawn first is left to chance, so the draws are compared as a Map, where
  // order doesn't matter. The offending name can win, but its announcement is held back with an
  // error.
  const told = draws.map(draw => draw.ok && [draw.winner, draw.announced[0]?.error]);
  expect(new Map(told as [string, string][])).toEqual(
    new Map([
      ['Ann', ''],
      [said, 'your filters remove the name of the winner'],
    ]),
  );
  await app.request('POST /api/bot/giveaway/reset');

  const inEnglish = async (text: string) =>
    (await app.request('POST /api/translation', { text, target: 'en' })).translated;
  // 'maldito' becomes 'damn' and is then taken off, which leaves an empty text.
  expect([await inEnglish('Hola. ¿Qué tal?'), await inEnglish('maldito')]).toEqual([
    'Hello. How are you?',
    '',
  ]);
  await moderate({ blockLinks: { enabled: false }, blockWords: { enabled: false } });
  // Skips the frames that came from the injected messages and the giveaway, which this test
  // doesn't compare.
  seen = page.of('chat').length;
});

test('nobody has the bot call a command that is the streamer’s alone', async () => {
  const hug = customCommand({ name: '!hug', response: '{user} hugs {args}', cooldownSec: 0 })!;
  app.store.updateSettings({ sendaroBot: { customCommands: [hug] } });
  // With 'anywhere' the command counts in the middle of a line too, so the bot's 'Troll hugs
  // !endstream' would match, and it is written from the broadcaster's account.
  const params = { command: '!endstream', matchMode: 'anywhere' };
  const triggers = [{ id: 't', type: 'chat_command', params, permission: 'broadcaster' }];
  const end = { id: 'end', name: 'End', triggers, events: [{ id: 's', type: 'log', text: 'over' }] };
  await app.request('POST /api/settings', { actions: { enabled: true, items: [end] } } as object);
  const runs = async () => (await app.request('GET /api/actions/history')).history.length;
  // Earlier tests have left runs in the history, so only the difference tells.
  const before = await runs();
  kick.chat.say({ user: 'Troll', text: '!hug !endstream' });
  kick.chat.say({ user: 'Troll', text: 'Troll hugs !endstream' });
  await shows('Troll: !hug !endstream', 'Troll: Troll hugs !endstream', 'Streamer: Troll hugs !endstream');
  kick.chat.say({ user: 'Streamer', badges: ['broadcaster'], text: '!endstream' });
  await shows('Streamer: !endstream');
  // Four lines contained the command, and only the one that the streamer typed may start the
  // action.
  await expect.poll(runs).toBe(before + 1);
});

test('a model takes off what the rules let pass, and its failures never look like a clean line', async () => {
  await moderate({ blockLinks: { enabled: false }, ai: { enabled: true, apiKey: 'key', action: 'ban' } });
  // Makes the model's answers less tidy, with words ahead of the verdict. The ban below has to
  // come about all the same.
  model.state.withoutSchema.add('claude-haiku-4-5');
  model.state.chatter = 'Here you are: ';
  for (const text of ['hello', '!so', '! what an idiot']) twitch.chat({ user: 'Troll', text });
  await expect.poll(log).toMatchObject([
    {
      user: 'Troll',
      rule: 'ai',
      action: 'ban',
      text: '! what an idiot',
      aiCategory: 'harassment',
      ok: true,
    },
  ]);
  // '!so' is a command and isn't sent to the model. '! what an idiot' only begins like one, and is
  // judged.
  expect(model.requests.filter(({ body }) => JSON.stringify(body).includes('!so'))).toEqual([]);
  // Unlike the rules, the model doesn't hold a line back: the insult is shown first, and the
  // answer to it follows.
  await shows(
    'Troll: hello',
    'Troll: !so',
    'Troll: ! what an idiot',
    "Streamer: @Troll that's not allowed here.",
  );

  // What comes while four answers are out is never judged.
  model.requests.length = 0;
  // Holds every answer back until it is resolved. Of six lines four are asked about, and the other
  // two are shown without a verdict.
  const answers = Promise.withResolvers<void>();
  model.trouble('/v1/messages', { until: answers.promise });
  for (let line = 0; line < 6; line++) twitch.chat({ user: 'Ann', text: `hi ${line}` });
  await shows(...Array.from({ length: 6 }, (_, index) => `Ann: hi ${index}`));
  await expect.poll(() => model.requests.length).toBe(4);
  // Lifted before the answers are let go, so requests from here on aren't held.
  model.trouble('/v1/messages', null);
  answers.resolve();

  const test = () => app.request('POST /api/automod/ai-test', { text: 'idiot' });
  expect(await test()).toEqual({ flagged: true, category: 'harassment', reason: 'It says "idiot".' });
  model.state.chatter = '';
  expect(await app.request('POST /api/bot/automod/ai-replay', { onlyHits: true })).toMatchObject({
    state: 'ok',
    source: 'buffer',
    triggered: 1,
    results: [{ user: 'troll', text: '! what an idiot', state: 'triggered', category: 'harassment' }],
  });
  // With a wrong key both ways of trying the model must return the error. A result without hits
  // would look as if the lines were fine.
  await moderate({ ai: { apiKey: 'wrong' } });
  expect(await test()).toEqual({ error: 'invalid x-api-key' });
  expect(await app.request('POST /api/bot/automod/ai-replay')).toEqual({
    state: 'error',
    error: 'invalid x-api-key',
  });
  await moderate({ ai: { enabled: false } });
});

test('a raid is thanked for whatever Twitch says to the shoutout, and ads are announced', async () => {
  const raid = { autoShoutout: true, autoAdSnooze: true, shoutoutTemplate: '{value} of @{user}, welcome!' };
  await app.request('POST /api/settings', { sendaroBot: { raid } });
  await app.request('POST /api/chat-events/clear');
  // Twitch refuses the shoutout, and the thanks in the chat must go out regardless.
  twitch.trouble('/helix/chat/shoutouts', { status: 429 });
  twitch.raid('Raider', 12);
  const asked = () => app.request('GET /api/chat-events/log').then(({ entries }) => entries);
  await expect.poll(asked).toHaveLength(3);
  // The three entries may come in any order, so they are sorted by text: '12 of', 'Delay',
  // 'Shoutout'. The 12 is the size of the raid, filled in for {value}.
  expect((await asked()).toSorted((a, b) => a.text.localeCompare(b.text))).toMatchObject([
    { text: '12 of @Raider, welcome!', ok: true },
    { text: 'Delay the next ad', ok: true, user: 'raider' },
    {
      text: 'Shoutout for @raider',
      ok: false,
      error: expect.stringContaining('one shoutout every 2 minutes'),
    },
  ]);

  twitch.act('channel.ad_break.begin', 'Streamer', { duration_seconds: 90 });
  await expect.poll(() => page.of('chat').at(-1)?.message.text).toContain('ad break (up to 90 seconds)');
  // The lines of the raid weren't compared through `shows`, so they are skipped here.
  seen = page.of('chat').length;
});

test('the shield locks the chat down, and gives back what was set before', async () => {
  // The settings that have to be back at the end: slow mode at 7 seconds, and open to people who
  // don't follow.
  twitch.state.chatSettings = { slow_mode: true, slow_mode_wait_time: 7, follower_mode: false };
  // Clearing the chat fails on purpose. The other steps must still be taken, and the answer must
  // name the one that failed.
  twitch.trouble('/helix/moderation/chat', { status: 500 });
  await app.request('POST /api/settings', { shieldMode: { clearChat: true, slowSeconds: 1 } });
  const set = (enabled: boolean) => app.request('POST /api/shield', { enabled });
  // Two switches at the same moment, as from a double click, must give the same answer.
  const answers = await Promise.all([set(true), set(true)]);
  expect(answers).toEqual(Array(2).fill({ ok: true, active: true, failed: ['clear chat'] }));
  expect(twitch.requests.filter(({ method }) => method === 'PATCH')).toHaveLength(2);
  // The follower time is in minutes: 10,080 are seven days. The one second asked for has become
  // three, the shortest slow mode that Twitch takes.
  expect(twitch.state.chatSettings).toMatchObject({
    follower_mode: true,
    follower_mode_duration: 10_080,
    slow_mode_wait_time: 3,
  });
  expect(await app.request('GET /api/shield')).toMatchObject({ active: true, config: { subOnly: false } });
  expect(await set(false)).toEqual({ ok: true, active: false, failed: [] });
  // The 7 seconds are back, not the shield's 3. So the second switch above hasn't saved the
  // shield's own settings as those from before.
  expect(twitch.state.chatSettings).toMatchObject({
    follower_mode: false,
    slow_mode: true,
    slow_mode_wait_time: 7,
    emote_mode: false,
  });
  // One frame for on and one for off: the doubled switch is told to the page once.
  expect(page.of('shieldMode')).toHaveLength(2);
  twitch.trouble('/helix/moderation/chat', null);
});

test('by hand, a moderator’s click goes to the platform, and each refusal says why', async () => {
  // The first argument names the route and the last is the path really called. A `platform` in the
  // body replaces Twitch.
  const click = (action: string, body: object) =>
    app.request('POST /api/mod/:action', { platform: 'twitch', ...body }, `/api/mod/${action}`);
  expect(await click('Ban', { userId: '7', reason: 'spam' })).toEqual({ ok: true });
  // The app asks Twitch for other things meanwhile.
  const bans = twitch.requests.filter(({ path }) => path === '/helix/moderation/bans');
  expect(bans.at(-1)?.body).toEqual({ data: { user_id: '7', reason: 'spam' } });
  expect(await click('delete', {})).toEqual({ error: 'messageId required' });
  expect(await click('warn', {})).toEqual({ error: 'unknown action: warn' });
  expect(await click('delete', { platform: 'facebook' })).toEqual({
    error: 'Facebook only lets approved business apps moderate live comments.',
  });
  expect(await click('ban', { platform: 'youtube' })).toEqual({
    error: "YouTube isn't connected. Connect it in Platforms.",
    detail: 'YouTube not connected',
  });
  expect(await click('ban', { platform: '' })).toEqual({ error: 'platform required' });

  const send = (platform: string) => app.request('POST /api/chat-events/send', { platform, text: ' hi ' });
  expect(await send('tiktok')).toMatchObject({ ok: false, unsupported: true });
  // The platform's name is taken with a capital as well, and ' hi ' reaches the chat without its
  // blanks.
  expect(await send('Twitch')).toEqual({ ok: true });
  await shows('Streamer: hi');
});

test('the rules can be tried on a line and on the last minutes, with nobody moderated', async () => {
  // The caps rule is set while moderation as a whole is off. So the line is shown, and the replay
  // tells what the rule would have done, marked with `off`.
  await moderate({ enabled: false, blockCaps: { enabled: true } });
  twitch.chat({ user: 'Loud', text: 'WHAT A GREAT STREAM' });
  await shows('Loud: WHAT A GREAT STREAM');
  const rule = { rule: 'excessive caps', ruleKey: 'caps', action: 'delete', timeoutSec: 60 };
  expect(await app.request('POST /api/bot/automod/replay', {})).toMatchObject({
    off: true,
    triggered: 1,
    results: [{ user: 'loud', text: 'WHAT A GREAT STREAM', state: 'triggered', ...rule }],
  });
  await moderate({ blockCaps: { enabled: false }, blockRepeat: { enabled: true } });
  // A word doubled within one line is no repeat: the rule compares a viewer's lines with each
  // other.
  twitch.chat({ user: 'Parrot', text: 'hello hello' });
  await shows('Parrot: hello hello');
  // Only who has said the same twice in a row, some tests ago.
  const { results } = await app.request('POST /api/bot/automod/replay', {});
  // Spam wrote 'good.xyz' twice in the first test. The second was refused then, so the replay
  // covers refused lines too. Troll's doubled '!say hello' doesn't count, being a command.
  expect(results.map(({ user }) => user)).toEqual(['spam']);
  await moderate({ enabled: false, blockRepeat: { enabled: false }, blockCaps: { enabled: true } });
  const onLine = (body: object) => app.request('POST /api/bot/automod/test', { text: 'bad.xyz', ...body });
  // Only the caps rule is on, so the link counts as clean. The next call brings a link rule along
  // in its body, and the same line is caught.
  expect(await onLine({})).toEqual({ state: 'clean', off: true });
  const autoMod = { blockLinks: { enabled: true } };
  expect(await onLine({ autoMod })).toMatchObject({ state: 'triggered', ruleKey: 'links' });
  expect(await onLine({ autoMod, role: 'MOD' })).toEqual({ state: 'exempt', permitRole: 'sub', off: true });
  // Twitch's lines don't tell who follows, and Kick's do.
  const forOthers = { autoMod: { ...autoMod, permitRole: 'follower' } };
  // When followers are spared and no role is given, a Twitch line gets the benefit of the doubt.
  // On Kick the same line is caught unless the role says follower.
  expect(await onLine(forOthers)).toMatchObject({ state: 'exempt' });
  expect(await onLine({ ...forOthers, platform: 'kick' })).toMatchObject({ state: 'triggered' });
  expect(await onLine({ ...forOthers, platform: 'kick', role: 'follower' })).toMatchObject({
    state: 'exempt',
  });
  // Neither the shown lines nor any of the trials may leave an entry.
  expect(await log()).toEqual([]);
});

test('a giveaway is drawn from those who typed the word, and a timer posts at once', async () => {
  const timers = [{ id: 't1', messages: ['Follow me, {channel} fans'] }];
  await app.request('POST /api/settings', { sendaroBot: { timers, autoMod: { enabled: false } } } as object);
  expect(await app.request('POST /api/bot/timers/fire', { id: 't1' })).toEqual({ ok: true });
  // The line comes twice because Twitch and Kick are both connected.
  await shows(...Array(2).fill('Streamer: Follow me, streamer fans'));

  const rules = { keyword: 'Me!', platforms: { kick: false } };
  const { announced } = await app.request('POST /api/bot/giveaway/open', rules);
  expect(announced).toEqual([{ platform: 'twitch', ok: true, error: '' }]);
  kick.chat.say({ user: 'Bob', text: 'me!' });
  twitch.chat({ user: 'Ann', text: 'me!' });
  // The opening, Bob's line and Ann's make three. They come from two platforms in no fixed order,
  // so they are counted and not compared.
  seen += 3;
  await page.got('chat', seen);
  // Both typed the word, and its capital doesn't matter. Bob did so on Kick, which this giveaway
  // leaves out, so he is counted as not eligible.
  await expect.poll(() => app.request('GET /api/bot/giveaway')).toMatchObject({ count: 1, notEligible: 1 });
  await app.request('POST /api/bot/giveaway/close');
  expect(await app.request('POST /api/bot/giveaway/draw', { reveal: true })).toMatchObject({
    ok: true,
    winner: 'Ann',
    revealed: false,
    remaining: 0,
  });
  await shows('Streamer: 🎉 Winner: @Ann! Congrats!');
  expect(await app.request('GET /api/bot/giveaway')).toMatchObject({ open: false, lastWinner: 'Ann' });
});

test('a pardon reaches who has only had lines taken down, and no warning says a name that the filters know', async () => {
  const words = { enabled: true, words: 'damn' };
  await moderate({ blockLinks: { enabled: true }, blockWords: words, escalation: { enabled: true } });
  twitch.chat({ user: 'Dan', text: 'bad.xyz' });
  await shows('Streamer: @Dan warning (1): no links here.');
  twitch.chat({ user: 'Mo', text: '!pardon @dan', fields: MODERATOR });
  await shows('Mo: !pardon @dan', "Streamer: @dan's offense count was reset.");
  twitch.chat({ user: 'DamnYou', text: 'bad.xyz' });
  // Dan's entry comes first, then the one for DamnYou, whose link was taken down as well.
  await expect.poll(log).toMatchObject([{ offense: 1 }, { user: 'DamnYou', ok: true }]);
  twitch.chat({ user: 'Dan', text: 'worse.xyz' });
  // Again the first warning and not the second, so the pardon has reset the count. It is also the
  // only new line: a warning to DamnYou, whose name contains a listed word, would have shown up
  // before it.
  await shows('Streamer: @Dan warning (1): no links here.');
  await moderate({ blockWords: { enabled: false }, escalation: { enabled: false } });
});
