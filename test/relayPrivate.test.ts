import { afterAll, afterEach, beforeAll, describe, expect, test } from 'vitest';
import type { RelayStatus } from '#shared/contract/relay.ts';
import { type RunningServer, startServer } from './server.ts';
import { startLine } from './services/line.ts';
import { startObs } from './services/obs.ts';
import { type PlatformStandIn, startPlatform } from './services/platform.ts';
import { canStream, type Streaming, startStreaming } from './services/streamer.ts';
import { newUserData } from './store.ts';
import { until } from './until.ts';

const home = newUserData();
let app: RunningServer;
let platform: PlatformStandIn;
let line: Awaited<ReturnType<typeof startLine>>;
let streaming: Streaming | null = null;

const status = async (): Promise<RelayStatus> => (await app.request('GET /api/relay/status')).status;
const reached = (look: (status: RelayStatus) => unknown) => until(async () => look(await status()), 50);
const portOf = async () => Number(new URL((await status()).ingest.server.replace('rtmp', 'http')).port);
const add = (key: string) =>
  app.request('POST /api/relay/destinations', { platform: 'custom', server: platform.server, key });
const notices = async () =>
  (await app.request('GET /api/notifications')).notifications.map(({ title }) => title);
const startTest = () => app.request('POST /api/relay/obs-check/start');
const stopTest = (goLive: boolean) => app.request('POST /api/relay/obs-check/stop', { goLive });
const stream = () => {
  // The program talks to the line, whose own port stays the same. One call therefore lasts through
  // cuts and restarts: the tests expect the feed back without a second one.
  streaming = startStreaming(`rtmp://127.0.0.1:${line.port}/live/main`);
};
async function stopStreaming() {
  await streaming?.stop();
  // Forgetting the stopped program lets afterEach call this again after a test that has already
  // done so.
  streaming = null;
}
async function open() {
  app = await startServer({ withTools: true, home });
  await app.request('POST /api/settings', { relay: { where: 'pc', enabled: true, protection: true } });
  // Until the relay runs, portOf() and requests that start a test would come too early.
  await reached(now => now.running);
}

