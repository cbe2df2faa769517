import { effectivePermissions, type Permission } from './permissions.ts';
import { readTeamCookie } from './teamCookie.ts';

// On the service's website, an account acts for the team that a cookie of the browser names.

const DAYS_30 = 30 * 86_400;

const DASHBOARD_PAGES: readonly [path: string, reachedBy: readonly Permission[]][] = [
  ['/dashboard', ['live', 'platforms']],
  ['/dashboard/chat', ['chatRead']],
  ['/dashboard/bot', ['bot', 'botSwitch']],
  ['/dashboard/stream-info', ['info']],
  ['/dashboard/protection', ['brb']],
  ['/dashboard/video', ['videos']],
];

export function allowedDashboardPages(entitled: Parameters<typeof effectivePermissions>[0]) {
  const permissions = effectivePermissions(entitled);
  return DASHBOARD_PAGES.filter(([, reachedBy]) => reachedBy.some(id => permissions.includes(id))).map(
    ([path]) => path,
  );
}

function writeCookie(ownerId: string, seconds: number) {
  const secure = location.protocol === 'https:' ? '; Secure' : '';
  // biome-ignore lint/suspicious/noDocumentCookie: the website's own server reads it.
  document.cookie = `sd_team=${ownerId}; Path=/; SameSite=Strict; Max-Age=${seconds}${secure}`;
}
const expireCookie = () => writeCookie('', 0);

export function openHelpedDashboard(ownerId: string | number, perms?: readonly string[]) {
  writeCookie(String(ownerId), DAYS_30);
  location.assign(allowedDashboardPages({ perms })[0] ?? '/dashboard/chat');
}

/** Back to the account's own dashboard. Without an address, the page stays. */
export function clearTeamCookie(next = '/dashboard/team') {
  expireCookie();
  if (next) location.assign(next);
}

/** What a link to the team's page on the website asks for, once each time that it loads. */
export function followTeamLink() {
  if (location.pathname !== '/dashboard/team') return;
  const query = new URLSearchParams(location.search);
  // Whoever opens an invite answers it for themselves.
  if (query.has('join') && readTeamCookie()) expireCookie();
  const ownerId = query.get('help') ?? '';
  if (!/^\d{1,12}$/.test(ownerId)) return;
  writeCookie(ownerId, DAYS_30);
  location.replace('/dashboard');
}
