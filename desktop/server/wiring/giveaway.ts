/*
 * Puts a show around the bot's giveaway, with the chat, the wheel and the viewers' language at
 * hand, and serves both through the routes. It has nothing to start or stop.
 */
import { createGiveawayShow } from '../../features/bot/index.ts';
import { mountGiveawayRoutes } from '../routes/giveaway.ts';
import type { wireBot } from './bot.ts';
import type { Ground, Wired } from './ground.ts';
import type { wireWidgets } from './widgets.ts';

interface Others {
  bot: ReturnType<typeof wireBot>;
  widgets: ReturnType<typeof wireWidgets>;
}

/** The bot's giveaway, whose winner the wheel may reveal. */
export function wireGiveaway({ hub, viewerWords, t }: Ground, { bot, widgets }: Others): Wired {
  const { postChat, maySay, canPost, platforms, pages } = hub;
  const { giveaway } = bot.bot;
  // The wheel is handed over with a question added: `isOpen` looks for its page at every call,
  // since that can open or close during a giveaway.
  const show = createGiveawayShow({
    giveaway,
    postChat,
    maySay,
    canPost,
    platforms: platforms.ids({ kind: 'streaming', can: 'canSend' }),
    wheel: { ...widgets.wheel, isOpen: () => pages.isOpen('wheel') },
    viewerWords,
    t,
  });
  return { routes: ({ route }) => mountGiveawayRoutes(route, { giveaway, show }) };
}
