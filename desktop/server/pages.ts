import { relative, sep } from 'node:path';
import express, { type RequestHandler, type Response } from 'express';
import { sourcePages } from './sourcePages.ts';

interface Deps {
  distDir: string;
  /** Where the pages come from instead while somebody works on them. */
  sources?: string;
  port: number;
  /** Changes with every start of the app. */
  buildId: string;
}

/**
 * Only the app's own scripts run; overlays show pictures and sounds from everywhere. Streamers put overlays into
 * local files of their own, but a website that frames the app could place its buttons under the streamer's clicks.
 */
const policy = (port: number) =>
  [
    "script-src 'self'",
    "worker-src 'self' blob:",
    "object-src 'none'",
    "base-uri 'self'",
    `frame-ancestors http://127.0.0.1:${port} http://localhost:${port} file:`,
  ].join('; ');

const pageHeaders = (port: number) => ({
  'Cache-Control': 'no-store, no-cache, must-revalidate, max-age=0',
  Pragma: 'no-cache',
  Expires: '0',
  'Content-Security-Policy': policy(port),
});
const ASSET_HEADERS = { 'Cache-Control': 'public, max-age=31536000, immutable' };

/**
 * The browser inside OBS ignores no-cache headers, and its cache survives restarts: after an update a cached page
 * asks for scripts that no longer exist, and stays blank. An address that it has never fetched has no such entry.
 */
const freshAddress =
  (buildId: string): RequestHandler =>
  (req, res, next) => {
    if (req.method !== 'GET' || req.path.startsWith('/api/') || req.path.startsWith('/assets/')) {
      return next();
    }
    const query = new URLSearchParams(req.originalUrl.split('?')[1] ?? '');
    if (query.get('_v') === buildId) return next();
    query.set('_v', buildId);
    // "//other.example" would lead the browser to another site.
    const path = req.path.replace(/^[/\\]+/, '/');
    res.set('Cache-Control', 'no-store').redirect(302, `${path}?${query}`);
  };

/** Everything that answers after the routes: static files, then the page entry, which reads the address itself. */
export function servePages({ distDir, sources, port, buildId }: Deps): RequestHandler[] {
  const headers = pageHeaders(port);
  if (sources) return [sourcePages(sources, headers)];

  function setHeaders(res: Response, file: string) {
    if (relative(distDir, file).split(sep).slice(0, -1).includes('assets')) res.set(ASSET_HEADERS);
    else if (file.endsWith('.html')) res.set(headers);
  }

  const pageEntry: RequestHandler = (req, res, next) => {
    if (req.method !== 'GET' && req.method !== 'HEAD') return next();
    res.set(headers).sendFile('index.html', { root: distDir });
  };

  return [freshAddress(buildId), express.static(distDir, { setHeaders, redirect: false }), pageEntry];
}
