/*
 * Joins the features to the Express app by handing each group of routes the few things it needs.
 * Settings, pictures and the language are passed as functions that read them at each call, so a
 * later change counts without mounting again.
 */
import type { Express } from 'express';
import { mountDownloads } from './downloads.ts';
import type { Features } from './features.ts';
import type { ServerDeps } from './index.ts';
import { mountPictures } from './pictures.ts';
import { createRoute } from './router.ts';
import { mountHubRoutes } from './routes-hub.ts';
import { mountSimulateRoutes } from './routes-simulate.ts';

/** Every route of the app. Answers what stops the work that routes have started. */
export function mountRoutes(app: Express, { hub }: Features, { store, i18n, service }: ServerDeps) {
  const route = createRoute(app);
  // The same kind of route, but open to any method, for callers that can't choose theirs.
  const control = createRoute(app, { anyMethod: true });
  const t = (text: string, values?: Record<string, string | number>) => i18n.t(text, values, i18n.lang());
  // Only an explicit false turns it off; a missing setting counts as on.
  const productionMode = () => store.settings.productionMode !== false;

  mountHubRoutes(route, { hub, productionMode });
  mountPictures(app, { pictures: () => store.pictures });
  const stopTests = mountSimulateRoutes(route, control, { hub, productionMode });
  mountDownloads(app, { website: service.address, t });

  return stopTests;
}
