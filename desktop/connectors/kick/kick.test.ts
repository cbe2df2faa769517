/*
 * Runs the whole Kick reader against a Kick service that is started afresh for each test, and
 * checks some of its parts on their own: records, doubled and received subs, pictures. The setup
 * builds a chat with very short waits; `connect` then collects what arrives in `got` and
 * `statuses`. Tests steer `kick`, wait with `until` for the outcome and compare those lists. One
 * that needs other waits puts its own reader into `chat`, which the teardown ends before the
 * service stops.
 */
import { setImmediate as nextTurn } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { ChatMessage, ConnectionStatus } from '#shared/records.ts';
import { t } from '../../../src/i18n/node.ts';
import { keeperIn, saveAll } from '../../../test/keeper.ts';
import { type Kick, startKick } from '../../../test/services/kick.ts';
import { newUserData } from '../../../test/store.ts';
import { until } from '../../../test/until.ts';
import { recordOf } from './events.ts';
import {
  createKickChat,
  createKickSite,
  createKnownChannels,
  type KickChat,
  type KickSiteChannel,
} from './index.ts';
import { createPictures } from './pictures.ts';
import { createReceivedSubs } from './receivedSubs.ts';
import { createRepeatedSubs } from './repeatedSubs.ts';

let kick: Kick;
let home: ReturnType<typeof newUserData>;
let knownChannels: ReturnType<typeof createKnownChannels>;
let chat: KickChat;
/**
 * The reconnect that the reader handed to `onWake`, or null while no channel is read. Calling it
 * plays a wake-up of the PC.
 */
let wake: (() => void) | null;
let named: boolean;
let streamNews: number;
let got: ChatMessage[];
let statuses: ConnectionStatus[];

beforeEach(async () => {
  kick = await startKick();
  home = newUserData();
  knownChannels = createKnownChannels(keeperIn(home.userData));
  named = false;
  streamNews = 0;
  wake = null;
  got = [];
  statuses = [];
  // These values are laid over `TIMES`; whatever isn't named keeps its real length, so a
  // subscription from the channel feed would still wait 3 seconds here. With `followersMs` at 20,
  // the channel is also looked up again and again in the background, which adds to the counted
  // requests.
  chat = create({ followersMs: 20, retryMs: 20, lookupRetryMs: 20, awayMs: 20 });
});
afterEach(async () => {
  // The reader goes first: stopping cancels its retries and silences it, so the service going down
  // sets off no new attempts.
  chat.disconnect();
  home.remove();
  await kick.stop();
});

/**
 * `knownChannels` is read when this is called, so a test can swap the store first and then create
 * a reader that uses the new one.
 */
const create = (times: Parameters<typeof createKickChat>[0]['times']) =>
  createKickChat({
    site: createKickSite({ addresses: kick.services, fetch }),
    addresses: kick.services,
    knownChannels,
    onWake(reconnect) {
      wake = reconnect;
      return () => {
        wake = null;
      };
    },
    t,
    // `named` is asked anew at each look, which lets a test flip it while the watch runs.
    followsAreNamed: () => named,
    onStream: () => void streamNews++,
    times,
  });
/**
 * Resolves after the first look at the channel and the first attempt to open its chat, not once
 * the chat is connected. Tests that need a working chat therefore wait for `isListening` as well.
 */
const connect = (name = 'streamer') =>
  chat.connect(
    name,
    message => void got.push(message),
    status => void statuses.push(status),
  );
/**
 * Both ends have to agree: the service counts exactly one listener, and the reader's latest status
 * is connected. A second connection left behind would fail it too.
 */
const isListening = () => kick.chat.listening() === 1 && statuses.at(-1)?.state === 'connected';
const asks = (path: string) => kick.requests.filter(request => request.path.includes(path)).length;
const texts = () => got.map(message => message.text);

