/*
 * Holds the table that the list of built-in commands is drawn from: groups with a title, each with
 * its commands, what they do and a sample of what they say. The key ties an entry to that
 * command's settings, and the tab looks up everything that can be changed through it. Titles and
 * descriptions are stored as messages and translated when drawn, while samples are functions that
 * build their text when called. Adding a command here also makes its words count when the tab
 * looks for name clashes.
 */
import { msg } from '#shared/msg.ts';
import { viewerWords } from '../../../i18n/index.ts';
import type { BotSettings } from '../useBot.ts';

/**
 * Taken from the settings type, so an entry whose key has no settings doesn't compile. The reverse
 * isn't checked: a command in the settings but not in this table simply gets no card.
 */
export type BuiltInKey = keyof BotSettings['commands'];

interface BuiltIn {
  key: BuiltInKey;
  /**
   * Passed through t by the card, so it has to be a text marked with msg.
   */
  about: string;
  /** What it may find out, for the preview of its reply; or all that it may say, where that can't be changed. */
  sample: () => string;
}

/**
 * Samples show what viewers would read in chat, so they use the viewers' words, as the reply of a
 * new command does, and not the t that the panel's own labels go through.
 */
const { t, tp } = viewerWords;
/**
 * The amount is passed twice: first for tp to choose between the two forms, then to fill {amount}.
 * English has the same text for both forms.
 */
const points = (amount: number) => tp(amount, '{amount} points', '{amount} points', { amount });
const won = (gain: number, balance: number) =>
  t('@{user} won {sum}! Balance: {balance}.', { user: 'robin', sum: points(gain), balance });

/** The bot's own commands, in the order in which they are shown. */
export const BUILT_INS: readonly { title: string; commands: readonly BuiltIn[] }[] = [
  {
    title: msg('Stream info'),
    commands: [
      {
        key: 'clip',
        about: msg('Clips the last moments of the stream and posts the link.'),
        sample: () => 'https://clips.twitch.tv/GreatMoment',
      },
      {
        key: 'shoutout',
        about: msg("!so <name> shouts out another streamer. On Twitch it also sends Twitch's own shoutout."),
        sample: () => 'Friend',
      },
      {
        key: 'uptime',
        about: msg("How long you've been live."),
        sample: () => t('{h}h {m}m', { h: 2, m: 15 }),
      },
      {
        key: 'followage',
        about: msg('How long a viewer has followed you.'),
        sample: () => t('{d}d {h}h', { d: 92, h: 4 }),
      },
      {
        key: 'watchtime',
        about: msg('How long a viewer has watched you.'),
        sample: () => t('{h}h {m}m', { h: 5, m: 30 }),
      },
      { key: 'adtimer', about: msg('Time until the next ad break.'), sample: () => t('{n}m', { n: 12 }) },
      {
        key: 'quote',
        about: msg('Posts a saved quote. Mods add one with !quote add <text>.'),
        // Plain text with no call to t, as it stands for a quote that someone saved.
        sample: () => '"GG" [Chess]: #3',
      },
      {
        key: 'commands',
        about: msg('Lists the commands viewers can use.'),
        sample: () => '!uptime !followage !points !quote !gamble !slots',
      },
    ],
  },
  {
    title: msg('Points and games'),
    commands: [
      {
        key: 'points',
        about: msg("A viewer's points. !points top for the top, !points give <name> <amount> to share."),
        sample: () => t('@{user} has {sum}.', { user: 'robin', sum: points(420) }),
      },
      {
        key: 'gamble',
        about: msg('!gamble <amount> or !gamble all bets points.'),
        // The numbers fit the points sample: 420 points and 200 won make 620. The slots sample
        // does the same with 420 + 400 = 820, so change them together.
        sample: () => `🎉 ${won(200, 620)}`,
      },
      {
        key: 'slots',
        about: msg('!slots <bet> spins for points.'),
        sample: () => `🍒 🍒 🍒: ${won(400, 820)}`,
      },
      {
        key: 'roulette',
        about: msg('Survive, or get a short timeout (Twitch, Kick).'),
        sample: () => t('🔫 *click*: @{user} survived!', { user: 'robin' }),
      },
      {
        key: 'duel',
        about: msg('!duel @name <amount> starts a coin flip for points.'),
        // The sum is worded first and goes in as a finished text, so translators can place "100
        // points" anywhere in the sentence.
        sample: () =>
          t('⚔️ @{winner} wins the duel and takes {sum} from @{loser}!', {
            winner: 'robin',
            sum: points(100),
            loser: 'friend',
          }),
      },
      {
        key: 'bet',
        about: msg('Viewers bet points on a round you open.'),
        // Only the names in braces are filled in. <option#> and <amount> stay as they are, because
        // they show viewers what to type.
        sample: () =>
          t('🎲 Betting open! {options} — stake with "{command} <option#> <amount>"', {
            options: '[1] Red  [2] Blue',
            command: '!bet',
          }),
      },
      {
        key: 'redeem',
        about: msg('Spends points on a reward from your points store.'),
        sample: () => t('@{user} redeemed {reward}!', { user: 'robin', reward: 'VIP' }),
      },
      {
        key: 'rank',
        about: msg("A viewer's rank and how far to the next one."),
        // Rank names and hours are translated on their own and then placed in the sentence. The
        // numbers belong together: 52 hours watched and 98 to go put the next rank at 150.
        sample: () =>
          t('@{user} is {rank} ({value}) — {gap} to {next}', {
            user: 'robin',
            rank: t('Veteran [rank]'),
            value: t('{n}h', { n: 52 }),
            gap: t('{n}h', { n: 98 }),
            next: t('Legend [rank]'),
          }),
      },
      {
        key: 'leaderboard',
        about: msg('Top 5 by points, or !leaderboard hours for watch time.'),
        // The places come as one finished string, highest first; only the word for the currency
        // and the sentence around them are translated.
        sample: () =>
          t('Top {currency}: {places}', {
            currency: t('points'),
            places: '1. robin (4200), 2. friend (1050)',
          }),
      },
    ],
  },
  {
    title: msg('For mods'),
    commands: [
      {
        key: 'permit',
        about: msg('!permit <name> lets them post one link.'),
        sample: () => t('@{user} may post a link ({seconds}s).', { user: 'friend', seconds: 60 }),
      },
      {
        key: 'pardon',
        about: msg('!pardon <name> wipes their auto-mod strikes.'),
        sample: () => t("@{user}'s offense count was reset.", { user: 'friend' }),
      },
      {
        key: 'addcom',
        about: msg('!addcom !name <reply> adds a command from chat.'),
        // The samples for adding, editing and deleting use the same command name, so the three
        // read as one story.
        sample: () => t('Added {name}.', { name: '!discord' }),
      },
      {
        key: 'editcom',
        about: msg('!editcom !name <reply> changes one of your commands.'),
        sample: () => t('Updated {name}.', { name: '!discord' }),
      },
      {
        key: 'delcom',
        about: msg('!delcom !name removes one of your commands.'),
        sample: () => t('Deleted {name}.', { name: '!discord' }),
      },
    ],
  },
];
