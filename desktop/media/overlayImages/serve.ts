import type { Response } from 'express';
import { ownFileHeaders } from '../ownFileHeaders.ts';
import { kindOfName, MIME } from './pictures.ts';

/** Sends a stored picture. `name` must be a stored name, which the folder's `path` has checked. */
export function serve(res: Response, file: string, name: string) {
  res.set(ownFileHeaders(MIME[kindOfName(name)]));
  // On Linux the user data folder lies in a hidden one.
  res.sendFile(file, { dotfiles: 'allow' });
}
