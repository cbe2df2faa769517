import { execFile } from 'node:child_process';
import { once } from 'node:events';
import { createServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { promisify } from 'node:util';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { SELF_SIGNED } from '../../test/services/rtmp/selfSigned.ts';

/** A website as a virus scanner hands it on. */
const website = createServer(SELF_SIGNED, (_, response) => response.end());
beforeAll(async () => {
  await once(website.listen(0, '127.0.0.1'), 'listening');
});
afterAll(() => {
  website.closeAllConnections();
  website.close();
});

const ODD = '-----BEGIN CERTIFICATE-----\nAAAA\n-----END CERTIFICATE-----';

/**
 * Asks the website before and after, in a process whose system holds these certificates. On a busy PC it reads them late:
 * `untilTrusted` asks on.
 */
async function ask(system: string, { untilTrusted = false } = {}) {
  const store = `import { readFileSync } from 'node:fs'; import tls from 'node:tls'; tls.getCACertificates = kind => kind === 'system' ? ${system} : [];`;
  const program = `
    const ask = () => fetch('https://localhost:${(website.address() as AddressInfo).port}')
      .then(({ status }) => status, ({ cause }) => cause.code);
    const { trustWhomThisPcTrusts } = await import('${new URL('./systemTrust.ts', import.meta.url)}');
    const before = await ask();
    await trustWhomThisPcTrusts();
    let after = await ask();
    while (${untilTrusted} && after !== 200) after = await ask();
    console.log(JSON.stringify([before, after]));
    process.exit();
  `;
  const load = `data:text/javascript,${encodeURIComponent(store)}`;
  const args = ['--import', load, '--eval', program];
  // One that is ended from outside has said what it had to say.
  const { stdout } = await promisify(execFile)(process.execPath, args).catch(error => error);
  return JSON.parse(stdout);
}

test('whom the PC trusts, the app trusts, whatever else lies in the store', async () => {
  const refused = 'DEPTH_ZERO_SELF_SIGNED_CERT';
  const store = JSON.stringify([ODD, SELF_SIGNED.cert]);
  expect(await ask(store, { untilTrusted: true })).toEqual([refused, 200]);
  expect(await ask('tls.noSuchFunction()')).toEqual([refused, refused]);
});

test.skipIf(process.platform === 'win32')(
  'a system that takes its time holds up neither start nor end',
  async () => {
    // Nobody writes there.
    const answers = await ask('readFileSync(0)');
    expect(answers).toEqual(['DEPTH_ZERO_SELF_SIGNED_CERT', 'DEPTH_ZERO_SELF_SIGNED_CERT']);
  },
);
