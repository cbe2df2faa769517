import type { ShownMessage } from '#shared/contract/hub.ts';
import type { ChatMessage } from '#shared/records.ts';
import { rolesOf } from '#shared/roles.ts';
import { loginKey } from '../platforms/botRules/index.ts';
import type { PlatformAdapter } from '../platforms/index.ts';
import type { ExtraAccounts } from './joining.ts';

interface Deps {
  adapter: (platform: string) => PlatformAdapter | null;
  /** The streamer's further accounts. */
  accounts: () => Pick<ExtraAccounts, 'rows'> | undefined;
}

/** Knows the streamer's own accounts by what chat tells. */
export const createOwnAccounts = ({ adapter, accounts }: Deps) => ({
  /**
   * Whether the streamer wrote this, on whichever account is connected. Only what nobody else can have tells: an id, or
   * the handle where chat comes without one.
   */
  isStreamer({ platform, platformUserId, uniqueId, userName }: ChatMessage): boolean {
    const { id, handle } = adapter(platform)?.account?.() ?? {};
    if (handle) return loginKey(handle) === loginKey(uniqueId ?? userName);
    if (!platformUserId) return false;
    const further = accounts()?.rows(platform) ?? [];
    return platformUserId === id || further.some(({ accountId }) => accountId === platformUserId);
  },

  /** Whether an account wrote this through which the app posts. */
  isOurs(message: ShownMessage): boolean {
    const { botLogins = [] } = adapter(message.platform)?.account?.() ?? {};
    return rolesOf(message).broadcaster || botLogins.includes(message.userLogin ?? '');
  },

  /**
   * Says which of the streamer's accounts a record came from, so that replies and timeouts go back there. Records
   * of further accounts arrive with their own stamp, which stays.
   */
  stampChannel(message: ChatMessage) {
    if (message.channelName !== undefined) return;
    const { name = '', channelId } = adapter(message.platform)?.account?.() ?? {};
    if (channelId !== undefined) Object.assign(message, { channelId, channelName: name });
  },
});
export type OwnAccounts = ReturnType<typeof createOwnAccounts>;
