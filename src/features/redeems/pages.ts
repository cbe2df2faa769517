/*
 * Describes the channel points page for the app's navigation, and puts off importing its component
 * until load is called.
 */
import { msg } from '#shared/msg.ts';
import type { PageRecord } from '../../components/nav/record.ts';

export default {
  key: 'redeems',
  icon: 'gift',
  label: msg('Redeems'),
  tutorial: 'make-channel-point-rewards',
  keywords: 'channel points rewards twitch queue refund',
  load: () => import('./RedeemsPage.tsx'),
} satisfies PageRecord;
