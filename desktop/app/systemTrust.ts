import { spawn } from 'node:child_process';
import tls from 'node:tls';
import { inTime } from '../lib/inTime.ts';
import { messageOf } from '../lib/messageOf.ts';
import { createThread } from '../lib/thread/index.ts';

const WAIT_MS = 2000;

/** At its end the process waits for its threads, and none can be stopped while it asks the system. */
function endWithoutThread() {
  if (process.platform === 'win32') return;
  const end = ['-c', `sleep 1; kill -9 ${process.pid}`];
  spawn('/bin/sh', end, { detached: true, stdio: 'ignore' }).unref();
}

/**
 * Virus scanners and companies look into each connection, and sign every website anew with a certificate that only the
 * PC's own store knows. To read that store takes some Macs a minute, and fails on some PCs: the app opens all the same,
 * and what comes late counts from then on.
 */
export async function trustWhomThisPcTrusts() {
  const thread = createThread<typeof import('./systemTrust.thread.ts')>(
    new URL('./systemTrust.thread.ts', import.meta.url),
  );
  async function read() {
    process.once('exit', endWithoutThread);
    try {
      tls.setDefaultCACertificates(await thread.run('trustedHere'));
    } catch (error) {
      console.warn("[tls] this PC's own certificates can't be read:", messageOf(error));
    }
    process.off('exit', endWithoutThread);
    await thread.stop();
  }
  await inTime(WAIT_MS, read(), "this PC's own certificates take long").catch(error =>
    console.warn('[tls]', messageOf(error)),
  );
}
