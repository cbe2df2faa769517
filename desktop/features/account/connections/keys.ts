import { platformLabel } from '#shared/platforms/list.ts';
import type { LogFail } from '../../../logs/failNotes.ts';
import { type AccountPlatform, watchTokens } from '../../../signIns/index.ts';
import { type AccountService, type Connection, statusOf } from './service.ts';
import type { SignInsHere } from './signInsHere.ts';

/** A key about to run out could do so on its way to the platform. */
export const LAST_MOMENT_MS = 60_000;
/** Each pass renews what ends sooner, so that nobody ever has to wait for a key. */
export const RENEW_BEFORE_MS = 10 * 60_000;

interface Deps {
  service: AccountService;
  here: SignInsHere;
  /** A sign-in came or went: restarts what uses it. */
  applied: (platform: AccountPlatform) => Promise<void>;
  /** Another key for the sign-in that is in use. */
  lent: (platform: AccountPlatform) => void;
  logFail: LogFail;
  now: () => number;
}

type Asked = Pick<Connection, 'id' | 'name'>;

interface Outcome {
  token: string | null;
  /** Another sign-in than before is in use. */
  isNew?: boolean;
  /** The service takes the connection back. */
  refusal?: string;
}

/** The keys of the platforms' first accounts, where the account lends them. */
export function createKeys({ service, here, applied, lent, logFail, now }: Deps) {
  const errors = new Map<AccountPlatform, string>();
  const asking = new Map<AccountPlatform, Promise<Outcome>>();

  const restart = (platform: AccountPlatform) =>
    applied(platform).catch(logFail(`account-sign-ins.apply ${platform}`));

  async function ask(platform: AccountPlatform, { id, name }: Asked): Promise<Outcome> {
    const isSame = watchTokens(() => here.record(platform));
    const isInUse = here.read(platform).inUse === id;
    const label = platformLabel(platform);
    try {
      const key = await service.lendKey(id);
      // The streamer signed in or out meanwhile, and that counts.
      if (!isSame()) return { token: null };
      here.borrow(platform, id, key, !isInUse);
      errors.delete(platform);
      if (!isInUse) {
        const who = key.name || key.login || name;
        console.log(`[account] ${label}: using ${who} from your Sendaro account`);
      }
      return { token: key.token, isNew: !isInUse };
    } catch (error) {
      if (!isSame()) return { token: null };
      const { message } = error as Error;
      errors.set(platform, message);
      if (isInUse && [404, 409].includes(statusOf(error))) return { token: null, refusal: message };
      console.warn(`[account] ${label}: couldn't get a key from your Sendaro account:`, message);
      return { token: null };
    }
  }

  /** One request at a time for each platform: whoever asks meanwhile gets the same key. */
  async function borrow(platform: AccountPlatform, connection: Asked): Promise<string | null> {
    const running = asking.get(platform);
    if (running) return (await running).token;
    const asked = ask(platform, connection).finally(() => asking.delete(platform));
    asking.set(platform, asked);
    const { token, isNew, refusal } = await asked;
    // Afterwards, since what restarts asks for the key.
    if (isNew) await restart(platform);
    else if (token) lent(platform);
    if (refusal) {
      await release(
        platform,
        `the account's ${platformLabel(platform)} connection can't be used (${refusal})`,
      );
    }
    return token;
  }

  /** Lets the account's connection go. */
  async function release(platform: AccountPlatform, why: string) {
    if (!here.read(platform).inUse) return;
    here.giveBack(platform);
    console.log(
      `[account] ${platformLabel(platform)}: stopped using your Sendaro account's connection (${why})`,
    );
    await restart(platform);
  }

  return {
    borrow,
    release,
    restart,
    errorOf: (platform: AccountPlatform) => errors.get(platform) ?? '',

    /** Null where the sign-in was made here. `force`: the platform has refused the key that is in use. */
    async tokenFor(platform: AccountPlatform, force = false): Promise<string | null> {
      const { inUse, token, expiresAt } = here.read(platform);
      if (!inUse) return null;
      if (!force && expiresAt - now() > LAST_MOMENT_MS) return token;
      const fresh = await borrow(platform, service.find(inUse) ?? { id: inUse, name: '' });
      if (fresh) return fresh;
      const left = here.read(platform);
      const isRefused = force && left.token === token;
      return left.expiresAt > now() && !isRefused ? left.token : null;
    },
  };
}
export type Keys = ReturnType<typeof createKeys>;
