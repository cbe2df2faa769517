/*
 * Uses the video scheduler as a streamer would, from connecting a database and a storage to
 * saving, scheduling and deleting posts, with local servers behind the app. The tests share one
 * page and one database and have to run in their order: the first saves the connections that the
 * others need, and later ones edit or count the posts that earlier ones left. What the page shows
 * is compared with the rows that reached the database.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { type RunningServer, startServer } from '../server.ts';
import { type Anthropic, startAnthropic } from '../services/anthropic.ts';
import { type R2StandIn, startR2 } from '../services/r2.ts';
import { type SupabaseStandIn, startSupabase } from '../services/supabase.ts';
import { openTab } from './openTab.ts';

let supabase: SupabaseStandIn;
let r2: R2StandIn;
let model: Anthropic;
let app: RunningServer;
let browser: TestBrowser;
let page: Page;

beforeAll(async () => {
  [supabase, r2, model, browser] = await Promise.all([
    startSupabase(),
    startR2(),
    startAnthropic(),
    startBrowser(),
  ]);
  app = await startServer({
    withPages: true,
    services: { ...r2.services, ...model.services },
    // Answers in place of a file dialog. The path is put together when a file is asked for, since
    // app is still unset while the server starts.
    pickFiles: async () => [join(app.userData, 'Boss fight.mp4')],
  });
  page = await browser.open(app.address);
  await openTab(page, 'videoScheduler');
});
afterAll(async () => {
  // The question marks matter when beforeAll fails halfway: what did start is still stopped.
  await browser?.stop();
  await app?.end();
  await Promise.all([supabase, r2, model].map(one => one?.stop()));
});

/**
 * Exact, or "Delete" would also match "Click again to delete". A click fails if several buttons
 * match, so "Edit post" works only while a single post is listed; see() takes the first match
 * instead.
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
const see = (text: string) => page.getByText(text, { exact: true }).first().waitFor();

test('database and storage are set up on the page, and a wrong key is said beside its button', async () => {
  await see("Publishing isn't set up yet");
  await press('Set up');
  await page.getByLabel('Supabase project URL').fill(supabase.address);
  await page.getByLabel('Publishable key').fill('wrong');
  await press('Test & save');
  await page
    .getByText(/Connection failed|logged out|wasn't allowed/)
    .first()
    .waitFor();
  await page.getByLabel('Publishable key').fill('sb_publishable_key');
  // The key is right now, but one table refuses access. The page has to answer with the SQL that
  // grants it, not with a general failure.
  supabase.closed.add('vs_settings');
  await press('Test & save');
  await page.getByText(/^grant select, insert, update, delete on vs_posts, .* to anon;$/).waitFor();
  supabase.closed.clear();
  await press('Test & save');
  await see('Connected! Your posts will now sync with Supabase.');

  const typed = {
    'Account ID': 'me',
    'Access key ID': 'r2-key',
    'Secret access key': 'r2-secret',
    'Bucket name': 'videos',
    'Public URL / custom domain': r2.publicAddress,
  };
  for (const [label, text] of Object.entries(typed)) await page.getByLabel(label, { exact: true }).fill(text);
  await press('Test & save R2');
  await see('R2 connected! Large video uploads are now enabled.');
});

test('a post with its video and the best time reaches the streamer’s database', async () => {
  // Five characters, hence the "5 B" below. The file stays for the later test that chooses a video
  // again.
  writeFileSync(join(app.userData, 'Boss fight.mp4'), 'video');
  await press('New post');
  await page.getByLabel('Post title *').fill('Boss fight');
  await press('Choose a video file');
  await see('Boss fight.mp4 · 5 B');
  await press('Next');
  await page.getByRole('switch', { name: 'YouTube' }).click();
  // As it is copied from another post.
  await page.getByLabel('Tags').fill(`#clips, ${'a long tag, '.repeat(12)}#boss #fight`);
  await page.getByLabel('Tags').press('Enter');
  // The button that queues the post comes to the same place.
  await page.getByRole('button', { name: 'Next', exact: true }).dblclick();

  await page.getByRole('button', { name: /^Best time/ }).waitFor();
  // It asks with the key of the streamer's other advice.
  app.store.updateSettings({ analytics: { claudeApiKey: 'key' } } as never);
  await press('Analyze best times');
  await see('Analysis ready: select a slot below');
  await page.getByRole('button', { name: 'YouTube', exact: true }).click();
  await page.getByRole('button', { name: /Thursday at 21:00/ }).click();
  await press('Add to queue');
  await page.getByRole('listitem', { name: 'Boss fight' }).waitFor();
  const [post] = supabase.tables.vs_posts ?? [];
  expect(post).toMatchObject({
    status: 'scheduled',
    title: 'Boss fight',
    video_url: expect.stringMatching(/Boss_fight\.mp4$/),
  });
  expect(Date.parse(String(post?.scheduled_at))).toBeGreaterThan(Date.now());
  // The twelve copies of "a long tag" become one and keep their spaces, the # signs go, and "#boss
  // #fight" is split in two even without a comma.
  const tags = ['clips', 'a long tag', 'boss', 'fight'];
  expect(post?.platforms).toMatchObject({ youtube: { enabled: true, tags } });
});

test('a refused post stays in the composer, and a deletion asks first', async () => {
  await press('Edit post');
  await page.getByLabel('Post title *').fill('Better title');
  supabase.trouble('/rest/v1/vs_posts', { status: 500 });
  await press('Save draft');
  await page.getByText(/^Couldn't save the post/).waitFor();
  expect(await page.getByLabel('Post title *').inputValue()).toBe('Better title');
  supabase.trouble('/rest/v1/vs_posts', null);
  await press('Save draft');
  await page.getByRole('listitem', { name: 'Better title' }).waitFor();

  await press('More actions');
  await press('Delete');
  await press('Click again to delete');
  await see('No drafts');
  expect(supabase.tables.vs_posts).toEqual([]);
});

test('a post that was deleted elsewhere stays in the composer, and is kept as a new one', async () => {
  await press('New post');
  await page.getByLabel('Post title *').fill('Twice');
  await press('Save draft');
  await page.getByRole('listitem', { name: 'Twice' }).waitFor();
  await press('Edit post');
  await page.getByLabel('Description').fill('Long words');
  // Removes the row behind the app's back. The first save finds nothing to update and fails; the
  // second, with nothing typed in between, stores the post as a new one.
  supabase.tables.vs_posts = [];
  await press('Save draft');
  await page.getByText(/^Couldn't save the post: it was deleted/).waitFor();
  await press('Save draft');
  await page.getByRole('listitem', { name: 'Twice' }).waitFor();
  // The lengths of the arrays have to match too, so a second copy of the post would fail here.
  expect(supabase.tables.vs_posts).toMatchObject([{ title: 'Twice', description: 'Long words' }]);
});

test('what is written outlives the page, and a draft gets its video once that is up', async () => {
  const uploaded = Promise.withResolvers<void>();
  r2.state.busyUntil = uploaded.promise;
  await press('New post');
  await page.getByLabel('Post title *').fill('Long fight');
  await press('Choose a video file');
  await see('Uploading…');
  await openTab(page, 'about');
  await openTab(page, 'videoScheduler');
  await see('Uploading…');
  expect(await page.getByLabel('Post title *').inputValue()).toBe('Long fight');
  // The draft is saved while its video is still on the way. The address of the video has to reach
  // the stored row later, without another save by the streamer.
  await press('Save draft');
  await page.getByRole('listitem', { name: 'Long fight' }).waitFor();
  uploaded.resolve();
  const stored = () => supabase.tables.vs_posts?.find(({ title }) => title === 'Long fight');
  await expect.poll(stored).toMatchObject({ video_url: expect.stringMatching(/Boss_fight\.mp4$/) });
});

test('a post that takes long to save leaves the next one open', async () => {
  const stored = Promise.withResolvers<void>();
  // Holds back the save of the first post while the second is being written. The route stays in
  // place, but once the promise is resolved later saves pass at once.
  await page.route('**/api/video-scheduler/post', async route => {
    await stored.promise;
    await route.continue();
  });
  await press('New post');
  await page.getByLabel('Post title *').fill('First');
  await press('Save draft');
  await press('Close composer');
  await press('New post');
  await page.getByLabel('Post title *').fill('Second');
  stored.resolve();
  // "Twice" and "Long fight" from the tests before, and now "First", make three: the slow save is
  // through. The next press then needs a composer that is still open with "Second" in it.
  await page.getByText('Drafts 3').waitFor({ state: 'attached' });
  await press('Save draft');
  await page.getByRole('listitem', { name: 'Second' }).waitFor();
});

