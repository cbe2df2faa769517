/*
 * Describes the bot's pages for navigation and search as one static record. Each entry passes
 * through a small helper that fills in what the bot's tabs share, while the page itself stays
 * behind a dynamic import. The record is built once on import, so its labels are wrapped in msg
 * instead of being translated on the spot.
 */
import { msg } from '#shared/msg.ts';
import type { PageRecord, Tab } from '../../components/nav/record.ts';

/**
 * Callers can't pass searchIcon, and the shared words go in front of their own: 'quote' becomes
 * 'chat bot quote'.
 */
const tab = ({ keywords, ...rest }: Omit<Tab, 'searchIcon'>): Tab => ({
  ...rest,
  searchIcon: 'bot',
  keywords: `chat bot ${keywords}`,
});

/**
 * TopNote and ground.ts pass the key 'sendaroBotGeneral' to openTab, so renaming that tab means
 * changing them too.
 */
export default {
  key: 'sendaroBot',
  icon: 'bot',
  label: msg('Sendaro Bot'),
  tabs: [
    tab({
      key: 'sendaroBotGeneral',
      icon: 'bot',
      label: msg('General'),
      keywords: 'greeting welcome account speed limit',
      // Nothing of a tab is imported until load is called; a static import at the top would pull
      // its code in with this record.
      load: () => import('./general/GeneralTab.tsx'),
      sections: [msg('Greetings'), msg('What the bot does')],
      settings: [msg('Who posts'), msg('Speed limits'), msg('Spread the word'), msg('Saved to your account')],
    }),
    tab({
      key: 'sendaroBotCommands',
      icon: 'chat',
      label: msg('Commands'),
      keywords: 'reply custom alias cooldown addcom uptime followage watch time lurk',
      load: () => import('./commands/CommandsTab.tsx'),
      sections: [msg('Your commands'), msg('Built-in commands')],
      settings: [msg('Commands page')],
    }),
    tab({
      key: 'sendaroBotTimers',
      icon: 'clock',
      label: msg('Timers [bot]'),
      keywords: 'repeat automatic message announcement interval schedule',
      load: () => import('./timers/TimersTab.tsx'),
    }),
    tab({
      key: 'sendaroBotModeration',
      icon: 'shield',
      label: msg('Moderation'),
      railLabel: msg('Mods [rail]'),
      keywords: 'automod filter links caps spam banned words',
      load: () => import('./moderation/ModerationTab.tsx'),
      sections: [
        msg('Auto-moderation'),
        msg('Filters'),
        msg('Escalation ladder'),
        msg('Test a message'),
        msg("Replay a stream's chat"),
      ],
    }),
    tab({
      key: 'sendaroBotModLog',
      icon: 'scroll',
      label: msg('Mod Log'),
      keywords: 'automod caught deleted timeout ban',
      load: () => import('./logs/ModLogTab.tsx'),
    }),
    tab({
      key: 'sendaroBotLoyalty',
      icon: 'crown',
      label: msg('Loyalty'),
      keywords: 'points currency gamble ranks rewards',
      load: () => import('./loyalty/LoyaltyTab.tsx'),
      sections: [msg('Loyalty currency'), msg('Leaderboard'), msg('Change a balance')],
    }),
    tab({
      key: 'sendaroBotQuotes',
      icon: 'smile',
      label: msg('Quotes'),
      keywords: 'quote',
      load: () => import('./QuotesTab.tsx'),
    }),
    tab({
      key: 'sendaroBotGiveaway',
      icon: 'gift',
      label: msg('Giveaway'),
      keywords: 'raffle draw winner keyword',
      load: () => import('./giveaway/GiveawayTab.tsx'),
    }),
    tab({
      key: 'sendaroBotRaidsAds',
      icon: 'flag',
      label: msg('Raids & Ads'),
      railLabel: msg('Raids'),
      keywords: 'shoutout ad break snooze',
      // Both settings below repeat the labels of switches in RaidsAdsTab word for word, so reword
      // them together.
      load: () => import('./raidsAds/RaidsAdsTab.tsx'),
      settings: [msg('Shout them out'), msg('Post when ads start')],
    }),
    tab({
      key: 'sendaroBotLog',
      icon: 'activity',
      label: msg('Log'),
      keywords: 'sent failed messages',
      load: () => import('./logs/LogTab.tsx'),
    }),
  ],
} satisfies PageRecord;
