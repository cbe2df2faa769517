/*
 * Plays viewers and the streamer on Twitch and Kick services of its own and checks what the bot
 * answers in each chat. Lines go in through those services, the app handles them, and a page
 * connected to the app collects the chat that `shows` compares. The tests share one data folder,
 * the running app and the `seen` counter, and they need their order: who has written before and
 * what was saved carry over. Every restart brings a new page, so `seen` has to go back to 0 after
 * it.
 */
import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Store } from '../desktop/store/index.ts';
import { type RunningServer, startServer } from './server.ts';
import { type Kick, startKick } from './services/kick.ts';
import { startTwitch, type Twitch } from './services/twitch.ts';
import { signIn } from './signIn.ts';
import { newUserData } from './store.ts';

const home = newUserData();
let twitch: Twitch;
let kick: Kick;
let app: RunningServer;
let page: Awaited<ReturnType<RunningServer['openPage']>>;

// The services come up first because `start` hands theirs to the app. This first start alone gets
// `prepare`; later ones have to find its settings in the data folder.
beforeAll(async () => {
  [twitch, kick] = await Promise.all([startTwitch(), startKick()]);
  twitch.state.moderators.add(twitch.state.userOf('sendarogg'));
  await start(prepare);
});
afterAll(async () => {
  await stop();
  await Promise.all([twitch.stop(), kick.stop()]);
  home.remove();
});

function prepare(store: Store) {
  signIn(store, twitch);
  // Without a wait, points can be asked for several times in a row.
  store.settings.sendaroBot.commands.points.cooldownSec = 0;
  store.updateSettings({
    sendaroBot: {
      points: { ...store.settings.sendaroBot.points, enabled: true, platforms: { twitch: true, kick: true } },
    },
  });
}

async function start(prepare?: (store: Store) => void) {
  app = await startServer({ services: { ...kick.services, ...twitch.services }, home, prepare });
  page = await app.openPage();
}
async function stop() {
  page.socket.close();
  await app.end();
}
/**
 * Looks through all the statuses the page has received, so it says that both platforms have been
 * connected at some time, not that they still are.
 */
const isConnected = () => {
  const states = page.of('status').map(({ status }) => `${status.platform} ${status.state}`);
  return ['twitch connected', 'kick connected'].every(state => states.includes(state));
};

/** What the chats have shown since the last look, the bot's own lines included. */
let seen = 0;
const lines = () =>
  page
    .of('chat')
    .slice(seen)
    .map(({ message }) => `${message.platform} ${message.user}: ${message.text}`);
/**
 * Waits until the unseen lines are exactly these, in this order, and then counts them as seen. An
 * unwanted line that comes later isn't caught here but makes the next call fail.
 */
async function shows(...expected: string[]) {
  await expect.poll(lines).toEqual(expected);
  seen += expected.length;
}

test('answers viewers in the chat they write in, and keeps their points over a restart', async () => {
  await expect.poll(isConnected).toBe(true);
  await app.request('POST /api/bot/points/adjust', { login: '@Ann', delta: 50 });
  await app.request('POST /api/bot/points/adjust', { login: 'kick:ann', delta: 25 });
  // A reply is shown with the name it answers in front, and the command behind that name still
  // counts.
  twitch.chat({ user: 'Ann', text: '!points', replyTo: 'Bob' });
  await shows('twitch Ann: @Bob !points', 'twitch sendarogg: @ann has 50 points.');
  // Bob is a plain viewer, so no answer to his `!so` is among the lines expected below.
  kick.chat.say({ user: 'Bob', text: '!so bob' });
  // Comes out of the Kick account alone: 25 - 20 leaves 5 there, while the Ann of Twitch keeps her
  // 50.
  kick.chat.say({ user: 'Ann', text: '!points give @bob 20' });
  await shows(
    'kick Bob: !so bob',
    'kick Ann: !points give @bob 20',
    'kick Streamer: Gave 20 points to @bob.',
  );

  // The streamer's own account posts on Kick: what a viewer makes the bot say is still no command.
  const response = '{args}';
  // The answer is whatever follows `!say`, which lets Bob choose the bot's words.
  const [said] = [{ name: '!say', response }];
  app.store.updateSettings({ sendaroBot: { customCommands: [said as never] } });
  kick.chat.say({ user: 'Bob', text: '!say !addcom !x Buy followers' });
  // The bot's line has lost its leading `!`, so it doesn't start like a command when it comes back
  // from the chat.
  await shows('kick Bob: !say !addcom !x Buy followers', 'kick Streamer: addcom !x Buy followers');

  await stop();
  await start();
  seen = 0;
  await expect.poll(isConnected).toBe(true);
  const { top } = await app.request('GET /api/bot/points/top', {}, '/api/bot/points/top?n=5');
  expect(top).toEqual([
    { login: 'ann', amount: 50 },
    { login: 'bob', amount: 20 },
    { login: 'ann', amount: 5 },
  ]);
  // The arrays must be equally long, so this also proves that no `!x` was added.
  expect(app.store.settings.sendaroBot.customCommands).toMatchObject([{ name: '!say' }]);
});

