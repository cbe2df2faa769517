import { existsSync, mkdirSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Answer, RouteKey } from '#shared/contract/index.ts';
import { WINDOW_KEY_HEADER } from '#shared/windowKey.ts';
import type { WindowControls } from '../desktop/app/windowControls.ts';
import { createBuildInfo } from '../desktop/buildInfo.ts';
import type { Config } from '../desktop/config.ts';
import type { ServiceAddresses } from '../desktop/connectors/serviceAddresses.ts';
import { createKeeper } from '../desktop/lib/keeper.ts';
import { createCrashLogger } from '../desktop/logs/crashLogger.ts';
import { createServer } from '../desktop/server/index.ts';
import type { Shell } from '../desktop/shell/index.ts';
import type { Store } from '../desktop/store/index.ts';
import { readSwitches } from '../desktop/switches.ts';
import { formatNumber, t, tp } from '../src/i18n/node.ts';
import { NOWHERE } from './app.ts';
import { WINDOW_KEY_OF_TESTS } from './browser.ts';
import { built } from './build.ts';
import { type Client, connectPage } from './livePage.ts';
import { freePort } from './ports.ts';
import { fakePartition } from './shell.ts';
import { newUserData, storeIn } from './store.ts';

interface Options {
  /** The addresses of stand-ins. */
  services?: Partial<ServiceAddresses>;
  /** What a release would be built with. */
  config?: Partial<Config>;
  /** What the settings are before the first feature reads them. */
  prepare?: (store: Store) => void;
  /** Shows the built pages too. */
  withPages?: boolean;
  /** Has the programs that stream, as a run from source does. */
  withTools?: boolean;
  /** Keeps what is on disk between two runs. */
  home?: ReturnType<typeof newUserData>;
  /** The keyboard, for shortcuts of the whole computer. */
  shortcuts?: Shell['shortcuts'];
  /** What the streamer chooses in the system's dialog. */
  pickFiles?: Shell['dialogs']['pickFiles'];
  /** Without them no window opens. */
  windows?: Partial<WindowControls>;
}

/** The whole server with every feature, inside this process: its shell only notes what it is asked to do. */
export async function startServer({
  services = {},
  config = {},
  prepare,
  withPages = false,
  withTools = false,
  home,
  shortcuts = null,
  pickFiles = async () => null,
  windows = {},
}: Options = {}) {
  const { userData, remove } = home ?? newUserData();
  mkdirSync(userData, { recursive: true });
  writeFileSync(join(userData, 'config.local.json'), JSON.stringify(config));
  const tools = join(userData, 'tools');
  if (withTools && !existsSync(tools)) symlinkSync(join(import.meta.dirname, '..', 'tools'), tools);
  const keeper = createKeeper({ folder: () => userData });
  const store = storeIn(userData, { keeper });
  store.init();
  prepare?.(store);
  const [port, rtmp, api] = [await freePort(), await freePort(), await freePort()];
  const app = {
    packaged: false,
    storeCopy: false,
    version: '1.2.3',
    userAgentToken: 'Electron/1.2.3',
    versions: () => ({ engine: '' }),
  };
  const opened: string[] = [];
  const awake = { on: false };
  const shell = {
    app,
    paths: { resources: () => userData, userData: () => userData },
    on: () => () => {},
    windows: () => [],
    keepAwake(on: boolean) {
      awake.on = on;
    },
    notify: () => false,
    shortcuts,
    dialogs: { pickFiles },
    partition: () => ({ ...fakePartition().partition, fetch }),
    openExternal: async (address: string) => void opened.push(address),
    openPath: async (path: string) => ({ ok: opened.push(path) > 0 }),
  } as unknown as Shell;
  const switches = { ...readSwitches({}), testPort: port };
  const server = createServer({
    distDir: withPages ? join(await built('app'), 'dist') : userData,
    windows,
    windowKey: WINDOW_KEY_OF_TESTS,
    shell,
    switches,
    build: { ...createBuildInfo(app, switches), relayPorts: { rtmp, api } },
    services: { ...NOWHERE, ...services } as ServiceAddresses,
    service: {
      address: () => services.sendaro ?? NOWHERE.sendaro,
      send: () => Promise.reject(new Error('offline')),
    } as never,
    keeper,
    store,
    i18n: { t, tp, formatNumber, lang: () => 'en', overlayLang: () => 'en' },
    crashLogger: createCrashLogger({ shell }),
    crashToOwner: () => false,
  });
  server.start();
  const address = `http://127.0.0.1:${port}`;
  const requestWith =
    (headers: Record<string, string>) =>
    async <K extends RouteKey>(key: K, body: object = {}, path?: string): Promise<Answer<K>> => {
      const [method, pattern] = key.split(' ') as [string, string];
      const response = await fetch(address + (path ?? pattern), {
        method,
        headers: { 'content-type': 'application/json', ...headers },
        ...(method !== 'GET' && { body: JSON.stringify(body) }),
      });
      return response.json() as Promise<Answer<K>>;
    };

  return {
    ...server,
    port,
    address,
    openPage: (...client: Client) => connectPage(port, ...client),
    /** A request as a program on this PC sends it. */
    request: requestWith({}),
    /** The same from the app's main window. */
    inWindow: requestWith({ [WINDOW_KEY_HEADER]: WINDOW_KEY_OF_TESTS }),
    userData,
    store,
    /** The links and files that the streamer's computer was to open. */
    opened,
    /** Whether that computer is kept from falling asleep. */
    awake,
    async end() {
      await server.stop();
      await server.close();
      store.close();
      await keeper.flush();
      if (!home) remove();
    },
  };
}
export type RunningServer = Awaited<ReturnType<typeof startServer>>;
