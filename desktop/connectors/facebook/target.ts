import { msg } from '#shared/msg.ts';
import type { Site } from '../signedInPage/index.ts';

/** Whose live is read. `error` is a sentence that names an example. */
export type FacebookTarget =
  /** Nothing typed: the profile that is signed in. */
  | { kind: 'self' }
  | { kind: 'page'; base: string }
  | { kind: 'profile'; id: string }
  | { kind: 'video'; url: string }
  | { kind: 'error'; error: string };

const SHORT_LINKS = 'fb.watch';
const NO_PAGES = [
  ...['watch', 'live', 'login', 'home.php', 'groups', 'events', 'gaming'],
  // These lead to a Page or a video by its number or a code, not by its name.
  ...['share', 'people', 'pages', 'p'],
];

const WRONG = {
  unreadable: msg("That isn't a link. Copy it from your Page's address bar."),
  name: msg("Paste your Page's link, like {example}."),
  elsewhere: msg("That link isn't a Facebook link."),
  number: msg('That profile link is missing its number. Copy it again from the address bar.'),
  notOwn: msg('Paste your own Page or profile link, like {example}.'),
};

const isNumber = (value: string | null): value is string => /^\d+$/.test(value ?? '');
const read = (address: string, base?: string) =>
  URL.canParse(address, base) ? new URL(address, base) : null;

/** One video's address without what a shared link carries along; empty for every other page. */
export function normalizeVideoUrl(address: string, site: Site): string {
  const url = read(address, site.root);
  if (!url || !site.isOwn(url.hostname)) return '';
  const video = url.searchParams.get('v');
  const isWatch = /^\/watch\/?$/.test(url.pathname) && isNumber(video);
  if (!isWatch && !/\/videos\/(?:[^/]+\/)?\d+\/?$/i.test(url.pathname)) return '';
  url.search = isWatch ? `?v=${video}` : '';
  url.hash = '';
  url.host = new URL(site.root).host;
  return url.href;
}

function readLink(url: URL, site: Site): FacebookTarget {
  if (url.hostname === SHORT_LINKS) return { kind: 'video', url: url.href };
  if (!site.isOwn(url.hostname)) return { kind: 'error', error: WRONG.elsewhere };
  const video = normalizeVideoUrl(url.href, site);
  if (video) return { kind: 'video', url: video };
  if (/^\/profile\.php$/i.test(url.pathname)) {
    const id = url.searchParams.get('id');
    return isNumber(id) ? { kind: 'profile', id } : { kind: 'error', error: WRONG.number };
  }
  const name = url.pathname.split('/').find(Boolean);
  if (!name || NO_PAGES.includes(name.toLowerCase())) return { kind: 'error', error: WRONG.notOwn };
  return { kind: 'page', base: `${site.root}/${name}` };
}

/** What the streamer typed: a link, a name, or nothing. */
export function parseTarget(typed: string, site: Site): FacebookTarget {
  const text = typed.trim();
  if (!text) return { kind: 'self' };
  const hasScheme = /^https?:\/\//i.test(text);
  const hosts = [SHORT_LINKS, site.domain, ...['www', 'm', 'web'].map(sub => `${sub}.${site.domain}`)];
  if (hasScheme || hosts.some(host => text.toLowerCase().startsWith(`${host}/`))) {
    const url = read(hasScheme ? text : `https://${text}`);
    return url ? readLink(url, site) : { kind: 'error', error: WRONG.unreadable };
  }
  const name = text.replace(/^@/, '');
  if (!/^[a-z\d.-]{2,80}$/i.test(name)) return { kind: 'error', error: WRONG.name };
  return { kind: 'page', base: `${site.root}/${name}` };
}

/** Where the live may be linked, the likeliest page first. */
export function landingUrls(target: FacebookTarget, user: string, site: Site): string[] {
  if (target.kind === 'error') return [];
  if (target.kind === 'video') return [target.url];
  if (target.kind === 'page') return [`${target.base}/live`, `${target.base}/videos`, target.base];
  const id = target.kind === 'profile' ? target.id : user;
  const profile = `${site.root}/profile.php?id=${id}`;
  return id ? [`${profile}&sk=videos`, profile] : [];
}

const LOGIN_PATH = /^\/(?:login|checkpoint|two_step_verification|recover|authentication)/i;

/** Facebook wants somebody to sign in or to prove who they are. */
export const isLoginUrl = (address: string, site: Site) =>
  site.owns(address) && LOGIN_PATH.test(new URL(address).pathname);
