/*
 * Lists the four analytics pages with their labels, icons and search keywords. All of them share
 * one loader, so each entry opens the same component and the module is fetched only when first
 * needed.
 */
import { msg } from '#shared/msg.ts';
import type { PageRecord } from '../../components/nav/record.ts';

/** One page for all of them: what it has loaded stays while the streamer goes from one to the next. */
const load = () => import('./AnalyticsPage.tsx');

/**
 * `satisfies` checks the entries against PageRecord but keeps the array's own type. Entries whose
 * icon isn't the chart name it as `searchIcon`. A new page should reuse `load`, or it won't share
 * what the others have loaded.
 */
export default [
  {
    key: 'analytics',
    icon: 'chart',
    label: msg('Overview'),
    tutorial: 'see-your-stream-analytics',
    keywords: 'analytics stats numbers how it went tips busiest time supporters',
    load,
  },
  {
    key: 'analyticsStreams',
    icon: 'film',
    searchIcon: 'chart',
    label: msg('Streams'),
    tutorial: 'see-how-each-platform-did',
    keywords: 'analytics past broadcasts history recap summary report vod chat log moments stats',
    load,
  },
  {
    key: 'analyticsGrowth',
    icon: 'activity',
    searchIcon: 'chart',
    label: msg('Growth'),
    tutorial: 'see-your-stream-analytics',
    keywords: 'analytics followers over time channel stats schedule subscribers views',
    load,
  },
  {
    key: 'analyticsViewers',
    icon: 'community',
    searchIcon: 'chart',
    label: msg('Viewers'),
    tutorial: 'see-your-stream-analytics',
    keywords: 'analytics chatters history notes regulars cheerers followers who is',
    load,
    sections: [msg("Who's chatting"), msg('Slipping away'), msg('Recent viewers'), msg('My channel')],
  },
] satisfies PageRecord[];
