import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { startBrowser, type TestBrowser } from '../../../test/browser.ts';
import { openedTwitch } from '../../../test/openedTwitch.ts';
import { type RunningServer, startServer } from '../../../test/server.ts';
import { startTwitch, type Twitch } from '../../../test/services/twitch.ts';

let twitch: Twitch;
let app: RunningServer;
let browser: TestBrowser;
let page: Page;
let live: Awaited<ReturnType<RunningServer['openPage']>>;
/** All that the app said. */
const said: string[] = [];

// This runs after beforeAll, so what the app says while starting isn't gathered.
beforeEach(() => {
  for (const level of ['log', 'warn', 'error'] as const) {
    vi.spyOn(console, level).mockImplementation((...words) => void said.push(words.join(' ')));
  }
});
beforeAll(async () => {
  twitch = await startTwitch();
  [app, browser] = await Promise.all([startServer({ services: twitch.services }), startBrowser()]);
  // One socket serves the whole file and keeps its frames. Expectations on the full list, such as
  // a single twitchAuthDeclined, count over all tests so far.
  live = await app.openPage();
  page = await browser.open('about:blank');
});
afterAll(async () => {
  live.socket.close();
  await browser.stop();
  await app.end();
  await twitch.stop();
});

const opened = () => openedTwitch(app);

async function shown(address: string) {
  // Going through a blank page forces a full load. Two callback addresses that differ only after
  // the # would otherwise count as a jump within the same page, and the old text would stay.
  await page.goto('about:blank');
  await page.goto(address);
  // The heading gets one of these classes when the sign-in is settled, so the waiting text isn't
  // read by mistake.
  await page.waitForSelector('h1.good, h1.bad');
  return (await page.innerText('main')).replaceAll('\n\n', '\n');
}
const status = () => live.of('status').at(-1)?.status.state;
/**
 * Takes in the whole data folder, whatever the files are called, so a key written to an unexpected
 * place is found too.
 */
const everyFile = () =>
  readdirSync(app.userData, { recursive: true, withFileTypes: true })
    .filter(entry => entry.isFile())
    .map(entry => readFileSync(join(entry.parentPath, entry.name), 'utf8'))
    .join('\n');

test('a streamer signs in, chat runs, the key runs out, and they sign out', async () => {
  const { request, store } = app;
  // Without a client id there is no address to open, so the route answers with an error.
  expect(await request('POST /api/twitch/auth/start')).toMatchObject({
    error: expect.stringContaining("Twitch sign-in isn't available in this copy"),
  });
  store.updateTwitchAuth({ clientId: 'client' });
  expect(await request('POST /api/twitch/auth/start')).toEqual({ ok: true, opened: true });
  const sentBackTo = new URL(app.opened.at(-1)!).searchParams.get('redirect_uri');
  expect(sentBackTo).toBe('http://localhost:14563/twitch-callback');
  expect(await shown(opened().link.href)).toBe(
    'Twitch connected\nSigned in as Streamer. You can close this tab and go back to Sendaro.',
  );
  const key = store.twitchAuth.tokens!.access_token;
  expect(twitch.state.tokens.has(key)).toBe(true);
  await expect.poll(status).toBe('connected');
  twitch.chat({ user: 'Ann', text: 'hello' });
  await live.got('chat');
  expect(live.of('chat')[0]!.message).toMatchObject({ user: 'Ann', text: 'hello' });
  const { twitchAuth } = await request('GET /api/config');
  expect(twitchAuth).toMatchObject({ connected: true, user: { login: 'streamer' }, tokenInvalid: false });

  // It has run out; the switch makes the app look.
  twitch.state.tokens.delete(key);
  await request('POST /api/twitch/events/toggle', { enabled: true });
  await expect.poll(status).toBe('needs_auth');
  await expect.poll(() => live.of('auth').at(-1)?.twitchAuth.tokenInvalid).toBe(true);

  // Signing in again replaces the rejected key without signing out first, and has to clear
  // tokenInvalid.
  await request('POST /api/twitch/auth/start');
  expect(await shown(opened().link.href)).toContain('Twitch connected');
  const second = store.twitchAuth.tokens!.access_token;
  await expect.poll(() => live.of('auth').at(-1)?.twitchAuth.tokenInvalid).toBe(false);
  await expect.poll(status).toBe('connected');

  // The files are written and read while the second key is still in use; after the disconnect, a
  // key stored in plain text could already be gone from them.
  store.flushNow();
  const files = everyFile();
  const answer = await request('POST /api/twitch/auth/disconnect');
  expect(answer).toMatchObject({ ok: true, twitchAuth: { connected: false, user: null } });
  // Signing out forgets the key in the app and also makes it invalid at Twitch.
  expect([store.twitchAuth.tokens, twitch.state.tokens.has(second)]).toEqual([null, false]);
  await expect.poll(status).toBe('idle');
  // These two checks prove that the files and the output really cover the sign-in. Without them
  // the search for the keys could pass on empty text.
  expect(files).toContain('"login": "streamer"');
  expect(said.join('\n')).toContain('stored token rejected');
  const everything = files + said.join('\n') + JSON.stringify([live.frames, twitchAuth, answer]);
  for (const secret of [key, second]) expect(everything).not.toContain(secret);
});

