/*
 * Takes one server through the life of a Kick connection: reading a channel by name, a failed
 * sign-in, a good one, refused ones and the sign-out. The tests share the server, the Kick
 * service, a browser and the frames of one page, and they build on each other, so their order
 * matters. For a sign-in the server is asked to start, and the address it opened is then followed
 * in the browser, whose text is the result.
 */
import { readFileSync } from 'node:fs';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { WebSocket } from 'ws';
import type { Frame, FrameType } from '#shared/contract/index.ts';
import { startBrowser, type TestBrowser } from './browser.ts';
import { type RunningServer, startServer } from './server.ts';
import { type Kick, startKick } from './services/kick.ts';

let kick: Kick;
let server: RunningServer;
let browser: TestBrowser;
let page: WebSocket;
/**
 * Never emptied between tests, which is why later checks look at the last entry.
 */
const frames: Frame[] = [];

beforeAll(async () => {
  [kick, browser] = await Promise.all([startKick(), startBrowser()]);
  server = await startServer({
    services: kick.services,
    prepare: store => store.updateConnections({ kick: { enabled: true, channel: 'Streamer' } }),
  });
  page = new WebSocket(`ws://127.0.0.1:${server.port}/?client=`);
  page.on('message', data => frames.push(JSON.parse(String(data))));
  await new Promise(resolve => page.once('open', resolve));
});
afterAll(async () => {
  page.terminate();
  await server.end();
  await Promise.all([browser.stop(), kick.stop()]);
});

const of = <T extends FrameType>(type: T) =>
  frames.filter(frame => frame.type === type) as Extract<Frame, { type: T }>[];
/**
 * An event without text is shown by its type, so Bob's follow reads 'Bob: follow'.
 */
const messages = () => of('chat').map(({ message }) => `${message.user}: ${message.text ?? message.type}`);

async function post(path: string, body: object = {}) {
  const answer = await fetch(`${server.address}/api/kick/auth/${path}`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(body),
  });
  return answer.json();
}

/** What the streamer's browser shows in the end. */
async function follow(address: string) {
  const tab = await browser.open(address);
  // Waits for either outcome, so a failed sign-in gives its words instead of a timeout.
  await tab.waitForSelector('h1.good, h1.bad');
  const shown = await tab.innerText('main');
  await tab.context().close();
  return shown.split(/\n+/);
}
const signIn = async () => {
  expect(await post('start')).toEqual({ ok: true });
  return follow(server.opened.at(-1)!);
};

test('a channel is read by its name alone', async () => {
  await expect.poll(() => kick.chat.listening()).toBe(1);
  kick.chat.say({ user: 'Ann', text: 'hi' });
  await expect.poll(messages).toEqual(['Ann: hi']);
});

test('an app whose secret was copied wrong is told in words that help', async () => {
  await post('credentials', { clientId: 'app', clientSecret: 'wrong' });
  expect(await signIn()).toEqual(['Failed', expect.stringMatching(/^Kick didn't accept the Client ID/)]);
  // Emptied again, because the next test begins by expecting that credentials are missing.
  await post('credentials', { clientId: '', clientSecret: '' });
});

test('signs in through the streamer’s browser, and names every follow from then on', async () => {
  expect(await post('start')).toEqual({ error: 'Enter your Kick Client ID and Secret first.' });
  // The blanks around the ID must not hinder the sign-in below.
  await post('credentials', { clientId: ' app ', clientSecret: 'app-secret' });

  expect(await signIn()).toEqual(['Connected', 'Logged in as Streamer.', 'You can close this tab.']);
  await expect
    .poll(() => of('kickAuth').at(-1)?.kickAuth)
    .toMatchObject({
      connected: true,
      user: { name: 'Streamer' },
      canEditStreamInfo: true,
      followEventsActive: true,
    });
  // A follow sent before the relay has a listener could reach nobody.
  await expect.poll(() => kick.relay.listeners.size).toBe(1);
  kick.follow('Bob');
  await expect.poll(() => messages().at(-1)).toBe('Bob: follow');
  kick.chat.say({ user: 'Bob', text: 'followers only' });
  await expect.poll(() => messages().at(-1)).toBe('Bob: followers only');
  // Ann's line is from the first test. Bob's last line comes after his follow, so it has to carry
  // the mark of a follower.
  const told = of('chat').map(({ message }) => [message.user, 'isFollower' in message && message.isFollower]);
  expect([told[0], told.at(-1)]).toEqual([
    ['Ann', false],
    ['Bob', true],
  ]);

  // Puts the tokens on disk now, since the file is read right afterwards.
  server.store.flushNow();
  const { tokens } = server.store.kickAuth;
  // Joins the config file with all that the page was sent: the secrets may stand in neither as
  // plain text.
  const seen = readFileSync(`${server.userData}/config.json`, 'utf8') + JSON.stringify(frames);
  for (const secret of ['app-secret', tokens!.access_token, tokens!.refresh_token!]) {
    expect(seen).not.toContain(secret);
  }
});

test('a refusal, a stranger’s state and a used code change nothing', async () => {
  const before = server.store.kickAuth.tokens;
  kick.state.declines = true;
  expect(await signIn()).toEqual([
    'Authorization failed',
    expect.stringContaining('click Connect Kick again'),
  ]);
  kick.state.declines = false;

  // Opens a sign-in of our own, so the foreign state meets one that is waiting and must not
  // complete it.
  await post('start');
  const callback = `http://localhost:${server.port}/kick-callback`;
  expect(await follow(`${callback}?code=stolen&state=0`)).toEqual([
    'Failed',
    expect.stringMatching(/^You started another sign-in/),
  ]);
  expect(await follow(callback)).toEqual(['No code returned']);
  // The state is the right one this time. The two callbacks above haven't used up the waiting
  // sign-in, so this one gets as far as the code and fails there.
  const { searchParams } = new URL(server.opened.at(-1)!);
  const late = `${callback}?code=used&state=${searchParams.get('state')}`;
  expect(await follow(late)).toEqual(['Failed', 'The code is invalid']);
  expect(server.store.kickAuth.tokens).toEqual(before);
});

test('signs out here and at Kick, and goes on reading the chat', async () => {
  expect(await post('disconnect')).toMatchObject({ ok: true, kickAuth: { connected: false, user: null } });
  // Both are cleaned up at Kick's end, not just in the app: no subscription and no listener may
  // remain.
  await expect.poll(() => [kick.state.subscriptions.length, kick.relay.listeners.size]).toEqual([0, 0]);
  kick.chat.say({ user: 'Cleo', text: 'still here' });
  await expect.poll(() => messages().at(-1)).toBe('Cleo: still here');
});
