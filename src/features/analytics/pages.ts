import { msg } from '#shared/msg.ts';
import type { PageRecord } from '../../components/nav/record.ts';

/** One page for all of them: what it has loaded stays while the streamer goes from one to the next. */
const load = () => import('./AnalyticsPage.tsx');

export default [
  {
    key: 'analytics',
    icon: 'chart',
    label: msg('Overview'),
    keywords: 'analytics stats numbers how it went tips busiest time supporters',
    load,
  },
  {
    key: 'analyticsStreams',
    icon: 'film',
    searchIcon: 'chart',
    label: msg('Streams'),
    keywords: 'analytics past broadcasts history recap vod chat log moments stats',
    load,
  },
] satisfies PageRecord[];
