/*
 * Drives a running app over HTTP while a Kick service under the test's control sends it chat and
 * gifts, then checks that goal, poll, label and timer agree. The app is started three times on one
 * folder, so what a later start shows can only come from what an earlier one saved there. The
 * first stop is a SIGKILL and the second an ordinary one.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningApp, startApp } from './app.ts';
import { type Kick, startKick } from './services/kick.ts';

const folder = mkdtempSync(join(tmpdir(), 'sendaro-'));
let kick: Kick;
let app: RunningApp;
beforeAll(async () => {
  kick = await startKick();
});
afterAll(async () => {
  // The app may be undefined here if its first start failed. It stops before the folder it writes
  // to is removed.
  await app?.stop();
  await kick.stop();
  rmSync(folder, { recursive: true, force: true });
});

async function start() {
  app = await startApp({ folder, services: kick.services });
  await app.request('POST /api/connections', { kick: { enabled: true, channel: 'Streamer' } });
  // Chat sent before the app listens would reach nobody, so each start waits for its one listener.
  await expect.poll(() => kick.chat.listening()).toBe(1);
}
const gift = (gifter_username: string, gifted_usernames: string[]) =>
  kick.chat.tell('GiftedSubscriptionsEvent', { gifter_username, gifted_usernames });

/** What the widgets show. */
async function shown() {
  const [{ items }, { chatPoll }, { labels }, timers] = await Promise.all([
    app.request('GET /api/goals'),
    app.request('GET /api/polls'),
    app.request('GET /api/labels'),
    app.request('GET /api/timers'),
  ]);
  return {
    goal: items[0]?.current,
    votes: chatPoll?.options.map(({ votes }) => votes),
    gift: labels.latestGift,
    end: timers.items[0]?.endsAt,
  };
}

test('what viewers do to the widgets outlives a kill and a quit', async () => {
  await start();
  await app.request('POST /api/goals', { type: 'subs', target: 100 });
  const { timer } = await app.request('POST /api/timers', {
    durationSec: 3600,
    addTime: { enabled: true, giftSub: 600 },
  });
  const control = `/api/timers/${timer.id}/control`;
  // The first argument names the route with its `:id` placeholder, and the third is the real path
  // to call.
  const { timer: running } = await app.request('POST /api/timers/:id/control', { action: 'start' }, control);
  // Each gifted sub adds 600 seconds, so three gifts move the end by 1,800,000 ms.
  const endAfter = (gifts: number) => running.endsAt + gifts * 600_000;
  await app.request('POST /api/polls/chat/start', { options: ['Yes', 'No'], durationSec: 3600 });

  // Four names make three votes, because Ann and ANN count as one voter. The first two names also
  // exist on every plain object, as does toString below, so a careless lookup would find them
  // already there.
  for (const user of ['constructor', '__proto__', 'Ann', 'ANN']) kick.chat.say({ user, text: '2' });
  gift('toString', ['a', 'b', 'c']);
  const before = { goal: 3, votes: [0, 3], gift: 'toString (x3)', end: endAfter(3) };
  await expect.poll(shown).toEqual(before);
  // A kill may cost the last second.
  const saved = (file: string) => readFileSync(join(folder, 'Sendaro', file), 'utf8');
  // The comma after the 3 keeps a longer number such as 30 from matching.
  await expect.poll(() => saved('config.json')).toMatch(/"current": 3,/);
  await expect.poll(() => saved('chat-poll.json')).toContain('"votes":3');
  await expect.poll(() => saved('stream-labels.json')).toContain('toString (x3)');
  await app.stop('SIGKILL');

  await start();
  // Asked once, without polling: the saved state must be back by the time the start is over.
  expect(await shown()).toEqual(before);
  kick.chat.say({ user: 'Bob', text: '!vote 1' });
  gift('Bob', ['d']);
  const after = { goal: 4, votes: [1, 3], gift: 'Bob (x1)', end: endAfter(4) };
  await expect.poll(shown).toEqual(after);
  await app.stop();

  await start();
  expect(await shown()).toEqual(after);
});
