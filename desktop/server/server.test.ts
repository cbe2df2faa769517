/*
 * Both tests run against real servers on 127.0.0.1. One occupies a port and expects the app's
 * start to be rejected with that port named. The other breaks one part's shutdown and expects the
 * rest to close all the same.
 */
import { createServer as createOther } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { startApp } from '../../test/app.ts';
import { startServer } from '../../test/server.ts';

test('says who holds the port, quits, and leaves the other program alone', async () => {
  const other = createOther((_, response) => response.end('mine'));
  // Port 0 lets the system choose a free port, which is read back once the server listens.
  await new Promise<void>(resolve => other.listen(0, '127.0.0.1', resolve));
  const { port } = other.address() as AddressInfo;

  const started = startApp({ env: { SENDARO_TEST_PORT: String(port) } });
  await expect(started).rejects.toThrow(`Another program is already using port ${port} on this PC`);
  expect(await (await fetch(`http://127.0.0.1:${port}`)).text()).toBe('mine');
  // fetch may keep its connection open, and close() calls back only after the connections have
  // ended.
  other.closeAllConnections();
  await new Promise(resolve => other.close(resolve));
});

test('runs without a broken part, and closes everything although another fails to stop', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { port, store, end, ...server } = await startServer({
    prepare(settings) {
      settings.onSettingsSaved = listener => {
        // Null is what the stop passes to take the listener off; the 'stuck' thrown here comes
        // back in the warning expected below.
        if (listener === null) throw new Error('stuck');
      };
    },
  });

  const page = new WebSocket(`ws://127.0.0.1:${port}/`);
  await new Promise(resolve => page.once('open', resolve));
  // Listening starts before the stop, so an early close can't be missed.
  const closed = new Promise(resolve => page.once('close', resolve));

  // stop() ends the parts but leaves HTTP answering; close() ends that too.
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
  await end();
});
