/*
 * Describes the Home page for the navigation: its label, its search words and how to load it.
 */
import { msg } from '#shared/msg.ts';
import type { PageRecord } from '../../components/nav/record.ts';

export default {
  key: 'home',
  icon: 'home',
  label: msg('Home'),
  tutorial: 'read-and-reply-to-every-chat-in-one-place',
  keywords:
    'go live start stream end dashboard chat stats deck moderate check preflight checklist microphone dropped frames how many viewers watching count',
  // A dynamic import, so the page's code is fetched when load is called, not with this record.
  load: () => import('./HomePage.tsx'),
  alsoCalled: {
    'Go live': msg('Go live / End stream'),
    'Run pre-stream check': msg('Pre-stream check'),
  },
} satisfies PageRecord;
