import type { PlatformRuntime } from '#shared/platforms/capabilities.ts';
import type { PlatformAdapter } from '../platforms/index.ts';
import type { Store } from '../store/index.ts';

interface Deps {
  store: Pick<Store, 'twitchAuth' | 'youtubeAuth' | 'kickAuth' | 'instagramAuth' | 'rumble' | 'connections'>;
  /** Where no sign-in is stored, the platform's own code knows. */
  adapter: (platform: string) => PlatformAdapter | null;
  isConnected: (platform: string) => boolean;
}

/** What is true of a platform right now, so that pages say "sign in first" instead of showing a dead button. */
export function createPlatformRuntime({ store, adapter, isConnected }: Deps) {
  const signedIn = new Map<string, () => unknown>([
    ['twitch', () => store.twitchAuth.tokens?.access_token],
    ['youtube', () => store.youtubeAuth.tokens?.access_token],
    ['kick', () => store.kickAuth.tokens?.access_token],
    ['instagram', () => store.instagramAuth.session?.sessionid],
    ['rumble', () => store.rumble.apiUrl],
  ]);

  return (id: string): PlatformRuntime => {
    const authed = Boolean(signedIn.get(id)?.() ?? adapter(id)?.signedIn?.());
    const saved = Object.hasOwn(store.connections, id)
      ? store.connections[id as keyof Store['connections']]
      : undefined;
    return {
      // Twitch has no switch of its own: being signed in is what turns it on.
      enabled: id === 'twitch' ? authed : Boolean(saved?.enabled),
      connected: isConnected(id),
      authed,
    };
  };
}
