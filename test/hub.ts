import { createServer } from 'node:http';
import { type AddressInfo, connect } from 'node:net';
import { join } from 'node:path';
import { WebSocket } from 'ws';
import type { HelloConfig } from '#shared/contract/hub.ts';
import type { Frame, FrameType } from '#shared/contract/index.ts';
import type { ChatLine, PlatformEvent } from '#shared/records.ts';
import type { SettingsPatch } from '#shared/settings/index.ts';
import { createBuildInfo } from '../desktop/buildInfo.ts';
import { createHub } from '../desktop/hub/index.ts';
import * as logRetention from '../desktop/logs/logRetention.ts';
import { readSwitches } from '../desktop/switches.ts';
import { newUserData, storeIn } from './store.ts';

export interface TestPage {
  frames: Frame[];
  config: HelloConfig;
  /** The frames of one type, in their order. */
  of<T extends FrameType>(type: T): Extract<Frame, { type: T }>[];
  /** Ends when so many frames of this type have come. */
  got(type: FrameType, count?: number): Promise<void>;
  socket: WebSocket;
}

interface Options {
  settings?: SettingsPatch;
  /** Keeps what is on disk between two runs. */
  home?: ReturnType<typeof newUserData>;
}

/** A hub with real settings on a real HTTP server, for real pages on real sockets. */
export async function startHub({ settings = {}, home }: Options = {}) {
  const { userData, remove } = home ?? newUserData();
  const http = createServer((_, response) => response.end());
  await new Promise<void>(resolve => http.listen(0, '127.0.0.1', resolve));
  const { port } = http.address() as AddressInfo;
  const app = { packaged: false, version: '1.2.3', userAgentToken: 'Sendaro/1.2.3' };
  const store = storeIn(userData);
  store.init();
  store.updateSettings(settings);
  const fails: string[] = [];
  const hub = createHub({
    shell: { app, paths: { userData: () => userData } } as Parameters<typeof createHub>[0]['shell'],
    build: createBuildInfo(app, { ...readSwitches({}), testPort: port }),
    store,
    i18n: {
      t: (text, values = {}) => text.replace(/\{(\w+)\}/g, (token, name) => String(values[name] ?? token)),
      lang: () => 'en',
    },
    crashLogger: {
      noteFail: (tag, error) => fails.push(`${tag}: ${(error as Error).message}`),
      dir: () => join(userData, 'logs'),
    },
    relayAddress: '',
    logRetention,
  });
  const detach = hub.attach(http);
  hub.start();

  /** Without a query it is an outside tool. */
  async function openPage(
    query: string | null = '',
    headers: Record<string, string> = {},
  ): Promise<TestPage> {
    const client = query === null ? '' : `?client=${encodeURIComponent(query)}`;
    const socket = new WebSocket(`ws://127.0.0.1:${port}/${client}`, { headers });
    const frames: Frame[] = [];
    const waiting = new Set<() => void>();
    socket.on('message', data => {
      frames.push(JSON.parse(String(data)));
      for (const look of waiting) look();
    });
    const of = <T extends FrameType>(type: T) =>
      frames.filter(frame => frame.type === type) as Extract<Frame, { type: T }>[];
    const got = (type: FrameType, count = 1) =>
      new Promise<void>(resolve => {
        const look = () => {
          if (of(type).length < count) return;
          waiting.delete(look);
          resolve();
        };
        waiting.add(look);
        look();
      });
    await new Promise((resolve, reject) => {
      socket.once('open', resolve);
      socket.once('error', reject);
    });
    await got('hello');
    return { frames, config: of('hello')[0]!.config, of, got, socket };
  }

  /** A page that shook hands and reads nothing from then on. */
  async function openStuckPage() {
    const socket = connect(port, '127.0.0.1');
    socket.write(
      `GET /?client=obs=1 HTTP/1.1\r\nHost: 127.0.0.1:${port}\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n` +
        'Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n\r\n',
    );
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
      await hub.stop();
      await new Promise(resolve => http.close(resolve));
      store.close();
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
