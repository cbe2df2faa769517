/*
 * Runs the connector on a faked clock with answers that a test can swap, and compares the statuses
 * and comments that come out. Time matters: a live is looked for every 30 seconds and its comments
 * are asked for every 2, so each step changes an answer and then lets enough time pass for it to
 * be fetched. The last test leaves the connector out and puts the site's own requests to a local
 * server.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ChatMessage, ConnectionStatus } from '#shared/records.ts';
import type { InstagramSession } from '#shared/settings/signIns.ts';
import { startInstagram } from '../../../test/services/instagram.ts';
import { createSeen } from '../../lib/seen.ts';
import { createInstagram, createInstagramSite, InstagramRefusal, type InstagramSite } from './index.ts';

const SECOND = 1000;
/**
 * The async form also lets promises settle between timers, so pass(0) is enough for the first
 * scan's answer to arrive.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
const session = (dsUserId: string): InstagramSession => ({
  sessionid: `session-${dsUserId}`,
  dsUserId,
  csrfToken: '',
  obtainedAt: 1,
});
const comment = (pk: string, text: string, more = {}) => ({ pk, text, user: { username: 'ann' }, ...more });

beforeEach(() => void vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

/** Instagram's answers, as a test wants them. */
function start() {
  // The site below looks these up at each call, so a test can replace them while a connection is
  // running.
  const now = {
    live: (async () => ({})) as InstagramSite['live'],
    comments: (async () => ({})) as InstagramSite['comments'],
  };
  const told: ConnectionStatus[] = [];
  const heard: ChatMessage[] = [];
  const instagram = createInstagram({
    breadcrumb() {},
    heard: createSeen(500),
    site: { live: userId => now.live(userId), comments: (id, since) => now.comments(id, since) },
    t: (text, values) => text.replace('{answer}', String(values?.answer)),
  });
  const connect = (id: string) =>
    instagram.connect(
      { session: session(id), username: ' Luma ' },
      { onChat: message => heard.push(message), onStatus: status => told.push(status) },
    );
  // Without a status the live counts as active, as liveIdOf takes a missing one for that.
  const live = (id: string, status?: string) => {
    now.live = async () => ({ id, broadcast_status: status });
  };
  return { now, instagram, connect, live, told, heard, states: () => told.map(({ state }) => state) };
}

test('follows one live after the other, and passes each comment on once', async () => {
  const { now, instagram, connect, live, told, heard, states } = start();
  connect('7');
  await pass(0);
  expect(states()).toEqual(['connecting', 'waiting_for_live']);
  live('1', 'active');
  await pass(30 * SECOND);
  expect(states().at(-1)).toBe('connected');

  // One with text, one that tells of a join and needs no text, and one of blanks alone, which is
  // dropped.
  const comments = [comment('b', 'there'), comment('c', '', { type: 1 }), comment('d', ' ')];
  now.comments = async () => ({ comments });
  // Long enough for two polls with the same three comments. The second adds nothing, because
  // `heard` knows their keys.
  await pass(4 * SECOND);
  expect(heard.map(({ kind, text }) => [kind, text])).toEqual([
    [undefined, 'there'],
    ['event', ''],
  ]);
  expect(heard[0]).toMatchObject({ user: 'ann', streamChannel: 'luma', role: null });

  live('2');
  await pass(30 * SECOND);
  live('2', 'interrupted');
  await pass(30 * SECOND);
  expect(states().slice(2)).toEqual(['connected', 'connected', 'waiting_for_live']);
  // An interrupted live may still go on, so `live` is left undefined. It turns false only once the
  // answer names no live and no interruption.
  expect(told.at(-1)?.live).toBeUndefined();
  live('');
  await pass(30 * SECOND);
  expect(told.at(-1)).toMatchObject({ state: 'waiting_for_live', live: false });

  const before = states().length;
  // The same session is still being followed, so this returns before a new "connecting" is told.
  connect('7');
  expect(states().length).toBe(before);
  instagram.disconnect();
  await pass(60 * SECOND);
  expect(states().length).toBe(before);
});

