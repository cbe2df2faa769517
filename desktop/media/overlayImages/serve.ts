import type { Response } from 'express';
import { kindOfName, MIME } from './pictures.ts';

/** Sends a stored picture. `name` must be a stored name, which the folder's `path` has checked. */
export function serve(res: Response, file: string, name: string) {
  res.set({
    'Content-Type': MIME[kindOfName(name)],
    'X-Content-Type-Options': 'nosniff',
    // An SVG can hold a script, which must never run from here.
    'Content-Security-Policy': "default-src 'none'; style-src 'unsafe-inline'; sandbox",
    'Cache-Control': 'private, max-age=31536000, immutable',
  });
  // On Linux the user data folder lies in a hidden one.
  res.sendFile(file, { dotfiles: 'allow' });
}
