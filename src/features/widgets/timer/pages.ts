/*
 * Describes the timer page for the app's navigation. The page's code is imported only when `load`
 * is called, and the preview reuses the overlay's view.
 */
import { msg } from '#shared/msg.ts';
import { type PageRecord, withSamples } from '../../../components/nav/record.ts';
import timer from './view.ts';

export default {
  key: 'timer',
  icon: 'clock',
  label: msg('Timer'),
  tutorial: 'add-a-countdown-or-subathon-timer',
  keywords: 'countdown subathon starting soon break clock',
  load: () => import('./TimerPage.tsx'),
  preview: { width: 420, ...withSamples(timer) },
  settings: [msg('Use timers')],
} satisfies PageRecord;
