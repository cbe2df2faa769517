import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import express from 'express';
import { expect, test } from 'vitest';
import { startStandIn } from '../../test/services/standIn.ts';
import { mountDownloads } from './downloads.ts';

test('the website is asked for the plugin, and can’t have the app press its own controls', async () => {
  const site = await startStandIn({
    'GET /download/obs-plugin.json': () => ({ body: { version: '1.2.0' } }),
    'GET /download/obs-plugin-mac.json': () => ({ status: 302, headers: { location: '/api/chat/clear' } }),
  });
  const app = express();
  mountDownloads(app, { website: () => site.address, t: text => text });
  const server = createServer(app);
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve));
  const ask = (file: string) =>
    fetch(`http://127.0.0.1:${(server.address() as AddressInfo).port}/download/${file}`);

  expect(await (await ask('obs-plugin.json')).json()).toEqual({ version: '1.2.0' });
  // The redirect is followed, but marked as coming from another site, and the 404 found there is
  // passed on.
  expect((await ask('obs-plugin-mac.json')).status).toBe(404);
  // The gates turn away what says that.
  expect(site.requests.at(-1)).toMatchObject({
    path: '/api/chat/clear',
    headers: { 'sec-fetch-site': 'cross-site' },
  });
  // Connections kept alive by `fetch` could otherwise delay the end of `close`.
  server.closeAllConnections();
  await new Promise(resolve => server.close(resolve));
  await site.stop();
});
