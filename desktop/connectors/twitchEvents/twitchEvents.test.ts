import { setTimeout as wait } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { ChatLine, ChatMessage, ConnectionStatus, PlatformEvent } from '#shared/records.ts';
import { t } from '../../../src/i18n/node.ts';
import { startTwitch, type Twitch } from '../../../test/services/twitch.ts';
import { createTwitchAuth } from '../twitchAuth.ts';
import { createTwitchEvents, type EventSubConfig } from './index.ts';
import { SUBS } from './subscriptions.ts';
import type { Times } from './times.ts';

/**
 * Without these, a reconnect would take a second and an old socket would linger for ten. A test
 * that needs other times hands them to `read`, where they win over these.
 */
const SHORT = { tickMs: 20, graceMs: 100, reconnectMs: 20, gatherMs: 5 };

let twitch: Twitch;
let stopAll: (() => void)[] = [];
beforeEach(async () => {
  twitch = await startTwitch();
  // The silence that is promised between two messages. The connection adds `marginMs` to it, so a
  // test that wants silence noticed quickly has to shorten that as well.
  twitch.events.mood.keepaliveSeconds = 0.05;
});
// Connections close before the service stops. The other way round they would see their server
// vanish and start to reconnect while the next test sets up.
afterEach(async () => {
  for (const stop of stopAll) stop();
  stopAll = [];
  await twitch.stop();
});

/** A connection as the app runs it, and all that it said. */
function read(config: Partial<EventSubConfig> = {}, times: Partial<Times> = {}) {
  // These arrays go on filling over reconnects and further starts, so tests count from the
  // beginning or cut off what they have already checked.
  const chat: ChatMessage[] = [];
  const events: PlatformEvent[] = [];
  const statuses: ConnectionStatus[] = [];
  const wakeUps = new Map<string, () => void>();
  const connection = createTwitchEvents({
    addresses: twitch.services,
    helix: createTwitchAuth({ addresses: twitch.services }).helix,
    // Keeps the callbacks by name, so a test can play the waking PC. The returned function takes
    // the name out again, which shows whether `close` has cleaned up.
    onWake(name, callback) {
      wakeUps.set(name, callback);
      return () => wakeUps.delete(name);
    },
    t,
    times: { ...SHORT, ...times },
  });
  // Can be called again on the same connection. What is passed here wins over the `config` of
  // `read`, and that over the defaults.
  const start = (more: Partial<EventSubConfig> = {}) =>
    connection.start({
      clientId: 'client',
      userId: twitch.state.me.id,
      getToken: () => 'key',
      onChat: message => chat.push(message),
      onEvent: event => events.push(event),
      onStatus: status => statuses.push(status),
      ...config,
      ...more,
    });
  start();
  stopAll.push(connection.close);
  const states = () => statuses.map(({ state }) => state);
  return {
    ...connection,
    start,
    chat,
    events,
    statuses,
    states,
    wakeUps,
    // Gives undefined for a moderation record, which has no text.
    texts: () => chat.map(message => (message as ChatLine).text),
    // Counts from the first status on, so a second connection needs `times` 2: with 1 it would
    // pass at once on the earlier one.
    reached: (state: string, times = 1) =>
      expect.poll(() => states().filter(one => one === state).length).toBeGreaterThanOrEqual(times),
  };
}

test('asks for everything, clears away what dead sessions left, and reads the chat', async () => {
  // Both belong to a session this connection never had. `removeStale` deletes the first for its
  // status, and keeps the second because it is enabled and its session isn't known to be dead.
  const stale = { id: 'old', type: 'x', version: '1', condition: {}, status: 'websocket_disconnected' };
  const other = { ...stale, id: 'other', status: 'enabled' };
  const transport = { method: 'websocket', session_id: 'of another copy' };
  twitch.events.subscriptions.push({ ...stale, transport }, { ...other, transport });

  const { reached, chat, states } = read();
  await reached('connected');
  expect(states()).toEqual(['connecting', 'connected']);
  await expect.poll(() => twitch.events.subscriptions.map(({ id }) => id)).not.toContain('old');
  // The exact list also proves the order: `subscribe` goes through the rows one after another,
  // chat first.
  expect(twitch.events.subscriptions.map(({ type }) => type)).toEqual(['x', ...SUBS.map(([type]) => type)]);

  const ann = twitch.state.userOf('Ann');
  twitch.state.followers.add(ann);
  const badge = { set_id: 'subscriber', id: '0' };
  await expect
    .poll(() => {
      // Sends a new line on every try. A line gets its badge pictures as soon as it arrives, so
      // one that came before they were known would stay without them however long the test waited.
      twitch.chat({ user: 'Ann', text: 'hi', fields: { badges: [badge] } });
      return chat.at(-1);
    })
    .toMatchObject({
      user: 'Ann',
      text: 'hi',
      role: 'sub',
      isFollower: true,
      followedAt: Date.parse('2025-01-01'),
      avatarUrl: ann.profile_image_url,
      badges: [{ ...badge, url: 'https://pictures.test/subscriber.png' }],
    });
});

