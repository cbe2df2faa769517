/*
 * Creates the chat bot and its counterpart in the cloud, and fits both into the app. A message
 * passes through separate chat steps for first-timers, greetings, the bot itself, points and
 * commands. The cloud bot is made first because the local one asks it which chats it covers, so
 * that the two don't both answer there. Viewer metrics tell who is new, and the hub does the
 * posting.
 */
import { botCommands } from '#shared/chatCommands/allCommands.ts';
import { createFirstTimers } from '../../features/analytics/firstTimers.ts';
import {
  createAskTwitch,
  createBot,
  createCloudBot,
  createCommandImport,
  createCrossPlatform,
} from '../../features/bot/index.ts';
import { END } from '../../hub/index.ts';
import { createOwnName } from '../../platforms/index.ts';
import { mountBotRoutes } from '../routes/bot.ts';
import type { Ground, Platforms, Wired } from './ground.ts';
import type { wireViewers } from './viewers.ts';

interface Others extends Platforms {
  viewers: ReturnType<typeof wireViewers>;
}

/** The chat bot, with everything that it says and keeps. */
export function wireBot(ground: Ground, { twitch: { actions: twitch }, kick, viewers }: Others) {
  const { store, cloud, hub, services, t } = ground;
  const { audience, outbound } = hub;
  const { extraAccount } = hub.connections;
  const cloudBot = createCloudBot({ store, cloud, t });
  const bot = createBot({
    keeper: ground.keeper,
    store,
    askTwitch: createAskTwitch({ twitch, extraAccount }),
    cross: createCrossPlatform({
      twitch,
      timeoutOnKick: kick.timeoutUser,
    }),
    stream: hub.live.running,
    postChat: hub.postChat,
    maySay: hub.maySay,
    ownName: createOwnName(hub.platforms),
    // Asked at each call, as a connection can come and go while the bot runs.
    isConnected: chat => hub.platforms.runtime(chat).connected,
    cloudCovers: cloudBot.covers,
    // getUser gives null for someone it has no record of, which is all that is needed here.
    hasSeen: (platform, name) => viewers.metrics.getUser(platform, name) !== null,
    log: outbound.chatEvents,
    twitchStats: audience.twitch,
    viewerWords: ground.viewerWords,
    t,
  });
  const importCommands = createCommandImport({ store, custom: bot.custom, addresses: services });

  // In bot/command a command that was answered returns END in place of the bot's own result; one
  // that wasn't passes its falsy result on.
  const wired: Wired = {
    chatSteps: {
      'first-timer': createFirstTimers({
        isNewcomer: viewers.metrics.isNewcomer,
        knownSince: viewers.metrics.knownSince,
        isBot: outbound.isBot,
        isRegular: bot.data.isRegular,
      }),
      greeting: bot.greetFirstTimer,
      bot: bot.onMessage,
      'bot/points': bot.noteChat,
      'bot/command': (message, said) => bot.answerCommand(message, said.calls('bot')) && END,
    },
    commands: () =>
      botCommands(store.settings).map(command => ({
        ...command,
        // Written after the spread, so that it replaces the command's own check. The cloud bot is
        // asked each time, so a command stops counting for a chat as soon as that bot covers it,
        // without a new list.
        worksOn: chat => !cloudBot.covers(chat) && command.worksOn!(chat),
      })),
    on: {
      streamOnline: bot.onStreamOnline,
      streamStarted: bot.onSessionStart,
      streamEnded: bot.onSessionEnd,
    },
    personOf: bot.data.personOf,
    routes: ({ route }) => mountBotRoutes(route, { ground, bot, cloudBot, importCommands }),
    start() {
      // The same call as after a save, so the bot starts from the settings as they are now.
      bot.apply();
      cloudBot.start();
    },
    settingsSaved: bot.apply,
    stop() {
      cloudBot.stop();
      bot.stop();
    },
  };
  return { ...wired, bot, cloudBot };
}
