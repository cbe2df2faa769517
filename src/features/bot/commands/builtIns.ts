import { msg, verbatim } from '#shared/msg.ts';
import type { BotSettings } from '../useBot.ts';

export type BuiltInKey = keyof BotSettings['commands'];

interface BuiltIn {
  key: BuiltInKey;
  about: string;
  /** What it may find out, for the preview of its reply; or all that it may say, where that can't be changed. */
  sample: string;
}

/** The bot's own commands, in the order in which they are shown. */
export const BUILT_INS: readonly { title: string; commands: readonly BuiltIn[] }[] = [
  {
    title: msg('Stream info'),
    commands: [
      {
        key: 'clip',
        about: msg('Clips the last moments of the stream and posts the link.'),
        sample: 'https://clips.twitch.tv/GreatMoment',
      },
      {
        key: 'shoutout',
        about: msg("!so <name> shouts out another streamer. On Twitch it also sends Twitch's own shoutout."),
        sample: 'Friend',
      },
      { key: 'uptime', about: msg("How long you've been live."), sample: '2h 15m' },
      { key: 'followage', about: msg('How long a viewer has followed you.'), sample: '3 months' },
      { key: 'watchtime', about: msg('How long a viewer has watched you.'), sample: '5h 30m' },
      { key: 'adtimer', about: msg('Time until the next ad break.'), sample: '12m' },
      {
        key: 'quote',
        about: msg('Posts a saved quote. Mods add one with !quote add <text>.'),
        sample: verbatim('"best stream ever" [Chess]: #3'),
      },
      {
        key: 'commands',
        about: msg('Lists the commands viewers can use.'),
        sample: '!uptime !followage !points !quote !gamble !slots',
      },
    ],
  },
  {
    title: msg('Points and games'),
    commands: [
      {
        key: 'points',
        about: msg("A viewer's points. !points top for the top, !points give <name> <amount> to share."),
        sample: verbatim('@robin has 420 points.'),
      },
      {
        key: 'gamble',
        about: msg('!gamble <amount> or !gamble all bets points.'),
        sample: verbatim('🎉 @robin won 200 points! Balance: 620.'),
      },
      {
        key: 'slots',
        about: msg('!slots <bet> spins for points.'),
        sample: verbatim('🍒 🍒 🍒: @robin won 400 points! Balance: 820.'),
      },
      {
        key: 'roulette',
        about: msg('Survive, or get a short timeout (Twitch, Kick).'),
        sample: verbatim('🔫 *click*: @robin survived!'),
      },
      {
        key: 'duel',
        about: msg('!duel @name <amount> starts a coin flip for points.'),
        sample: verbatim('⚔️ @robin wins the duel and takes 100 points from @friend!'),
      },
      {
        key: 'bet',
        about: msg('Viewers bet points on a round you open.'),
        sample: verbatim('🎲 Betting open! [1] Win  [2] Lose'),
      },
      {
        key: 'redeem',
        about: msg('Spends points on a reward from your points store.'),
        sample: verbatim('@robin redeemed VIP!'),
      },
      {
        key: 'rank',
        about: msg("A viewer's rank and how far to the next one."),
        sample: verbatim('@robin is Veteran (52.3h) — 97.7h to Legend'),
      },
      {
        key: 'leaderboard',
        about: msg('Top 5 by points, or !leaderboard hours for watch time.'),
        sample: verbatim('Top points: 1. robin (4200), 2. friend (1050)'),
      },
    ],
  },
  {
    title: msg('For mods'),
    commands: [
      {
        key: 'permit',
        about: msg('!permit <name> lets them post one link.'),
        sample: verbatim('@friend may post a link (60s).'),
      },
      {
        key: 'pardon',
        about: msg('!pardon <name> wipes their auto-mod strikes.'),
        sample: verbatim("@friend's offense count was reset."),
      },
      {
        key: 'addcom',
        about: msg('!addcom !name <reply> adds a command from chat.'),
        sample: verbatim('Added !discord.'),
      },
      {
        key: 'editcom',
        about: msg('!editcom !name <reply> changes one of your commands.'),
        sample: verbatim('Updated !discord.'),
      },
      {
        key: 'delcom',
        about: msg('!delcom !name removes one of your commands.'),
        sample: verbatim('Deleted !discord.'),
      },
    ],
  },
];