test('whoever has just followed is a follower from the next line on', async () => {
  const { reached, chat, texts } = read();
  await reached('connected');
  twitch.chat({ user: 'Ben', text: 'who are you' });
  await expect.poll(texts).toEqual(['who are you']);
  expect(chat[0]).toMatchObject({ isFollower: false, followedAt: 0 });
  const { id: user_id } = twitch.state.userOf('Ben');
  // The list of followers in `twitch.state` stays as it is, so only the notification can make Ben
  // a follower. `passOnNotification` notes the follow before it looks at the next message, so the
  // line right behind it already counts.
  twitch.events.notify('channel.follow', { broadcaster_user_id: twitch.state.me.id, user_id });
  twitch.chat({ user: 'Ben', text: 'great stream' });
  await expect.poll(texts).toHaveLength(2);
  expect(chat[1]).toMatchObject({ isFollower: true, followedAt: expect.any(Number) });
});

test('after one failed answer, followers who are new in chat are known all the same', async () => {
  const { reached, chat, texts } = read();
  await reached('connected');
  const path = '/helix/channels/followers';
  // Ann's lookup fails and her line goes out all the same. The failure must not be remembered as a
  // reason to stop asking, or Ben would come without a picture.
  twitch.trouble(path, { status: 500 });
  twitch.chat({ user: 'Ann', text: 'one' });
  await expect.poll(texts).toEqual(['one']);
  twitch.trouble(path, null);
  twitch.state.followers.add(twitch.state.userOf('Ben'));
  twitch.chat({ user: 'Ben', text: 'two' });
  await expect.poll(texts).toEqual(['one', 'two']);
  expect(chat[1]).toMatchObject({ isFollower: true, avatarUrl: expect.any(String) });
});

test('whatever viewers write beside a notice is chat too, unless an event of its own brings the words', async () => {
  const { reached, chat, texts } = read();
  await reached('connected');
  // Brings no line, because the event for a renewed sub carries these words already. The raid
  // below has no words at all, so three texts are left of five messages.
  twitch.note('resub', { text: 'five months' });
  twitch.note('raid');
  twitch.note('announcement', { text: 'Raid at ten!' });
  const id = twitch.note('watch_streak', { user: 'Ann', text: 'good evening' });
  twitch.chat({ text: 'ok' });
  // Sorting compares character codes, so the capital R comes before the small letters. `texts`
  // builds a new array on each call, so `chat` keeps its order.
  await expect.poll(() => texts().sort()).toEqual(['Raid at ten!', 'good evening', 'ok']);
  expect(chat.find(({ text }) => text === 'good evening')).toMatchObject({ user: 'Ann', messageId: id });
});

test('in a shared chat each line says to whom it was written', async () => {
  const { reached, chat, texts } = read();
  await reached('connected');
  twitch.chat({ user: 'Ann', text: 'hi' });
  twitch.chat({ user: 'Ben', text: 'hello there', from: 'Neighbour' });
  await expect.poll(() => texts().sort()).toEqual(['hello there', 'hi']);
  // 'hello there' sorts before 'hi', which puts the line from the neighbour's channel first.
  const [foreign, own] = chat.toSorted((a, b) => String(a.text).localeCompare(String(b.text)));
  const { id: sourceChannelId } = twitch.state.userOf('Neighbour');
  expect(foreign).toMatchObject({ sourceChannelId, sourceChannelName: 'Neighbour' });
  // The property has to be absent, not just empty: `senderOf` asks whether somebody follows only
  // where there is no `sourceChannelId`.
  expect(own).not.toHaveProperty('sourceChannelId');
});

