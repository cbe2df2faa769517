/*
 * Describes the wheel's page as a navigation record; the page component is imported only when load
 * runs, while the preview's samples come from the overlay's view.
 */
import { msg } from '#shared/msg.ts';
import { type PageRecord, withSamples } from '../../../components/nav/record.ts';
import wheel from './view.ts';

export default {
  key: 'wheel',
  icon: 'wheel',
  label: msg('Wheel'),
  tutorial: 'add-an-overlay-to-obs',
  keywords: 'spin prize random winner entries',
  load: () => import('./WheelPage.tsx'),
  preview: { width: 560, height: 420, ...withSamples(wheel) },
  sections: [msg('Spin wheel')],
  settings: [msg('Spin sounds')],
} satisfies PageRecord;
