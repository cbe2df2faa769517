import type { HiddenPage, Site } from '../signedInPage/index.ts';
import { LIVE_SCRIPT, type PageScan, SCAN_SCRIPT } from './pageScripts.ts';
import { isLoginUrl, normalizeVideoUrl } from './target.ts';

const LIVE_SCORE = 100;
/** Facebook's scripts draw the page after it has loaded. */
export const SETTLE_MS = 2500;

/** The best rated video, if it is good enough to be the live; of equal ones the first on the page. */
export function pickLiveVideo(candidates: PageScan['candidates'], site: Site): string {
  let best = { url: '', score: LIVE_SCORE - 1 };
  for (const { address, score } of candidates) {
    const url = score > best.score ? normalizeVideoUrl(address, site) : '';
    if (url) best = { url, score };
  }
  return best.url;
}

/** The newest videos of a Page stand first. */
const OPENED = 2;

interface Look {
  page: HiddenPage;
  site: Site;
  pages: string[];
  goesOn: () => boolean;
}

type Found = { live: string } | { loginWall: string } | null;

/** Looks for the live on one page after the other. */
export async function searchLive({ page, site, pages, goesOn }: Look): Promise<Found> {
  /** Videos of which the pages don't tell whether they are live. */
  const untold = new Set<string>();
  for (const address of pages) {
    if (!goesOn()) return null;
    await page.load(address, { settleMs: SETTLE_MS });
    const shown = page.address();
    if (isLoginUrl(shown, site)) return { loginWall: shown };
    const { candidates, isForeign, loginWall } = (await page.run(SCAN_SCRIPT)) as PageScan;
    if (loginWall) return { loginWall: shown };
    const live = pickLiveVideo(candidates, site);
    if (live) return { live };
    for (const { address } of isForeign ? candidates : []) untold.add(normalizeVideoUrl(address, site));
  }
  untold.delete('');
  for (const video of [...untold].slice(0, OPENED)) {
    if (!goesOn()) return null;
    await page.load(video, { settleMs: SETTLE_MS });
    if (await page.run(LIVE_SCRIPT)) return { live: video };
  }
  return null;
}