test('a session that moves loses and doubles nothing', async () => {
  const { reached, texts, states } = read();
  await reached('connected');
  const [old] = [...twitch.sockets];
  twitch.chat({ text: 'before' });
  twitch.events.move();
  // Waits until the session hangs on the new socket. Before that, the notification below would go
  // to the old one.
  await expect.poll(() => [...twitch.events.sessions.values()][0]?.socket === old).toBe(false);
  // Has no `message_id`, so `passOnLine` has nothing to compare. The notification's own id,
  // 'same', must give the repeat away.
  const event = { broadcaster_user_id: '100', chatter_user_id: '101', message: { text: 'on both' } };
  twitch.events.notify('channel.chat.message', event, { id: 'same' });
  // The old socket may have closed by now; 1 means that it is still open.
  if (old?.readyState === 1) twitch.events.notify('channel.chat.message', event, { id: 'same', socket: old });
  twitch.chat({ text: 'after' });
  await expect.poll(texts).toEqual(['before', 'on both', 'after']);
  await expect.poll(() => twitch.sockets.size).toBe(1);
  expect(states()).toEqual(['connecting', 'connected', 'connecting', 'connected']);
  // The subscriptions move along with the session. Asking again would show up here as more than
  // `SUBS.length` entries.
  expect(twitch.events.subscriptions).toHaveLength(SUBS.length);

  // Twitch may take a while to see that it is gone. It is still this copy's, under its new id.
  const [left] = structuredClone(twitch.events.subscriptions);
  const [cut] = twitch.sockets;
  // The copy was made before the cut, so it keeps the status it had while the session lived.
  // `removeStale` would spare an enabled entry, and takes this one only if the connection
  // remembers that the session was its own and is dead.
  cut!.once('close', () => twitch.events.subscriptions.push({ ...left!, id: 'left' }));
  cut!.terminate();
  await reached('connected', 3);
  await expect.poll(() => twitch.events.subscriptions.map(({ id }) => id)).not.toContain('left');
});

// `harm` breaks a running connection, and `heal` lets the next attempt succeed. A cut line needs
// no healing, because the service goes on accepting sockets.
test.each<[what: string, harm: (twitch: Twitch) => void, heal: (twitch: Twitch) => void]>([
  ['cuts the line', ({ sockets }) => sockets.forEach(socket => void socket.terminate()), () => {}],
  [
    'falls mute',
    ({ events }) => {
      events.mood.mute = true;
    },
    ({ events }) => {
      events.mood.mute = false;
    },
  ],
  [
    'moves a session and never welcomes it',
    ({ events }) => {
      events.mood.welcomes = false;
      events.move();
    },
    ({ events }) => {
      events.mood.welcomes = true;
    },
  ],
])('comes back by itself when Twitch %s', async (_, harm, heal) => {
  // Silence is noticed after the promised 50 ms plus 400, a missing welcome after 400. The usual
  // times would make these cases wait 10 and 30 seconds.
  const { reached, texts, statuses } = read({}, { welcomeMs: 400, marginMs: 400 });
  await reached('connected');
  harm(twitch);
  await reached('reconnecting');
  expect(statuses.find(({ state }) => state === 'reconnecting')).toMatchObject({ attempt: 1 });
  heal(twitch);
  await reached('connected', 2);
  twitch.chat({ text: 'here again' });
  await expect.poll(texts).toEqual(['here again']);
  // Also the socket that was given up must be closed, not merely replaced.
  await expect.poll(() => twitch.sockets.size).toBe(1);
});

// A 401 means a lost sign-in whichever row it answers, so a late row serves here. A 403 ends
// everything only for the chat itself; for another row it costs that row alone.
test.each([
  ['channel.chat.clear_user_messages', 401, 'Twitch logged Sendaro out'],
  ['channel.chat.message', 403, 'Twitch needs one more permission'],
])('gives up for good when %s is answered %i', async (type, status, error) => {
  twitch.events.mood.refuses.set(type, { status });
  const { reached, statuses } = read();
  await reached('needs_auth');
  expect(statuses.at(-1)?.error).toContain(error);
  await expect.poll(() => twitch.sockets.size).toBe(0);
  // That nothing happens can't be polled for. Five times the reconnect delay, 100 ms, leaves room
  // for an attempt that shouldn't come.
  await wait(5 * SHORT.reconnectMs);
  expect(twitch.sockets.size).toBe(0);
});

