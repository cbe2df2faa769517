/*
 * Checks what three callers report when the other side's certificate isn't accepted: the Discord
 * webhook, the cloud service and the download. All are pointed at one local HTTPS server with a
 * self-signed certificate. The first two must speak of a connection that isn't secure, and the
 * third must give `blocked` as its reason.
 */
import { once } from 'node:events';
import { createServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { createService } from '../desktop/connectors/cloudLink/service.ts';
import { createDiscordWebhook } from '../desktop/connectors/discordWebhook.ts';
import { download, reasonOf } from '../desktop/features/relay/toolsPack/download.ts';
import { t } from '../src/i18n/node.ts';
import { SELF_SIGNED } from './services/rtmp/selfSigned.ts';
import { newUserData } from './store.ts';

/** A website as a virus scanner hands it on whom the PC doesn't trust. */
const website = createServer(SELF_SIGNED, (_, response) => response.end());
let address = '';
beforeAll(async () => {
  await once(website.listen(0, '127.0.0.1'), 'listening');
  address = `https://127.0.0.1:${(website.address() as AddressInfo).port}`;
});
afterAll(() => {
  // `close` alone would wait for connections that are still open.
  website.closeAllConnections();
  website.close();
});

/**
 * Turns either outcome into a string. A call that succeeds against expectation gives 'worked',
 * which then fails the match with a readable difference.
 */
const failure = (work: Promise<unknown>) =>
  work.then(
    () => 'worked',
    ({ message }: Error) => message,
  );

test('where a connection is not secure, nobody is sent to check their internet', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const discord = createDiscordWebhook({ addresses: { discord: address }, t });
  const url = 'https://discord.com/api/webhooks/1/secret';
  expect(await failure(discord.send({ url, content: 'hi' }))).toMatch(
    /^Couldn't connect to Discord securely\. Check this PC's date/,
  );
  const account = createService({ usual: address, t });
  expect(await failure(account.post(address, '/api', {}))).toMatch(
    /^Couldn't connect to 127\.\S+ securely\./,
  );

  const data = newUserData();
  const file = { name: 'ffmpeg', file: 'ffmpeg', sha256: '', bytes: 1, packedBytes: 1, required: true };
  const options = { stallMs: 60_000, signal: new AbortController().signal, onBytes() {} };
  // Success gives an empty string, so a download that went through can't pass for a blocked one.
  const reason = await download(address, join(data.userData, 'ffmpeg'), file, options).then(
    () => '',
    reasonOf,
  );
  expect(reason).toBe('blocked');
  data.remove();
});
