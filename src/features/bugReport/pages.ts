/*
 * Describes the bug report as a navigation entry that fires a page event when chosen and is not
 * offered in remote mode.
 */
import { msg } from '#shared/msg.ts';
import type { PageRecord } from '../../components/nav/record.ts';
import { isRemoteMode } from '../../services/address.ts';
import { tell } from '../../services/pageEvents.ts';

export default {
  key: 'bugReport',
  icon: 'bug',
  label: msg('Report a bug'),
  keywords: 'bug problem broken crash feedback support screenshot',
  action: () => tell('sendaro:report-bug'),
  isOffered: !isRemoteMode,
} satisfies PageRecord;