test('a refused event costs only itself, refused chat the session', async () => {
  const { refuses } = twitch.events.mood;
  refuses.set('channel.poll.begin', { status: 403 });
  const { reached, statuses, texts } = read();
  await reached('connected');
  // 25 of the 26 rows. `subscribe` doesn't list a 403 as missing, since it isn't passing trouble,
  // so the row isn't asked for again in this session.
  expect(twitch.events.subscriptions).toHaveLength(SUBS.length - 1);

  // From here on the service ends a session that has asked for nothing within 100 ms. That is what
  // gets the connection out of the error below.
  twitch.events.mood.unusedMs = 100;
  // `insist` sends the request twice before it accepts the 500. The error text is then put
  // together from the status and this message.
  refuses.set('channel.chat.message', { status: 500, message: 'trouble' });
  for (const socket of twitch.sockets) socket.terminate();
  await reached('error');
  const trouble = statuses.findLast(({ state }) => state === 'error');
  expect(trouble?.error).toBe('Twitch chat subscription failed (500 trouble).');
  // Twitch ends a session that reads nothing.
  await reached('reconnecting', 2);
  refuses.clear();
  // The next session needs time for its first subscription, so the short limit must go before it
  // connects.
  twitch.events.mood.unusedMs = 10_000;
  await reached('connected', 2);
  twitch.chat();
  await expect.poll(texts).toEqual(['hello']);
});

test('what a used-up allowance or a hiccup of Twitch costs is asked for again until it is there', async () => {
  const { refuses } = twitch.events.mood;
  // Three lengths of trouble. The single 429 is over when `insist` asks a second time, so follows
  // are there before 'connected'. The endless 429 and the three 500s outlast those two requests,
  // so both rows end up in `missing` and are asked for later.
  refuses.set('channel.follow', { status: 429, times: 1 });
  refuses.set('channel.subscribe', { status: 429 });
  refuses.set('channel.raid', { status: 500, times: 3 });
  const { reached, states } = read({}, { missingMs: 50 });
  await reached('connected');
  const types = () => twitch.events.subscriptions.map(({ type }) => type);
  expect(types()).toContain('channel.follow');
  expect(types()).not.toContain('channel.subscribe');
  refuses.clear();
  await expect.poll(types).toHaveLength(SUBS.length);
  // Fetching the missing rows happens behind an unchanged 'connected': the app isn't told of a new
  // connection.
  expect(states()).toEqual(['connecting', 'connected']);
});

test('a connection that never came about says why for as long as it is tried', async () => {
  twitch.trouble('/ws', { status: 503 });
  const { reached, statuses } = read();
  await reached('reconnecting');
  expect(statuses.at(-1)).toMatchObject({ state: 'reconnecting', error: expect.stringContaining('503') });
  twitch.trouble('/ws', null);
  await reached('connected');
  // The reason must go with the trouble, or the app would show an old error beside a working
  // connection.
  expect(statuses.at(-1)?.error).toBeUndefined();
});

test('a connection that broke while it was made never counts as there', async () => {
  let release = () => {};
  // Holds back the answer to the first subscription until `release` is called, so the socket can
  // be cut in the middle of `subscribe`.
  const until = new Promise<void>(resolve => {
    release = resolve;
  });
  twitch.trouble('/helix/eventsub/subscriptions', { until });
  // A minute until the next attempt, so no second connection can mix its statuses into the list
  // that is checked at the end.
  const { reached, states } = read({}, { reconnectMs: 60_000 });
  await expect.poll(() => twitch.requests.length).toBe(1);
  for (const socket of twitch.sockets) socket.terminate();
  await reached('reconnecting');
  release();
  await expect.poll(() => twitch.events.subscriptions.length).toBe(0);
  // Gives the late answer time to do harm. Whatever `subscribe` makes of it belongs to a dead
  // session and must not turn into a status.
  await wait(5 * SHORT.reconnectMs);
  expect(states()).toEqual(['connecting', 'reconnecting']);
});

