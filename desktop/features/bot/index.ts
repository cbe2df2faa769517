import type { Words } from '#shared/amountWords.ts';
import { isBotCommandOn } from '#shared/chatCommands/allCommands.ts';
import type { Call } from '#shared/chatCommands/calls.ts';
import type { ShownMessage, TwitchStats } from '#shared/contract/hub.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { channelIn, chatsOf, type Hub, type PostChat, type Stream } from '../../hub/index.ts';
import { guard } from '../../lib/guard.ts';
import type { Keeper } from '../../lib/keeper.ts';
import { makeModState } from '../../platforms/botRules/index.ts';
import type { Store } from '../../store/index.ts';
import type { AskTwitch } from './askTwitch.ts';
import { createCustomCommands } from './commands/customCommands.ts';
import { createCommands } from './commands/index.ts';
import { createCreditLine } from './creditLine.ts';
import { createCurrency } from './currency.ts';
import { createBotData } from './data/index.ts';
import { createGiveaway } from './giveaway/index.ts';
import { createGreeting } from './greeting.ts';
import type { BotModule } from './module.ts';
import { createPageFetch } from './pageFetch.ts';
import { createPlatformsOf } from './platformsOf.ts';
import { createPoints } from './points.ts';
import { createRaidsAndAds } from './raidsAndAds.ts';
import { createRoles } from './roles.ts';
import { createTemplates } from './templates.ts';
import type { CrossPlatform } from './timeoutChatter.ts';
import { createBotTimers } from './timers.ts';

export { createAskTwitch } from './askTwitch.ts';
export { type CloudBot, createCloudBot } from './cloudBot.ts';
export type { Giveaway } from './giveaway/index.ts';
export { createGiveawayShow, type GiveawayShow } from './giveaway/show.ts';
export { createCommandImport, type ImportCommands } from './import/index.ts';
export { createCrossPlatform } from './timeoutChatter.ts';

interface Deps {
  keeper: Keeper;
  store: Pick<Store, 'settings' | 'updateSettings' | 'twitchAuth' | 'connections'>;
  askTwitch: AskTwitch;
  cross: CrossPlatform;
  /** The one that viewers have; null while none runs. */
  stream: () => Readonly<Stream> | null;
  postChat: PostChat;
  maySay: Hub['maySay'];
  /** What the streamer is called there, or else on another platform; empty where nobody knows. */
  ownName: (platform: string) => string;
  /** Its chat can be read right now. */
  isConnected: (chat: string) => boolean;
  /** The account's own bot answers on this platform, and this one stands down. */
  cloudCovers: (platform: string) => boolean;
  /** The app has seen somebody of this name there. */
  hasSeen: (platform: string, name: string) => boolean;
  /** What the bot did in chat, as its page lists it. */
  log: Hub['outbound']['chatEvents'];
  twitchStats: () => TwitchStats;
  viewerWords: Words;
  t: Translate;
}

/** The chat bot: its commands, and the modules that follow chat and the stream by themselves. */
export function createBot(deps: Deps) {
  const { keeper, store, askTwitch, postChat, cloudCovers } = deps;
  const { log, twitchStats, viewerWords, t } = deps;
  const data = createBotData(keeper, createPlatformsOf(deps));
  const roles = createRoles(store);
  const modState = makeModState(Date.now, data.personOf);
  const currency = createCurrency(deps);
  const render = createTemplates({ ...deps, data, currency, fetchPage: createPageFetch() });
  const custom = createCustomCommands(store);
  const processCommand = createCommands({ ...deps, data, custom, roles, modState, render, currency });

  /** For what the bot posts by itself. */
  const timerPostChat: PostChat = async (platform, ...message) =>
    cloudCovers(platform)
      ? { ok: false, error: t('The cloud bot answers on this platform.') }
      : postChat(platform, ...message);

  const giveaway = createGiveaway(keeper);
  const timers = createBotTimers({
    store,
    postChat: timerPostChat,
    render,
    stream: deps.stream,
    twitchStats,
    t,
  });

  const raids = createRaidsAndAds({ store, askTwitch, render, postChat, log, t });

  const points = createPoints({ store, data });

  const modules: Record<string, BotModule> = {
    viewers: { onMessage: data.meet },
    giveaway,
    timers,
    raids,
    points,
    credit: createCreditLine({ store, postChat: timerPostChat, viewerWords }),
  };
  const each =
    <Step extends keyof BotModule>(step: Step) =>
    (...given: Parameters<NonNullable<BotModule[Step]>>) => {
      for (const [name, module] of Object.entries(modules)) {
        const run = module[step] as ((...given: unknown[]) => void) | undefined;
        guard(`bot/${name}`, step, () => run?.(...given));
      }
    };

  const noteChat = each('noteChat');

  async function answer(message: ShownMessage, calls: readonly Call[]) {
    const { user } = message;
    const { handled, reply, price, others } = await processCommand(message, calls);
    if (!handled || !reply) return;
    const isAnswered = (chat: string) =>
      !cloudCovers(chat) && calls.some(({ command }) => command.isOn?.(chat) !== false);
    // One that chat floods is switched off, or deleted.
    const isPast = () => !calls.some(({ command }) => isBotCommandOn(store.settings, command.id));
    const answers = chatsOf(message)
      .filter(isAnswered)
      .map(chat =>
        postChat(chat, reply, {
          words: { viewer: message, others },
          kind: 'command',
          user,
          channelId: channelIn(chat, message),
          isPast,
        }),
      );
    // Nobody heard what was paid for.
    if (price && (await Promise.all(answers)).every(({ ok }) => !ok)) {
      data.addPoints(price.viewer, price.amount);
    }
  }

  return {
    render,
    processCommand,
    greetFirstTimer: createGreeting({ store, render, postChat, hasGreeted: raids.hasGreeted, viewerWords }),
    onMessage: each('onMessage'),
    noteChat(message: ShownMessage) {
      if (!cloudCovers(message.platform)) noteChat(message);
    },
    /** True for a command, whichever bot answers it. */
    answerCommand(message: ShownMessage, calls: readonly Call[]) {
      if (calls.length === 0 || message.kind === 'event') return false;
      if (!cloudCovers(message.platform)) void guard('bot', 'command', () => answer(message, calls));
      return true;
    },
    /** Another PC of the streamer has paid somebody of this name for so many seconds. */
    noteElsewhere: (login: string, seconds: number) =>
      points.noteElsewhere(data.personOf(data.meant(login)), seconds),
    onStreamOnline: each('onStreamOnline'),
    onSessionStart: each('onSessionStart'),
    onSessionEnd: each('onSessionEnd'),

    data,
    custom,
    roles,
    modState,
    giveaway,
    timers,
    /** After every save of the settings, too. */
    apply: each('apply'),
    stop() {
      each('stop')();
      data.persistNow();
    },
  };
}
export type Bot = ReturnType<typeof createBot>;
