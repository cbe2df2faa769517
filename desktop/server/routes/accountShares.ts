/*
 * Shows what is shared of the stream's info and the commands page, and lets the commands page be
 * sent at once. Answers are not to be cached, as they tell a passing state.
 */
import type { CommandsPageShare } from '../../features/account/shares/commandsPage.ts';
import type { StreamInfoShare } from '../../features/account/shares/streamInfo.ts';
import type { Route } from '../router.ts';

interface Shares {
  streamInfo: StreamInfoShare;
  commandsPage: CommandsPageShare;
}

/** How far what the account keeps has come. */
export function mountAccountShareRoutes(route: Route, { streamInfo, commandsPage }: Shares) {
  route('GET /api/stream-info/shared', ({ res }) => {
    res.set('Cache-Control', 'no-store');
    return { ok: true, info: streamInfo.view() };
  });

  route('GET /api/commands-page/status', async ({ query, res }) => {
    res.set('Cache-Control', 'no-store');
    // Status is read after the asking, so it includes what was just learned. Without "ask", it is
    // what is known already.
    if (query.ask) await commandsPage.ask();
    return { ok: true, ...commandsPage.status() };
  });
  route('POST /api/commands-page/send', async ({ res }) => {
    res.set('Cache-Control', 'no-store');
    await commandsPage.pushNow();
    return { ok: true, ...commandsPage.status() };
  });
}
