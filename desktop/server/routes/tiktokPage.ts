/*
 * Hands requests on to the TikTok page connector and answers with its status, joined with the feed
 * statistics of the TikTok connector.
 */
import type { Tiktok } from '../../connectors/tiktok/index.ts';
import type { TiktokPage } from '../../connectors/tiktokPage/index.ts';
import type { Route } from '../router.ts';

interface Deps {
  tiktok: Pick<Tiktok, 'getFeedStats'>;
  page: Pick<TiktokPage, 'getStatus' | 'refreshSignedIn' | 'openSignIn' | 'signOut' | 'showCapturePage'>;
}

export function mountTiktokPageRoutes(route: Route, { tiktok, page }: Deps) {
  const report = () => ({ ...page.getStatus(), feeds: tiktok.getFeedStats() });

  route('GET /api/tiktok-page/status', async () => {
    // Awaited first, so that the report reads the status as it is after the refresh.
    await page.refreshSignedIn();
    return report();
  });
  route('POST /api/tiktok-page/signin', () => {
    // The result isn't looked at: ok tells that the call was made, not that anybody signed in.
    page.openSignIn();
    return { ok: true };
  });
  route('POST /api/tiktok-page/signout', async () => {
    await page.signOut();
    return { ok: true, ...report() };
  });
  route('POST /api/tiktok-page/show', () => ({ ok: page.showCapturePage() }));
}
