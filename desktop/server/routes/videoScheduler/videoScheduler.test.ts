import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { SECRET_MASK } from '#shared/secretMask.ts';
import { type RunningServer, startServer } from '../../../../test/server.ts';
import { type Anthropic, startAnthropic } from '../../../../test/services/anthropic.ts';
import { type R2StandIn, startR2 } from '../../../../test/services/r2.ts';
import { type StandIn, startStandIn } from '../../../../test/services/standIn.ts';
import { type SupabaseStandIn, startSupabase } from '../../../../test/services/supabase.ts';

let app: RunningServer;
let supabase: SupabaseStandIn;
let r2: R2StandIn;
let model: Anthropic;
let google: StandIn;

/**
 * Puts the HTTP status and the body's fields into one object. The body is spread last, so a status
 * field of its own wins: upload progress shows 'done' and not 200.
 */
const send = (method: string, path: string, body?: object) =>
  fetch(`${app.address}/api/video-scheduler${path}`, {
    method,
    headers: { 'content-type': 'application/json' },
    body: body && JSON.stringify(body),
  }).then(async response => ({ status: response.status, ...JSON.parse(await response.text()) }));
const load = async () => (await app.request('GET /api/video-scheduler')).data;

beforeAll(async () => {
  [supabase, r2, model, google] = await Promise.all([
    startSupabase(),
    startR2(),
    startAnthropic(),
    startStandIn(),
  ]);
  const services = { ...r2.services, ...model.services, youtubeAnalytics: google.address };
  // The dialog picks this one file each time. Its path is built when the dialog is asked for, as
  // app has no value before the server is up.
  app = await startServer({ services, pickFiles: async () => [join(app.userData, 'My Clip (1).MOV')] });
});
afterAll(async () => {
  // The app ends before the services it may still be calling.
  await app.end();
  await Promise.all([supabase, r2, model, google].map(one => one.stop()));
});

test('without a database there are no posts, and the page can say so', async () => {
  expect(await send('GET', '')).toMatchObject({
    supabaseConfigured: false,
    data: { queue: [], connections: {} },
  });
  // The empty body would be a 400 by itself. The 503 shows that the missing database is noticed
  // first.
  expect(await send('POST', '/post', {})).toMatchObject({
    status: 503,
    error: expect.stringMatching('Supabase not'),
  });
  expect(await send('POST', '/upload/pick')).toMatchObject({ status: 503 });
});

test('a wrong key is told, and only what works is kept', async () => {
  // The spaces and the slash at the end are there on purpose: such an address has to work with a
  // right key.
  const config = { supabaseUrl: ` ${supabase.address}/ `, supabaseKey: 'wrong' };
  expect(await send('POST', '/supabase-config', config)).toMatchObject({
    status: 400,
    error: 'Connection failed: Invalid API key',
  });
  // The failed try has left nothing behind in the settings.
  expect(app.store.settings.videoScheduler.supabaseKey).toBe('');
  for (const supabaseKey of ['eyJ-anon', 'sb_publishable_key']) {
    expect(await send('POST', '/supabase-config', { ...config, supabaseKey })).toMatchObject({ ok: true });
  }
  expect(await send('POST', '/supabase-config', { ...config, supabaseUrl: 'my project' })).toMatchObject({
    status: 400,
    error: expect.stringContaining("isn't a Supabase project"),
  });
  // A web page answers every question, also that of a project that isn't there.
  google.answer('GET /rest/v1/:table', () => ({ body: '<!doctype html>' }));
  // The answer is a success with HTML in it, so the status alone can't tell a project from any web
  // page.
  expect(await send('POST', '/supabase-config', { ...config, supabaseUrl: google.address })).toMatchObject({
    status: 400,
    error: expect.stringContaining("isn't a Supabase project"),
  });
  const storage = {
    r2AccountId: 'me',
    r2AccessKeyId: 'r2-key',
    r2SecretAccessKey: 'no',
    r2BucketName: 'videos',
    r2PublicUrl: r2.publicAddress,
  };
  expect(await send('POST', '/r2-config', storage)).toMatchObject({
    status: 400,
    error: "Cloudflare didn't take these keys. Copy the access key ID and the secret again.",
  });
  // Just the secret differs from the refused try, so it was what R2 objected to.
  expect(await send('POST', '/r2-config', { ...storage, r2SecretAccessKey: 'r2-secret' })).toMatchObject({
    ok: true,
  });
  // What pages never see needn't be typed again, but goes to no other project.
  expect(
    await send('POST', '/r2-config', { r2BucketName: 'videos', r2PublicUrl: r2.publicAddress }),
  ).toMatchObject({
    ok: true,
  });
  const { supabaseUrl } = app.store.settings.videoScheduler;
  // The key is left out. It is taken from the settings for the saved address, but not for another
  // one, as the next request shows.
  expect(await send('POST', '/supabase-config', { supabaseUrl })).toMatchObject({ ok: true });
  expect(await send('POST', '/supabase-config', { supabaseUrl: google.address })).toMatchObject({
    status: 400,
    error: 'supabaseUrl and supabaseKey are required',
  });
  // Each is saved beside the other.
  expect(await send('GET', '/supabase-config')).toMatchObject({ configured: true });
  expect(await send('GET', '/r2-config')).toMatchObject({ configured: true, bucketName: 'videos' });
});

