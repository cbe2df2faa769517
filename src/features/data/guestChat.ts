import type { ChatShareStatus } from '#shared/contract/chatShare.ts';
import { msg } from '#shared/msg.ts';

/** A drop that guests don't notice needs no words. */
const QUIET_MS = 10_000;

/** What is wrong with the guests' link; empty while nothing needs to be said. */
export function problemOf({
  connected,
  reason,
  downMs,
}: Pick<ChatShareStatus, 'connected' | 'reason' | 'downMs'>) {
  if (connected || !reason) return '';
  if (reason === 'key_rejected') {
    return msg('This link stopped working. Press New link to make a fresh one.');
  }
  return downMs < QUIET_MS
    ? ''
    : msg(
        "Can't reach Sendaro's chat server right now. Retrying by itself; your guest will catch up when it's back.",
      );
}

/** What is typed as a name can always stand in an address. */
export const cleanName = (typed: string) =>
  typed
    .toLowerCase()
    .replace(/[^a-z0-9-]/g, '')
    .replace(/^-+/, '')
    .slice(0, 64);
export const isName = (name: string) => /^[a-z0-9][a-z0-9-]{2,63}$/.test(name);
