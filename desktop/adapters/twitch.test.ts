/*
 * Runs the real Twitch adapter and sign-in code against a test service that records requests, so
 * the tests judge what would reach Twitch. The relay, the status light and the extra accounts are
 * small fakes. The store and the fakes are rebuilt before each test, and the adapter reads them at
 * each call, so a test changes them between two sends to move the adapter to another path.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startTwitch, type Twitch } from '../../test/services/twitch.ts';
import { createTwitchAuth } from '../connectors/twitchAuth.ts';
import type { Store } from '../store/index.ts';
import { createTwitchAdapter } from './twitch.ts';

let twitch: Twitch;
let store: Pick<Store, 'twitchAuth' | 'twitchBotAuth' | 'settings' | 'connections'>;
/** What the bot's status light was told. */
let health: unknown[];
/**
 * With `error` set, posting throws before it records, so `posted` holds only lines that the relay
 * took.
 */
let relay: { configured: boolean; error?: string; posted: unknown[] };

beforeEach(async () => {
  twitch = await startTwitch();
  const { me, userOf, tokens } = twitch.state;
  const bot = userOf('OwnBot');
  // The service knows this key from the start, but the store has no tokens for the bot until a
  // test puts them there.
  tokens.set('bot-account', { user: bot, clientId: 'client', scopes: [] });
  tokens.set('second', { user: userOf('Second'), clientId: 'the service', scopes: [] });
  store = {
    twitchAuth: { clientId: '', tokens: { access_token: 'key' }, user: { ...me, user_id: me.id } },
    twitchBotAuth: { tokens: null, user: { ...bot, user_id: bot.id } },
    settings: { sendaroBot: { account: 'bot' } },
  } as never;
  health = [];
  relay = { configured: true, posted: [] };
});
afterEach(() => twitch.stop());

/**
 * One id serves as both client ids; an empty one stands for an app that isn't configured.
 */
const start = (clientId = 'client') =>
  createTwitchAdapter({
    store,
    clientId: () => clientId,
    ownClientId: () => clientId,
    auth: createTwitchAuth({ addresses: twitch.services }),
    relay: {
      configured: () => relay.configured,
      async post(...sent) {
        if (relay.error) throw new Error(relay.error);
        relay.posted.push(sent);
      },
    },
    botHealth: { success: () => void health.push('ok'), failure: reason => void health.push(reason) },
    // Three outcomes: a sign-in that fails throws, an unknown id gives null, and 'second' gives a
    // key of its own.
    async extraAccount(id) {
      if (id === 'broken') throw new Error('no working sign-in for Second right now');
      if (id !== 'second') return null;
      return { token: 'second', accountId: twitch.state.userOf('Second').id, clientId: 'the service' };
    },
    t: (text, { name = '' } = {}) => text.replace('{name}', String(name)),
  });

/** By whom a line was posted in which channel. */
const lines = () =>
  twitch.requests
    .filter(({ path }) => path === '/helix/chat/messages')
    .map(({ body }) => body as { broadcaster_id: string; sender_id: string })
    .map(({ broadcaster_id, sender_id }) =>
      [sender_id, broadcaster_id]
        .map(id => twitch.state.users.find(user => user.id === id)?.login)
        .join(' in '),
    );

