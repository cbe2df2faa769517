import type { AutoModLogEntry, ChatEventLogEntry } from '#shared/contract/hub.ts';
import type { Broadcast } from '#shared/contract/index.ts';
import type { Store } from '../../store/index.ts';
import type { HubFeatures } from '../features.ts';
import { createBotHealth } from './botHealth.ts';
import { createEchoes } from './echoes.ts';
import { createLiveLog } from './liveLog.ts';
import { createSendLimits } from './sendLimits.ts';

const LOG_MAX = 200;

interface Deps {
  store: Pick<Store, 'settings'>;
  features: Partial<HubFeatures>;
  broadcast: Broadcast;
}

/** What posting in chat rests on: pacing, the app's own echoes, the logs, and how the bot is doing. */
export function createOutbound({ store, features, broadcast }: Deps) {
  const bot = () => store.settings.sendaroBot ?? {};
  const logMax = () => Number(bot().logMax) || LOG_MAX;

  return {
    limits: createSendLimits(platform => bot().rateLimits?.[platform]),
    echoes: createEchoes(message => features.bot?.isExemptBot(message) ?? false),
    chatEvents: createLiveLog<ChatEventLogEntry>(entry => broadcast('chatEventsLog', { entry }), logMax),
    autoMod: createLiveLog<AutoModLogEntry>(entry => broadcast('autoModLog', { entry }), logMax),
    health: createBotHealth(broadcast),
    /** The account's own bot answers on this platform right now, so the app's bot stands down there. */
    cloudBotCovers(platform: string) {
      try {
        return features.cloudBot?.covers(platform) ?? false;
      } catch {
        return false;
      }
    },
  };
}
export type Outbound = ReturnType<typeof createOutbound>;
