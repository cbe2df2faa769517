/*
 * Builds a pass that settles each platform's first sign-in in turn, then lets the other accounts
 * follow. That order counts, since the others leave out whichever account is first by then. Within
 * a platform, a move to another connection goes before upkeep of the borrowed one, and borrowing
 * anew comes last.
 */
import { orElse } from '../../../lib/guard.ts';
import { ACCOUNT_PLATFORMS, type AccountPlatform } from '../../../signIns/index.ts';
import { isOn, pickFor, switchTo } from './choice.ts';
import { type Keys, RENEW_BEFORE_MS } from './keys.ts';
import type { OtherAccounts } from './otherAccounts.ts';
import { type AccountService, type Connection, isUsable } from './service.ts';
import type { SignInsHere } from './signInsHere.ts';

export interface PassDeps {
  service: AccountService;
  here: SignInsHere;
  keys: Keys;
  others: OtherAccounts;
  isLive: () => boolean;
  /** Whether the sign-in that was made on this PC still works. */
  ownWorks: Record<AccountPlatform, () => boolean>;
  now: () => number;
}

function whyUnusable(row: Connection | null) {
  if (!row) return 'it was removed from the account';
  return row.lost ? 'it needs reconnecting' : 'it no longer allows the app';
}

/** Makes the sign-ins of this PC match the account's list, without moving a working one while the streamer is live. */
export function createPass({ service, here, keys, others, isLive, ownWorks, now }: PassDeps) {
  async function takeBest(platform: AccountPlatform) {
    const best = pickFor(service.of(platform), here.read(platform));
    if (best && isUsable(best)) await keys.borrow(platform, best);
  }

  async function settle(platform: AccountPlatform) {
    const signIn = here.read(platform);
    const { inUse, token, off, expiresAt } = signIn;
    // Being live spares a borrowed key only until it runs out.
    const mayFinishStream = isLive() && expiresAt > now();

    if (!service.signedIn()) {
      if (!mayFinishStream) await keys.release(platform, 'signed out of the Sendaro account');
      return;
    }
    // Without a list that was read, a borrowed connection would look removed and be released.
    if (!service.active()) return;

    const rows = service.of(platform);
    const next = switchTo(rows, signIn);
    if (next && !isLive()) {
      await keys.release(platform, 'another account was picked');
      // Stored before borrowing: if no key comes, a later pass still finds the pick through
      // pickFor.
      here.update(platform, { accountPick: next.id, accountOff: false });
      await keys.borrow(platform, next);
      return;
    }

    if (inUse) {
      const row = rows.find(({ id }) => id === inUse) ?? null;
      if (row && !isOn(row, signIn)) {
        await keys.release(platform, 'switched off');
        // Reads the record anew, because the older signIn still names the released connection and
        // pickFor would return it.
        if (!off) await takeBest(platform);
      } else if (!row || !isUsable(row)) {
        if (!mayFinishStream) await keys.release(platform, whyUnusable(row));
      } else if (expiresAt - now() < RENEW_BEFORE_MS) await keys.borrow(platform, row);
      return;
    }

    // Nothing is borrowed here, so a token is this PC's own and gives way only once it stops
    // working, whatever off says.
    const mayTake = token ? !orElse(false, ownWorks[platform]) : !off;
    if (mayTake) await takeBest(platform);
  }

  return async () => {
    for (const platform of ACCOUNT_PLATFORMS) await settle(platform);
    await others.reconcile();
  };
}