test('posts as whoever is chosen, and as the next best when the shared bot fails', async () => {
  const adapter = start();
  const { sendChat } = adapter as Required<typeof adapter>;
  const { me } = twitch.state;
  await sendChat('hi', {});
  expect(relay.posted).toEqual([[me.id, 'key', 'hi']]);
  await sendChat('hi', { account: 'broadcaster' });
  relay.error = 'relay 500';
  // An unknown choice is tried through the relay like the shared bot, and when that fails the
  // streamer posts the line.
  await sendChat('hi', { account: 'anyone' as never });
  store.twitchBotAuth.tokens = { access_token: 'bot-account' };
  relay.configured = false;
  await sendChat('hi', {});
  await sendChat('hi', { channelId: 'second', account: 'broadcaster' });
  expect(lines()).toEqual([
    'streamer in streamer',
    'streamer in streamer',
    'ownbot in streamer',
    'second in second',
  ]);
  // Five sends leave six entries, because the third notes the relay's failure and then the success
  // of the streamer's own post.
  expect(health).toEqual(['ok', 'ok', 'relay 500', 'ok', 'ok', 'ok']);

  // An account without a key never speaks in the first channel.
  await expect(sendChat('hi', { channelId: 'broken' })).rejects.toThrow('no working sign-in for Second');
  await expect(start('').sendChat!('hi', {})).rejects.toThrow('Twitch client ID is not configured');
  store.twitchAuth.tokens = null;
  await expect(sendChat('hi', {})).rejects.toThrow('Twitch is not connected');
  // None of the three rejected sends reached the chat.
  expect(lines()).toHaveLength(4);
  expect(adapter.sendBlocked!({})).toMatch(/^Twitch isn't signed in/);
  expect(adapter.sendBlocked!({ channelId: 'second' })).toBe('');
});

test('moderates within what Twitch allows, and says why it could not', async () => {
  const mod = start().mod as Required<NonNullable<ReturnType<typeof start>['mod']>>;
  const acting = await mod.prepare('ban', {});
  // Reads the newest request when called, so the action has to be awaited first.
  const last = () => {
    const { method, path, query, body } = twitch.requests.at(-1)!;
    return [method, path.replace('/helix', ''), Object.fromEntries(query), body];
  };
  const { id } = twitch.state.me;
  const here = { broadcaster_id: id, moderator_id: id };

  // Asked and sent seconds: 0 becomes 600, 30 stays, and 2,000,000 is capped at 1,209,600, which
  // is 14 days.
  const durations = [
    [0, 600],
    [30, 30],
    [2_000_000, 1_209_600],
  ] as const;
  for (const [durationSec, duration] of durations) {
    await mod.timeout({ userId: '7', durationSec }, acting);
    expect(last()).toEqual(['POST', '/moderation/bans', here, { data: { user_id: '7', duration } }]);
  }
  await mod.ban({ userId: '7', reason: 'x'.repeat(700) }, acting);
  expect(last()[3]).toEqual({ data: { user_id: '7', reason: 'x'.repeat(500) } });
  await mod.unban({ userId: '7' }, acting);
  expect(last().slice(0, 3)).toEqual(['DELETE', '/moderation/bans', { ...here, user_id: '7' }]);
  // Left unescaped, the & would split the query and the id would arrive as 'a'.
  await mod.deleteMessage({ messageId: 'a&b' }, acting);
  expect(last().slice(0, 3)).toEqual(['DELETE', '/moderation/chat', { ...here, message_id: 'a&b' }]);
  const second = await mod.prepare('ban', { channelId: 'second' });
  await mod.ban({ userId: '7' }, second);
  // The ban names no channel itself; it takes the one given to `prepare`.
  expect(last()[2]).toMatchObject({ broadcaster_id: twitch.state.userOf('Second').id });

  // Counted beforehand to prove that a missing id is refused without asking Twitch.
  const asked = twitch.requests.length;
  // Twitch would take it for the whole chat.
  await expect(mod.deleteMessage({}, acting)).rejects.toMatchObject({ status: 400, logMessage: null });
  await expect(mod.ban({}, acting)).rejects.toMatchObject({ message: 'userId required', logMessage: null });
  expect(twitch.requests).toHaveLength(asked);

  // Each row holds the answer, the error's message and its log message. Without a body the message
  // falls back to 'ban failed' and the log message is empty, not null.
  const refusals = [
    [{ status: 400, body: { message: 'already banned' } }, 'already banned', 'already banned'],
    [{ status: 403 }, 'ban failed', ''],
  ] as const;
  for (const [answer, message, logMessage] of refusals) {
    twitch.answer('POST /helix/moderation/bans', () => answer);
    const refused = mod.ban({ userId: '7' }, acting);
    await expect(refused).rejects.toMatchObject({ status: answer.status, message, logMessage });
  }
  store.twitchAuth.tokens = null;
  await expect(mod.prepare('ban', {})).rejects.toMatchObject({
    status: 401,
    message: 'Twitch not connected',
  });
  // `afterEach` stops the service again, so `stop` has to bear a second call.
  await twitch.stop();
  // `acting` was prepared while signed in, so this fails with 500 at the stopped service and not
  // with 401.
  await expect(mod.ban({ userId: '7' }, acting)).rejects.toMatchObject({ status: 500, logMessage: null });
});
