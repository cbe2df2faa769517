import type { Server } from 'node:http';
import type { Broadcast, KnownStatus, RecentEvent } from '#shared/contract/index.ts';
import type { LiveState } from '#shared/live.ts';
import type { RegistrySnapshot } from '#shared/platforms/capabilities.ts';
import type { ChatMessage, ConnectionStatus, PlatformEvent } from '#shared/records.ts';
import type { HubFeatures } from './features.ts';

/** A page or outside tool that holds an open socket. */
export interface PageClient {
  /** The page's own query, without the leading "?". */
  search: string;
  /** "app" for the main window, "chat" for the chat overlay, "wheel" ... */
  kind: string;
  /** Runs as a browser source inside OBS. */
  obs: boolean;
  /** One of the app's own windows. */
  inApp: boolean;
}

export interface Hub {
  /** New with every start of the app: pages that know another one reload themselves. */
  buildId: string;
  isOwnHost(host: string | undefined): boolean;
  isOwnOrigin(origin: string | undefined): boolean;

  /** Opens the socket side on this HTTP server. The answer closes it again with every connection. */
  attach(server: Server): () => void;
  /** Loads what was kept on disk and starts the hub's own clocks. */
  start(): void;
  /** Writes what waits and stops the clocks. May run twice. */
  stop(): void;
  /** Features join once they are made. */
  use(features: Partial<HubFeatures>): void;

  broadcast: Broadcast;
  onChat(message: ChatMessage): void;
  onEvent(event: PlatformEvent): void;
  onStatus(status: ConnectionStatus): void;

  /** Numbers a message that is broadcast without passing the funnel, and keeps it for pages that open later. */
  rememberChat(message: ChatMessage): void;
  clearRecentChat(): void;
  /** The next line with this text from that platform is the app's own. */
  noteAutomatedSend(platform: string, text: string): void;

  pages: {
    open(): PageClient[];
    isOpen(kind: string): boolean;
    /** Which pages answer within that time. */
    ping(ms: number): Promise<PageClient[]>;
  };
  recentEvents: {
    list(limit: unknown, options?: { includeTests?: boolean }): RecentEvent[];
    clear(): void;
  };
  platforms: { snapshot(): RegistrySnapshot };
  liveState(): LiveState;
  connections: {
    /** All of them, or only those that the patch names. */
    apply(patch?: object): Promise<void>;
    status(platform: string): KnownStatus | null;
  };
  /** Judges the conditions of overlay texts again; after a settings save, so that it shows at once. */
  refreshAppState(options?: { forceBroadcast?: boolean }): Promise<void>;
}
