/*
 * Runs one server against local imitations of Spotify, Twitch and Last.fm, and drives song
 * requests through HTTP routes, redemptions and chat lines. Results are read from the store, from
 * the imitations' own state and from what an open page received. The tests share one app and build
 * on each other, so their order matters: the reward adopted in the first is redeemed in the second
 * and the last, and the genres blocked in the first still count when genres are looked up later.
 * What reaches Twitch or a page apart from an answer is polled for.
 */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { type RunningServer, startServer } from '../../../test/server.ts';
import { type LastFmStandIn, startLastFm } from '../../../test/services/lastFm.ts';
import { type SpotifyStandIn, startSpotify } from '../../../test/services/spotify.ts';
import { startTwitch, type Twitch } from '../../../test/services/twitch.ts';
import { signIn } from '../../../test/signIn.ts';

let spotify: SpotifyStandIn;
let twitch: Twitch;
let lastFm: LastFmStandIn;
let app: RunningServer;

beforeAll(async () => {
  // The three start side by side, but all before the app, which takes their `services` when it
  // starts.
  [spotify, twitch, lastFm] = await Promise.all([startSpotify(), startTwitch(), startLastFm()]);
  app = await startServer({
    services: { ...spotify.services, ...twitch.services, ...lastFm.services },
    prepare(store) {
      signIn(store, twitch);
      store.updateSpotifyAuth({
        clientId: 'client',
        tokens: { access_token: 'key', obtained_at: Date.now() },
      });
    },
  });
});
afterAll(async () => {
  // The app ends first, so that it does not lose the services while it still talks to them.
  await app.end();
  await Promise.all([spotify, twitch, lastFm].map(service => service.stop()));
});
beforeEach(() => {
  // `console.error` is left alone, so errors still show in the output.
  for (const level of ['log', 'warn'] as const) vi.spyOn(console, level).mockImplementation(() => {});
});

const music = () => app.store.settings.music;
/**
 * Asked anew at each call, since the list changes during the tests. It is undefined while the list
 * is empty.
 */
const reward = () => twitch.state.rewards[0];

test('the reward is made for requests, changed in its own words, and let go of', async () => {
  const { request, store } = app;
  store.updateSettings({ music: { requestSource: 'redeem', blockedGenres: ['metal'] } });
  await request('POST /api/music/redeem-reward/create', { title: 'Songs', cost: 0, backgroundColor: '#0a3' });
  expect(music()).toMatchObject({
    redeemRewardId: reward()!.id,
    redeemRewardTitle: 'Songs',
    redeemMatch: 'id',
  });
  // A cost of 0 counts as none given, so the usual 500 applies. The short #0a3 is doubled digit by
  // digit: 0 to 00, a to AA, 3 to 33.
  expect(reward()).toMatchObject({ cost: 500, background_color: '#00AA33', is_user_input_required: true });
  // Requests are off.
  await expect.poll(() => reward()!.is_paused).toBe(true);
  await request('POST /api/music/requests/on');
  // Polled, because the pause state travels to Twitch on its own and the answer does not vouch for
  // it.
  await expect.poll(() => reward()!.is_paused).toBe(false);

  const update = (change: object) => request('POST /api/music/redeem-reward/update', change);
  await update({ prompt: 'No {BlockedGenres}' });
  // Twitch gets the text with the genres filled in, while the settings keep the template as typed.
  // The cost was not in the change and stays.
  expect([reward()!.prompt, reward()!.cost]).toEqual(['No metal', 500]);
  expect(await request('GET /api/music/redeem-reward/current')).toMatchObject({
    promptTemplate: 'No {BlockedGenres}',
  });
  // No reward route is called here: saving another genre list must be enough to fill the template
  // in again and send it.
  await request('POST /api/settings', { music: { blockedGenres: ['metal', 'polka'] } });
  await expect.poll(() => reward()!.prompt).toBe('No metal, polka');
  // A colour that cannot be used is dropped, which leaves the change empty, so the route answers
  // before it asks Twitch.
  expect(await update({ backgroundColor: 'red' })).toMatchObject({ error: 'No fields to update' });

  // Twitch says why it refuses, and nothing is said where nobody waits.
  twitch.trouble('/helix/channel_points/custom_rewards', { status: 403 });
  expect(await request('POST /api/music/redeem-reward/sync')).toMatchObject({ reconnect: true });
  twitch.trouble('/helix/channel_points/custom_rewards', null);

  const { id } = reward()!;
  // A rename through the general rewards route has to reach the song request settings too, or they
  // would show the old title.
  await request('PATCH /api/twitch/rewards/:id', { title: 'Jukebox' }, `/api/twitch/rewards/${id}`);
  expect(music().redeemRewardTitle).toBe('Jukebox');
  await update({ title: 'Songs' });
  twitch.trouble('/helix/channel_points/custom_rewards', { status: 403 });
  expect(await update({ cost: 5 })).toMatchObject({ reconnect: true });
  expect(await request('POST /api/music/redeem-reward/delete')).toMatchObject({ error: expect.any(String) });
  // A refusal other than "gone" is thrown before the settings are cleared, so the reward stays
  // linked and the delete can be tried again.
  expect(music()).toMatchObject({ redeemRewardId: id, redeemMissing: false });
  twitch.trouble('/helix/channel_points/custom_rewards', null);

  // Empties the list as if the streamer had deleted the reward on Twitch, and holds on to it so
  // that it can come back for the adoption.
  const [gone] = twitch.state.rewards.splice(0);
  expect(await update({ cost: 5 })).toMatchObject({
    error: 'Your song request reward was removed on Twitch.',
  });
  expect(music().redeemMissing).toBe(true);
  // A reward that is already gone counts as deleted. The link is cleared, but the title stays in
  // the settings.
  expect(await request('POST /api/music/redeem-reward/delete')).toEqual({ ok: true });
  expect(music()).toMatchObject({ redeemRewardId: '', redeemManaged: false, redeemRewardTitle: 'Songs' });

  const adopt = () => request('POST /api/music/redeem-reward/adopt', { id });
  expect(await adopt()).toMatchObject({ error: 'Reward not found or not managed by this app' });
  twitch.state.rewards.push(gone!);
  expect((await request('GET /api/music/redeem-reward/list')).rewards).toHaveLength(1);
  await adopt();
  // The delete emptied the saved id, so the adopted reward is not taken for the earlier one and no
  // old template is put on it.
  expect(music()).toMatchObject({
    redeemRewardId: id,
    redeemManaged: true,
    redeemMissing: false,
    // Its own text stays.
    redeemRewardPrompt: '',
    redeemRewardCost: 500,
  });
});

