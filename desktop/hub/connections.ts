import type { Translate } from '#shared/platforms/capabilities.ts';
import type { ConnectionStatus, ConnectorCallbacks } from '#shared/records.ts';
import { guard } from '../lib/guard.ts';
import { messageOf } from '../lib/messageOf.ts';
import type { ConnectionSettings, Platforms } from '../platforms/index.ts';
import type { Store } from '../store/index.ts';
import type { HubFeatures } from './features.ts';

const CONNECT_ORDER = ['tiktok', 'kick', 'youtube', 'instagram', 'facebook', 'rumble'];

interface Deps extends Pick<ConnectorCallbacks, 'onChat' | 'onEvent' | 'onStatus'> {
  store: Pick<Store, 'connections'>;
  features: Partial<HubFeatures>;
  platforms: Platforms;
  t: Translate;
}

/** Connects and disconnects the platforms to match their saved connections. */
export function createConnections({ store, features, platforms, t, onChat, onEvent, onStatus }: Deps) {
  const pausedStatus = (platform: string): ConnectionStatus => ({
    platform,
    state: 'paused',
    error: t('Paused until you update Sendaro'),
  });

  const isPaused = (platform: string) => Boolean(features.appRules?.paused(platform));
  const pausedNow = () => platforms.adapterIds().filter(isPaused);
  /** As they were applied last. */
  let paused: string[] = [];

  function applyPlatform(platform: string) {
    const adapter = platforms.adapter(platform);
    if (!adapter?.apply) return;
    const held = isPaused(platform);
    const saved: ConnectionSettings = Object.hasOwn(store.connections, platform)
      ? store.connections[platform as keyof Store['connections']]
      : {};
    try {
      adapter.apply({ conn: held ? { ...saved, enabled: false } : saved, onChat, onEvent, onStatus });
      if (held) onStatus(pausedStatus(platform));
    } catch (error) {
      const message = messageOf(error);
      console.warn(`[${platform}] apply failed:`, message);
      onStatus({ platform, state: 'error', error: message });
    }
  }

  /** A further account with its working key; null for a platform's first one. */
  async function extraAccount(channelId: string) {
    const { extraChannels } = features;
    const account = extraChannels?.account(channelId);
    if (!extraChannels || !account) return null;
    const token = await extraChannels.token(channelId);
    // Answering in the first channel instead would be worse than not answering.
    if (!token) throw new Error(`no working sign-in for ${account.name || channelId} right now`);
    return { ...account, token, conn: extraChannels.connector(channelId) };
  }

  return {
    applyPlatform,
    isPaused,
    pausedStatus,
    /** All of them, or only those that the patch names. */
    async apply(patch?: object) {
      if (patch) {
        for (const platform of Object.keys(patch)) applyPlatform(platform);
        return;
      }
      paused = pausedNow();
      for (const platform of new Set([...CONNECT_ORDER, ...platforms.adapterIds()])) applyPlatform(platform);
      await features.twitchSignIn?.applyEvents();
    },
    /** After the service's rules changed. All others go on as they are: a new start costs chat lines. */
    recheck() {
      const before = paused;
      paused = pausedNow();
      for (const platform of platforms.adapterIds()) {
        if (before.includes(platform) === paused.includes(platform)) continue;
        if (platform !== 'twitch') applyPlatform(platform);
        else guard('twitch', 'apply', () => features.twitchSignIn?.applyEvents());
      }
    },
    extraAccount,
    /** A platform's further accounts, less those without a key that works. */
    async otherAccounts(platform: string) {
      const rows = features.extraChannels?.rows(platform) ?? [];
      const accounts = await Promise.all(rows.map(({ id }) => extraAccount(id).catch(() => null)));
      return accounts.filter(account => account !== null);
    },
  };
}
