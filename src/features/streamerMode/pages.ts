/*
 * Registers the streamer mode page with its search words and section titles; the dynamic import
 * defers the page's code until `load` is called.
 */
import { msg } from '#shared/msg.ts';
import type { PageRecord } from '../../components/nav/record.ts';

export default {
  key: 'streamerMode',
  icon: 'eyeOff',
  label: msg('Streamer mode'),
  keywords: 'privacy hide email private info',
  load: () => import('./StreamerModePage.tsx'),
  sections: [msg('When to hide your private info'), msg('What gets hidden')],
} satisfies PageRecord;
