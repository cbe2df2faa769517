import { execFileSync } from 'node:child_process';
import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import type { RelayStatus } from '#shared/contract/relay.ts';
import type { VideoStart } from '#shared/contract/video.ts';
import { connectPage, type TestPage } from './livePage.ts';
import { type RunningServer, startServer } from './server.ts';
import { type PlatformStandIn, startPlatform } from './services/platform.ts';
import { canStream, startStreaming } from './services/streamer.ts';
import { until } from './until.ts';

let folder: string;
let app: RunningServer;
let page: TestPage;
let platform: PlatformStandIn;
let picked: string[];

const status = async (): Promise<RelayStatus> => (await app.request('GET /api/relay/status')).status;
const video = async () => (await status()).video!;
const told = (text: string) => until(() => page.of('relayAlert').some(alert => alert.text.startsWith(text)));
/**
 * A refusal arrives as an answer with `error`, not as a rejected promise, because the request
 * helper reads the body whatever the HTTP status is. That is why tests match on the result.
 */
const start = (wish: VideoStart): Promise<unknown> => app.request('POST /api/relay/video/start', wish);
const folders = (...names: string[]) => readdirSync(join(app.userData, 'relay', 'videos', ...names));

function make(name: string, ...args: string[]) {
  // Throws when ffmpeg fails, so a missing sample stops the setup and not some later test.
  execFileSync('ffmpeg', ['-v', 'error', ...args, join(folder, name)]);
}