test('a refusal frees the page that waits, and its answer can sign nobody in any more', async () => {
  const { request, store } = app;
  await request('POST /api/twitch/auth/start');
  // The way back and the state come from the link the app opened, so the test can answer in
  // Twitch's place.
  const { back, state } = opened();
  expect(await shown(`${back}?error=access_denied&state=${state}`)).toContain("Twitch wasn't connected");
  await live.got('twitchAuthDeclined');
  expect(live.of('twitchAuthDeclined')).toMatchObject([{ flow: 'user', reason: 'declined' }]);

  // The first state was used up by the refusal, the second was never issued; neither may sign
  // anybody in.
  for (const stranger of [state, 'f'.repeat(32)]) {
    expect(await shown(`${back}#access_token=key&state=${stranger}`)).toContain(
      'You started another sign-in',
    );
  }
  // A used state can't report a second refusal either, so the count of frames stays at one.
  expect(await request('POST /api/twitch/auth/declined', { state, error: 'x' })).toEqual({ ok: false });
  expect(store.twitchAuth.tokens).toBeNull();
  expect(live.of('twitchAuthDeclined')).toHaveLength(1);
});

test('the bot account signs in beside the streamer, each with its own state', async () => {
  const { request, store } = app;
  // Both sign-ins are under way before either is finished, and they end in reverse order, so only
  // the state can tell which account a key belongs to.
  await request('POST /api/twitch/auth/start');
  const streamer = opened();
  await request('POST /api/twitch/bot/auth/start');
  const bot = opened();
  expect(bot.link.searchParams.get('scope')).toBe('user:write:chat user:read:email');
  expect(await shown(bot.link.href)).toContain('Twitch connected');
  expect([store.twitchBotAuth.user?.login, store.twitchAuth.user]).toEqual(['streamer', null]);
  expect(await shown(streamer.link.href)).toContain('Twitch connected');
  expect(store.twitchAuth.user?.login).toBe('streamer');
  expect(await request('POST /api/twitch/bot/auth/disconnect')).toMatchObject({
    twitchBotAuth: { connected: false },
  });
  expect(live.of('twitchBotAuth').map(({ twitchBotAuth }) => twitchBotAuth.connected)).toEqual([true, false]);
});

