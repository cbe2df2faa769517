import express, { type ErrorRequestHandler, type RequestHandler } from 'express';
import { createSparingWarn } from '../lib/sparingWarn.ts';
import { WEBHOOKS } from './gates.ts';

interface Deps {
  failedRequests: RequestHandler;
  gates: RequestHandler[];
  /** By path, where a body outgrows the common limit or is no JSON. */
  ownBodies: Record<string, RequestHandler>;
  /** By path, what only the app's main window may do. */
  ownWindow: Record<string, RequestHandler>;
}

/** Settings saves can carry pictures as data addresses. */
const JSON_LIMIT = '10mb';
/** Read before anybody has asked for the secret. */
const WEBHOOK_LIMIT = '100kb';
/** Webhook senders that can't choose JSON; Ko-fi posts a form whose field holds JSON. */
const FORM_LIMIT = '2mb';

/** What the body parsers and Express itself refuse, and what a route let through. Never with a stack trace. */
function refuse(): ErrorRequestHandler {
  const warn = createSparingWarn();
  return (error, req, res, _next) => {
    const status = error.status >= 400 && error.status < 600 ? error.status : 500;
    warn(`[http] refused with ${status} (${error.type ?? error.message}):`, req.method, req.path);
    if (res.headersSent) return void res.destroy();
    res.status(status).json({ error: status < 500 ? error.message : 'internal error' });
  };
}

const notFound: RequestHandler = (_req, res) => {
  res.status(404).type('text').send('Not found');
};

/**
 * Every request passes these steps from top to bottom: gates, bodies, failed-request log, the main window's own, routes, pages. The routes
 * are mounted between the two calls. Nothing is read for a website that the gates refuse: parsing ten megabytes of
 * brackets holds up the chat for seconds.
 */
export function createPipeline({ failedRequests, gates, ownBodies, ownWindow }: Deps) {
  const app = express();
  app.disable('x-powered-by');
  // The gates look for "/api/" in this very spelling.
  app.enable('case sensitive routing');

  app.use(gates);
  for (const [path, parse] of Object.entries(ownBodies)) app.use(path, parse);
  app.use(WEBHOOKS, express.json({ limit: WEBHOOK_LIMIT }));
  app.use(express.json({ limit: JSON_LIMIT }));
  app.use(express.urlencoded({ limit: FORM_LIMIT, extended: false }));
  // Behind the bodies: what is said about broken JSON quotes it, and a key in it would end up in the log.
  app.use(failedRequests);
  for (const [path, gate] of Object.entries(ownWindow)) app.use(path, gate);

  return {
    app,
    /** Nothing can be added after it. */
    close(pages: RequestHandler[]) {
      app.use([...pages, notFound, refuse()]);
    },
  };
}
