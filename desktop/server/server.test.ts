import { createServer as createOther } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { t } from '../../src/i18n/node.ts';
import { freePort, startApp } from '../../test/app.ts';
import { newUserData, storeIn } from '../../test/store.ts';
import { createBuildInfo } from '../buildInfo.ts';
import { createCrashLogger } from '../logs/crashLogger.ts';
import type { Shell } from '../shell/index.ts';
import { readSwitches } from '../switches.ts';
import { createServer } from './index.ts';

test('says who holds the port, quits, and leaves the other program alone', async () => {
  const other = createOther((_, response) => response.end('mine'));
  await new Promise<void>(resolve => other.listen(0, '127.0.0.1', resolve));
  const { port } = other.address() as AddressInfo;

  const started = startApp({ env: { SENDARO_TEST_PORT: String(port) } });
  await expect(started).rejects.toThrow(`Another program is already using port ${port} on this PC`);
  expect(await (await fetch(`http://127.0.0.1:${port}`)).text()).toBe('mine');
  other.closeAllConnections();
  await new Promise(resolve => other.close(resolve));
});

test('runs without a broken part, and closes everything although another fails to stop', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { userData, remove } = newUserData();
  const store = storeIn(userData);
  store.init();
  const port = await freePort();
  const app = { packaged: false, storeCopy: false, version: '1.2.3', userAgentToken: 'Electron/1.2.3' };
  const shell = {
    app,
    paths: { resources: () => userData, userData: () => userData },
    on: () => () => {},
    windows: () => [],
  } as unknown as Shell;
  const switches = { ...readSwitches({}), testPort: port };
  const server = createServer({
    distDir: userData,
    windows: {},
    shell,
    switches,
    build: createBuildInfo(app, switches),
    services: {} as never,
    service: {
      address: () => 'http://127.0.0.1:9',
      send: () => Promise.reject(new Error('offline')),
    } as never,
    store: Object.assign(store, {
      onSettingsSaved(listener: unknown) {
        if (listener === null) throw new Error('stuck');
      },
    }),
    i18n: { t, lang: () => 'en', overlayLang: () => 'en' },
    crashLogger: createCrashLogger({ shell }),
    crashToOwner: () => false,
  });

  expect(server.start()).toEqual({ port });
  const page = new WebSocket(`ws://127.0.0.1:${port}/`);
  await new Promise(resolve => page.once('open', resolve));
  const closed = new Promise(resolve => page.once('close', resolve));

  await server.stop();
  // A window that closes now still saves its last edits.
  const lastEdit = {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: '{"maxMessages":9}',
  };
  expect((await fetch(`http://127.0.0.1:${port}/api/settings`, lastEdit)).status).toBe(200);
  expect(store.settings.maxMessages).toBe(9);

  await server.close();
  await closed;
  // Nothing of this shell keeps secrets, so one feature is missing as well.
  expect(warn).toHaveBeenCalledWith("[bugs] Report a bug isn't available:", expect.any(String));
  expect(warn).toHaveBeenCalledWith('[stop] usage reports failed:', 'stuck');
  await expect(fetch(`http://127.0.0.1:${port}`)).rejects.toThrow();
  await server.stop();
  await server.close();

  store.close();
  remove();
});
