import type { Request, RequestHandler } from 'express';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { createSparingWarn } from '../lib/sparingWarn.ts';
import { sendPlainPage } from './plainPage.ts';

/** How the app recognises itself; the WebSocket's own check asks the same two. */
export interface OwnAddresses {
  isOwnHost(host: string | undefined): boolean;
  isOwnOrigin(origin: string | undefined): boolean;
}

/** Where a platform or the service sends the streamer's browser back after a sign-in. */
const OAUTH_CALLBACKS = new Set([
  '/twitch-callback',
  '/youtube-callback',
  '/kick-callback',
  '/spotify-callback',
  '/api/relay/cloud/link/done',
]);

/** Called by servers, often through a tunnel with a name of its own; each checks its own shared secret. */
export const WEBHOOKS = ['/api/webhooks', '/api/actions/webhook'];
export const isWebhook = (path: string) => WEBHOOKS.some(webhook => path.startsWith(`${webhook}/`));

/**
 * Any web page in any browser on this PC can reach 127.0.0.1: through a host name that points here, an image or a
 * link to a GET route, or a form post that needs no preflight. Every request passes these four, in this order.
 */
export function createGates({ isOwnHost, isOwnOrigin }: OwnAddresses, t: Translate): RequestHandler[] {
  const warn = createSparingWarn();

  // The app's pages under "localhost" and under "127.0.0.1" are different sites to a browser.
  function comesFromOwnPage(req: Request) {
    if (isOwnOrigin(req.get('Origin'))) return true;
    const referer = URL.parse(req.get('Referer') ?? '');
    return referer !== null && isOwnOrigin(referer.origin);
  }

  const hostGate: RequestHandler = (req, res, next) => {
    if (isOwnHost(req.get('Host')) || isWebhook(req.path)) return next();
    warn(`[http] refused Host "${req.get('Host') ?? ''}" (${req.method} ${req.path})`);
    res.status(403).json({ error: 'forbidden host' });
  };

  /** Chromium follows links ahead of a click when a website lists them, and says "none" as if they had been typed. */
  const aheadGate: RequestHandler = (req, res, next) => {
    if (!req.get('Sec-Purpose')) return next();
    warn(`[http] refused a request that a browser made ahead: ${req.method} ${req.path}`);
    res.status(403).json({ error: 'forbidden: nobody opened this link yet' });
  };

  const crossSiteGate: RequestHandler = (req, res, next) => {
    // The app's windows, OBS and Stream Deck send "same-origin", "none" or nothing.
    const site = req.get('Sec-Fetch-Site');
    if ((site !== 'cross-site' && site !== 'same-site') || isWebhook(req.path) || comesFromOwnPage(req)) {
      return next();
    }
    const opensPage = req.method === 'GET' && req.get('Sec-Fetch-Mode') === 'navigate';
    if (opensPage && (!req.path.startsWith('/api/') || OAUTH_CALLBACKS.has(req.path))) return next();

    warn(`[http] refused a request from another site: ${req.method} ${req.path}`);
    if (!opensPage) return void res.status(403).json({ error: 'forbidden: request from another website' });
    sendPlainPage(
      res,
      403,
      t('Nothing was changed'),
      t(
        'For your safety, Sendaro ignores control links opened from another website. Put this link on a Stream Deck button (Website action with "GET request in background" ticked), or paste it straight into your browser\'s address bar.',
      ),
    );
  };

  const originGate: RequestHandler = (req, res, next) => {
    if (req.method === 'GET' || req.method === 'HEAD' || req.method === 'OPTIONS') return next();
    // Programs send none; browsers always send one on a POST, and "null" from a sandboxed frame of any site.
    const origin = req.get('Origin') ?? '';
    if (!origin || isOwnOrigin(origin)) return next();
    warn(`[http] rejected ${req.method} ${req.path} from origin: ${origin}`);
    res.status(403).json({ error: 'forbidden origin' });
  };

  return [hostGate, aheadGate, crossSiteGate, originGate];
}
