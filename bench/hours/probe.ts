// Loaded into the app's main process ahead of the app itself: it lets time fly there, and tells how the process does.
import { createServer } from 'node:http';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { isMainThread } from 'node:worker_threads';
import { hurry } from './clock.ts';

export interface Vitals {
  heapMB: number;
  /** Timers, sockets and whatever else keeps the process alive. */
  alive: number;
  /** The longest work without a pause, in milliseconds of the main thread's own time: others use this PC too. */
  longestMs: number;
}

function watch(port: number) {
  setFlagsFromString('--expose-gc');
  const gc: () => void = runInNewContext('gc');
  const spent = () => {
    const { user, system } = process.threadCpuUsage();
    return (user + system) / 1000;
  };
  let last = spent();
  let longestMs = 0;
  setInterval(() => {
    const now = spent();
    longestMs = Math.max(longestMs, now - last);
    last = now;
  }, 2).unref();

  const server = createServer((_, response) => {
    const longest = longestMs;
    gc();
    const heapMB = process.memoryUsage().heapUsed / 1024 / 1024;
    response.end(
      JSON.stringify({
        heapMB,
        alive: process.getActiveResourcesInfo().length,
        longestMs: longest,
      } satisfies Vitals),
    );
    last = spent();
    longestMs = 0;
  });
  server.listen(port, '127.0.0.1').unref();
}

const { PROBE_PORT, PROBE_FACTOR, PROBE_FROM } = process.env;
if (isMainThread && PROBE_PORT) {
  // The programs that the app starts are none of this.
  delete process.env.NODE_OPTIONS;
  delete process.env.PROBE_PORT;
  watch(Number(PROBE_PORT));
  hurry(Number(PROBE_FACTOR), Number(PROBE_FROM));
}