test('a viewer’s redemption is queued, skipped and paid back', async () => {
  const { request, store } = app;
  store.updateSettings({ music: { redeemRefundOnSkip: true } });
  const page = await app.openPage();
  // Each poll opens another page, to read the status from a fresh config.
  const statuses = async () => (await app.openPage()).config.connStatus;
  await expect.poll(async () => (await statuses())?.twitch?.state).toBe('connected');
  const redemptions = 'channel.channel_points_custom_reward_redemption.add';
  // Without this subscription the redemption below would be announced to nobody.
  await expect.poll(() => twitch.events.subscriptions.map(({ type }) => type)).toContain(redemptions);
  spotify.player.play('morning');
  // Renamed on Twitch's side while the settings still say "Songs", so a match by title would fail
  // where the match by id holds. The app picks the new title up by the end of the test.
  twitch.state.rewards[0]!.title = 'Radio';
  const redemption = twitch.redeem('Ann', 'Radio', '!play northern shore');
  await expect.poll(() => page.of('musicRequests').at(-1)?.requests).toMatchObject([{ requester: 'Ann' }]);
  // Moves on from "morning", so that the skip falls on the requested song and not on the one
  // before it.
  spotify.player.next();
  twitch.chat({ user: 'Streamer', text: '!skip', fields: { badges: [{ set_id: 'broadcaster', id: '1' }] } });
  // CANCELED is Twitch's status for a redemption whose points were given back.
  await expect.poll(() => redemption.status).toBe('CANCELED');
  expect(music().redeemRewardTitle).toBe('Radio');
  // The chat copy of what Ann wrote asked for nothing. Whether somebody saw the song begin is chance.
  const kinds = (await request('GET /api/music/log')).entries.map(({ kind }) => kind);
  expect(kinds.filter(kind => kind !== 'nowPlaying')).toEqual(['queued', 'skipped']);
  // The next test counts log entries and needs an empty log.
  await request('POST /api/music/log/clear');
  page.socket.close();
});

test('the streamer tries the rules without a song, and then with one', async () => {
  const { request, store } = app;
  store.updateSettings({
    music: { enabled: true, requestSource: 'chat', audience: 'subs_mods', commandPlay: '!song' },
  });
  const viewer = { user: 'Bob', platform: 'twitch', role: 'viewer', isFollower: true };
  const dryRun = (more: object) => request('POST /api/music/simulate', { ...viewer, ...more });
  expect(await dryRun({})).toMatchObject({ allowed: false, deniedBy: 'audienceSubs' });
  // The word in `role` makes nobody a moderator. Only the flag does, as the next call shows.
  expect(await dryRun({ role: 'mod' })).toMatchObject({ deniedBy: 'audienceSubs' });
  const allowed = await dryRun({ isModerator: true });
  expect([allowed.allowed, allowed.steps.length]).toEqual([true, 10]);
  // The role is lowercased when it is read, so the capital letter does no harm.
  const streamer = await dryRun({ role: 'Broadcaster' });
  expect([streamer.allowed, streamer.steps.at(-1)?.label]).toEqual([true, 'Broadcaster bypass']);

  spotify.player.play('morning');
  const tried = await request('POST /api/music/simulate-play', {
    ...viewer,
    isModerator: true,
    query: ' paper heron ',
  });
  expect(tried).toMatchObject({
    handled: true,
    commandText: '!song paper heron',
    eventsFired: [{ kind: 'queued', vars: { track: 'Paper Heron' } }],
  });
  // Unlike the dry runs, this trial puts a real song into the player's queue.
  expect(spotify.player.queue()).toHaveLength(1);
  // The dry runs above left nothing in the log, so the one entry is the trial's.
  expect((await request('GET /api/music/log')).entries).toHaveLength(1);
  await request('POST /api/music/log/clear');
  expect((await request('GET /api/music/log')).entries).toEqual([]);
});