test('what Twitch takes back is asked for anew, until only a new sign-in helps', async () => {
  const { reached, texts } = read();
  await reached('connected');
  twitch.events.revoke('channel.chat.message');
  await reached('connected', 2);
  twitch.chat();
  await expect.poll(texts).toEqual(['hello']);
  // The first loss was healed by asking again. Now that request itself is answered 401, and going
  // on would be pointless.
  twitch.events.mood.refuses.set('channel.chat.message', { status: 401 });
  twitch.events.revoke('channel.chat.message');
  await reached('needs_auth');
});

test('a network that fails half-way, and a key that is missing for a moment, are passing trouble', async () => {
  twitch.events.mood.unusedMs = 100;
  let asked = 0;
  // No key makes a request fail, which `subscribe` reports as 'error'. The first time nothing has
  // been taken yet, and the service ends the unused session. The tenth falls in the middle of the
  // list, where some rows are in already; `half` tells of that, since such a session isn't unused.
  const getToken = () => (++asked === 1 || asked === 10 ? null : 'key');
  const { reached, states } = read({ getToken });
  await reached('connected');
  expect(states().filter(state => state === 'error')).toHaveLength(2);
  expect(states()).not.toContain('needs_auth');
  // Entries left by the session that was given up may still be listed, so only the enabled ones
  // count.
  const enabled = twitch.events.subscriptions.filter(({ status }) => status === 'enabled');
  expect(enabled).toHaveLength(SUBS.length);
});

test('a vote that began before the app did is told once, and what becomes of it', async () => {
  const created_at = '2026-01-01T00:00:00Z';
  const prediction = { id: 'early', status: 'LOCKED', created_at, prediction_window: 60 };
  // `find` asks for one entry only, the newest, so 'older' isn't looked at. The poll below is that
  // newest one, but its status isn't in `GOING_ON`, so nothing is told of it.
  twitch.state.predictions.push(prediction, { id: 'older', status: 'RESOLVED' });
  twitch.state.polls.push({ id: 'over', status: 'COMPLETED' });
  const votes: [type: string, event: unknown][] = [];
  const { reached } = read({ onPoll: (type, event) => votes.push([type, event]) }, { reconnectMs: 200 });
  // `withEnd` adds the window to the beginning: 00:00:00 plus 60 seconds gives 00:01:00. The vote
  // is locked and still comes as progress, because it is no news. Being a copy, this object stays
  // as it is when `prediction` changes below.
  const found = { ...prediction, locks_at: '2026-01-01T00:01:00.000Z' };
  await expect.poll(() => votes).toEqual([['channel.prediction.progress', found]]);
  Object.assign(prediction, { status: 'RESOLVED' });
  for (const socket of twitch.sockets) socket.terminate();
  await reached('connected', 2);
  // After the reconnect `catchUp` asks by id. RESOLVED isn't in `GOING_ON`, so it counts as 'end',
  // and the answer is told as it came, without `locks_at`.
  await expect.poll(() => votes.slice(1)).toEqual([['channel.prediction.end', prediction]]);
});

test('a vote that ended while the connection was away is told once it is back', async () => {
  const votes: [type: string, event: unknown][] = [];
  const { reached } = read({ onPoll: (type, event) => votes.push([type, event]) }, { reconnectMs: 200 });
  await reached('connected');
  // Waits until the app has heard of the vote, so `note` has surely stored its id and moment
  // before the connection is cut.
  const tell = (type: string, id: string) => {
    twitch.events.notify(type, { id, broadcaster_user_id: twitch.state.me.id });
    return expect.poll(() => votes.at(-1)?.[0]).toBe(type);
  };
  await tell('channel.poll.begin', 'poll');
  await tell('channel.prediction.lock', 'prediction');
  // ACTIVE stands for progress, which is never news. The prediction is LOCKED and 'lock' was the
  // last thing heard of it, so the first reconnect has nothing to tell.
  twitch.state.polls.push({ id: 'poll', status: 'ACTIVE' });
  const prediction = { id: 'prediction', status: 'LOCKED' };
  // 'next' comes first in the list, so a question for the newest prediction would find the wrong
  // one; `catchUp` asks for the id it knows.
  twitch.state.predictions.push({ id: 'next', status: 'ACTIVE' }, prediction);
  const drop = async (times: number) => {
    for (const socket of twitch.sockets) socket.terminate();
    await reached('connected', times);
    // The badges are asked for last after a connection is made. Once that request is in, the
    // questions about the votes have been sent and the test can judge.
    await expect.poll(() => twitch.requests.at(-1)?.path).toBe('/helix/chat/badges');
  };
  await drop(2);
  expect(votes.splice(0)).toHaveLength(2);

  Object.assign(prediction, { status: 'RESOLVED', winning_outcome_id: 'a' });
  await drop(3);
  // A second reconnect proves that the end is told once: the vote must be off the list of open
  // ones by then.
  await drop(4);
  expect(votes).toEqual([['channel.prediction.end', prediction]]);
});

