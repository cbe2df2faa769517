import { fork } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { startServer } from '../test/server.ts';
import { canStream, startStreaming } from '../test/services/streamer.ts';
import { median } from './hub.ts';
import type { Measure } from './run.ts';

const PLATFORMS = 20;
const ROUNDS = 9;

const inMs = ({ user, system }: NodeJS.CpuUsage) => (user + system) / 1000;

/**
 * In the usual second: whatever else the machine does makes single ones dearer. Chat waits for the main thread alone, so
 * that what runs beside it is told by itself.
 */
export async function cpuMsASecond() {
  const main: number[] = [];
  const beside: number[] = [];
  while (main.length < ROUNDS) {
    const [before, allBefore] = [process.threadCpuUsage(), process.cpuUsage()];
    await wait(1000);
    const own = inMs(process.threadCpuUsage(before));
    main.push(own);
    beside.push(inMs(process.cpuUsage(allBefore)) - own);
  }
  return { main: median(main), beside: median(beside) };
}

/** In a process of its own, which nobody measures. */
export async function startPlatformBeside() {
  const platform = fork(join(import.meta.dirname, 'relay', 'platform.ts'));
  const [{ server, key }] = (await once(platform, 'message')) as [{ server: string; key: string }];
  return { platform, server, key };
}

/** What a stream to twenty platforms adds to all that the app does anyway. */
export async function run(): Promise<Measure[]> {
  const what = `main thread, each second with ${PLATFORMS} live platforms`;
  if (!canStream) return [{ what, result: 'no FFmpeg here' }];
  const { platform, server, key } = await startPlatformBeside();
  const destinations = Array.from({ length: PLATFORMS }, (_, id) => ({ id: `p${id}`, server, key }));
  const app = await startServer({
    withTools: true,
    prepare: store => void store.setRelayDestinations(destinations),
  });
  await app.request('POST /api/settings', { relay: { enabled: true, where: 'pc' } });
  const status = async () => (await app.request('GET /api/relay/status')).status;
  const streaming = startStreaming((await status()).ingest.main);
  while ((await status()).destinations.some(({ state }) => state !== 'live')) await wait(500);
  // The start is paid for once.
  await wait(5000);
  const live = await cpuMsASecond();
  await streaming.stop();
  while ((await status()).feeds.main.online) await wait(500);
  const idle = await cpuMsASecond();
  const cost = live.main - idle.main;
  const beside = live.beside - idle.beside;

  await app.end();
  platform.disconnect();
  return [
    { what, result: `${cost.toFixed(1)} ms`, goal: 'under 10 ms', ok: cost < 10 },
    // The whole stream passes through there for each platform, so that a slow line loses none of it.
    {
      what: 'threads that read ahead for them',
      result: `${beside.toFixed(1)} ms`,
      goal: 'under 60 ms',
      ok: beside < 60,
    },
  ];
}