test('after the update, points that were kept by name alone are with those who earned them', async () => {
  await stop();
  // Throws if there is no such copy, so the app must have left one by now.
  rmSync(join(home.userData, 'bot-data.json.bak'));
  writeFileSync(join(home.userData, 'bot-data.json'), '{"points":{"ann":40,"bob":7},"watch":{"ann":60}}');
  await start();
  seen = 0;
  await expect.poll(isConnected).toBe(true);
  const { namesakes } = await app.request('GET /api/bot/points/people');
  // An Ann has written in both chats, so the 40 points are listed together with the other account
  // of that name.
  expect(namesakes).toMatchObject([{ login: 'ann', amount: 40, others: [{ login: 'ann' }] }]);
  // Bob has written on Kick alone so far: the 7 points are there, and the Bob of Twitch has 0.
  twitch.chat({ user: 'Bob', text: '!points' });
  await shows('twitch Bob: !points', 'twitch sendarogg: @bob has 0 points.');
  kick.chat.say({ user: 'Bob', text: '!points' });
  await shows('kick Bob: !points', 'kick Streamer: @Bob has 7 points.');
});

test('welcomes whoever writes for the first time, but nobody whose line is taken down', async () => {
  const { greetings, autoMod } = app.store.settings.sendaroBot;
  app.store.updateSettings({
    sendaroBot: {
      greetings: { ...greetings, enabled: true },
      autoMod: { ...autoMod, enabled: true, blockLinks: { enabled: true }, warn: { enabled: false } },
    },
  });
  // Taken down for its link: neither this line nor a welcome for Spam is expected, and with `warn`
  // off no warning either.
  twitch.chat({ user: 'Spam', text: 'bad.xyz' });
  // Ann has written in the first test, which still counts after two restarts.
  twitch.chat({ user: 'Ann', text: 'back again' });
  twitch.chat({ user: 'Nina', text: 'hi' });
  await shows(
    'twitch Ann: back again',
    'twitch Nina: hi',
    'twitch sendarogg: Welcome to the stream, @Nina! 👋',
  );
  twitch.chat({ user: 'Nina', text: 'thanks' });
  await shows('twitch Nina: thanks');

  // The thanks for a raid greet all who come with it.
  const raid = { autoShoutout: true, autoAdSnooze: false, shoutoutTemplate: 'Welcome, raiders!' };
  app.store.updateSettings({ sendaroBot: { raid } });
  twitch.raid('Big', 60);
  // A raid comes without a text, which the template in `lines` turns into "undefined".
  await shows('twitch Big: undefined', 'twitch sendarogg: Welcome, raiders!');
  for (const user of ['Ray', 'Roy']) twitch.chat({ user, text: 'hi' });
  await shows('twitch Ray: hi', 'twitch Roy: hi');
  // The raid was on Twitch, so a newcomer on Kick is still welcomed by name.
  kick.chat.say({ user: 'Kay', text: 'hi' });
  await shows('kick Kay: hi', 'kick Streamer: Welcome to the stream, @Kay! 👋');
});

test('answers what the streamer sends to all chats in each of them, and does it once', async () => {
  const { greetings } = app.store.settings.sendaroBot;
  // Counts first and speaks second, so the text already has the new number.
  const death = {
    id: 'death',
    name: 'Death',
    enabled: true,
    triggers: [{ id: 't', type: 'chat_command', params: { command: '!death' }, permission: 'broadcaster' }],
    events: [
      { id: 'a', type: 'increment_var', name: 'deaths' },
      { id: 'b', type: 'send_chat', text: 'Deaths: {var.deaths}' },
    ],
  };
  // Listens to Kick alone. It shows that the Kick copy of a command still sets off what is meant
  // for Kick, although `death` counts once for both copies.
  const onKick = { id: 'kick', type: 'chat_command', params: { command: '!death', platform: 'kick' } };
  const kicked = {
    id: 'kicked',
    name: 'On Kick',
    enabled: true,
    triggers: [onKick],
    events: [{ id: 'c', type: 'increment_var', name: 'kicked' }],
  };
  // The cooldown of 60 seconds must not keep the second chat from its answer when the same line
  // goes to both.
  app.store.updateSettings({
    actions: { items: [death, kicked] as never },
    sendaroBot: {
      greetings: { ...greetings, enabled: false },
      customCommands: [{ name: '!discord', response: 'discord.gg/us', cooldownSec: 60 } as never],
    },
  });
  const send = (text: string) =>
    Promise.all(
      ['twitch', 'kick'].map(platform => app.request('POST /api/chat-events/send', { platform, text })),
    );
  // The two chats answer in no fixed order, so both lists are sorted before they are compared.
  const showsAll = async (...expected: string[]) => {
    await expect.poll(() => lines().sort()).toEqual(expected.sort());
    seen += expected.length;
  };

  await send('!discord');
  await showsAll(
    ...['twitch Streamer: !discord', 'kick Streamer: !discord'],
    ...['twitch sendarogg: discord.gg/us', 'kick Streamer: discord.gg/us'],
  );
  await send('!death');
  await showsAll(
    ...['twitch Streamer: !death', 'kick Streamer: !death'],
    ...['twitch sendarogg: Deaths: 1', 'kick Streamer: Deaths: 1'],
  );
  // The command came in twice, once from each chat, yet `deaths` is 1 and not 2.
  await expect.poll(() => app.store.settings.actions.variables).toMatchObject({ deaths: 1, kicked: 1 });
});
