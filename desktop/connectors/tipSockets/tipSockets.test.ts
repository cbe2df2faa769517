import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DEFAULTS } from '#shared/settings/index.ts';
import type { LiveTipService } from '#shared/tipServices.ts';
import {
  jwt,
  STREAMELEMENTS_TOKEN,
  type StreamelementsStandIn,
  startStreamelements,
} from '../../../test/services/streamelements.ts';
import {
  STREAMLABS_TOKEN,
  type StreamlabsStandIn,
  startStreamlabs,
} from '../../../test/services/streamlabs.ts';
import { startTipeee, TIPEEE_KEY, type TipeeeStandIn } from '../../../test/services/tipeee.ts';
import { until } from '../../../test/until.ts';
import { createTipSockets, type Tip } from './index.ts';

let streamlabs: StreamlabsStandIn;
let streamelements: StreamelementsStandIn;
let tipeee: TipeeeStandIn;
let sockets: ReturnType<typeof createTipSockets>;
let saved: typeof DEFAULTS.donations;
let tips: (Tip & { service: LiveTipService })[];
const log: unknown[][] = [];

const create = (times: Parameters<typeof createTipSockets>[0]['times']) =>
  createTipSockets({
    addresses: { ...streamlabs.services, ...streamelements.services, ...tipeee.services },
    saved: () => saved,
    // Remembers that the token was let in. `sync` passes this on as `hasWorked`, which decides
    // later whether being sent away counts against the token.
    onLetIn: service => {
      saved[service].reached = true;
    },
    onTip: (service, tip) => tips.push({ service, ...tip }),
    times,
  });
/**
 * Waits for state and error together. With no error given it must be empty, so a leftover one
 * keeps the wait going.
 */
const stands = (service: LiveTipService, state: string, error = '') =>
  until(() => {
    const now = sockets.status(service);
    return now.state === state && now.error === error;
  });
/**
 * Saves the token as one that was never let in, so it starts without any credit from earlier
 * connections.
 */
function use(service: LiveTipService, token: string) {
  saved[service] = { enabled: true, token, reached: false };
  sockets.sync();
}
const users = () => tips.map(({ user }) => user);

beforeEach(async () => {
  for (const method of ['log', 'warn'] as const) {
    vi.spyOn(console, method).mockImplementation((...words) => void log.push(words));
  }
  [streamlabs, streamelements, tipeee] = await Promise.all([
    startStreamlabs(),
    startStreamelements(),
    startTipeee(),
  ]);
  saved = structuredClone(DEFAULTS.donations);
  tips = [];
  // Retries come after 10 ms, so that a lost connection is back within the test.
  sockets = create({ retriesMs: [10] });
});
afterEach(async () => {
  sockets.stop();
  await Promise.all([streamlabs.stop(), streamelements.stop(), tipeee.stop()]);
  // The test tokens contain SECRET or begin as JWTs do. `splice` also empties the log for the next
  // test.
  expect(JSON.stringify(log.splice(0))).not.toMatch(/SECRET|eyJ|token=/);
});

test('Streamlabs: each tip arrives once, also after a lost connection, and nothing else does', async () => {
  // The spaces check that `sync` trims the token.
  use('streamlabs', ` ${STREAMLABS_TOKEN} `);
  await stands('streamlabs', 'connected');
  expect(sockets.status('streamlabs')).toMatchObject({ lastTipAt: 0, lastTip: null });

  const id = streamlabs.tip('Ann', '5.50', { message: 'hi' });
  // This donation belongs to another platform and the next event is no tip. Bob is sent after
  // both, so once his tip has arrived they have been passed over.
  streamlabs.event({ type: 'donation', for: 'twitch_account', message: [{ name: 'Elsewhere', amount: 1 }] });
  streamlabs.event({ type: 'follow', message: [{ name: 'Follower' }] });
  // Has no id of its own and a single message, so the event's id is what marks it when it is
  // repeated below.
  streamlabs.event({ type: 'tip', event_id: 'single', message: { from: 'Bob', amount: 3 } });
  await until(() => tips.length === 2);
  expect(tips[0]).toEqual({
    service: 'streamlabs',
    user: 'Ann',
    amount: '5.50',
    currency: 'USD',
    message: 'hi',
  });
  expect(sockets.status('streamlabs').lastTip).toEqual({ user: 'Bob', amount: 3, currency: '' });

  for (const socket of streamlabs.sockets) socket.terminate();
  await stands('streamlabs', 'retrying', 'lost');
  await stands('streamlabs', 'connected');
  // So does a server that is restarted say goodbye.
  streamlabs.send('41');
  await stands('streamlabs', 'retrying', 'lost');
  await stands('streamlabs', 'connected');
  // Two repeats, then a new tip. Cy arriving third shows that the repeats before him were not
  // counted.
  streamlabs.tip('Ann', '5.50', { id });
  streamlabs.event({ type: 'tip', event_id: 'single', message: { from: 'Bob', amount: 3 } });
  streamlabs.tip('Cy', 1);
  await until(() => tips.length === 3);
  expect(users()).toEqual(['Ann', 'Bob', 'Cy']);
});