test('chat modes and rewards are changed as the streamer', async () => {
  const { request } = app;
  // broadcaster_id is no chat mode; the body that reaches Twitch below must no longer have it.
  const modes = { slow_mode: true, slow_mode_wait_time: 10, broadcaster_id: '1' };
  expect(await request('POST /api/twitch/chat/settings', modes)).toMatchObject({
    settings: { slow_mode: true },
  });
  expect(twitch.requests.find(({ method }) => method === 'PATCH')?.body).toEqual({
    slow_mode: true,
    slow_mode_wait_time: 10,
  });
  expect(await request('GET /api/twitch/chat/settings')).toMatchObject({ settings: { slow_mode: true } });
  expect(await request('POST /api/twitch/chat/clear')).toEqual({ ok: true });

  const { reward } = await request('POST /api/twitch/rewards', { title: 'Hydrate', cost: 5 });
  expect(reward).toMatchObject({ title: 'Hydrate', cost: 5 });
  const path = `/api/twitch/rewards/${reward.id}`;
  expect(await request('PATCH /api/twitch/rewards/:id', { isPaused: true }, path)).toMatchObject({
    reward: { is_paused: true },
  });
  // A change without any fields is an error, not a quiet success.
  expect(await request('PATCH /api/twitch/rewards/:id', {}, path)).toMatchObject({
    error: 'No fields to update',
  });
  expect((await request('GET /api/twitch/rewards')).manageable).toHaveLength(1);

  // Twitch lists the later one first here, but the answer must be sorted by time, so r0 leads. r0
  // brings its own cost of 7; r1 has no reward with it and takes cost 5 and the title from
  // Hydrate.
  const waiting = { id: 'r1', user_name: 'Ann', user_input: 'now', redeemed_at: '2026-01-02T00:00:00Z' };
  const earlier = { ...waiting, id: 'r0', redeemed_at: '2026-01-01T00:00:00Z', reward: { cost: 7 } };
  const redemptions = '/helix/channel_points/custom_rewards/redemptions';
  twitch.answer(`GET ${redemptions}`, () => ({ body: { data: [waiting, earlier] } }));
  expect(await request('GET /api/twitch/redemptions')).toMatchObject({
    pending: [
      { id: 'r0', cost: 7 },
      { id: 'r1', cost: 5, user: 'Ann', rewardTitle: 'Hydrate' },
    ],
    managedRewards: 1,
    queuedRewards: 1,
    failedRewards: [],
  });
  const settle = () =>
    request(
      'POST /api/twitch/redemptions/:id',
      { rewardId: reward.id, status: 'fulfilled' },
      '/api/twitch/redemptions/r1',
    );
  expect(await settle()).toEqual({ ok: true, status: 'FULFILLED' });
  // With a 404 on this path, settling tells the streamer that it was dealt with somewhere else.
  // The list below doesn't fail as a whole but names the reward it couldn't read.
  twitch.trouble(redemptions, { status: 404 });
  expect(await settle()).toMatchObject({ error: expect.stringContaining('somewhere else') });
  expect(await request('GET /api/twitch/redemptions')).toMatchObject({ failedRewards: ['Hydrate'] });

  // The first two are different wordings of a 403 for a reward made by another client and must
  // lead to the same explanation. The missing scope asks for a new sign-in instead.
  const refusals = [
    [{ status: 403, body: { message: 'NOT_MANAGEABLE' } }, { error: expect.stringContaining('we created') }],
    [
      {
        status: 403,
        body: {
          message:
            'The ID in the Client-Id header must match the client ID used to create the custom reward.',
        },
      },
      { error: expect.stringContaining('we created') },
    ],
    [{ status: 401, body: { message: 'Missing scope' } }, { reconnect: true }],
  ] as const;
  for (const [refusal, answer] of refusals) {
    twitch.answer('PATCH /helix/channel_points/custom_rewards', () => refusal);
    expect(await request('PATCH /api/twitch/rewards/:id', { cost: 1 }, path)).toMatchObject(answer);
  }
  // A reward that Twitch no longer has counts as deleted.
  twitch.answer('DELETE /helix/channel_points/custom_rewards', () => ({ status: 404 }));
  expect(await request('DELETE /api/twitch/rewards/:id', {}, path)).toEqual({ ok: true });

  // Signed out, the rewards answer with what they need, while the chat routes give an error.
  await request('POST /api/twitch/auth/disconnect');
  expect(await request('GET /api/twitch/rewards')).toMatchObject({ needs: 'connect' });
  expect(await request('POST /api/twitch/chat/clear')).toMatchObject({ error: 'Twitch not connected' });
});
