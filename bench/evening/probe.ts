// Loaded into the app's main process ahead of the app itself: it tells how many seconds of processor time that has used.
import { createServer } from 'node:http';
import { isMainThread } from 'node:worker_threads';

if (isMainThread && process.env.PROBE_PORT) {
  createServer((_, response) => {
    const { user, system } = process.cpuUsage();
    response.end(String((user + system) / 1_000_000));
  })
    .listen(Number(process.env.PROBE_PORT), '127.0.0.1')
    .unref();
}
