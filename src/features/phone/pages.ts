/*
 * Describes the phone page for the navigation, with its search words; its code is imported only
 * when load runs.
 */
import { msg } from '#shared/msg.ts';
import type { PageRecord } from '../../components/nav/record.ts';

export default {
  key: 'sendaroPhone',
  icon: 'phone',
  label: msg('Phone streaming'),
  railLabel: msg('Phone'),
  keywords: 'irl mobile moblin irl pro belabox larix srt srtla bonding outside end stream signal',
  load: () => import('./PhonePage.tsx'),
} satisfies PageRecord;
