/*
 * Runs the shared Twitch bot against a pretend Twitch that is started anew for each test, and
 * checks how it joins, reconnects and renews its key. `startBot` returns the list that the
 * user-token callbacks write to, while `present` and `asked` read the pretend server's side.
 * Console output is gathered in `log`, so the tests can also check what is and isn't printed.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startTwitch, type Twitch } from '../../test/services/twitch.ts';
import { createTwitchBotIrc } from './twitchBotIrc.ts';

const TOKEN = '/bot/irc-token';
let twitch: Twitch;
let stop: () => void;
const log: string[] = [];
beforeEach(async () => {
  log.length = 0;
  for (const method of ['log', 'warn'] as const) {
    vi.spyOn(console, method).mockImplementation((...words) => void log.push(words.join(' ')));
  }
  twitch = await startTwitch();
});
afterEach(async () => {
  stop();
  await twitch.stop();
});

function startBot({ userToken = 'key', tokenRefreshMs = 60_000 } = {}) {
  const said: string[] = [];
  const bot = createTwitchBotIrc({
    addresses: twitch.services,
    times: { tokenRefreshMs, reconnectMinMs: 20, reconnectMaxMs: 100 },
  });
  stop = bot.stop;
  bot.start({
    relay: `${twitch.services.relay}/`,
    channelLogin: 'Streamer',
    channelId: '100',
    getUserToken: () => userToken,
    onUserTokenRejected: () => said.push('rejected'),
    onUserTokenAccepted: () => said.push('accepted'),
  });
  return said;
}
/**
 * The server's member list is asked, not the bot, so this turns true only once the join has
 * arrived there.
 */
const present = () => twitch.irc.members.has('sendarogg');
const asked = () => twitch.requests.filter(({ path }) => path === TOKEN).length;

test('the shared bot sits in the chat, answers pings, and stays whatever viewers write', async () => {
  const said = startBot();
  await expect.poll(present).toBe(true);
  twitch.irc.say('Troll', 'Login authentication failed');
  twitch.irc.tell('PING :tmi.twitch.tv');
  await expect.poll(() => twitch.received).toContain('PONG :tmi.twitch.tv');
  expect(twitch.received).toContain('JOIN #streamer');
  expect(said).toEqual(['accepted']);
  expect(log.join()).not.toContain('bot-key');

  // An hour later.
  for (const socket of twitch.sockets) socket.terminate();
  // The first "joined" line is from the start and the second from the reconnect after the sockets
  // were cut.
  await expect.poll(() => log.filter(line => line.includes('joined')).length).toBe(2);
  // Still one request: the reconnect goes on with the key it already had.
  expect(asked()).toBe(1);
});

test('a key that Twitch refuses is fetched anew', async () => {
  twitch.state.bot.token = 'old';
  twitch.answer(`POST ${TOKEN}`, () => {
    // Copied before the state changes, so the first answer still carries "old" and the second one
    // "new".
    const body = { ...twitch.state.bot };
    twitch.state.bot.token = 'new';
    return { body };
  });
  startBot();
  await expect.poll(present).toBe(true);
  expect(asked()).toBe(2);
});

test('a relay in trouble is asked again, a refused streamer only after an hour', async () => {
  twitch.trouble(TOKEN, { status: 500 });
  startBot();
  await expect.poll(asked).toBeGreaterThan(2);
  twitch.trouble(TOKEN, null);
  await expect.poll(present).toBe(true);
  // The next `startBot` overwrites `stop`, so the clean-up after the test would no longer reach
  // this first bot.
  stop();

  log.length = 0;
  twitch.state.tokens.clear();
  const said = startBot({ tokenRefreshMs: 150 });
  const before = asked();
  await expect.poll(asked).toBeGreaterThan(before + 1);
  // At least two more requests have gone out by now, yet the refusal was told only once.
  expect(said).toEqual(['rejected']);
  expect(log.join()).not.toContain('reconnect in');
  const { me } = twitch.state;
  twitch.state.tokens.set('key', { user: me, clientId: 'client', scopes: [] });
  await expect.poll(present).toBe(true);
  expect(said.slice(0, 2)).toEqual(['rejected', 'accepted']);
});