test('no song passes the block list because its genres could not be looked up, and the bell says why', async () => {
  const { request } = app;
  const save = (change: object) => request('POST /api/settings', { music: change });
  const told = async () => (await request('GET /api/notifications')).notifications.map(({ body }) => body);
  await save({ lastFmApiKey: 'unpaid' });
  const viewer = { user: 'Cat', platform: 'twitch', role: 'viewer', isFollower: true, isModerator: true };
  const tried = await request('POST /api/music/simulate-play', { ...viewer, query: 'canción noche' });
  // Metal and polka are still blocked from the first test. With no answer about genres the song is
  // refused, not let through.
  expect(tried.eventsFired).toMatchObject([
    { kind: 'searchFailed', vars: { error: "couldn't check its genre" } },
  ]);
  expect(await told()).toEqual([expect.stringContaining('This API key needs Last.fm Pro')]);
  await save({ lastFmApiKey: 'key' });
  // Saving another key takes the notice away again.
  expect(await told()).toEqual([]);
});

test('shows what a search finds and why it would be stopped, and tries the saved key', async () => {
  const { request, store } = app;
  store.updateSettings({ music: { lastFmApiKey: 'key' } });
  // The first argument names the route, and the third is the path really called, with its query.
  const found = await request(
    'GET /api/music/debug-inspect',
    {},
    '/api/music/debug-inspect?q=static%20crown',
  );
  // The song is explicit and also metal. The explicit mark is the reason given.
  expect(found).toMatchObject({
    picked: { name: 'Static Crown' },
    refusedAs: 'explicit',
    lastFmConfigured: true,
    blockedGenres: ['metal', 'polka'],
  });
  expect(found.results[0]).toMatchObject({ rank: 0, genres: ['death metal', 'metal'], explicit: true });
  // What pages see is a mask and not the key. Sent back, it makes the route test the saved key.
  const masked = encodeURIComponent(store.safeSettings().music.lastFmApiKey);
  expect(await request('GET /api/lastfm/test', {}, `/api/lastfm/test?key=${masked}`)).toMatchObject({
    ok: true,
  });
});

test('a plain link switches song requests', async () => {
  // A bare fetch sends GET, although these routes are declared with POST.
  const call = async (path: string) => (await fetch(`${app.address}/api/music/requests/${path}`)).json();
  // Switching off first gives the toggle a known start.
  expect(await call('off')).toEqual({ enabled: false, requestSource: 'chat' });
  expect(await call('toggle')).toMatchObject({ enabled: true });
  expect(await call('state')).toMatchObject({ enabled: true });
});

test('a paid title that the filters know is looked up, and nobody reads it or is punished', async () => {
  const blockWords = { enabled: true, words: 'northern' };
  // No cooldown and no blocked genres, so neither can hold the song back and the word filter is
  // what gets tested.
  await app.request('POST /api/settings', {
    music: { requestSource: 'redeem', enabled: true, cooldownMs: 0, blockedGenres: [] },
    sendaroBot: { autoMod: { enabled: true, blockWords } },
  });
  // The reward has to be open again before Eve can redeem it.
  await expect.poll(() => reward()?.is_paused).toBe(false);
  const page = await app.openPage();
  twitch.redeem('Eve', 'Radio', 'northern shore');
  const waiting = () => page.of('musicRequests').at(-1)?.requests.at(-1);
  await expect.poll(waiting).toMatchObject({ requester: 'Eve', trackName: 'Northern Shore' });
  // A marker: once "thanks" has arrived, a chat line made from the redemption would be there too,
  // so the count below means something.
  twitch.chat({ user: 'Eve', text: 'thanks' });
  await expect.poll(() => page.of('chat').at(-1)?.message.text).toBe('thanks');
  const [redeemed, ...others] = page.of('chat').map(({ message }) => message);
  expect(redeemed).toMatchObject({ type: 'reward', user: 'Eve', text: '', userInput: '' });
  expect(others).toHaveLength(1);
  expect((await app.request('GET /api/automod/log')).entries).toEqual([]);
  page.socket.close();
});
