import type { Broadcast } from '#shared/contract/index.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { ConnectionStatus, ConnectorCallbacks } from '#shared/records.ts';
import { messageOf } from '../lib/messageOf.ts';
import type { ConnectionSettings, Platforms } from '../platforms/index.ts';
import type { Store } from '../store/index.ts';
import type { Joined } from './joining.ts';

const CONNECT_ORDER = ['tiktok', 'kick', 'youtube', 'instagram', 'facebook', 'rumble'];

interface Deps extends Pick<ConnectorCallbacks, 'onChat' | 'onEvent' | 'onStatus'> {
  store: Pick<Store, 'connections' | 'safeConnections'>;
  joined: Pick<Joined, 'anySays' | 'accounts'>;
  platforms: Platforms;
  broadcast: Broadcast;
  t: Translate;
}

/** Connects and disconnects the platforms to match their saved connections. */
export function createConnections(deps: Deps) {
  const { store, joined, platforms, broadcast, t, onChat, onEvent, onStatus } = deps;
  const { anySays } = joined;
  const pausedStatus = (platform: string): ConnectionStatus => ({
    platform,
    state: 'paused',
    error: t('Paused until you update Sendaro'),
  });

  const isPaused = (platform: string) => anySays('pauses', platform);
  const pausedNow = () => platforms.adapterIds().filter(isPaused);
  /** As they were applied last. */
  let paused: string[] = [];

  function applyPlatform(platform: string, change: ConnectionSettings = {}) {
    const adapter = platforms.adapter(platform);
    if (!adapter?.apply) return;
    const held = isPaused(platform);
    const saved: ConnectionSettings = Object.hasOwn(store.connections, platform)
      ? store.connections[platform as keyof Store['connections']]
      : {};
    try {
      adapter.apply({
        conn: { ...saved, ...(held && { enabled: false }), ...change },
        onChat,
        onEvent,
        onStatus,
      });
      if (held) onStatus(pausedStatus(platform));
    } catch (error) {
      const message = messageOf(error);
      console.warn(`[${platform}] apply failed:`, message);
      onStatus({ platform, state: 'error', error: message });
    }
  }

  /** A further account with its working key; null for a platform's first one. */
  async function extraAccount(channelId: string) {
    const all = joined.accounts();
    const account = all?.account(channelId);
    if (!all || !account) return null;
    const token = await all.token(channelId);
    // Answering in the first channel instead would be worse than not answering.
    if (!token) throw new Error(`no working sign-in for ${account.name || channelId} right now`);
    return { ...account, token, conn: all.connector(channelId) };
  }

  return {
    applyPlatform: (platform: string) => applyPlatform(platform),
    /** From scratch, although nothing in its settings has changed. */
    restart(platform: string) {
      // Twitch follows its sign-in alone.
      if (!Object.hasOwn(store.connections, platform)) return;
      applyPlatform(platform, { enabled: false, isRestart: true });
      applyPlatform(platform);
    },
    isPaused,
    pausedStatus,
    /** All of them, or only those that the patch names. */
    apply(patch?: object) {
      if (patch) {
        // Without a switch of its own nothing has changed for it, and a new start would cost chat lines.
        for (const id of Object.keys(patch)) if (!platforms.adapter(id)?.isOn) applyPlatform(id);
        // Switched in one window, it changes in all.
        broadcast('connections', { connections: store.safeConnections() });
        return;
      }
      paused = pausedNow();
      for (const platform of new Set([...CONNECT_ORDER, ...platforms.adapterIds()])) applyPlatform(platform);
    },
    /** After the service's rules changed. All others go on as they are: a new start costs chat lines. */
    recheck() {
      const before = paused;
      paused = pausedNow();
      for (const platform of platforms.adapterIds()) {
        if (before.includes(platform) !== paused.includes(platform)) applyPlatform(platform);
      }
    },
    extraAccount,
    isSwitchedOff: (channelId: string) => joined.accounts()?.isSwitchedOff(channelId) ?? false,
    /** A platform's further accounts, less those without a key that works. */
    async otherAccounts(platform: string) {
      const rows = joined.accounts()?.rows(platform) ?? [];
      const accounts = await Promise.all(rows.map(({ id }) => extraAccount(id).catch(() => null)));
      return accounts.filter(account => account !== null);
    },
  };
}
