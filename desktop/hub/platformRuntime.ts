import type { PlatformRuntime } from '#shared/platforms/capabilities.ts';
import type { PlatformAdapter } from '../platforms/index.ts';
import type { Store } from '../store/index.ts';

interface Deps {
  store: Pick<Store, 'connections'>;
  adapter: (platform: string) => PlatformAdapter | null;
  isConnected: (platform: string) => boolean;
}

/** What is true of a platform right now, so that pages say "sign in first" instead of showing a dead button. */
export const createPlatformRuntime =
  ({ store, adapter, isConnected }: Deps) =>
  (id: string): PlatformRuntime => {
    const saved = Object.hasOwn(store.connections, id)
      ? store.connections[id as keyof Store['connections']]
      : undefined;
    return {
      enabled: Boolean(adapter(id)?.isOn?.() ?? saved?.enabled),
      connected: isConnected(id),
      authed: Boolean(adapter(id)?.signedIn?.()),
    };
  };