test('reads a channel by its name; the same name again changes nothing, an empty one ends it', async () => {
  await connect(' Streamer ');
  await until(isListening);
  expect(statuses).toEqual([
    { platform: 'kick', state: 'connecting', channel: 'streamer' },
    { platform: 'kick', state: 'connected', channel: 'streamer' },
  ]);
  expect(chat.currentChannel()).toBe('streamer');

  // The two badges pull apart role and subscription: `ROLES` ranks vip above founder, so the line
  // shows vip, while founder alone makes `isSubscriber` true.
  const id = kick.chat.say({ user: 'Ann', text: 'hi [emote:305:KEKW]', badges: ['founder', 'vip'] });
  await until(() => got.length === 1);
  expect(got[0]).toMatchObject({
    platform: 'kick',
    user: 'Ann',
    role: 'vip',
    isSubscriber: true,
    isModerator: false,
    avatarUrl: null,
    msgId: id,
    userId: String(kick.state.personOf('Ann').id),
    fragments: [{ text: 'hi ' }, { type: 'emote', text: 'KEKW' }],
  });
  // The picture is looked up in the background, so the first line went out with null. Each poll
  // says another line, until one is handed on after the picture is known.
  await until(() => {
    kick.chat.say({ user: 'Ann' });
    return got.at(-1)?.avatarUrl === 'https://pictures.test/ann.png';
  });

  // With a socket open, the same name returns early and reports nothing, so the two statuses from
  // before are still all there are.
  await connect();
  expect(statuses).toHaveLength(2);
  await connect('');
  expect(statuses.at(-1)).toEqual({ platform: 'kick', state: 'idle' });
  await until(() => kick.sockets.size === 0);
  // Ending the channel also ran what `onWake` had answered, which put `wake` back to null.
  expect([wake, chat.currentChannel()]).toEqual([null, null]);
});

test.each([
  [
    'ChatMessageEvent',
    { sender: { identity: { badges: [{ type: 'broadcaster' }] } } },
    { user: 'anon', role: 'broadcaster', isModerator: false, text: '' },
  ],
  ['SubscriptionEvent', { user: { username: 'Ann' }, months: 0 }, { type: 'sub', user: 'Ann', value: null }],
  ['ChannelSubscriptionEvent', { username: 'Ann', months: 3 }, { type: 'sub', value: '3 mo' }],
  ['GiftedSubscriptionsEvent', { gifted_usernames: [] }, { type: 'gift', user: 'anon', value: '1x' }],
  [
    'GiftedSubscriptionsEvent',
    { gifter_username: 'Ann', gifted_usernames: ['a', 'b'] },
    { user: 'Ann', value: '2x' },
  ],
  [
    'StreamHostEvent',
    { host_username: 'Ann', number_viewers: 40 },
    { type: 'raid', value: '40', fromUser: 'Ann', fromUserLogin: 'ann' },
  ],
  ['MessageDeletedEvent', { id: 'event', message: { id: 'line' } }, { kind: 'moderation', msgId: 'line' }],
  ['UserBannedEvent', { user_id: 0 }, { kind: 'moderation', userId: '0' }],
  ['ChatroomClearEvent', {}, { kind: 'moderation', all: true }],
])('%s with %j', (event, data, record) => {
  // Matched in part, as a record also carries the current time and an event a random id. The rows
  // hold edge cases: 0 months gives no value, an empty list of gifted names still counts as 1x,
  // the id of the deleted line wins over the event's own, and a user id of 0 is kept as '0'.
  expect(recordOf(`App\\Events\\${event}`, data)).toMatchObject({ platform: 'kick', ...record });
});

test('an event without a meaning is passed over', () => {
  expect(recordOf('App\\Events\\ChatMessageEvent', { type: 'celebration', content: '' })).toBeNull();
  // Each falls out at another step: the first has no entry in the table, `constructor` is found on
  // the prototype but not by `Object.hasOwn`, and the last has a prefix that the name pattern
  // doesn't accept.
  const odd = ['App\\Events\\PollUpdateEvent', 'App\\Events\\constructor', 'pusher:ChatMessageEvent'];
  expect(odd.map(event => recordOf(event, {}))).toEqual([null, null, null]);
  expect(recordOf('App\\Events\\UserBannedEvent', undefined)).toBeNull();
});

test('a subscription that Kick reports in two places counts once', () => {
  const isRepeated = createRepeatedSubs();
  const hear = (event: string, data: object) =>
    isRepeated(`App\\Events\\${event}`, recordOf(`App\\Events\\${event}`, data)!, data);
  const reports = [
    ['SubscriptionEvent', { username: 'Ann', months: 3 }],
    ['ChannelSubscriptionEvent', { username: 'ann', user_ids: [1] }],
    ['ChannelSubscriptionEvent', { username: 'Bob' }],
    ['ChannelSubscriptionEvent', { username: 'Cleo' }],
    ['SubscriptionEvent', { username: 'Bob' }],
    ['GiftedSubscriptionsEvent', { gifter_username: 'Dan', gifted_usernames: ['a', 'b'] }],
    ['ChannelSubscriptionEvent', { username: 'Dan', user_ids: [2, 3] }],
    ['GiftedSubscriptionsEvent', { gifter_username: 'Dan', gifted_usernames: ['c'] }],
    ['SubscriptionEvent', { username: 'Dan' }],
  ] as const;
  // Read in order: Ann's second report repeats her first despite the small letter; Bob's is
  // recognised although Cleo's came between. Dan's channel report with two ids repeats his gift of
  // two. His next gift and his own subscription are news, so the same name alone doesn't make a
  // repeat.
  expect(reports.map(([event, data]) => hear(event, data))).toEqual([
    ...[false, true, false, false, true],
    ...[false, true, false, false],
  ]);
});

