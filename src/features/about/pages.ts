/*
 * Describes three navigation entries as plain records. One has a page to load; the other two run
 * an action instead, an in-app event or a browser window.
 */
import { msg } from '#shared/msg.ts';
import type { PageRecord } from '../../components/nav/record.ts';
import { tell } from '../../services/pageEvents.ts';
import { communityUrl } from '../../services/siteApi.ts';

const aboutPage: PageRecord = {
  key: 'about',
  icon: 'info',
  label: msg('About'),
  keywords: 'version update help support contact logs diagnostics licenses',
  // The dynamic import keeps the page's code unloaded until load is called.
  load: () => import('./AboutPage.tsx'),
  sections: [msg('Something not working?'), msg('Diagnostics'), msg('Diagnostic logs')],
  settings: [msg('Keep logs for')],
  tutorial: 'check-for-updates-and-get-help',
};

const whatsNew: PageRecord = {
  key: 'whatsNew',
  icon: 'news',
  label: msg("What's new"),
  action: () => tell('sendaro:whats-new'),
};

const discord: PageRecord = {
  key: 'discord',
  icon: 'community',
  label: msg('Discord community'),
  // The address is worked out at the click, and void discards what window.open returns.
  action: () => void window.open(communityUrl(), '_blank', 'noopener'),
  external: true,
};

export default [aboutPage, whatsNew, discord];
