import { copyFileSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import type { RelayStatus } from '#shared/contract/relay.ts';
import { type RunningServer, startServer } from './server.ts';
import { type ObsStandIn, startObs } from './services/obs.ts';
import { type PlatformStandIn, startPlatform } from './services/platform.ts';
import { watch } from './services/recording.ts';
import { canStream, makeVideo, startStreaming } from './services/streamer.ts';
import { until } from './until.ts';

let folder: string;
let app: RunningServer;
let platforms: PlatformStandIn[];
let obs: ObsStandIn;
/**
 * Read when the dialog is opened, not when the server starts, so a test sets it before it asks for
 * the pick.
 */
let picked: string[];

const status = async (): Promise<RelayStatus> => (await app.request('GET /api/relay/status')).status;
const reached = (look: (status: RelayStatus) => unknown) => until(async () => look(await status()), 50);
const recording = (name: string) => join(folder, `${name}.flv`);

describe.skipIf(!canStream)('an evening as the platforms recorded it', () => {
  beforeAll(async () => {
    folder = mkdtempSync(join(tmpdir(), 'evening-'));
    platforms = await Promise.all(
      ['first', 'late'].map(name => startPlatform({ recording: recording(name) })),
    );
    obs = await startObs();
    // Clips and videos are made for it, and small ones are soon made.
    Object.assign(obs.state.video, { outputWidth: 320, outputHeight: 180, fpsNumerator: 30 });
    app = await startServer({ withTools: true, pickFiles: async () => picked });
    await app.request('POST /api/settings', {
      actions: { obs: { enabled: true, host: '127.0.0.1', port: obs.port, password: obs.state.password } },
      relay: { where: 'pc', enabled: true, protection: true },
    });
    // A running relay isn't enough: OBS's output must be known too, as the clips are made for it.
    await reached(now => now.running && now.brb.obsOutput);
  });
  afterAll(async () => {
    await app.end();
    // The platforms record into the folder, so it goes last.
    await Promise.all([obs.stop(), ...platforms.map(one => one.stop())]);
    rmSync(folder, { recursive: true });
  });

  async function add({ server, state }: PlatformStandIn) {
    await app.request('POST /api/relay/destinations', { platform: 'custom', server, key: state.key });
  }
  /** The platforms have been sent so much more. */
  async function sent(bytes: number) {
    const before = platforms.map(one => one.bytes());
    // A platform that isn't live counts as done, or the late one would block the first call. With
    // 200,000 asked for, one that stood at 50,000 has to pass 250,000.
    await until(() => platforms.every((one, at) => !one.isLive() || one.bytes() > before[at]! + bytes));
  }

  test('moves from start to end, with its sound in step, on one connection', async () => {
    const [first, late] = platforms as [PlatformStandIn, PlatformStandIn];
    picked = ['one', 'two', 'three'].map(name => join(folder, `${name}.mp4`));
    makeVideo(picked[0]!, 3);
    // Three entries for the library, with just one video to encode.
    for (const copy of picked.slice(1)) copyFileSync(picked[0]!, copy);
    await app.request('POST /api/relay/video/pick');
    await add(first);
    await reached(now => now.running && now.video!.library.every(({ ready }) => ready));

    const { main } = (await status()).ingest;
    const small = startStreaming(main);
    await until(first.isLive);
    await sent(200_000);
    await reached(now => now.destinations.some(({ state }) => state === 'live'));
    await small.stop();
    // The program is gone and protection holds the stream, so the next source has to continue the
    // same connection.
    await reached(now => now.feeds.main.holdingSince);

    // Another picture size in the middle of the evening, which the platform must get without a new
    // connection.
    const large = startStreaming(main, { size: '640x360' });
    await reached(now => now.feeds.main.online);
    await add(late);
    await until(late.isLive);
    await sent(500_000);
    await large.stop();
    await reached(now => now.feeds.main.holdingSince);

    await app.request('POST /api/relay/video/start', {});
    await reached(now => now.video!.playing);
    // The videos don't loop, so their end closes both streams and with them the recordings.
    await until(() => !first.isLive() && !late.isLive());

    for (const [name, platform] of Object.entries({ first, late })) {
      const { flashes, furthestApart, longestStill, longestSilence, ...rest } = watch(recording(name));
      // A reconnection at any change of source would make this 2.
      expect(platform.seen.started).toBe(1);
      // What watch() returns beyond the four measured values must match exactly, so a single
      // complaint fails the test.
      expect(rest).toEqual({ isAnnounced: true, complaints: [] });
      expect(flashes).toBeGreaterThan(9);
      // Picture and sound each have to stay below the limit: 0.4 and 1.2 give 1.2, which fails.
      expect(Math.max(longestStill, longestSilence)).toBeLessThan(1);
      expect(furthestApart).toBeLessThan(0.1);
    }
  });
});