test('a woken PC connects at once, a stopped connection never', async () => {
  // With a minute between attempts, only the wake-up can bring the second connection within the
  // test.
  const { reached, wakeUps, close, create } = read({}, { reconnectMs: 60_000 });
  await reached('connected');
  for (const socket of twitch.sockets) socket.terminate();
  await reached('reconnecting');
  wakeUps.get('twitch alerts')!();
  await reached('connected', 2);

  const second = create();
  stopAll.push(second.close);
  second.start({ clientId: '', userId: '1', getToken: () => '', onChat() {}, onEvent() {}, onStatus() {} });
  // Each connection needs a name of its own. Under a shared one the second callback would replace
  // the first, and closing either would remove both.
  expect([...wakeUps.keys()]).toEqual(['twitch alerts', 'twitch alerts #2']);
  second.close();
  close();
  expect(wakeUps.size).toBe(0);
  await expect.poll(() => twitch.sockets.size).toBe(0);
});

test('a removed line never appears, however long its sender is looked up', async () => {
  const { reached, chat } = read();
  await reached('connected');
  // Keeps all three lines waiting for their senders while the removals arrive.
  twitch.trouble('/helix/channels/followers', { delayMs: 100 });
  const gone = twitch.chat({ user: 'Spammer', text: 'buy' });
  twitch.chat({ user: 'Banned', text: 'one' });
  twitch.chat({ user: 'Ann', text: 'stays' });
  const here = { broadcaster_user_id: twitch.state.me.id };
  twitch.events.notify('channel.chat.message_delete', { ...here, message_id: gone, target_user_id: 'x' });
  const target_user_id = twitch.state.userOf('Banned').id;
  twitch.events.notify('channel.chat.clear_user_messages', { ...here, target_user_id });
  await expect.poll(() => chat).toHaveLength(3);
  // The removals don't queue, so they come before Ann's line although she wrote first. One takes
  // out a single line by its message, the other whatever its user has waiting.
  expect(chat).toMatchObject([{ msgId: gone }, { userId: target_user_id }, { text: 'stays' }]);

  twitch.chat({ user: 'New', text: 'wiped' });
  // Clears the whole queue, but only what is in it at that moment: the line that follows from the
  // same person still appears.
  twitch.events.notify('channel.chat.clear', here);
  twitch.chat({ user: 'New', text: 'next' });
  await expect.poll(() => chat.slice(3)).toMatchObject([{ all: true }, { text: 'next' }]);
});