test('StreamElements: each tip arrives once, also when the service moves house', async () => {
  use('streamelements', STREAMELEMENTS_TOKEN);
  await stands('streamelements', 'connected');
  const id = streamelements.tip('Ann', 5, { message: 'hi' });
  streamelements.tip('Refunded', 5, { status: 'refunded' });
  // Not counted yet; its id is kept to have it approved further down.
  const held = streamelements.tip('Bo', 7, { approved: 'pending' });
  streamelements.tip('Rude', 5, { approved: 'rejected', isReview: true });
  await until(() => tips.length === 1);
  expect(tips[0]).toEqual({
    service: 'streamelements',
    user: 'Ann',
    amount: 5,
    currency: 'EUR',
    message: 'hi',
  });

  const subscribed = streamelements.received.length;
  streamelements.moveOut();
  await until(() => streamelements.state.resume === '');
  await stands('streamelements', 'connected');
  // The resumed connection sent no subscriptions, so the number of frames has not grown.
  expect(streamelements.received).toHaveLength(subscribed);
  for (const socket of streamelements.sockets) socket.terminate();
  // A connection that is cut has no resume token left, so this time the app does subscribe again.
  await until(() => streamelements.received.length > subscribed);
  await stands('streamelements', 'connected');
  streamelements.tip('Ann', 5, { id });
  // The approval comes by both topics under one id and may count only once.
  for (const isReview of [true, false]) streamelements.tip('Bo', 7, { id: held, isReview });
  streamelements.tip('Cy', 5);
  await until(() => tips.length === 3);
  expect(users()).toEqual(['Ann', 'Bo', 'Cy']);
});

test('TipeeeStream: the key opens the streamer’s own room, and only donations are tips', async () => {
  use('tipeee', 'SECRET-webhook');
  await stands('tipeee', 'bad_token', 'bad_token');
  use('tipeee', TIPEEE_KEY);
  await until(tipeee.isHeard);
  const id = tipeee.tip('Ann', 5);
  tipeee.event('follow', { username: 'Follower' });
  for (const socket of tipeee.sockets) socket.terminate();
  await stands('tipeee', 'retrying', 'lost');
  await until(tipeee.isHeard);
  tipeee.tip('Ann', 5, id);
  tipeee.tip('Bob', 3);
  await until(() => tips.length === 2);
  expect(tips[0]).toEqual({ service: 'tipeee', user: 'Ann', amount: 5, currency: 'EUR', message: 'hi' });
  expect(users()).toEqual(['Ann', 'Bob']);

  // The trouble is in asking where the socket is, before any socket is opened. `wake` makes the
  // app ask again now.
  tipeee.trouble('/v2.0/site/socket', { status: 503 });
  sockets.wake();
  await stands('tipeee', 'retrying', 'cant_reach');
  tipeee.trouble('/v2.0/site/socket', null);
  await stands('tipeee', 'connected');
});

test('a refused token ends the tries until another one comes', async () => {
  use('streamlabs', 'SECRET-old');
  // Well formed and without an expiry, so it passes the app's own reading and has to be refused by
  // the service.
  use('streamelements', jwt({ channel: 'luma', name: 'old' }));
  await Promise.all([
    stands('streamlabs', 'bad_token', 'bad_token'),
    stands('streamelements', 'bad_token', 'bad_token'),
  ]);
  // Neither saving the same token again nor waking may restart a refused one.
  sockets.sync();
  sockets.wake();
  expect(sockets.status('streamlabs').state).toBe('bad_token');

  use('streamlabs', STREAMLABS_TOKEN);
  await stands('streamlabs', 'connected');
  // Now a bad token is let in and sent away at once. The second such goodbye is what gets it
  // refused, since `QUICK_DROPS_MAX` is 2.
  streamlabs.state.isPolite = true;
  use('streamlabs', 'SECRET-new');
  await stands('streamlabs', 'bad_token', 'bad_token');
  // The third way to refuse: a 403 instead of a socket, which counts at the first try.
  streamlabs.trouble('/socket.io/', { status: 403 });
  use('streamlabs', 'SECRET-other');
  await stands('streamlabs', 'bad_token', 'bad_token');

  const dialled = streamelements.received.length;
  for (const [token, error] of [
    ['SECRET.no-jwt', 'not_jwt'],
    [jwt({ channel: 'luma', exp: 1000 }), 'expired'],
  ] as const) {
    use('streamelements', token);
    await stands('streamelements', 'bad_token', error);
  }
  // Both tokens were judged by reading them, so nothing was sent to the service.
  expect(streamelements.received).toHaveLength(dialled);
  saved.streamelements.enabled = false;
  sockets.sync();
  expect(sockets.status('streamelements')).toMatchObject({ state: 'off', error: '' });
});