test('the chat’s report of a subscription wins, whichever comes first', async () => {
  chat.disconnect();
  // Half a second leaves the chat time to report first, without the 3 seconds of the real wait.
  chat = create({ chatFirstMs: 500 });
  await connect();
  await until(isListening);
  kick.chat.tell('ChannelSubscriptionEvent', { username: 'Ann' });
  kick.chat.tell('SubscriptionEvent', { username: 'Ann', months: 3 });
  kick.chat.tell('ChannelSubscriptionEvent', { username: 'Dan', user_ids: [2, 3] });
  kick.chat.tell('GiftedSubscriptionsEvent', { gifter_username: 'Dan', gifted_usernames: ['a', 'b'] });
  // Bob has no report from the chat, so his arrives once its wait is over. It was told last, so by
  // then the held reports of Ann and Dan have had their turn and would show up in `got` if they
  // weren't dropped.
  kick.chat.tell('ChannelSubscriptionEvent', { username: 'Bob' });
  await until(() => got.some(({ user }) => user === 'Bob'));
  expect(got.map(({ user, value }) => [user, value])).toEqual([
    ['Ann', '3 mo'],
    ['Dan', '2x'],
    ['Bob', null],
  ]);
});

test('a sub that somebody was given is told apart from their own', () => {
  const markReceived = createReceivedSubs();
  const hear = (event: string, data: object) => {
    const record = recordOf(`App\\Events\\${event}`, data)!;
    markReceived(record, data);
    return 'isGift' in record;
  };
  // The gift marks Ann whatever the case of her name, and the mark is used up by one subscription:
  // her third report is a gift, her last one her own again. The gift's own record isn't marked.
  expect([
    hear('SubscriptionEvent', { username: 'Ann' }),
    hear('GiftedSubscriptionsEvent', { gifter_username: 'Dan', gifted_usernames: ['ann', 'Bob'] }),
    hear('SubscriptionEvent', { username: 'Ann' }),
    hear('SubscriptionEvent', { username: 'Cleo' }),
    hear('SubscriptionEvent', { username: 'Ann' }),
  ]).toEqual([false, false, true, false, false]);
});

test('a channel that can’t be looked up is tried again, and the reason is told', async () => {
  await connect('newcomer');
  expect(statuses.at(-1)).toMatchObject({
    state: 'error',
    reason: 'not_found',
    error: 'Kick has no channel called newcomer. Check the spelling.',
  });
  // From here on the channel exists, and the pending retry finds it without another `connect`.
  kick.state.personOf('newcomer');
  await until(() => statuses.at(-1)?.state === 'connected');

  kick.trouble('/api/v2/channels/streamer', { status: 403 });
  await connect();
  expect(statuses.at(-1)).toMatchObject({ state: 'error', error: expect.stringContaining('keeps trying') });
  // Only a 404 gives the reason `not_found`. A 403 says nothing about the name, so the user isn't
  // told to check the spelling.
  expect(statuses.at(-1)?.reason).toBeUndefined();
  kick.trouble('/api/v2/channels/streamer', null);
  await until(isListening);
});

test('a channel without a chat is an end, until the name is given once more', async () => {
  kick.answer('GET /api/v2/channels/:slug', () => ({ body: { id: 100 } }));
  await connect();
  expect(statuses.at(-1)).toMatchObject({ state: 'error', error: 'Chatroom not found for this channel' });
  // Nothing is pending and no socket is open after this error, so waking up has nothing to hurry
  // along or to end.
  wake?.();
  expect(asks('/api/v2/')).toBe(1);
  // Without a socket the same name isn't taken for a running connection, so it starts over with a
  // second lookup.
  await connect();
  expect(asks('/api/v2/')).toBe(2);
});

test('news of a start and an end are passed on at once, and are no events', async () => {
  await connect();
  await until(isListening);
  kick.chat.tell('StreamerIsLive', { livestream: { id: 1 } });
  await until(() => streamNews === 1);
  kick.chat.tell('StopStreamBroadcast', { livestream: { id: 1 } });
  await until(() => streamNews === 2);
  expect(got).toEqual([]);
});

