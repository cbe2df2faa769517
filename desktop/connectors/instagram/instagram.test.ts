import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ChatMessage, ConnectionStatus } from '#shared/records.ts';
import type { InstagramSession } from '#shared/settings/signIns.ts';
import { createSeen } from '../../lib/seen.ts';
import type { InstagramClient, RealtimeEars } from '../instagramAuth/index.ts';
import { createInstagram } from './index.ts';

const SECOND = 1000;
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
const session = (dsUserId: string): InstagramSession => ({
  sessionid: `session-${dsUserId}`,
  dsUserId,
  csrfToken: '',
  cookieJarJson: {},
  obtainedAt: 1,
});
const comment = (pk: string, text: string, more = {}) => ({ pk, text, user: { username: 'ann' }, ...more });

beforeEach(() => void vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

/** Instagram as a client sees it. A story or comments that are a function are asked, so that they can take a while. */
function start() {
  const now = {
    story: (async () => ({})) as InstagramClient['story'],
    comments: [] as object[],
    broken: 0,
    ears: [] as RealtimeEars[],
    closed: 0,
  };
  const client: InstagramClient = {
    story: userId => now.story(userId),
    comments: async () => ({ comments: now.comments }),
    listen(_broadcastId, ears) {
      now.ears.push(ears);
      return { ready: Promise.resolve(), close: () => void now.closed++ };
    },
  };
  const told: ConnectionStatus[] = [];
  const heard: ChatMessage[] = [];
  const instagram = createInstagram({
    breadcrumb() {},
    heard: createSeen(500),
    async buildClient() {
      if (now.broken-- > 0) throw new Error('no library');
      return client;
    },
  });
  const connect = (id: string) =>
    instagram.connect(
      { session: session(id), username: ' Luma ' },
      { onChat: message => heard.push(message), onStatus: status => told.push(status) },
    );
  const live = (id: string, status?: string) => {
    now.story = async () => ({ broadcast: { id, broadcast_status: status } });
  };
  return { now, instagram, connect, live, told, heard, states: () => told.map(({ state }) => state) };
}

test('follows one live after the other, and passes on what two roads bring once', async () => {
  const { now, instagram, connect, live, heard, states } = start();
  connect('7');
  await pass(0);
  expect(states()).toEqual(['connecting', 'waiting_for_live']);
  live('1', 'active');
  await pass(30 * SECOND);
  expect(states().at(-1)).toBe('connected');

  const [ears] = now.ears;
  ears?.onMessages([comment('a', 'hi'), { payload: { comment: comment('b', 'there') } }]);
  ears?.onMessages({ comment: comment('c', '', { type: 1 }) });
  now.comments = [comment('b', 'there'), comment('c', '', { type: 1 }), comment('d', ' ')];
  await pass(2 * SECOND);
  expect(heard.map(({ kind, text }) => [kind, text])).toEqual([
    [undefined, 'hi'],
    [undefined, 'there'],
    ['event', ''],
  ]);
  expect(heard[0]).toMatchObject({ user: 'ann', streamChannel: 'luma', role: null });

  // A channel that closed is opened again, and an old one can't close the new one.
  ears?.onClose();
  await pass(30 * SECOND);
  ears?.onClose();
  await pass(30 * SECOND);
  expect(now.ears.length).toBe(2);

  live('2');
  await pass(30 * SECOND);
  live('2', 'interrupted');
  await pass(30 * SECOND);
  expect(states().slice(2)).toEqual(['connected', 'connected', 'waiting_for_live']);
  expect([now.ears.length, now.closed]).toEqual([3, 2]);

  connect('7');
  expect(states().length).toBe(5);
  instagram.disconnect();
  await pass(60 * SECOND);
  expect(states().length).toBe(5);
});

test('a scan for the account of before changes nothing for the new one', async () => {
  const { now, instagram, connect, told } = start();
  let answer = (_story: object) => {};
  now.story = userId =>
    userId === '7'
      ? new Promise(resolve => {
          answer = resolve;
        })
      : Promise.resolve({});
  connect('7');
  await pass(0);
  connect('8');
  await pass(0);
  answer({ broadcast: { id: '1' } });
  await pass(0);
  expect(told.at(-1)).toMatchObject({ state: 'waiting_for_live' });
  expect(now.ears).toEqual([]);
  instagram.disconnect();
});

test('tries again after a failure, and stops where Instagram refuses until it is applied anew', async () => {
  const { now, instagram, connect, live, told, states } = start();
  now.broken = 2;
  connect('7');
  await pass(0);
  expect(told.at(-1)).toMatchObject({ state: 'reconnecting', reason: 'build client failed: no library' });
  await pass(25 * SECOND);
  expect(states().at(-1)).toBe('waiting_for_live');

  now.story = () => Promise.reject(new Error('offline'));
  await pass(30 * SECOND);
  expect(states().at(-1)).toBe('waiting_for_live');
  now.story = () => Promise.reject(Object.assign(new Error(''), { statusCode: 403 }));
  await pass(30 * SECOND);
  expect(told.at(-1)).toMatchObject({
    state: 'error',
    reason: 'access_denied',
    error: 'HTTP 403: Instagram refused',
  });
  live('1');
  await pass(120 * SECOND);
  expect(states().at(-1)).toBe('error');
  connect('7');
  await pass(0);
  expect(states().at(-1)).toBe('connected');
  instagram.disconnect();
});
