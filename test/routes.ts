/*
 * Builds an Express app from the app's own pipeline, with the gates and the check for failed
 * requests replaced by one that lets everything pass. The order counts: pipeline, routes, close(),
 * and then the port. The caller has to call stop() at the end.
 */
import type { AddressInfo } from 'node:net';
import type { Express, RequestHandler } from 'express';
import type { Broadcast } from '#shared/contract/index.ts';
import { createPipeline } from '../desktop/server/pipeline.ts';
import { createRoute, type Route } from '../desktop/server/router.ts';
import { OWN_BODIES } from '../desktop/server/routes/index.ts';

/** Serves some routes on a real port, behind the app's own body parsers, and collects the frames they send. */
export async function serveRoutes(mount: (route: Route, broadcast: Broadcast, app: Express) => void) {
  const frames: object[] = [];
  const open: RequestHandler = (_req, _res, next) => next();
  const { app, close } = createPipeline({
    failedRequests: open,
    gates: [open],
    ownBodies: OWN_BODIES,
    ownWindow: {},
  });
  // Copied at the moment of sending, so a route that goes on changing its object doesn't alter a
  // frame already noted.
  mount(createRoute(app), (type, fields) => void frames.push(structuredClone({ type, ...fields })), app);
  close([]);
  const server = app.listen(0, '127.0.0.1');
  // A busy machine may take longer between two requests than a server usually waits.
  server.keepAliveTimeout = 0;
  await new Promise(resolve => server.once('listening', resolve));
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;

  async function send(route: string, body?: unknown) {
    const [method, path] = route.split(' ') as [string, string];
    const response = await fetch(address + path, {
      method,
      headers: { 'Content-Type': 'application/json' },
      ...(body !== undefined && { body: JSON.stringify(body) }),
    });
    const text = await response.text();
    // An answer such as [1, 2] leaves `body` null and is found in `text`.
    return { status: response.status, text, body: text.startsWith('{') ? JSON.parse(text) : null };
  }

  return {
    address,
    frames,
    send,
    stop: () =>
      new Promise(resolve => {
        // Calls back when the last connection is gone, so the open ones are cut right after.
        server.close(resolve);
        server.closeAllConnections();
      }),
  };
}