describe.skipIf(!canStream)('a recorded stream', () => {
  beforeAll(async () => {
    folder = mkdtempSync(join(tmpdir(), 'videos-'));
    // The samples differ on purpose: 8 seconds of wide video with sound, 3 seconds of upright
    // video without any at another frame rate, 3 seconds of sound alone, and a text that merely
    // has a video's ending.
    make('First.mp4', '-f', 'lavfi', '-i', 'testsrc=d=8:s=320x180:r=30', '-f', 'lavfi', '-i', 'sine=d=8');
    make('Second.mkv', '-f', 'lavfi', '-i', 'testsrc2=d=3:s=180x320:r=25');
    make('Song.mp3', '-f', 'lavfi', '-i', 'sine=d=3');
    writeFileSync(join(folder, 'Broken.mp4'), 'no video');
    platform = await startPlatform();
    app = await startServer({ withTools: true, pickFiles: async () => picked });
    // Connected before anything plays, so that no alert is missed.
    page = await connectPage(app.port);
    const relay = { where: 'pc', enabled: true, protection: false };
    const types = ['video_started', 'video_item_started', 'video_ended', 'relay_destination_live'];
    const triggers = types.map(type => ({ id: type, type, params: {} }));
    // Each trigger fills one of the two names and leaves the other empty, so they can stand
    // without a space between: "video_ended Song", "relay_destination_live One".
    const events = [{ id: 's', type: 'log', text: '{trigger.type} {videoName}{relayDestination}' }];
    const actions = { items: [{ id: 'a', name: 'Tell', triggers, events }] };
    await app.request('POST /api/settings', { relay, actions });
    const { server, state } = platform;
    await app.request('POST /api/relay/destinations', {
      platform: 'custom',
      name: 'One',
      server,
      key: state.key,
    });
    await until(async () => (await status()).running, 50);
  });
  afterAll(async () => {
    page.socket.close();
    await app.end();
    await platform.stop();
    rmSync(folder, { recursive: true });
  });

  test('any mix of files becomes ready, and what can’t says why', async () => {
    // The second file doesn't exist. One missing file refuses the whole pick, so the good one
    // isn't added either.
    picked = ['First.mp4', 'notes.txt'].map(name => join(folder, name));
    expect(await app.request('POST /api/relay/video/pick')).toMatchObject({
      error: "That file couldn't be found.",
    });
    expect((await video()).library).toEqual([]);

    picked = ['First.mp4', 'Second.mkv', 'Song.mp3', 'Broken.mp4'].map(name => join(folder, name));
    await app.request('POST /api/relay/video/pick');
    // An error counts as finished too, since "Broken" can't become ready and the wait would run
    // out.
    await until(async () =>
      (await video()).library.every(({ ready, job }) => ready || job?.state === 'error'),
    );
    const { library } = await video();
    expect(library.map(({ name, ready, audio }) => [name, ready, audio])).toEqual([
      ['First', true, false],
      ['Second', true, false],
      ['Song', true, true],
      ['Broken', false, false],
    ]);
    const broken = library[3]!;
    // One failed entry keeps the whole library from starting, so it has to be deleted before the
    // next tests can play.
    expect(await start({})).toMatchObject({
      error: expect.stringContaining('"Broken" couldn\'t be made ready.'),
    });
    await app.request('DELETE /api/relay/videos/:id', undefined, `/api/relay/videos/${broken.id}`);
    // One for each entry that is left: the song became an mp4 as well, and the broken file leaves
    // none behind.
    expect(folders().filter(name => name.endsWith('.mp4'))).toHaveLength(3);
  });

  test('it goes out to the platforms, and ends there with its last picture', async () => {
    await start({ tagTitle: true });
    await until(platform.isLive);
    expect(await status()).toMatchObject({ ingestSource: 'video', video: { playing: true } });
    await told('The video finished');
    await until(() => !platform.isLive());
    // Played to its last picture, as opposed to being stopped by a request.
    expect((await video()).lastEnd).toMatchObject({ why: 'ended' });
    await expect.poll(() => folders().filter(name => name.endsWith('.txt'))).toEqual([]);
    const runs = async () => {
      const { history } = await app.request('GET /api/actions/history');
      // Sorted, because the platform going live and the first item starting may be noted in either
      // order. The action has one event, so the first step holds its text.
      return history.map(({ steps }) => steps[0]?.text).sort();
    };
    await expect
      .poll(runs)
      .toEqual([
        'relay_destination_live One',
        'video_ended Song',
        'video_item_started First',
        'video_item_started Second',
        'video_item_started Song',
        'video_started First',
      ]);
  });

  test('one that was stopped can start again at once', async () => {
    // The three files last 14 seconds together. The loop keeps them from running out during the
    // steps below.
    await start({ loop: true });
    expect(await start({})).toMatchObject({ error: 'A video is already playing. End it first.' });
    await until(platform.isLive);
    // Earlier tests have started streams too, so the count is compared with this one and not with
    // 1.
    const { started } = platform.seen;
    for (const name of ['Second', 'Song']) {
      await app.request('POST /api/relay/video/skip');
      await until(async () => {
        const { player } = await video();
        // Waits until the item really plays before the next skip, so that each skip moves on from
        // a known place: First, Second, Song.
        return player?.item?.name === name && player.state === 'playing';
      }, 50);
    }
    // The platform sees one stream, whatever plays in it.
    expect([platform.isLive(), platform.seen.started]).toEqual([true, started]);
    expect(await app.request('POST /api/relay/video/stop')).not.toHaveProperty('error');
    // Sent without waiting for the platform to see the end of the stream before. The stop must
    // have cleared the way by the time it is answered.
    expect(await start({ loop: true })).not.toHaveProperty('error');
    await until(async () => (await video()).player?.state === 'playing', 50);
    // Both belong to one evening, in which nothing has broken off.
    const drops = async () => (await app.request('GET /api/relay/reports')).current?.obsDrops;
    await expect.poll(drops).toBe(0);
  });

  test('one that starts right after a change of disconnect protection waits for it', async () => {
    await app.request('POST /api/relay/video/stop');
    // The looping video of the last test has to be gone first, or the platform would seem live at
    // once below.
    await until(() => !platform.isLive());
    // On and off again, with no wait in between. Protection ends up off, which the next test
    // needs, and the start comes while the change may still be under way.
    for (const protection of [true, false])
      await app.request('POST /api/settings', { relay: { protection } });
    expect(await start({ loop: true })).not.toHaveProperty('error');
    await until(platform.isLive);
  });

  test('OBS takes over, and the platforms keep the stream', async () => {
    await until(platform.isLive);
    // Nobody stops the looping video: the arrival of OBS alone has to push it aside.
    const obs = startStreaming((await status()).ingest.main);
    await told('OBS started streaming');
    expect(await start({})).toMatchObject({ error: expect.stringContaining('OBS is streaming to Sendaro') });
    expect((await status()).ingestSource).toBe('obs');
    await until(platform.isLive);
    await obs.stop();
    // Protection is off, so nothing holds the stream once OBS is gone.
    await until(() => !platform.isLive());
  });

  test('one that repeats is kept, also when it begins right away', async () => {
    const days = [0, 1, 2, 3, 4, 5, 6];
    await until(async () => !(await status()).feeds.main.online, 50);
    // OBS would take its place, and everybody would see the test.
    await app.request('POST /api/relay/obs-check/start');
    expect(await start({})).toMatchObject({ error: expect.stringContaining("private test hasn't ended") });
    // Planned for this very moment. Unlike the direct start above, a plan is accepted during the
    // private test, but has to wait for its end.
    await start({ startAt: Date.now(), days, tz: 'Europe/Berlin', loop: true });
    await app.request('POST /api/relay/video/check', {});
    // The plan is due and the check has run, and still nothing starts while the hold lasts.
    expect(await status()).toMatchObject({ testHold: true, video: { starting: false, playing: false } });
    // Ends the test without sending it out. The waiting plan then starts by itself, with no
    // further request.
    await app.request('POST /api/relay/obs-check/stop', { goLive: false });
    await told('Your scheduled video went live.');
    const { plan, schedules } = await video();
    expect(schedules).toHaveLength(1);
    // All seven days are chosen, so the next time is about a day away. More than a minute ahead
    // shows that the plan has moved on from the run that just began.
    expect(plan!.startAt).toBeGreaterThan(Date.now() + 60_000);
    await until(platform.isLive);
    // The quit ends the stream on the platforms too.
    await app.stop();
    await until(() => !platform.isLive());
  });
});
