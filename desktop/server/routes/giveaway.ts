/*
 * Runs the chat giveaway from the app's pages: giveaway holds the actions that close and reset,
 * show opens, draws and describes. Close and reset answer with a view taken after the change.
 */
import type { Giveaway, GiveawayShow } from '../../features/bot/index.ts';
import type { Route } from '../router.ts';

interface Deps {
  giveaway: Giveaway;
  show: GiveawayShow;
}

export function mountGiveawayRoutes(route: Route, { giveaway, show }: Deps) {
  route('GET /api/bot/giveaway', ({ res }) => {
    res.set('Cache-Control', 'no-store');
    return show.view();
  });
  route('POST /api/bot/giveaway/open', ({ body }) => show.open(body));
  route('POST /api/bot/giveaway/close', () => {
    giveaway.close();
    return show.view();
  });
  route('POST /api/bot/giveaway/reset', () => {
    giveaway.reset();
    return show.view();
  });
  // Both flags need an exact boolean, so an empty body draws with reveal false and quiet false.
  route('POST /api/bot/giveaway/draw', ({ body }) =>
    show.draw({ reveal: body.reveal === true, quiet: body.announce === false }),
  );
}
