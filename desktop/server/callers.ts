import { randomBytes, timingSafeEqual } from 'node:crypto';
import type { Request } from 'express';
import { WINDOW_KEY_HEADER } from '#shared/windowKey.ts';

/** Tells the streamer's own pages from all other programs on this PC, which reach the server too. */
export function createCallers(windowKey: string) {
  const websiteKey = randomBytes(32).toString('base64url');
  const bears = (key: string) => {
    const expected = Buffer.from(key);
    return (request: Request) => {
      const sent = Buffer.from(request.get(WINDOW_KEY_HEADER) ?? '');
      return sent.length === expected.length && timingSafeEqual(sent, expected);
    };
  };
  const isWindow = bears(windowKey);
  const isWebsite = bears(websiteKey);
  return {
    /** The app's main window. */
    isWindow,
    /** That window, or the service's website by way of the streamer's account. */
    isStreamer: (request: Request) => isWindow(request) || isWebsite(request),
    /** What the website's questions bear when they are passed on. */
    asWebsite: { [WINDOW_KEY_HEADER]: websiteKey },
  };
}
export type Callers = ReturnType<typeof createCallers>;