test('a large picture leaves alone what is typed while it is made smaller', async () => {
  // Long before the press: a busy browser may be late to hand it over.
  const chooser = page.waitForEvent('filechooser');
  await page.evaluate(() => {
    const canvas = new OffscreenCanvas(8, 8);
    // Without a context the canvas would throw at transferToImageBitmap().
    canvas.getContext('2d');
    // The listener is added now, so the event sent further down can't be missed. Until then the
    // picture counts as still being read.
    const read = new Promise(resolve => addEventListener('read', resolve));
    window.createImageBitmap = () => read.then(() => canvas.transferToImageBitmap());
  });
  await press('New post');
  await page.getByLabel('Post title *').fill('Boss fight');
  await press('Next');
  await page.getByRole('switch', { name: 'YouTube' }).click();
  await press('Upload image');
  // The bytes are no real picture; that does no harm, since the replaced createImageBitmap never
  // looks at them. Their number is what makes the file large.
  const file = { name: 'large.png', mimeType: 'image/png', buffer: Buffer.alloc(400_000) };
  await (await chooser).setFiles(file);
  const title = page.getByLabel('Title (overrides global)');
  await title.fill('Watch this');
  await page.evaluate(() => dispatchEvent(new Event('read')));
  // Waiting for the thumbnail first matters: before the picture is taken over, the title couldn't
  // have been overwritten yet.
  await page.getByRole('img', { name: 'Thumbnail' }).waitFor();
  expect(await title.inputValue()).toBe('Watch this');
});
