/*
 * Lists the account's four pages for the app's navigation, as records with a label, keywords and a
 * loader. All four share one condition and are offered only outside remote mode.
 */
import { msg } from '#shared/msg.ts';
import type { PageRecord } from '../../components/nav/record.ts';
import { isRemoteMode } from '../../services/address.ts';

/** The website that shows the app's pages has its own for the account. */
const isOffered = !isRemoteMode;

const account: PageRecord = {
  key: 'account',
  icon: 'crown',
  label: msg('Account'),
  keywords: 'sign in log in out email password sendaro cloud',
  // The import runs when `load` is called, so this list doesn't pull in the page's code; the same
  // goes for the other three.
  load: () => import('./AccountPage.tsx'),
  alsoCalled: { 'Sign in to Sendaro': msg('Sign in to Sendaro') },
  isOffered,
};

const channelPage: PageRecord = {
  key: 'channelPage',
  icon: 'link',
  label: msg('Channel page'),
  tutorial: 'make-a-channel-page',
  keywords: 'links bio public profile address linktree discord socials',
  load: () => import('./channelPage/ChannelPage.tsx'),
  isOffered,
};

const team: PageRecord = {
  key: 'team',
  icon: 'team',
  label: msg('Team'),
  keywords: 'moderator mods producer invite helper permissions roles access',
  load: () => import('./team/TeamPage.tsx'),
  isOffered,
};

/**
 * The loaded page covers this PC's pop-ups as well as e-mail, whatever the key says.
 */
const notifications: PageRecord = {
  key: 'emailNotifications',
  icon: 'alert',
  label: msg('Notifications'),
  keywords: 'email windows pop-up popup bell sound alerts unsubscribe',
  load: () => import('./notices/NotificationsPage.tsx'),
  isOffered,
};

export default [account, channelPage, team, notifications];
