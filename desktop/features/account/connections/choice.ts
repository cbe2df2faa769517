import { type Connection, isUsable } from './service.ts';
import type { SignInHere } from './signInsHere.ts';

export const isOn = ({ id, enabled }: Connection, { offIds }: SignInHere) => enabled && !offIds.includes(id);

const byId = (rows: readonly Connection[], id: string | null) => rows.find(row => row.id === id) ?? null;
const ofOwnChannel = (rows: readonly Connection[], { ownChannel }: SignInHere) =>
  (ownChannel && rows.find(({ accountId }) => accountId === ownChannel)) || null;

/**
 * Of the platform's connections, the one that the app uses, or would use if it needed one. It may be unusable: the
 * streamer is told so.
 */
export function pickFor(rows: readonly Connection[], here: SignInHere): Connection | null {
  if (here.inUse) return byId(rows, here.inUse);
  const picked = byId(rows, here.pick);
  if (picked && isOn(picked, here)) return picked;
  if (here.ownChannel) return ofOwnChannel(rows, here);
  const on = rows.filter(row => isOn(row, here));
  return on.find(isUsable) ?? on[0] ?? null;
}

/** The one to which a working sign-in moves, as soon as nobody is live. */
export function switchTo(rows: readonly Connection[], here: SignInHere): Connection | null {
  const picked = byId(rows, here.pick);
  const wanted = picked && isUsable(picked) && isOn(picked, here) ? picked : null;
  if (here.inUse) return wanted?.id === here.inUse ? null : wanted;
  if (!here.token) return null;
  const same = ofOwnChannel(rows, here);
  return wanted ?? (same && isUsable(same) ? same : null);
}

/** The platform's first account on this PC, where the account holds it; else empty. */
export const firstAccount = (rows: readonly Connection[], here: SignInHere) =>
  here.inUse || (ofOwnChannel(rows, here)?.id ?? '');
