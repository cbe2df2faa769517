import { request } from 'node:http';
import type { RequestHandler } from 'express';

/** Pages from their sources, as "npm run dev" serves them, under the app's own address and policy. */
export const sourcePages =
  (address: string, pageHeaders: Record<string, string>): RequestHandler =>
  (req, res, next) => {
    if (req.method !== 'GET' && req.method !== 'HEAD') return next();
    const { host: _, ...headers } = req.headers;
    const passed = request(address + req.originalUrl, { method: req.method, headers }, answer => {
      res.status(answer.statusCode ?? 502).set(answer.headers);
      if (answer.headers['content-type']?.startsWith('text/html')) res.set(pageHeaders);
      answer.pipe(res);
    });
    passed.on('error', next).end();
  };