test('whoever deletes the words of a renewed sub, a cheer or a reward means the event that shows them, too', async () => {
  const { reached, chat, events } = read();
  await reached('connected');
  const here = { broadcaster_user_id: twitch.state.me.id };
  const remove = (message_id: unknown) =>
    twitch.events.notify('channel.chat.message_delete', { ...here, message_id, target_user_id: 'x' });
  const gone = () => chat.flatMap(({ kind, msgId }) => (kind === 'moderation' ? [msgId] : []));
  // For each event, whether a removal has named its `wordsId`. That is how the app finds the words
  // it shows outside the chat.
  const isGone = () => events.map(({ wordsId }) => gone().includes(wordsId));

  const renewal = { tier: '1000', cumulative_months: 5, message: { text: 'buy', emotes: [] } };
  // Both write the same words, so a match by text alone would hit Ann's event, too. Only Ben's may
  // go.
  for (const user of ['Ann', 'Ben']) twitch.act('channel.subscription.message', user, renewal);
  // The note gives no chat line, but its message id is what a moderator deletes. `noteWords` has
  // linked it to the event, so `passOnRemoval` sends the removal a second time under the event's
  // `wordsId`.
  remove(twitch.note('resub', { user: 'Ben', text: 'buy' }));
  await expect.poll(isGone).toEqual([false, true]);

  twitch.state.rewards.push({ id: 'r', title: 'Say it', cost: 1, is_enabled: true, is_paused: false });
  for (const text of ['one', 'two']) twitch.redeem('Ann', 'Say it', text);
  await expect.poll(() => chat.at(-1)?.text).toBe('two');
  remove(chat.at(-1)!.messageId);
  await expect.poll(isGone).toEqual([false, true, false, true]);

  const given = { bits: 100, message: 'Cheer100 buy' };
  twitch.act('channel.cheer', 'Ann', given);
  twitch.act('channel.cheer', 'Ben', given);
  // Both cheers must be known before Ben's chat line brings the message id that is linked to his.
  await expect.poll(() => events).toHaveLength(6);
  remove(twitch.chat({ user: 'Ben', text: given.message, fields: { cheer: { bits: 100 } } }));
  await expect.poll(isGone).toEqual([false, true, false, true, false, true]);
});

test('chat and events stand as they were sent, also while Twitch is slow to tell who somebody is', async () => {
  const order: unknown[] = [];
  const heard = {
    onChat: (message: ChatMessage) => void order.push(message.text),
    onEvent: ({ type }: PlatformEvent) => void order.push(type),
  };
  // A minute of patience, so only an answer can let the lines go and not the clock.
  const { reached } = read(heard, { lineMs: 60_000 });
  await reached('connected');
  twitch.chat({ user: 'Ann', text: 'known' });
  await expect.poll(() => order).toEqual(['known']);
  const answer = Promise.withResolvers<void>();
  twitch.trouble('/helix/channels/followers', { until: answer.promise });
  twitch.chat({ user: 'New', text: 'first' });
  twitch.chat({ user: 'Ann', text: 'second' });
  twitch.act('channel.cheer', 'Ann', { bits: 5 });
  const asked = () => twitch.requests.filter(({ path }) => path.startsWith('/helix/channels/followers'));
  // One question for Ann and one for New. Ann's second line needs none, yet it and her cheer are
  // held up behind New's line.
  await expect.poll(asked).toHaveLength(2);
  expect(order).toEqual(['known']);
  answer.resolve();
  await expect.poll(() => order).toEqual(['known', 'first', 'second', 'cheer']);

  // Whoever is banned at once must not be named by what they did before.
  twitch.trouble('/helix/channels/followers', { silent: true });
  twitch.chat({ user: 'Newer', text: 'third' });
  twitch.act('channel.follow', 'Troll');
  const ban = { broadcaster_user_id: twitch.state.me.id, target_user_id: twitch.state.userOf('Troll').id };
  twitch.events.notify('channel.chat.clear_user_messages', ban);
  // The ban lets waiting events out first and goes right behind them; it has no text, hence
  // undefined. The third line has no answer yet and stays back.
  await expect.poll(() => order.slice(4)).toEqual(['follow', undefined]);
});

test('a line goes with what is known once Twitch has had its time', async () => {
  const { reached, chat } = read({}, { lineMs: 50 });
  await reached('connected');
  const answer = Promise.withResolvers<void>();
  for (const path of ['/helix/channels/followers', '/helix/users']) {
    twitch.trouble(path, { until: answer.promise });
  }
  twitch.chat({ user: 'New', text: 'hello?' });
  // With no answer in 50 ms, `senderOf` falls back on `lookups.soFar`: no picture, and a sender
  // nobody has asked about counts as a follower.
  await expect.poll(() => chat).toMatchObject([{ text: 'hello?', avatarUrl: null, isFollower: true }]);
  answer.resolve();
});