test('a post goes through drafts, queue and history', async () => {
  // It claims to be published, but the target decides: the draft below comes back with status
  // 'draft' and no time. Platforms that weren't named are filled in as not enabled.
  const post = {
    title: 'Boss fight',
    status: 'published',
    scheduleType: 'best',
    platforms: { youtube: { enabled: true } },
    selectedSlots: { youtube: { dayOfWeek: 'Friday', time: '18:30' } },
  };
  const { post: draft } = await send('POST', '/post', { post, target: 'draft' });
  expect(draft).toMatchObject({
    status: 'draft',
    scheduledAt: null,
    platforms: { tiktok: { enabled: false } },
  });
  // Another PC has chosen the zone.
  Object.assign(supabase.tables.vs_settings![0]!, { timezone: 'Asia/Tokyo' });
  const { post: queued } = await send('POST', `/post/${draft.id}/move`, { target: 'queue' });
  expect(queued.scheduledAt).toBeGreaterThan(Date.now());
  // Friday 18:30 is meant in the zone from the database. Tokyo is nine hours ahead of UTC and has
  // no summer time, so that is 09:30 UTC on any date.
  expect(new Date(queued.scheduledAt).toISOString()).toContain('T09:30');
  // A specific time without a date can't be queued. The change is refused, and the post is still
  // in the queue afterwards.
  const specific = { ...queued, scheduleType: 'specific', scheduledAt: null };
  expect(await send('PUT', `/post/${draft.id}`, { post: specific })).toMatchObject({
    error: 'Pick a date and time first.',
  });
  expect((await load()).queue.map(({ id }) => id)).toEqual([draft.id]);
  await send('POST', `/post/${draft.id}/move`, { target: 'history' });
  expect((await load()).history[0]?.publishedAt).toBeGreaterThan(0);
  expect(await send('POST', `/post/${draft.id}/publish`)).toMatchObject({
    status: 501,
    error: 'not_available',
  });
  await send('DELETE', `/post/${draft.id}`);
  expect((await load()).history).toEqual([]);
});

test('hundreds of posts come, with the pictures of the newest', async () => {
  // 61 posts are one group of 50 with pictures and 11 without. The ids run from 0 to 60 and the
  // newest comes first, so history[60] is post 0, which has lost its picture on the platform too.
  supabase.tables.vs_posts = Array.from({ length: 61 }, (_, id) => ({
    id,
    status: 'published',
    thumbnail: 'data:,',
    platforms: { youtube: { thumbnail: 'data:,' } },
  }));
  const { history } = await load();
  expect([history.length, history[0]?.id, history[60]?.id]).toEqual([61, '60', '0']);
  expect(history.filter(({ thumbnail }) => thumbnail)).toHaveLength(50);
  expect(history[60]?.platforms.youtube?.thumbnail).toBeNull();
  // Emptied so that the later tests don't load these posts.
  supabase.tables.vs_posts = [];
});

test('secrets come back as a mask, which changes nothing when it is sent', async () => {
  const connection = { platform: 'tiktok', connected: true, username: 'me', accessToken: 'token' };
  await send('POST', '/connections', connection);
  await send('POST', '/settings', { settings: { claudeApiKey: 'key', timezone: 'Europe/Berlin' } });
  const { connections, settings } = await load();
  expect([connections.tiktok?.accessToken, settings.claudeApiKey]).toEqual([SECRET_MASK, SECRET_MASK]);
  // Written into the table directly, so that the next request can show that a refresh token
  // survives when it isn't mentioned.
  Object.assign(supabase.tables.vs_connections![0]!, { refresh_token: 'renews' });
  // The name changes while the access token is the mask. Both tokens have to stay as they were.
  await send('POST', '/connections', { ...connection, username: 'new', accessToken: SECRET_MASK });
  // Sends the loaded settings back whole, mask included, as a page does that saves without
  // touching the key.
  await send('POST', '/settings', { settings });
  expect(supabase.tables.vs_connections).toMatchObject([
    { username: 'new', access_token: 'token', refresh_token: 'renews' },
  ]);
  expect(supabase.tables.vs_settings).toMatchObject([{ claude_api_key: 'key', timezone: 'Europe/Berlin' }]);
  expect(app.store.settings.videoScheduler.settings).toMatchObject({ claudeApiKey: 'key' });
  await send('POST', '/tags/youtube', { tags: [' #a', 'b', 'b', ''] });
  expect((await load()).savedTags.youtube).toEqual(['#a', 'b']);
});

