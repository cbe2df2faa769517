import type { Values } from '#shared/platforms/capabilities.ts';
import type { WindowControls } from '../app/windowControls.ts';
import type { BuildInfo } from '../buildInfo.ts';
import type { SendaroService } from '../connectors/sendaroService.ts';
import type { ServiceAddresses } from '../connectors/serviceAddresses.ts';
import type { Keeper } from '../lib/keeper.ts';
import type { CrashLogger } from '../logs/crashLogger.ts';
import type { CrashToOwner } from '../logs/crashToOwner.ts';
import type { Shell } from '../shell/index.ts';
import type { Store } from '../store/index.ts';
import type { Switches } from '../switches.ts';

/** All that the server is handed by the start-up. */
export interface ServerDeps {
  /** The built pages. */
  distDir: string;
  /** Empty where no windows exist: a missing function is no failure. */
  windows: Partial<WindowControls>;
  /** By which the app's main window is known. */
  windowKey: string;
  shell: Shell;
  build: BuildInfo;
  switches: Switches;
  services: ServiceAddresses;
  service: SendaroService;
  keeper: Keeper;
  /** Loaded before the server is made. */
  store: Store;
  i18n: {
    t(text: string, values?: Values, language?: string): string;
    tp(count: number, one: string, other: string, values?: Values | null, language?: string): string;
    formatNumber(value: unknown, options?: Intl.NumberFormatOptions, language?: string): string;
    /** The app's language as the streamer chose it. */
    lang(): string;
    overlayLang(): string;
  };
  crashLogger: CrashLogger;
  /** Tells the app's maker of a crash. */
  crashToOwner: CrashToOwner;
}