test('nothing of an earlier start arrives after the next one', async () => {
  const { reached, start, texts, events } = read();
  await reached('connected');
  twitch.trouble('/helix/channels/followers', { delayMs: 100 });
  twitch.trouble('/helix/channels', { delayMs: 100 });
  const all = (text: string) => {
    twitch.chat({ text });
    twitch.events.notify('stream.online', { broadcaster_user_id: '100', broadcaster_user_name: text });
  };
  // The prefix fits both paths, so 2 means that the line waits for its sender and the stream for
  // its title when the next start comes.
  const asked = () => twitch.requests.filter(({ path }) => path.startsWith('/helix/channels')).length;
  all('early');
  await expect.poll(asked).toBe(2);
  start();
  await reached('connected', 2);
  all('late');
  // The early line is dropped with the queue, and `passOnOnline` finds `ended` set once its answer
  // is there.
  await expect.poll(() => [...texts(), ...events.map(({ user }) => user)]).toEqual(['late', 'late']);
});

test('the stream goes online once, with what is known of it', async () => {
  // The second announcement goes out when the lookup is given up after half a second, so it comes
  // without a title instead of not at all.
  const { reached, events } = read({}, { lookupMs: 500 });
  await reached('connected');
  const online = () => twitch.events.notify('stream.online', { broadcaster_user_id: twitch.state.me.id });
  online();
  await expect.poll(() => events).toHaveLength(1);
  expect(events[0]).toMatchObject({
    type: 'stream_online',
    title: 'Hello world',
    game_name: 'Just Chatting',
  });
  twitch.trouble('/helix/channels', { silent: true });
  online();
  await expect.poll(() => events).toHaveLength(2);
  expect(events[1]).not.toHaveProperty('title');
});

test('a crowd that arrives together costs few questions, and each of them is asked once', async () => {
  // People are gathered for a whole second, so that the crowd falls into few groups for the
  // pictures.
  const { reached, texts } = read({}, { gatherMs: 1000, lookupMs: 60_000 });
  await reached('connected');
  for (let person = 0; person < 250; person++) {
    for (const text of ['one', 'two']) twitch.chat({ user: `Raider ${person}`, text });
  }
  await expect.poll(texts).toHaveLength(500);
  const asked = (path: string) => twitch.requests.filter(request => request.path === `/helix${path}`);
  // The chat doesn't wait for all of the answers.
  await expect.poll(() => asked('/channels/followers').length).toBe(250);
  const people = () => asked('/users').map(({ query }) => query.getAll('id'));
  await expect.poll(() => new Set(people().flat()).size).toBe(250);
  // 250 ids in all and 250 different ones: nobody is asked about twice, though everybody wrote two
  // lines.
  expect(people().flat()).toHaveLength(250);
  // At 100 ids a question three would do; the limit leaves room for groups that close early.
  // Follows are asked one person at a time, hence 250 of those.
  expect(people().length).toBeLessThan(25);
  expect(Math.max(...people().map(ids => ids.length))).toBeLessThanOrEqual(100);
});

test('a raid leaves the streamer enough of Twitch’s limit to ban, and whoever wasn’t looked up stays unknown', async () => {
  const { reached, chat, texts } = read({}, { lookupMs: 60_000 });
  await reached('connected');
  // More people than the 800 requests a minute. Lookups stop at about half of that, and the check
  // for 300 leaves room for the app's other requests.
  for (let person = 0; person < 900; person++) twitch.chat({ user: `Raider ${person}` });
  await expect.poll(texts).toHaveLength(900);
  expect(twitch.state.requestsLeft).toBeGreaterThan(300);
  // Nobody asked about this one, so `followedAt` is absent; 0 would claim that Twitch had said no.
  expect(chat.find(({ user }) => user === 'Raider 899')).not.toHaveProperty('followedAt');
});

test('a crowd of new chatters whose lookups hang holds the chat up once, and leaves it in order', async () => {
  const { reached, texts } = read({}, { lookupMs: 60_000 });
  await reached('connected');
  twitch.trouble('/helix/channels/followers', { silent: true });
  twitch.trouble('/helix/users', { silent: true });
  // 200 lines from 50 people, none of whom ever gets an answer. The first line to run out of
  // patience frees the others that wait, and later ones don't wait at all.
  const said = Array.from({ length: 200 }, (_, index) => `line ${index}`);
  for (const [index, text] of said.entries()) twitch.chat({ user: `New ${index % 50}`, text });
  // One after the other they would take minutes.
  await expect.poll(texts).toEqual(said);
});
