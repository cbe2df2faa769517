import type { AccountConnectionsView, AccountPlatform } from '#shared/contract/accountConnections.ts';

export type { AccountPlatform };
/** Whatever is done for each of them is done in this order. */
export const ACCOUNT_PLATFORMS = ['twitch', 'kick', 'youtube'] as const satisfies AccountPlatform[];
export const isAccountPlatform = (platform: string): platform is AccountPlatform =>
  ACCOUNT_PLATFORMS.some(known => known === platform);

/** What the platforms' own sign-ins ask of the connections that are kept in the account. */
export interface AccountSignIns {
  /** A working key of the platform's borrowed sign-in, renewed when it is about to run out. */
  tokenFor(platform: AccountPlatform, force?: boolean): Promise<string | null>;
  /** Whether the account's list is in force: every sign-in then goes through the account. */
  active(): boolean;
  /** Starts one in the streamer's browser and follows it. */
  connect(platform: AccountPlatform): Promise<{ id: string; url: string; code: string }>;
  /** Removes the connection in use from the account. False when the sign-in isn't borrowed. */
  disconnect(platform: AccountPlatform): Promise<boolean>;
  /** What the streamer sees of the connections. */
  view(): AccountConnectionsView;
  /** Makes what runs match the account's list and the platforms' switches. */
  reconcile(): Promise<void>;
}

/** Null until that feature is there. */
export type AskAccount = () => AccountSignIns | null;
