/*
 * Judges chat lines at two points of the road: by the rules before a line is shown, and by a
 * language model after it. What it needs comes from the bot, the hub and Twitch. The shield is
 * made apart from that and shares only the routes with it.
 */
import { createLanguageModel } from '../../connectors/languageModel.ts';
import { createAskTwitch } from '../../features/bot/index.ts';
import type { ChatLog } from '../../features/chatLog/index.ts';
import { createModeration, createShield } from '../../features/moderation/index.ts';
import { END } from '../../hub/index.ts';
import { mountModerationRoutes } from '../routes/moderation.ts';
import type { wireBot } from './bot.ts';
import type { Ground, Wired } from './ground.ts';
import type { wireTwitch } from './twitch.ts';

interface Others {
  twitch: ReturnType<typeof wireTwitch>;
  bot: ReturnType<typeof wireBot>;
  chatLog: ChatLog;
}

/** What keeps the chat clean: the streamer's rules, a language model, and the lockdown of a raid. */
export function wireModeration(
  ground: Ground,
  { twitch: { actions: twitch, viewers }, bot: { bot, cloudBot }, chatLog }: Others,
) {
  const { keeper, build, switches, services, store, hub, viewerWords, t } = ground;
  // In a packaged build the moderation gets `null` in place of the model, but `createMessage` is
  // still returned for other features.
  const packaged = build.isPackaged();
  const createMessage = createLanguageModel({
    addresses: services,
    proxy: switches.aiProxy,
    // Asked at every call, as the stored account can change while the app runs.
    account: () => store.relay.cloud,
    packaged,
    t,
  });
  const moderation = createModeration({
    store,
    modState: bot.modState,
    meet: bot.data.meet,
    rankOptions: bot.roles.options,
    behindKeyword: bot.giveaway.behindKeyword,
    callsIn: message => hub.read(message).calls(),
    platforms: hub.platforms,
    askTwitch: createAskTwitch({ twitch, extraAccount: hub.connections.extraAccount }),
    render: bot.render,
    postChat: hub.postChat,
    log: hub.outbound.autoMod,
    viewerWords,
    createMessage: packaged ? null : createMessage,
    // Tells where the lines come from. No stream id, or a log that answers `null`, leads to the
    // hub's own recent lines. An empty list from the log still counts as the stream's.
    async savedLines(streamId) {
      const rows = streamId ? await chatLog.chatOf(streamId) : null;
      return rows ? { source: 'stream', rows } : { source: 'buffer', rows: hub.chatRing() };
    },
    cloudCovers: cloudBot.covers,
    t,
  });
  const shield = createShield({
    keeper,
    store,
    twitch,
    isSwitchedOff: hub.connections.isSwitchedOff,
    broadcast: hub.broadcast,
  });

  // The first step ends the road only if `takesDown` answers something truthy. It has to answer
  // directly: a promise is truthy and would end every line. The second step never adds `END`
  // itself, and by then the line has been shown.
  const wired: Wired = {
    chatSteps: {
      'bot/automod': (message, { calls }) => moderation.takesDown(message, calls()) && END,
      'bot/aimod': (message, { calls }) => moderation.moderateByModel(message, calls()),
    },
    maySay: moderation.maySay,
    routes({ route }) {
      mountModerationRoutes(route, { ground, moderation, shield });
      route('GET /api/bot/twitch-mod', ({ query }) => viewers.botModStatus({ ask: query.ask === '1' }));
    },
  };
  return { ...wired, shield, createMessage };
}