test('a service that sends everybody away for a while gets its tips through again', async () => {
  sockets.stop();
  // With `quickDropMs` at 0 no connection ends too quickly, so a token that has joined once counts
  // as one that works.
  sockets = create({ retriesMs: [10], quickDropMs: 0 });
  use('streamlabs', STREAMLABS_TOKEN);
  await stands('streamlabs', 'connected');
  streamlabs.state.isAway = true;
  streamlabs.send('41');
  // More than four goodbyes is well past the two that would refuse a token without credit.
  await until(() => streamlabs.state.sentAway > 4);
  streamlabs.state.isAway = false;
  await stands('streamlabs', 'connected');

  // So it does where the app is opened in that minute, which may be the next evening.
  await until(() => saved.streamlabs.reached);
  sockets.stop();
  streamlabs.state.isAway = true;
  // A new instance knows only what was saved: `reached` is true, so the token keeps its credit
  // over a restart.
  sockets = create({ retriesMs: [10], quickDropMs: 0 });
  const { sentAway } = streamlabs.state;
  sockets.sync();
  await until(() => streamlabs.state.sentAway > sentAway + 4);
  streamlabs.state.isAway = false;
  await stands('streamlabs', 'connected');

  // One that came in a bad minute is judged by what the service says then, and tried anew once it is typed again.
  streamlabs.state.isAway = true;
  use('streamlabs', '');
  // `use` sets `reached` back to false, so being turned away now counts against the token.
  use('streamlabs', STREAMLABS_TOKEN);
  await stands('streamlabs', 'bad_token', 'bad_token');
  streamlabs.state.isAway = false;
  // Naming the service as typed gives the same refused token another try, which a plain `sync`
  // does not.
  sockets.sync(['streamlabs']);
  await stands('streamlabs', 'connected');

  // One that was good until the streamer made another is let in and sent away each time.
  sockets.stop();
  // The second wait is the 100 s looked for in the log. It is reached only if being let in for a
  // moment doesn't start the waits over.
  sockets = create({ retriesMs: [10, 100_000] });
  use('streamlabs', STREAMLABS_TOKEN);
  await stands('streamlabs', 'connected');
  // A tip that arrives proves the token good however young the connection is. Without it, two
  // quick goodbyes would refuse the token.
  streamlabs.tip('Ann', 5);
  await until(() => tips.length === 1);
  Object.assign(streamlabs.state, { token: 'another', isPolite: true });
  streamlabs.send('41');
  await until(() => log.some(([words]) => String(words).endsWith('next try in 100 s')));

  // After a while that is said, and it is asked all the same.
  sockets.stop();
  Object.assign(streamlabs.state, { token: STREAMLABS_TOKEN });
  // Goodbyes within 500 ms of the handshake count as quick, and 50 ms of being sent away is enough
  // for the status to name the token.
  sockets = create({ retriesMs: [10], quickDropMs: 500, sentAwayMs: 50 });
  use('streamlabs', '');
  use('streamlabs', STREAMLABS_TOKEN);
  await stands('streamlabs', 'connected');
  streamlabs.tip('Ann', 5);
  await until(() => tips.length === 2);
  streamlabs.state.token = 'another';
  streamlabs.send('41');
  // The state is retrying, not `bad_token`: the status names the token, yet the tries go on.
  await stands('streamlabs', 'retrying', 'bad_token');
  streamlabs.state.token = STREAMLABS_TOKEN;
  await stands('streamlabs', 'connected');
});

test('a service that is down, or won’t send just now, is asked again', async () => {
  streamlabs.trouble('/socket.io/', { status: 503 });
  // Says nothing of the token, so it leads to another try and not to a refusal.
  streamelements.state.error = 'err_internal';
  use('streamlabs', STREAMLABS_TOKEN);
  use('streamelements', STREAMELEMENTS_TOKEN);
  await Promise.all([
    stands('streamlabs', 'retrying', 'cant_reach'),
    stands('streamelements', 'retrying', 'refused'),
  ]);
  streamlabs.trouble('/socket.io/', null);
  streamelements.state.error = '';
  await Promise.all([stands('streamlabs', 'connected'), stands('streamelements', 'connected')]);
});

test('a connection that died without a word is noticed, and a woken PC doesn’t wait for that', async () => {
  // Replaces the one from `beforeEach`, which has opened nothing, since there was no `sync` yet.
  sockets = create({ retriesMs: [10], pingMs: 20, silenceMs: 2000 });
  // For Streamlabs the handshake sets the pace: a ping after 20 ms of silence, and the end after
  // 20 + 2000 = 2020 ms. StreamElements goes by the times given above.
  streamlabs.state.handshake = { pingInterval: 20, pingTimeout: 2000 };
  use('streamlabs', STREAMLABS_TOKEN);
  use('streamelements', STREAMELEMENTS_TOKEN);
  const connected = () =>
    Promise.all([stands('streamlabs', 'connected'), stands('streamelements', 'connected')]);
  await connected();

  // The old sockets are noted because a status of connected could still be that of the old
  // connection.
  const before = [...streamlabs.sockets, ...streamelements.sockets];
  sockets.wake();
  await until(() => before.every(socket => socket.readyState === socket.CLOSED));
  await connected();

  streamlabs.state.alive = false;
  // A paused socket reads nothing, so pings stay unanswered while the connection looks open.
  for (const socket of streamelements.sockets) socket.pause();
  await Promise.all([stands('streamlabs', 'retrying', 'lost'), stands('streamelements', 'retrying', 'lost')]);
  await connected();
});