test('a dropped chat comes back by itself, and over Kick’s own server where Pusher refuses', async () => {
  await connect();
  await until(isListening);
  const asked = asks('/chat/connection');

  kick.chat.cut();
  await until(() => statuses.some(({ state }) => state === 'disconnected'));
  await until(isListening);
  expect(statuses.find(({ state }) => state === 'disconnected')).toEqual({
    platform: 'kick',
    state: 'disconnected',
  });
  // Opening a dropped chat again makes no new request for the chat server; that takes a refusal.
  expect(asks('/chat/connection')).toBe(asked);

  kick.chat.changeKey('00000000000000000000');
  // 4001 lies between 4000 and 4099, which counts as a refusal: the reader drops that server and
  // asks for another way in.
  await until(() =>
    statuses.some(({ error }) => error === "Kick's chat server refused the connection (4001)."),
  );
  await until(isListening);
  expect(kick.realtime.sockets.size).toBe(1);
  kick.chat.say({ text: 'still here' });
  await until(() => got.length);
  expect(texts()).toEqual(['still here']);
});

test('once Kick offers no Pusher any more, its own server carries everything, with a new token in time', async () => {
  kick.state.chat.isMoved = true;
  Object.assign(kick.realtime.mood, { ttl: 0.5, ping: 0.05 });
  await connect();
  await until(isListening);
  const { tokens } = kick.state.chat;
  await until(() => tokens.size === 4);
  expect(new Set(tokens.values()).size).toBe(1);
  // Four tokens were handed out to one and the same guest by now, yet renewing them never showed
  // as a lost connection.
  expect(statuses.map(({ state }) => state)).toEqual(['connecting', 'connected']);
  kick.chat.say({ user: 'Ann', text: 'hi' });
  kick.chat.tell('GiftedSubscriptionsEvent', { gifter_username: 'Dan', gifted_usernames: ['a', 'b'] });
  await until(() => got.length === 2);
  expect(got).toMatchObject([{ text: 'hi' }, { type: 'gift', value: '2x' }]);

  // Whoever was sent away for good comes back later, as somebody else.
  for (const socket of kick.realtime.sockets) socket.close(3500, 'go away');
  // 3500 is a code for good, so the next try waits by `awayMs`, here 20 ms in place of five
  // minutes.
  await until(() => statuses.some(({ error }) => error?.includes('(3500)')));
  await until(isListening);
  expect(new Set(tokens.values()).size).toBe(2);
});

test('what viewers pay on Kick’s newer feeds counts once, however often it is told', async () => {
  await connect();
  await until(isListening);
  const gift = { gifter_username: 'Dan', gifted_usernames: ['a', 'b'], correlation_id: 'g1' };
  const kicks = {
    gift_transaction_id: 'k1',
    sender: { id: 7, username: 'Ann' },
    gift: { name: 'Hell Yeah', amount: 500 },
  };
  for (const _ of [1, 2]) {
    kick.chat.tell('GiftedSubscriptionsEvent', gift);
    kick.chat.tell('KicksGifted', { ...kicks, message: 'wow [emote:305:KEKW]' });
  }
  // A marker: whatever was told twice before it would stand ahead of it in `got`, and the
  // comparison also checks the length of the list. The 500 Kicks become 500 / 100 = $5.00.
  kick.chat.say({ text: 'last' });
  await until(() => texts().includes('last'));
  expect(got).toMatchObject([
    { type: 'gift', user: 'Dan', value: '2x' },
    { type: 'tip', user: 'Ann', userId: '7', value: '$5.00', amount: 5, currency: 'USD', text: 'wow KEKW' },
    { text: 'last' },
  ]);
});

test.each([
  ['names no chat server', 'channels/100/chat/connection'],
  ['gives a guest no token', 'auth/connection'],
])('why Kick %s is told in its words, until it does', async (_, request) => {
  const path = `/api/v1/realtime/${request}`;
  kick.state.chat.isMoved = true;
  kick.trouble(path, { status: 403 });
  await connect();
  // The channel itself was found, so this error comes from the search for its chat server, whose
  // message is put between the brackets.
  expect(statuses.at(-1)).toMatchObject({
    state: 'error',
    error: expect.stringContaining('(403: trouble)'),
  });
  kick.trouble(path, null);
  await until(isListening);
});

test('a chat that was read before starts while Kick’s website refuses', async () => {
  await connect();
  await until(isListening);
  // Writes the noted ids out, so that the new store made from the same folder can read them as
  // after a restart.
  await saveAll();
  chat.disconnect();
  knownChannels = createKnownChannels(keeperIn(home.userData));
  chat = create({ followersMs: 20 });
  kick.trouble('/api/v2/channels/streamer', { status: 403 });
  await connect();
  await until(isListening);
  // With the ids known, a refused lookup goes straight on to the chat and reports no error.
  expect(statuses.filter(({ state }) => state === 'error')).toEqual([]);
});

