/*
 * Catches clicks on links inside its children before their own handlers see them, and decides
 * where each leads. A link to the website is answered by showing a script file, opening a tab of
 * the app, or opening the page in a new window; without a cloudUrl, a toast takes the place of
 * that window. Links elsewhere are left alone.
 */
import type { MouseEvent, ReactNode } from 'react';
import { toast } from '../../../../components/layers/index.ts';
import { t } from '../../../../i18n/index.ts';
import { apiPostWithToast } from '../../../../services/api.ts';
import { openTab } from '../../../../services/pageEvents.ts';
import { sitePageUrl } from '../../../../services/siteApi.ts';

/** Pages of the website that the app has too. */
const TABS = new Map([
  ['/dashboard', 'home'],
  ['/dashboard/speed', 'sendaroSpeed'],
  ['/dashboard/protection', 'sendaroProtection'],
  ['/dashboard/platforms', 'sendaroRelay'],
  ['/dashboard/go', 'sendaroPhone'],
]);
const SCRIPTS = new Map([
  ['/obs/sendaro-relay.lua', 'relay'],
  ['/obs/sendaro-vertical.lua', 'vertical'],
] as const);

interface SiteLinkCatcherProps {
  /** Where the streamer's account is; "" while that isn't known. */
  cloudUrl: string;
  children: ReactNode;
}

/** Keeps links to the website inside the app, wherever the app has that page itself. */
export function SiteLinkCatcher({ cloudUrl, children }: SiteLinkCatcherProps) {
  function onClick(event: MouseEvent) {
    const link = event.target instanceof Element && event.target.closest('a[href]');
    if (!link) return;
    const site = sitePageUrl('');
    const href = link.getAttribute('href') ?? '';
    const address = href.startsWith(`${site}/`) ? href.slice(site.length) : href;
    // After the site's own prefix is cut, website addresses begin with '/'; anything else keeps
    // its normal behaviour.
    if (!address.startsWith('/')) return;
    event.preventDefault();
    event.stopPropagation();
    // The lookups need a bare path: '/dashboard/speed?x=1' becomes '/dashboard/speed' and opens
    // 'sendaroSpeed'. The address keeps its query for window.open.
    const path = address.replace(/[?#].*$/s, '');
    const which = SCRIPTS.get(path as '/obs/sendaro-relay.lua');
    const tab = TABS.get(path);
    if (which) {
      void apiPostWithToast('POST /api/relay/obs-script/reveal', {
        body: { which },
        failMessage: t("The file wasn't shown"),
      });
    } else if (tab) openTab(tab);
    else if (cloudUrl) window.open(cloudUrl + address, '_blank', 'noopener');
    else toast(t('That page is on the Sendaro Cloud website.'), 'info');
  }
  return <div onClickCapture={onClick}>{children}</div>;
}
