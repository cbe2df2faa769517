import type { IncomingMessage } from 'node:http';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { RequestHandler, Response } from 'express';

/** What the service says of a body, and what belongs to a part of a file. */
const TOLD = ['content-type', 'cache-control', 'content-disposition', 'accept-ranges', 'content-range'];

/** A body that no parser may touch, whatever it says that it is: it goes on as it comes. */
export const asFile: RequestHandler = (req, _res, next) => {
  req.headers['content-type'] = 'application/octet-stream';
  next();
};

/** The body of a request as it arrives, for the service. */
export const fileOf = (req: IncomingMessage) => ({
  file: Readable.toWeb(req) as ReadableStream,
  headers: {
    'content-type': req.headers['content-type'] ?? 'application/octet-stream',
    ...(req.headers['content-length'] && { 'content-length': req.headers['content-length'] }),
  },
});

/**
 * Answers with what the service sent, byte for byte. Others may have put it there: opened in a tab of its own, it must
 * not run as a page of the app, whose controls ask for no sign-in.
 */
export async function passOn(res: Response, answer: globalThis.Response, body = answer.body) {
  res.status(answer.status).set({
    'Content-Security-Policy': 'sandbox',
    'X-Content-Type-Options': 'nosniff',
  });
  for (const name of TOLD) {
    const value = answer.headers.get(name);
    if (value && !res.hasHeader(name)) res.setHeader(name, value);
  }
  if (!body) return void res.end();
  const length = answer.headers.get('content-length');
  // What came packed is longer by now.
  if (length && !answer.headers.has('content-encoding')) res.set('content-length', length);
  await pipeline(Readable.fromWeb(body as never), res);
}
