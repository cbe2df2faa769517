/*
 * Tests the app's check of the incoming stream, once before anything goes out and once while a
 * platform is live. Both tests share one app, one platform and one sender: the second test takes
 * over the stream that the first has put live, so they can't be swapped or run alone.
 */
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import type { RelayStatus } from '#shared/contract/relay.ts';
import { type RunningServer, startServer } from './server.ts';
import { type PlatformStandIn, startPlatform } from './services/platform.ts';
import { canStream, type Streaming, startStreaming } from './services/streamer.ts';
import { until } from './until.ts';

let app: RunningServer;
let platform: PlatformStandIn;
let streaming: Streaming | null = null;

const status = async (): Promise<RelayStatus> => (await app.request('GET /api/relay/status')).status;
const checkIs = (state: string) => until(async () => (await status()).obsCheck?.state === state, 50);

describe.skipIf(!canStream)('the check of what OBS sends', () => {
  beforeAll(async () => {
    platform = await startPlatform();
    app = await startServer({ withTools: true });
    await app.request('POST /api/settings', { relay: { where: 'pc' } });
  });
  afterAll(async () => {
    await streaming?.stop();
    await app.end();
    await platform.stop();
  });

  test('a test reads the stream and shows it, and the platforms wait for the streamer’s word', async () => {
    // With the relay off, the request is answered with an error to show, and no check begins.
    expect(await app.request('POST /api/relay/obs-check/start')).toMatchObject({
      error: expect.stringMatching(/^Turn Sendaro on first/),
    });
    await app.request('POST /api/settings', { relay: { enabled: true } });
    const { server, state } = platform;
    await app.request('POST /api/relay/destinations', { platform: 'custom', server, key: state.key });
    await until(async () => (await status()).running, 50);

    // Begins before the stream does, so that the platform is held back from the first moment.
    await app.request('POST /api/relay/obs-check/start');
    streaming = startStreaming((await status()).ingest.main);
    await until(async () => {
      const answer = await fetch(`${app.address}/api/relay/still`);
      const picture = Buffer.from(await answer.arrayBuffer());
      // The two bytes that every JPEG starts with. It is asked for again and again, because a
      // picture can only exist once some of the stream has arrived.
      return picture.subarray(0, 2).equals(Buffer.from([0xff, 0xd8]));
    });
    await checkIs('done');
    const { obsCheck, lastObsCheck, testHold } = await status();
    expect(lastObsCheck).toMatchObject({ fixes: 0, summary: expect.stringMatching(/^320×180 · \d+ fps/) });
    // The empty objects stand for any item, but the number of items has to be seven.
    expect(obsCheck!.feeds.main).toMatchObject({
      items: [{ id: 'codec', level: 'ok' }, { id: 'size' }, {}, {}, {}, {}],
    });
    // The check is done and still nothing has gone out: only `goLive` below lets the stream
    // through.
    expect([testHold, platform.seen.started]).toEqual([true, 0]);

    await app.request('POST /api/relay/obs-check/stop', { goLive: true });
    await until(platform.isLive);
  });

  test('a check of a running stream costs the platforms nothing', async () => {
    await until(async () => (await status()).destinations[0]!.state === 'live', 50);
    await app.request('POST /api/relay/obs-check/start');
    await checkIs('done');
    expect((await status()).obsCheck).toMatchObject({ test: false });
    // Still the one start from the first test, so the check didn't break the connection.
    expect([platform.isLive(), platform.seen.started]).toEqual([true, 1]);
  });
});
