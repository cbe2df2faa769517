import { createServer as createHttpServer } from 'node:http';
import { setTimeout as wait } from 'node:timers/promises';
import { plainHttpError, setTranslator } from '#shared/plainError/index.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { guard } from '../lib/guard.ts';
import type { ServerDeps } from './deps.ts';
import { endInOrder } from './endInOrder.ts';
import { failedRequests } from './failedRequests.ts';
import { createFeatures } from './features.ts';
import { createGates } from './gates.ts';
import { createOwnWindowGate } from './ownWindow.ts';
import { servePages } from './pages.ts';
import { createPipeline } from './pipeline.ts';
import { portTaken } from './portTaken.ts';
import { mountRoutes, OWN_BODIES } from './routes/index.ts';

const LAST_SAVES_MS = 300;

/** The one door of every page and overlay, with all that stands behind it. */
export function createServer(deps: ServerDeps) {
  const { distDir, switches, shell, build, i18n, crashLogger } = deps;
  const { PORT } = build;
  const features = createFeatures(deps);
  const { hub, bugReports, usage, appRules, updates, parts } = features;
  const t: Translate = (text, values) => i18n.t(text, values, i18n.lang());
  setTranslator(t);

  const { app, close } = createPipeline({
    failedRequests: failedRequests({
      noteFail: crashLogger.noteFail,
      plainHttpError,
      userAgentToken: shell.app.userAgentToken,
    }),
    gates: createGates(hub, t),
    ownBodies: OWN_BODIES,
    ownWindow: createOwnWindowGate({
      callers: features.callers,
      store: deps.store,
      cloudDestinations: features.cloudDestinations,
      t,
    }),
  });
  const stopRoutes = mountRoutes(app, features, deps);
  const sources = build.isPackaged() ? '' : switches.pages;
  close(servePages({ distDir, sources, port: PORT, buildId: hub.buildId }));

  const http = createHttpServer(app);
  // Programs on this PC send a request over a connection that was just given up, and see it fail.
  http.keepAliveTimeout = 0;
  const closeSockets = hub.attach(http);

  http.on('error', portTaken({ shell, port: PORT, t }));

  const endings = [
    { name: 'the stream', stop: hub.live.stop },
    { name: 'test events', stop: stopRoutes },
    ...[...parts].reverse().map(([name, { stop, stopsWithinMs }]) => ({
      name,
      stop() {
        hub.leave(name);
        return stop?.();
      },
      stopsWithinMs,
    })),
    { name: 'updates', stop: updates.stop },
    { name: 'the service rules', stop: appRules.stop },
    { name: 'usage reports', stop: usage.stop },
    { name: 'bug reports', stop: () => bugReports?.stop() },
    { name: 'the hub', stop: hub.stop },
  ];

  return {
    /** The start-up hands it the shell's updater, and the quit asks it first. */
    updates,
    /** Everything is in place when it returns; the port is bound and the connectors sign in afterwards. */
    start() {
      hub.start();
      http.listen(PORT, '127.0.0.1', () => console.log(`overlay server on http://127.0.0.1:${PORT}`));
      updates.start();
      appRules.start();
      for (const [name, part] of parts) guard(name, 'start', () => part.start?.());
      guard('connections', 'apply', () => hub.connections.apply());
      return { port: PORT };
    },

    /** May run twice. The promise ends with the last writes: await it briefly before the process ends. */
    stop: (options?: { atOnce: boolean }) => endInOrder(endings, options),

    /** Once the windows are gone. A window that closes still sends what was edited in it a moment ago. */
    async close() {
      await wait(LAST_SAVES_MS);
      closeSockets();
      const closed = new Promise(resolve => http.close(resolve));
      http.closeAllConnections();
      await closed;
    },
  };
}
export type Server = ReturnType<typeof createServer>;
