/*
 * Builds what posting in chat needs and ties each part to the settings, the sign-ins and the
 * pages. The echoes and the hub share one test for bots, and both logs share one length. Parts get
 * functions instead of values, so they look settings up when they need them. What they count and
 * remember lives inside them: a second call would start with empty queues, logs and echoes.
 */
import type { AutoModLogEntry, ChatEventLogEntry, ShownMessage } from '#shared/contract/hub.ts';
import type { Broadcast } from '#shared/contract/index.ts';
import type { TwitchSignIn } from '#shared/contract/signIns.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { isExemptBot } from '../../platforms/botRules/index.ts';
import type { Store } from '../../store/index.ts';
import type { Tell } from '../joining.ts';
import type { OwnAccounts } from '../ownAccounts.ts';
import type { Quietly } from '../quietly.ts';
import { createBotHealth } from './botHealth.ts';
import { createBotSignIn } from './botSignIn.ts';
import { createChatRelay } from './chatRelay.ts';
import { createEchoes } from './echoes.ts';
import { createLiveLog } from './liveLog.ts';
import { createSendLimits } from './sendLimits.ts';

const LOG_MAX = 200;

interface Deps {
  store: Pick<Store, 'settings' | 'twitchBotAuth'>;
  tell: Tell;
  signIn: (name: 'twitchAuth') => TwitchSignIn | null;
  broadcast: Broadcast;
  relayAddress: string;
  isOurs: OwnAccounts['isOurs'];
  t: Translate;
  quietly: Quietly;
}

/** What posting in chat rests on: pacing, the app's own echoes, the logs, and how the bot is doing. */
export function createOutbound(deps: Deps) {
  const { store, tell, signIn, broadcast, relayAddress, isOurs, t, quietly } = deps;
  // Read anew at each use: a copy taken here would miss later saves.
  const bot = () => store.settings.sendaroBot ?? {};
  /** The line of a bot, ours or another. */
  const isBot = (message: ShownMessage) =>
    isExemptBot(message, { botLogin: store.twitchBotAuth.user?.login });
  // A length of 0, or one that is no number, becomes 200. The logs themselves keep at least 10
  // entries.
  const logMax = () => Number(bot().logMax) || LOG_MAX;

  return {
    limits: createSendLimits(platform => bot().rateLimits?.[platform]),
    isBot,
    echoes: createEchoes({ isBot, isOurs }),
    chatEvents: createLiveLog<ChatEventLogEntry>(entry => broadcast('chatEventsLog', { entry }), logMax),
    autoMod: createLiveLog<AutoModLogEntry>(entry => broadcast('autoModLog', { entry }), logMax),
    health: createBotHealth(broadcast),
    relay: createChatRelay(relayAddress),
    signIn: createBotSignIn({
      tell,
      t,
      quietly,
      // The sign-in is looked up when the change happens; without one, pages are sent nothing.
      onChange() {
        const twitchAuth = signIn('twitchAuth');
        if (twitchAuth) broadcast('auth', { twitchAuth });
      },
    }),
  };
}
export type Outbound = ReturnType<typeof createOutbound>;