test('a scan for the account of before changes nothing for the new one', async () => {
  const { now, instagram, connect, told } = start();
  // Will hold the resolver of the first account's scan, so that its answer can be given after the
  // second account has connected.
  let answer = (_live: object) => {};
  now.live = userId =>
    userId === '7'
      ? new Promise(resolve => {
          answer = resolve;
        })
      : Promise.resolve({});
  connect('7');
  await pass(0);
  connect('8');
  await pass(0);
  // This names a running live, but the first connection was stopped by the second connect and
  // checks that after its wait.
  answer({ id: '1' });
  await pass(0);
  expect(told.at(-1)).toMatchObject({ state: 'waiting_for_live' });
  instagram.disconnect();
});

test('tells what Instagram refuses, and asks no more where only a new sign-in helps', async () => {
  const { now, instagram, connect, live, told, states } = start();
  // A plain error is no refusal: it is only noted, and start then tells "waiting_for_live" because
  // nothing else was told.
  now.live = () => Promise.reject(new Error('fetch failed'));
  connect('7');
  await pass(0);
  expect(states().at(-1)).toBe('waiting_for_live');
  const busy = () => Promise.reject(new InstagramRefusal('Please wait a few minutes', false));
  now.live = busy;
  await pass(30 * SECOND);
  expect(told.at(-1)).toMatchObject({
    state: 'error',
    error: expect.stringContaining('“Please wait a few minutes”'),
  });

  live('1');
  now.comments = busy;
  // The scan at 30 seconds finds the live and tells "connected"; the first poll, 2 seconds later,
  // is refused and ends the polling.
  await pass(32 * SECOND);
  expect(states().slice(2)).toEqual(['error', 'connected', 'error']);
  now.comments = async () => ({});
  // The next scan finds the same live and starts the polls again. Only the poll after it, once
  // answered, tells "connected".
  await pass(32 * SECOND);
  expect(states().at(-1)).toBe('connected');

  now.live = () => Promise.reject(new InstagramRefusal('login_required', true));
  await pass(30 * SECOND);
  expect(told.at(-1)).toMatchObject({ state: 'error', reason: 'access_denied' });
  live('1');
  // Four scans would fit in here, but a refusal that wants a sign-in has cleared the timers, so
  // the live isn't noticed.
  await pass(120 * SECOND);
  expect(states().at(-1)).toBe('error');
  // Although the session is the same, the earlier connection is over, so a new one is started.
  connect('7');
  await pass(0);
  expect(states().at(-1)).toBe('connected');
  instagram.disconnect();
});

test('asks as the website does, and knows a refusal from a live that is over', async () => {
  vi.useRealTimers();
  const server = await startInstagram();
  // Read anew at each request, so emptying it further down signs the site out.
  let cookie = 'sessionid=secret';
  const site = createInstagramSite({
    address: server.address,
    fetch: (address, init) => fetch(address, { ...init, headers: { ...init.headers, cookie } }),
  });
  expect(await site.live('7')).toEqual({ status: 'ok' });
  server.state.live = '42';
  expect(await site.live('7')).toMatchObject({ id: '42' });

  const COMMENTS = 'GET /api/v1/live/:id/get_comment/';
  const refusals: [answer: object, refusal: object][] = [
    [
      { status: 400, body: { message: 'checkpoint_required', status: 'fail' } },
      { message: 'checkpoint_required', wantsSignIn: true },
    ],
    [
      { status: 429, body: { message: 'Please wait' } },
      { message: 'Please wait', wantsSignIn: false },
    ],
    [
      { status: 404, body: '<html>' },
      { message: 'HTTP 404', wantsSignIn: false },
    ],
  ];
  for (const [answer, refusal] of refusals) {
    server.answer(COMMENTS, () => answer);
    await expect(site.comments('42', 0)).rejects.toMatchObject(refusal);
  }
  // Cut-off JSON is a failed answer and not a refusal, so a connection would only note it and poll
  // again.
  server.answer(COMMENTS, () => ({ status: 200, body: '{"comments":[{"pk' }));
  await expect(site.comments('42', 0)).rejects.not.toBeInstanceOf(InstagramRefusal);
  // Unlike the 404 with HTML above, one with a readable message that asks for nothing is handed
  // back as an answer.
  server.answer(COMMENTS, () => ({ status: 404, body: { message: 'not found' } }));
  expect(await site.comments('42', 0)).toEqual({ message: 'not found' });
  cookie = '';
  await expect(site.live('7')).rejects.toMatchObject({ wantsSignIn: true });
  await server.stop();
});