test('a name whose address is written with a dash is found', async () => {
  const owl = kick.state.personOf('night_owl');
  kick.state.people.delete('night_owl');
  kick.state.people.set('night-owl', owl);
  await connect('night_owl');
  await until(isListening);
  kick.chat.say({ text: 'hoot', channel: 'night-owl' });
  await until(() => got.length);
  // The reader keeps the name as it was entered. Were the dashed address shown here, giving the
  // same name again would no longer match the running connection.
  expect(chat.currentChannel()).toBe('night_owl');
});

test('a chat that falls silent is asked for a sign of life, then given up for a new one', async () => {
  chat = create({ pingMs: 40, dropMs: 120, retryMs: 20 });
  kick.chat.mood.mute = true;
  await connect();
  await until(() => statuses.some(({ state }) => state === 'disconnected'));
  expect(kick.chat.pings).not.toEqual([]);
  kick.chat.mood.mute = false;
  await until(isListening);
});

test('waking up doesn’t wait for the next try', async () => {
  // The wait before reopening is at least half of this, five minutes, so a chat that returns
  // within the test can only owe it to the wake-up.
  chat = create({ retryMs: 600_000 });
  await connect();
  await until(isListening);
  kick.chat.cut();
  // The retry is requested right after this status is reported, so waking up now finds it pending
  // and runs it at once.
  await until(() => statuses.at(-1)?.state === 'disconnected');
  wake?.();
  await until(isListening);
});

test('nothing of an abandoned channel arrives later', async () => {
  kick.trouble('/api/v2/channels/streamer', { delayMs: 50 });
  const first = connect();
  kick.state.personOf('other');
  await connect('other');
  // The late answer for the first channel has to be in before the statuses are compared, or the
  // test would pass without having tried it.
  await first;
  await until(() => statuses.at(-1)?.state === 'connected');
  expect(statuses.map(({ state, channel }) => `${state} ${channel}`)).toEqual([
    'connecting streamer',
    'connecting other',
    'connected other',
  ]);
  expect(kick.sockets.size).toBe(1);
});

test('a busy chat asks for each picture once, and for none after a refusal', async () => {
  const asked: string[] = [];
  const pictureOf = createPictures({
    async fetchChannel(slug) {
      asked.push(slug);
      if (slug === 'refused') throw Object.assign(new Error('HTTP 403'), { status: 403 });
      return { picture: slug === 'ann' ? 'ann.png' : null } as KickSiteChannel;
    },
  });
  for (const slug of ['ann', 'plain', 'ann', 'plain', 'refused', 'refused', 'next']) {
    pictureOf(slug);
    // Lets the lookup that was just begun settle, so the next name meets its result.
    await nextTurn();
  }
  // `plain` has no picture, and that answer is remembered too. `next` is missing from the list
  // because the refusal before it holds back further lookups.
  expect([pictureOf('ann'), pictureOf('plain'), asked]).toEqual([
    'ann.png',
    null,
    ['ann', 'plain', 'refused'],
  ]);
});

test('a risen count of followers becomes follows, with the names that Kick gives', async () => {
  const follows = () => got.filter(({ type }) => type === 'follow');
  const next = async () => {
    const before = asks('/api/v2/');
    // Two more requests, because a look begins only after the one before has ended: once the
    // second is seen, a look begun after the change has been dealt with.
    await until(() => asks('/api/v2/') >= before + 2);
  };
  await connect();
  // The names go in before the count rises, as a look might fall in between and send follows
  // without them. The newest stands last here and is announced first.
  kick.state.followerNames.push('Old', 'Ann', 'Bob');
  kick.state.followers = 102;
  await until(() => follows().length === 2);
  expect(follows().map(({ user }) => user)).toEqual(['Bob', 'Ann']);

  kick.state.followerNames = [];
  kick.state.followers = 114;
  // The count rises by 12, but one look sends at most 5, so 2 + 5 = 7. With no names to be had,
  // these are anonymous.
  await until(() => follows().length === 7);
  expect(follows().at(-1)).toMatchObject({ user: '', anonymous: true, value: null });

  // A count that Kick doesn't tell is no fall to 0.
  const { followers } = kick.state;
  kick.state.followers = null as never;
  await next();
  kick.state.followers = followers;
  named = true;
  await next();
  // The rise to 120 is taken note of but not sent while follows arrive by name elsewhere.
  // Switching `named` off again must not make up for it, so the total stays at 7.
  kick.state.followers = 120;
  await next();
  named = false;
  await next();
  expect(follows()).toHaveLength(7);
});