test('a chosen video reaches the streamer’s storage, and nothing else does', async () => {
  writeFileSync(join(app.userData, 'My Clip (1).MOV'), 'video');
  const { jobId, fileSize } = await send('POST', '/upload/pick');
  // The file holds the word 'video', which is five bytes.
  expect(fileSize).toBe(5);
  // The upload goes on after the pick has been answered, so its end has to be waited for.
  await expect
    .poll(() => send('GET', `/upload/progress/${jobId}`))
    .toMatchObject({ status: 'done', progress: 100 });
  // The space and both brackets each become an underscore, which makes two in a row before the 1.
  // The digits in front come from the upload and differ from run to run.
  expect([...r2.state.files.keys()]).toEqual([expect.stringMatching(/^videos\/\d+-My_Clip__1_\.MOV$/)]);
  const filePath = join(app.userData, 'config.local.json');
  writeFileSync(filePath, '{}');
  // The file exists and lies in the same folder, but was never picked, so its path alone isn't
  // enough to upload it.
  expect(await app.inWindow('POST /api/video-scheduler/upload/start', { filePath })).toMatchObject({
    error: expect.stringContaining('Pick a video'),
  });
});

test('advice is asked for once, also with the key that another PC has saved', async () => {
  // Clears the key on this PC, so that the one put into the table next is there to be found.
  await send('POST', '/settings', { settings: { claudeApiKey: '' } });
  Object.assign(supabase.tables.vs_settings![0]!, { claude_api_key: 'key' });
  const question = { title: 'Boss fight', platforms: [{ platform: 'youtube', enabled: true }] };
  // Both are asked at the same moment, before there is a stored answer that the second could use.
  const [one, other] = await Promise.all([
    send('POST', '/best-time', question),
    send('POST', '/best-time', question),
  ]);
  expect(one.result).toMatchObject({ cached: false, platforms: [{ platform: 'youtube' }] });
  // One score for each hour of the week: 7 × 24 = 168.
  expect(one.result.scoredSlots.youtube).toHaveLength(168);
  expect(other.result.platforms).toEqual(one.result.platforms);
  expect((await send('POST', '/best-time', question)).result.cached).toBe(true);
  // Three questions have been asked by now. The two at once shared a request and the third came
  // from the cache.
  expect(model.requests).toHaveLength(1);
  expect(await send('POST', '/best-time', { platforms: [] })).toMatchObject({
    error: 'No platforms selected',
  });
});

test('YouTube’s days become weekdays, or its refusal is the answer', async () => {
  // It runs out an hour from now, so it can be used without being renewed first.
  const auth = { tokens: { access_token: 'fresh', refresh_token: '', expires_at: Date.now() + 3_600_000 } };
  app.store.updateYoutubeAuth(auth as never);
  // Gives figures only for the saved token and a question by day. Anything else is refused, which
  // would fail the test.
  google.answer('GET /reports', ({ headers, query }) =>
    headers.authorization === 'Bearer fresh' && query.get('dimensions') === 'day'
      ? {
          body: {
            rows: [
              ['2024-06-09', 100, 30, 50],
              ['2024-06-10', 20, 5, 40],
              ['2024-06-17', 30, 5, 60],
            ],
          },
        }
      : { status: 403, body: { error: { message: 'no' } } },
  );
  // 9 June 2024 is a Sunday, day 0. The 10th and 17th are Mondays and are added up: 20 + 30 = 50
  // views and 5 + 5 = 10 watch time. The percentage is weighted by views: (20 × 40 + 30 × 60) / 50
  // = 52, where a plain mean would give 50.
  expect((await send('POST', '/analytics/youtube')).dayScores).toEqual({
    0: { views: 100, watchTime: 30, avgViewPct: 50 },
    1: { views: 50, watchTime: 10, avgViewPct: 52 },
  });
  // Takes the place of the answer above for the same address.
  google.answer('GET /reports', () => ({
    status: 403,
    body: { error: { message: 'Insufficient permission' } },
  }));
  expect(await send('POST', '/analytics/youtube')).toMatchObject({
    error: expect.stringMatching('permission'),
  });
});
