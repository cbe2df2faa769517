/*
 * Puts together what the streamer is shown of the account's connections. Each call of the returned
 * function asks the services anew, turns every connection into a row with rowOf, and sums up the
 * sign-in for Twitch, Kick and YouTube with signInOf. Of a token, signInOf passes on no more than
 * that there is one.
 */
import type { AccountConnectionsView, SignInHere } from '#shared/contract/accountConnections.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import { type AccountPlatform, isAccountPlatform } from '../../../signIns/index.ts';
import type { BrowserSignIn } from './browserSignIn.ts';
import { firstAccount, isOn, switchTo } from './choice.ts';
import type { Keys } from './keys.ts';
import type { OtherAccounts } from './otherAccounts.ts';
import type { AccountService, Connection } from './service.ts';
import type { SignInsHere } from './signInsHere.ts';

interface Deps {
  service: AccountService;
  here: SignInsHere;
  keys: Keys;
  others: OtherAccounts;
  browser: BrowserSignIn;
  isLive: () => boolean;
}

/** What the streamer sees of the account's connections: never a key. */
export function createView({ service, here, keys, others, browser, isLive }: Deps) {
  function rowOf(row: Connection) {
    const { id, platform, name, login, lost, appAllowed } = row;
    // Other platforms have no sign-in to compare with: usedHere is false then, and on follows the
    // row's own enabled.
    const signIn = isAccountPlatform(platform) ? here.read(platform) : null;
    // Asked with this row alone, so the platform's other rows have no say in it.
    const isFirst = signIn !== null && firstAccount([row], signIn) === id;
    return {
      id,
      platform,
      label: row.label || platformLabel(platform),
      name,
      login,
      lost,
      appAllowed,
      usedHere: signIn?.inUse === id,
      on: signIn ? isOn(row, signIn) : row.enabled,
      running: isFirst || others.has(id),
      error: others.errorOf(id),
    };
  }

  function signInOf(platform: AccountPlatform): SignInHere {
    const rows = service.of(platform);
    const signIn = here.read(platform);
    const { token, inUse, name, off } = signIn;
    // While the service isn't active no switch is looked for, and afterStream stays empty.
    const next = service.active() ? switchTo(rows, signIn) : null;
    // With inUse 'a1' the source is the account, even if there is a token too. A token alone gives
    // 'pc', and neither gives an empty text.
    return {
      from: inUse ? 'account' : token ? 'pc' : '',
      connId: inUse,
      name,
      inAccount: firstAccount(rows, signIn) !== '',
      afterStream: next ? next.name || platformLabel(platform) : '',
      off,
      error: keys.errorOf(platform),
    };
  }

  return (): AccountConnectionsView => ({
    signedIn: service.signedIn(),
    active: service.active(),
    ...service.state(),
    connections: service.all().map(rowOf),
    here: { twitch: signInOf('twitch'), kick: signInOf('kick'), youtube: signInOf('youtube') },
    live: isLive(),
    ...browser.state(),
  });
}
