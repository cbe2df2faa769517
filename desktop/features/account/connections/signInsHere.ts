import type { AccountPlatform } from '#shared/contract/accountConnections.ts';
import type { SettingsTree } from '#shared/settings/index.ts';
import { itemsOf, own, toText } from '#shared/settings/rules.ts';
import type { Tokens } from '#shared/settings/signIns.ts';
import type { Store } from '../../../store/index.ts';
import type { LentKey } from './service.ts';

const SHORTEST_LIFE_S = 60;

type InAccount = Pick<
  SettingsTree['kickAuth'],
  'tokens' | 'accountPick' | 'accountOff' | 'offIds' | 'ownBackup'
>;
/** The last two are Kick's. */
type SignInRecord = InAccount & { user: object | null; scope?: string; subscriptionId?: string | null };

/** The user as each platform's record holds it. */
const USER_OF: Record<AccountPlatform, (key: LentKey) => object> = {
  twitch: ({ accountId, login, name }) => ({
    user_id: accountId,
    login: login || name.toLowerCase(),
    display_name: name || login,
  }),
  kick: ({ accountId, login, name }) => ({ userId: accountId, name: name || login, avatarUrl: '' }),
  youtube: ({ accountId, name }) => ({
    channelId: accountId,
    title: name || 'YouTube',
    handle: '',
    avatarUrl: '',
    subscriberCount: null,
  }),
};
const CHANNEL_ID = { twitch: 'user_id', kick: 'userId', youtube: 'channelId' };
const NAMES = ['display_name', 'login', 'name', 'title', 'handle'];

const MORE_TOKENS: Record<AccountPlatform, (key: LentKey) => Partial<Tokens>> = {
  twitch: ({ clientId }) => (clientId ? { clientId } : {}),
  kick: () => ({}),
  youtube: ({ scopes }) => ({ scope: scopes.join(' '), token_type: 'Bearer' }),
};

export type SignInsHere = ReturnType<typeof createSignInsHere>;
/** A platform's sign-in on this PC, as it is at this moment. */
export type SignInHere = ReturnType<SignInsHere['read']>;

/** The sign-ins of this PC, in one shape for all platforms. */
export function createSignInsHere(
  store: Pick<
    Store,
    'twitchAuth' | 'kickAuth' | 'youtubeAuth' | 'updateTwitchAuth' | 'updateKickAuth' | 'updateYoutubeAuth'
  >,
  now: () => number,
) {
  const record: Record<AccountPlatform, () => SignInRecord> = {
    twitch: () => store.twitchAuth,
    kick: () => store.kickAuth,
    youtube: () => store.youtubeAuth,
  };
  // The users differ by platform, as the table above says.
  const write = {
    twitch: store.updateTwitchAuth,
    kick: store.updateKickAuth,
    youtube: store.updateYoutubeAuth,
  } as Record<AccountPlatform, (patch: Partial<SignInRecord>) => void>;

  return {
    record: (platform: AccountPlatform) => record[platform](),

    read(platform: AccountPlatform) {
      const { tokens, user, accountPick = null, accountOff = false, offIds } = record[platform]();
      const { access_token = '', fromAccount = '', obtained_at = 0, expires_in = 0 } = tokens ?? {};
      return {
        token: access_token,
        /** The account's connection that it is borrowed from; empty for one that was made here. */
        inUse: fromAccount,
        expiresAt: obtained_at + expires_in * 1000,
        name: NAMES.map(name => toText(own(user, name))).find(Boolean) ?? '',
        /** The platform's id of the channel that signed in here. */
        ownChannel: fromAccount ? '' : toText(own(user, CHANNEL_ID[platform])),
        pick: accountPick,
        off: accountOff,
        offIds: itemsOf(offIds),
      };
    },

    /** A renewed key leaves the rest of the record as it is. */
    borrow(platform: AccountPlatform, connectionId: string, key: LentKey, isNew: boolean) {
      const tokens: Tokens = {
        access_token: key.token,
        expires_in: Math.max(SHORTEST_LIFE_S, Math.round((key.expiresAt - now()) / 1000)),
        obtained_at: now(),
        fromAccount: connectionId,
        ...MORE_TOKENS[platform](key),
      };
      write[platform]({
        tokens,
        ...(platform === 'kick' && { scope: key.scopes.join(' ') }),
        ...(isNew && { user: USER_OF[platform](key), ownBackup: null }),
        // Kick's promise to tell of follows was made to the app that signed in before.
        ...(isNew && platform === 'kick' && { subscriptionId: null }),
      });
    },

    /** A sign-in that an older version put aside comes back. */
    giveBack(platform: AccountPlatform) {
      const {
        tokens = null,
        user = null,
        subscriptionId = null,
        scope = '',
      } = record[platform]().ownBackup ?? {};
      write[platform]({
        tokens,
        user,
        ownBackup: null,
        ...(platform === 'kick' && { subscriptionId, scope }),
      });
    },

    update(platform: AccountPlatform, patch: Partial<InAccount>) {
      write[platform](patch);
    },

    setOffHere(platform: AccountPlatform, connectionId: string, off: boolean) {
      const others = itemsOf(record[platform]().offIds)
        .map(toText)
        .filter(id => id !== connectionId);
      write[platform]({ offIds: off ? [...others, connectionId] : others });
    },
  };
}
