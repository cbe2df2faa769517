/*
 * Describes the scheduler's page for the navigation; the page's own code is imported only when
 * `load` is called.
 */
import { msg } from '#shared/msg.ts';
import type { PageRecord } from '../../components/nav/record.ts';

export default {
  key: 'videoScheduler',
  icon: 'video',
  label: msg('Video Scheduler'),
  keywords: 'post upload shorts reels youtube instagram tiktok x best time queue draft tags supabase r2',
  load: () => import('./VideoSchedulerPage.tsx'),
} satisfies PageRecord;
