/*
 * Runs the desktop hub inside the test process, with a store in a real folder and a plain HTTP
 * server that the hub attaches to. The server has to listen first, since its port goes into the
 * build info and into the address that pages connect to. Errors that the hub notes are gathered in
 * `fails`, so a test can check them. Whoever takes `startHub` must call `stop`; `hubForTest`
 * leaves that to the runner.
 */
import { createServer } from 'node:http';
import { type AddressInfo, connect } from 'node:net';
import { onTestFinished } from 'vitest';
import type { ChatLine, PlatformEvent } from '#shared/records.ts';
import type { SettingsPatch } from '#shared/settings/index.ts';
import { createBuildInfo } from '../desktop/buildInfo.ts';
import { createHub } from '../desktop/hub/index.ts';
import { createKeeper } from '../desktop/lib/keeper.ts';
import { normalize } from '../desktop/platforms/index.ts';
import { CHAT_ROAD } from '../desktop/server/wiring/chatRoad.ts';
import { readSwitches } from '../desktop/switches.ts';
import { t } from '../src/i18n/node.ts';
import { type Client, connectPage } from './livePage.ts';
import { newUserData, storeIn } from './store.ts';

interface Options {
  settings?: SettingsPatch;
  /** Keeps what is on disk between two runs. */
  home?: ReturnType<typeof newUserData>;
  /** The address of the service's relay worker. */
  relay?: string;
}

/** A hub with real settings on a real HTTP server, for real pages on real sockets. */
export async function startHub({ settings = {}, home, relay = '' }: Options = {}) {
  const { userData, remove } = home ?? newUserData();
  const http = createServer((_, response) => response.end());
  // Port 0 lets the system pick a free one, so several hubs can run side by side. The number can
  // be read only once the server listens.
  await new Promise<void>(resolve => http.listen(0, '127.0.0.1', resolve));
  const { port } = http.address() as AddressInfo;
  const app = { packaged: false, version: '1.2.3', userAgentToken: 'Sendaro/1.2.3' };
  const keeper = createKeeper({ folder: () => userData });
  const store = storeIn(userData, { keeper });
  store.init();
  store.updateSettings(settings);
  const fails: string[] = [];
  const hub = createHub({
    shell: { app } as Parameters<typeof createHub>[0]['shell'],
    keeper,
    build: createBuildInfo(app, { ...readSwitches({}), testPort: port }),
    store,
    i18n: {
      t,
      lang: () => 'en',
      overlayLang: () => 'en',
    },
    crashLogger: {
      noteFail: (tag, error) => fails.push(`${tag}: ${(error as Error).message}`),
    },
    relayAddress: relay,
    road: CHAT_ROAD,
  });
  const detach = hub.attach(http);
  hub.start();

  const openPage = (...client: Client) => connectPage(port, ...client);

  /** A page that shook hands and reads nothing from then on. */
  async function openStuckPage() {
    const socket = connect(port, '127.0.0.1');
    socket.write(
      `GET /?client=obs=1 HTTP/1.1\r\nHost: 127.0.0.1:${port}\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n` +
        'Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n\r\n',
    );
    // The first bytes back answer the handshake. Paused only after them, the socket is a connected
    // page whose incoming data piles up unread.
    await new Promise(resolve => socket.once('data', resolve));
    socket.pause();
    return socket;
  }

  return {
    hub,
    store,
    port,
    fails,
    openPage,
    openStuckPage,
    async stop() {
      detach();
      hub.stop();
      // What the keeper still has to write goes to disk before the folder can be deleted.
      await keeper.flush();
      await new Promise(resolve => http.close(resolve));
      store.close();
      // A folder that the caller brought stays, for the next run to read.
      if (!home) remove();
    },
  };
}

export const line = (fields: Partial<ChatLine> = {}): ChatLine => ({
  platform: 'twitch',
  user: 'Alice',
  text: 'hello',
  ...fields,
});
export const event = (type: string, fields: Partial<PlatformEvent> = {}): PlatformEvent => ({
  kind: 'event',
  type,
  platform: 'twitch',
  user: 'Alice',
  ...fields,
});

/** An event as it leaves the hub. */
export const passed = (...about: Parameters<typeof event>) => normalize(event(...about));

/** The same for one test, which it ends with. */
export async function hubForTest(...options: Parameters<typeof startHub>) {
  const running = await startHub(...options);
  // The runner calls this when the test is over, also when it failed.
  onTestFinished(running.stop);
  return running;
}
