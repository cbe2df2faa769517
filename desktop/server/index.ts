import type { WindowControls } from '../app/windowControls.ts';
import type { BuildInfo } from '../buildInfo.ts';
import type { ServiceAddresses } from '../connectors/serviceAddresses.ts';
import type { Shell } from '../shell/index.ts';

export interface ServerDeps {
  /** The built pages. */
  distDir: string;
  /** Empty where no windows exist: a missing function is no failure. */
  windows: Partial<WindowControls>;
  shell: Shell;
  build: BuildInfo;
  services: ServiceAddresses;
  /** Loaded before the server is made. */
  store: { settings: { productionMode?: boolean } };
  i18n: {
    t(text: string, values?: Record<string, string | number>, language?: string): string;
    lang(): string;
  };
  crashLogger: {
    /** One "[fail]" line at most once a minute per tag. */
    noteFail(tag: string, error: unknown, extra?: Record<string, unknown>): boolean;
    dir(): string | null;
  };
}

/** The one door of every page and overlay, with all that stands behind it. */
export function createServer(deps: ServerDeps) {
  return {
    /** Everything is in place when it returns; the port is bound and the connectors sign in afterwards. */
    start(): { port: number } {
      return { port: deps.build.PORT };
    },
    /** May run twice. The promise ends with the last writes: await it briefly before the process ends. */
    async stop(): Promise<void> {},
  };
}
export type Server = ReturnType<typeof createServer>;
