import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningServer, startServer } from '../../../test/server.ts';
import { type Kick, startKick } from '../../../test/services/kick.ts';
import { startTwitch, type Twitch } from '../../../test/services/twitch.ts';
import { CHANNEL, startYoutube } from '../../../test/services/youtube.ts';
import { SCOPES } from '../../connectors/kickAuth/index.ts';
import { createStreamInfo } from '../../features/streamInfo/index.ts';
import { createStreamInfoAdapters } from '../streamInfoAdapters.ts';

let twitch: Twitch;
let kick: Kick;
let youtube: Awaited<ReturnType<typeof startYoutube>>;
let app: RunningServer;

// The services start first because the app is given their settings when it starts. YouTube is
// enabled beforehand, but still has no sign-in.
beforeAll(async () => {
  [twitch, kick, youtube] = await Promise.all([startTwitch(), startKick(), startYoutube()]);
  app = await startServer({
    services: { ...kick.services, ...youtube.services, ...twitch.services },
    prepare: store => store.updateConnections({ youtube: { enabled: true } }),
  });
});
afterAll(async () => {
  // The app ends before the services it talks to, so it never runs without them.
  await app.end();
  await Promise.all([twitch.stop(), kick.stop(), youtube.stop()]);
});

/**
 * With targets the answer holds results by platform, and only those are returned. Without targets,
 * or on an error, the whole answer comes back.
 */
const apply = async (body: object) => {
  const answer = await app.request('POST /api/stream-info', body);
  return 'results' in answer ? answer.results : answer;
};
/**
 * The first argument only names a route for its types. The path in the third is what gets
 * requested, so this also serves category-match.
 */
const get = (path: string) => app.request('GET /api/stream-info/categories', {}, `/api/stream-info/${path}`);

test('says of every platform that can be edited why it can’t be right now', async () => {
  const { platforms } = await app.request('GET /api/stream-info');
  const reasons = Object.entries(platforms).map(([id, block]) => [id, block!.available, block!.reason]);
  expect(reasons).toEqual([
    ['twitch', false, 'Connect Twitch in Platforms first.'],
    ['youtube', false, 'Connect YouTube in Platforms first.'],
    ['kick', false, 'Connect Kick in Platforms first.'],
  ]);
  // "constructor" is a name that plain objects inherit, so a careless lookup would take it for a
  // platform. "TikTok" comes back in lower case.
  expect(await apply({ title: 'x', targets: ['twitch', 'TikTok', 'constructor'] })).toEqual({
    twitch: { ok: false, error: 'Connect Twitch in Platforms first.' },
    tiktok: { ok: false, error: 'This platform has no way for an app to edit stream info.' },
    constructor: { ok: false, error: 'This platform has no way for an app to edit stream info.' },
  });
  // Without targets the request takes the older road, which knows Twitch alone and words its
  // refusal differently.
  expect(await apply({ title: 'x' })).toEqual({ error: 'Twitch not connected' });
  expect(await get('categories?q=chess&platform=tiktok')).toEqual({
    error: 'stream info is not available for tiktok',
  });
});

