import { createAskTwitch, createBot } from '../../features/bot/index.ts';
import type { Ground, Wired } from './ground.ts';
import type { wireTwitch } from './twitch.ts';

/** The chat bot, with everything that it says and keeps. */
export function wireBot({ shell, store, hub }: Ground, { actions: twitch }: ReturnType<typeof wireTwitch>) {
  const { extraAccount } = hub.connections;
  const bot = createBot({
    userDataDir: shell.paths.userData(),
    store,
    askTwitch: createAskTwitch({ twitch, extraAccount }),
    cross: hub.outbound.forCommands,
    timerPostChat: hub.timerPostChat,
  });
  hub.use({ bot });

  const wired: Wired = {
    start: bot.apply,
    settingsSaved: bot.apply,
    stop: bot.stop,
  };
  return { ...wired, bot };
}
