import { createAskTwitch, createBot, createCloudBot, createCommandImport } from '../../features/bot/index.ts';
import { mountBotRoutes } from '../routes/bot.ts';
import type { Ground, Wired } from './ground.ts';
import type { wireTwitch } from './twitch.ts';

/** The chat bot, with everything that it says and keeps. */
export function wireBot(ground: Ground, { actions: twitch }: ReturnType<typeof wireTwitch>) {
  const { shell, store, cloud, hub, services, t } = ground;
  const { extraAccount } = hub.connections;
  const bot = createBot({
    userDataDir: shell.paths.userData(),
    store,
    askTwitch: createAskTwitch({ twitch, extraAccount }),
    cross: hub.outbound.forCommands,
    postChat: hub.postChat,
    timerPostChat: hub.timerPostChat,
    log: hub.outbound.chatEvents,
    twitchStats: hub.audience.twitch,
    t,
  });
  const cloudBot = createCloudBot({ store, cloud });
  const importCommands = createCommandImport({ store, custom: bot.custom, addresses: services });
  hub.use({ bot, cloudBot });

  const wired: Wired = {
    routes: ({ route }) => mountBotRoutes(route, { ground, bot, cloudBot, importCommands }),
    start() {
      bot.apply();
      cloudBot.start();
    },
    settingsSaved: bot.apply,
    stop() {
      cloudBot.stop();
      bot.stop();
    },
  };
  return { ...wired, bot };
}