test('edits every platform at once, each as far as it goes', async () => {
  const { store } = app;
  const { me } = twitch.state;
  const user = { user_id: me.id, login: me.login, display_name: me.display_name };
  store.updateTwitchAuth({ clientId: 'client', tokens: { access_token: 'key' }, user });
  store.updateKickAuth({
    clientId: 'app',
    clientSecret: 'app-secret',
    tokens: { access_token: 'key', expires_in: 3600, obtained_at: Date.now() },
    scope: SCOPES.join(' '),
    user: { userId: String(kick.state.me.id), name: 'Streamer', avatarUrl: '' },
  });
  store.updateYoutubeAuth({
    clientId: 'mine',
    tokens: { access_token: 'access-0', expires_in: 3600, obtained_at: Date.now() },
    user: { channelId: CHANNEL.id, title: CHANNEL.title, handle: '', avatarUrl: '', subscriberCount: 0 },
  });
  // The broadcast has to be on before the reconnect, so that the connection can find it.
  youtube.goLive();
  await app.request('POST /api/connect/:platform', { action: 'reconnect' }, '/api/connect/youtube');
  const read = async () => (await app.request('GET /api/stream-info')).platforms;
  // Connecting goes on after the request has returned, so this waits until YouTube gives no more
  // reason against editing.
  await expect.poll(async () => (await read()).youtube?.reason).toBe('');

  // Trimmed, this is 50 × 3 + 3 = 153 characters, over the 140 that Twitch gets and the 100 that
  // YouTube gets. The call below also names Twitch twice for one result, and gives YouTube a blank
  // override, which falls back to this title.
  const title = `  ${'ab '.repeat(50)}end`;
  expect(
    await apply({
      title,
      category: 'just chatting',
      tags: ['  English ', ''],
      targets: ['Twitch', 'twitch', 'youtube', 'kick'],
      overrides: { kick: { title: 'On Kick' }, youtube: { title: ' ' } },
    }),
  ).toEqual({
    twitch: { ok: true, updated: ['title', 'game_id', 'tags'], cutTo: 140 },
    youtube: { ok: true, updated: ['title'], cutTo: 100 },
    kick: { ok: true, updated: ['title', 'category', 'tags'] },
  });
  expect(twitch.state.channel.title).toBe(title.trim().slice(0, 140));
  // YouTube shows neither category nor tags although both were sent, and its updated list above
  // names the title alone. Kick has its own title, the category in its proper spelling, and the
  // tags trimmed with the blank one gone.
  expect(await read()).toMatchObject({
    youtube: { title: title.trim().slice(0, 100), category: '', tags: [] },
    kick: { title: 'On Kick', category: 'Just Chatting', tags: ['English'] },
  });

  // One platform's refusal hides no other's success, and a missing list leaves the tags alone.
  expect(await apply({ category: 'Underwater Chess', targets: ['kick', 'youtube'] })).toEqual({
    kick: {
      ok: false,
      error: 'Kick has no category close to "Underwater Chess". Pick one from the Kick list.',
    },
    youtube: { ok: true, updated: [], skipped: 'nothing this platform can take' },
  });
  expect(kick.state.tags).toEqual(['English']);
  // An empty list, unlike a missing one, is an order to clear the tags.
  expect(await apply({ tags: [], targets: ['kick'] })).toEqual({ kick: { ok: true, updated: ['tags'] } });
  expect(kick.state.tags).toEqual([]);
});

test('keeps the older road to Twitch alone, with its own refusals', async () => {
  // The answer on this road is flat, not keyed by platform, and "also" stays empty as there are no
  // further accounts.
  expect(await apply({ title: 'Only here', tags: [] })).toEqual({
    ok: true,
    updated: ['title', 'tags'],
    also: [],
  });
  expect(twitch.state.channel).toMatchObject({ title: 'Only here', tags: [] });
  expect(await apply({})).toEqual({ error: 'nothing to update' });
  // A name with "scope" in it is no missing right.
  expect(await apply({ gameName: 'Telescope Simulator' })).toEqual({
    error: 'Twitch has no category close to "Telescope Simulator". Pick one from the Twitch list.',
  });
  const mark = () => app.request('POST /api/stream-info/marker', { description: 'here' });
  expect(await mark()).toEqual({ error: "can't create marker: stream is offline (or VODs are disabled)" });
  twitch.state.stream = { title: '', game_name: '', viewer_count: 1, started_at: new Date().toISOString() };
  expect(await mark()).toMatchObject({ ok: true, marker: { description: 'here' } });
  // A 403 from Twitch itself must become the advice to reconnect, not an error passed through as
  // it came.
  twitch.trouble('/helix/channels', { status: 403 });
  expect(await apply({ title: 'x' })).toMatchObject({
    error: expect.stringContaining('Disconnect + reconnect'),
  });
  twitch.trouble('/helix/channels', null);
});

test('finds categories and says which one would be set', async () => {
  expect(await get('categories?q=fort&platform=KICK')).toEqual({
    ok: true,
    categories: [{ id: '8', name: 'Fortnite', thumbnail: null }],
  });
  // A query of only a space is trimmed to nothing and gives an empty list, not an error.
  expect(await get('categories?q=%20')).toEqual({ ok: true, categories: [] });
  // A space in place of the hyphen still counts as the same name, so the match is confident.
  // Below, "chatting" is only part of "Just Chatting", so that match is offered without
  // confidence.
  expect(await get('category-match?name=pac%20man&platform=kick')).toMatchObject({
    match: { id: '29', name: 'Pac-Man' },
    confident: true,
  });
  expect(await get('category-match?name=chatting&platform=kick')).toMatchObject({
    match: { name: 'Just Chatting' },
    confident: false,
  });
});

