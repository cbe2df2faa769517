/*
 * Describes the goals page for the navigation and gives its preview the overlay's view.
 */
import { msg } from '#shared/msg.ts';
import { type PageRecord, withSamples } from '../../../components/nav/record.ts';
import goals from './view.ts';

export default {
  key: 'goals',
  icon: 'target',
  label: msg('Goals'),
  tutorial: 'add-a-goal-bar',
  keywords: 'progress bar followers subs target countdown counter',
  // Imported on demand, so reading this record doesn't load the page.
  load: () => import('./GoalsPage.tsx'),
  preview: { width: 480, ...withSamples(goals) },
  settings: [msg('Track goals')],
} satisfies PageRecord;
