/*
 * Compares the main thread's CPU time while the relay runs without a video and while a recorded
 * one plays to one platform; the difference is the result. Library, page and platform are in place
 * before the first measurement, so that their own cost drops out. The platform runs in another
 * process, whose time is not counted.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { USUAL_OUTPUT } from '#shared/relay/output.ts';
import { connectPage } from '../test/livePage.ts';
import { startServer } from '../test/server.ts';
import { canStream, makeVideo } from '../test/services/streamer.ts';
import { cpuMsASecond, startPlatformBeside } from './relay.ts';
import type { Measure } from './run.ts';

const VIDEOS = 50;
const SECONDS = 10;

/** What a recorded stream adds, with a full library and a window that follows it. */
export async function run(): Promise<Measure[]> {
  const what = `main thread, each second with ${VIDEOS} videos, one playing`;
  // Without ok, the row does not count as missed.
  if (!canStream) return [{ what, result: 'no FFmpeg here' }];
  const folder = mkdtempSync(join(tmpdir(), 'bench-'));
  const file = join(folder, 'video.mp4');
  makeVideo(file, SECONDS);

  const { platform, server, key } = await startPlatformBeside();
  const app = await startServer({
    withTools: true,
    prepare(store) {
      store.setRelayDestinations([{ id: 'p', server, key }]);
      const video = { source: file, file, seconds: SECONDS, bytes: 1e6, made: USUAL_OUTPUT };
      // Fifty entries share one file and differ only in id and name.
      store.setRelayVideos(
        Array.from({ length: VIDEOS }, (_, id) => ({ ...video, id: `v${id}`, name: `Video ${id}` })),
      );
    },
  });
  const page = await connectPage(app.port);
  await app.request('POST /api/settings', { relay: { enabled: true, where: 'pc' } });
  while (!(await app.request('GET /api/relay/status')).status.running) await wait(200);
  await wait(5000);
  const { main: idle } = await cpuMsASecond();
  await app.request('POST /api/relay/video/start', { loop: true });
  const destinations = async () => (await app.request('GET /api/relay/status')).status.destinations;
  while ((await destinations()).some(({ state }) => state !== 'live')) await wait(200);
  await wait(5000);
  // With 12 ms a second while playing and 5 ms before, the cost is 7 ms.
  const cost = (await cpuMsASecond()).main - idle;

  page.socket.close();
  await app.end();
  platform.disconnect();
  // Comes after the end of the app, since its videos lie in this folder.
  rmSync(folder, { recursive: true });
  // All videos pass through the app into one stream, so that platforms don't hang up between two of them.
  return [{ what, result: `${cost.toFixed(1)} ms`, goal: 'under 10 ms', ok: cost < 10 }];
}