test('names the further accounts that refused, and picks targets from what somebody wrote', async () => {
  const accounts = [{ name: 'Second', token: 'two', accountId: '2', conn: null }];
  const adapters = createStreamInfoAdapters({
    store: { twitchAuth: { tokens: null }, youtubeAuth: { tokens: { access_token: 'x' } } } as never,
    twitch: {} as never,
    kick: {
      streamInfoUnavailable: () => '',
      async updateChannelInfo(_: object, as?: object) {
        // The second argument is there only for a further account. Throwing it back as text lets
        // the test see exactly which token and broadcaster were passed, while the main account
        // succeeds and keeps the result ok.
        if (as) throw new Error(`refused for ${JSON.stringify(as)}`);
        return { updated: ['title'] };
      },
    } as never,
    youtube: {
      chat: { openBroadcast: () => null },
      live: { broadcast: () => null, makesNext: () => false },
    } as never,
    isStreaming: () => false,
    otherAccounts: async () => accounts as never,
    t: text => text,
  });
  const streamInfo = createStreamInfo({ adapters, onTitle() {}, t: text => text });
  expect(await streamInfo.apply({ title: 'x', targets: ['kick'] })).toEqual({
    kick: {
      ok: true,
      updated: ['title'],
      also: [{ name: 'Second', error: 'refused for {"token":"two","broadcaster":"2"}' }],
    },
  });
  // Commas, runs of spaces and the ideographic comma all separate names. TikTok is dropped because
  // it can't be edited.
  expect(streamInfo.resolveTargets('Twitch, kick  youtube、tiktok')).toEqual(['twitch', 'kick', 'youtube']);
  // Empty text, "any" and "all" mean every platform that is ready. Here that is Kick alone: Twitch
  // has no tokens, and YouTube has one but no broadcast, neither open nor to come.
  for (const everywhere of ['', 'ANY', ['all']])
    expect(streamInfo.resolveTargets(everywhere)).toEqual(['kick']);
  expect(streamInfo.resolveTargets('tiktok')).toEqual([]);
});

test('before a stream, its title waits for the YouTube broadcast that is still to be made', async () => {
  const renamed: string[] = [];
  // The test moves this state by hand: whether the app streams, the id of the broadcast made for
  // it, and the title kept for the next one.
  const now = { streams: false, made: null as string | null, next: '' };
  const adapters = createStreamInfoAdapters({
    store: { youtubeAuth: { tokens: { access_token: 'x' } } } as never,
    twitch: {} as never,
    kick: {} as never,
    youtube: {
      auth: {
        // Notes which video was renamed. push returns the new length, at least 1 here, so the
        // answer is "title".
        setVideoTitle: async (_: string, id: string) => ({ updated: [renamed.push(id) ? 'title' : ''] }),
      } as never,
      getAccessToken: async () => 'x',
      // YouTube hasn't noticed the end of the last one.
      chat: { openBroadcast: () => (now.streams ? null : 'last night') },
      live: {
        broadcast: () => now.made,
        makesNext: () => true,
        nextTitle: { get: () => now.next, set: next => void Object.assign(now, { next }), share() {} },
      },
    },
    isStreaming: () => now.streams,
    otherAccounts: async () => [],
    t: text => text,
  });
  const { apply: give } = createStreamInfo({ adapters, onTitle() {}, t: text => text });
  const tonight = { title: 'Tonight', targets: ['youtube'] };
  // Expected twice: before the stream, and while it runs but its broadcast isn't made yet. In both
  // cases the title is kept and no video is touched.
  const kept = { youtube: { ok: true, updated: ['title'], isForNext: true } };
  expect(await give(tonight)).toEqual(kept);
  now.streams = true;
  expect(await give(tonight)).toEqual(kept);
  now.made = 'tonight';
  expect(await give(tonight)).toEqual({ youtube: { ok: true, updated: ['title'] } });
  // Only the new broadcast was renamed, and just once. "last night" never shows up, though it was
  // still open when the first title was given.
  expect([renamed, now.next]).toEqual([['tonight'], 'Tonight']);
});