describe.skipIf(!canStream)('a private test', () => {
  beforeAll(async () => {
    platform = await startPlatform();
    await open();
    await add(platform.state.key);
    // The line needs a port to lead to, so the app must be open first, and add() before that needs
    // the platform's address.
    line = await startLine(await portOf());
  });
  afterEach(async () => {
    await stopStreaming();
    await reached(now => !now.feeds.main.online && now.feeds.main.holdingSince === 0);
  });
  afterAll(async () => {
    await app.end();
    // end() leaves a folder that was handed in, so it is removed here, after the store has closed.
    home.remove();
    await Promise.all([line.stop(), platform.stop()]);
  });

  // Until OBS is linked, nobody but the media server hears of an end.
  test('stays private when the line breaks and when the app is opened anew, until "Go live"', async () => {
    await startTest();
    stream();
    await reached(now => now.obsCheck?.state === 'done');
    line.cut();
    await reached(now => !now.feeds.main.online);
    // A video would let everybody in, and the test behind it.
    const { check } = await app.request('POST /api/relay/video/check', {});
    expect(check.items.map(({ id }) => id)).toContain('video-obs');
    line.mend();
    await reached(now => now.feeds.main.online);
    // The feed is online again and the destination still idle: a finished check and a broken line
    // don't lift the hold.
    expect(await status()).toMatchObject({ testHold: true, destinations: [{ state: 'idle' }] });

    await app.end();
    await open();
    // The new run listens on another port, and the stream can't arrive before the line leads
    // there.
    line.state.to = await portOf();
    await reached(now => now.feeds.main.online);
    // The platform counts tries over the whole file, so 0 fits just this first test. Later ones
    // compare with a count they noted before.
    expect([(await status()).testHold, platform.seen.tries]).toEqual([true, 0]);
    // Whoever only streams again may have forgotten the test.
    await until(async () => (await notices()).includes('Your stream is still private'));

    await stopTest(true);
    await until(async () => !(await notices()).includes('Your stream is still private'));
    await until(platform.isLive);
    expect(app.awake.on).toBe(true);
  });

  test('goes on when the app is opened anew in the middle of it, and is over as ever', async () => {
    await startTest();
    stream();
    await reached(now => now.obsCheck?.state === 'checking');
    await app.end();
    await open();
    line.state.to = await portOf();
    // Nothing has to be streamed for this: the hold is back as soon as the relay runs.
    expect(await status()).toMatchObject({ testHold: true, obsCheck: { test: true } });
    await reached(now => now.obsCheck?.state === 'done');
    await stopStreaming();
    // No stop request was sent. The end of the stream is enough to end the test.
    await reached(now => !now.testHold);
  });

  test('holds nothing back when it is skipped before the media server answers', async () => {
    await app.end();
    await open();
    line.state.to = await portOf();
    await startTest();
    // No stream has come in, so the hold must fall by the request alone and not wait for a feed.
    await stopTest(false);
    await reached(now => !now.testHold);
  });

  test('is over when the program stops, and no platform gets the clip that stands in for it', async () => {
    const { tries } = platform.seen;
    await startTest();
    stream();
    await reached(now => now.obsCheck?.state === 'done');
    await stopStreaming();
    await reached(now => !now.testHold);
    // Nor does one that joins now.
    await add('another');
    // Protection has its clip ready, yet holdingSince is 0: the end of a private stream must not
    // begin a hold, or the clip would go out.
    expect(await status()).toMatchObject({
      feeds: { main: { online: false, ready: true, holdingSince: 0 } },
      destinations: [{ state: 'waiting' }, { state: 'waiting' }],
    });
    expect(platform.seen.tries).toBe(tries);

    // An ordinary stream goes out again without "Go live", so nothing of the hold is left.
    stream();
    await until(platform.isLive);
  });

  test('has disconnect protection hold the stream that follows, also where it was switched on late', async () => {
    const protect = (protection: boolean) => app.request('POST /api/settings', { relay: { protection } });
    await protect(false);
    // Waits until the clip is gone as well. Otherwise protection would still be in place when it
    // is switched on during the test.
    await reached(now => !now.protection && !now.feeds.main.ready);
    await startTest();
    stream();
    await reached(now => now.obsCheck?.state === 'done');
    // Noted before the switch, so that a quick reconnection isn't missed.
    const { connections } = line.seen;
    await protect(true);
    // The media server ends its stream to take what stands in for it.
    await until(() => line.seen.connections > connections);
    await reached(now => now.feeds.main.online);
    expect((await status()).testHold).toBe(true);
    await stopTest(true);
    await reached(now => now.destinations[0]?.state === 'live');
    await stopStreaming();
    await reached(now => now.feeds.main.holdingSince > 0);
    expect(platform.isLive()).toBe(true);
    await until(async () => (await notices()).includes('OBS dropped'));
    // The hold would keep the platform live with no program streaming. Ending it also brings
    // holdingSince back to 0, which afterEach waits for.
    await app.request('POST /api/relay/end');
    await until(async () => !(await notices()).includes('OBS dropped'));
  });

  test('goes by what a linked OBS says after a restart', async () => {
    const obs = await startObs();
    await app.request('POST /api/settings', {
      actions: { obs: { enabled: true, host: '127.0.0.1', port: obs.port, password: obs.state.password } },
    });
    await reached(now => now.obsConnected);
    await startTest();
    obs.state.stream.active = true;
    stream();
    await reached(now => now.obsCheck?.state === 'done');
    // By now the last stream is over for each platform.
    const { tries } = platform.seen;
    await app.end();
    await open();
    // It tries to come back, to where nobody is yet.
    await reached(now => now.obsConnected);
    // The line still leads to the old port, so the feed can't show that the stream goes on. The
    // hold stays because OBS reports an active stream.
    expect(await status()).toMatchObject({ testHold: true, feeds: { main: { online: false } } });

    await app.end();
    await stopStreaming();
    // OBS stops while the app is closed, so no message of it can arrive. The app has to learn it
    // from OBS's state once connected, and then drop the hold.
    obs.state.stream.active = false;
    await open();
    line.state.to = await portOf();
    await reached(now => now.obsConnected && !now.testHold);
    expect(platform.seen.tries).toBe(tries);
    await app.request('POST /api/settings', { actions: { obs: { enabled: false } } });
    await obs.stop();
  });
});
