import { AsyncLocalStorage } from 'node:async_hooks';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { itemsOf, own, toText } from '#shared/settings/rules.ts';
import type { TwitchAuth } from '../../connectors/twitchAuth.ts';
import { guard } from '../../lib/guard.ts';
import type { Store } from '../../store/index.ts';

/** One of the streamer's further Twitch channels, with a key that works now. */
export interface TwitchAccount {
  /** Of the saved connection. */
  id: string;
  name: string;
  token: string;
  /** The Twitch user id. */
  accountId: string;
  clientId?: string;
  login?: string;
}

export interface ActionDeps {
  store: Pick<Store, 'twitchAuth'>;
  auth: Pick<TwitchAuth, 'helix' | 'sendChatMessage'>;
  /** Of the first channel's key. */
  clientId: () => string;
  /** The other channels that are switched on. */
  others?: () => Promise<readonly TwitchAccount[]>;
  t: Translate;
}

interface Call {
  /** The query names under which the acting channel's own id is sent. */
  me?: readonly string[];
  query?: Record<string, string>;
  json?: object;
  /** What is said where Twitch gives no reason. */
  failure: string | ((status: number) => string);
  /** Statuses that Twitch explains badly. */
  words?: Partial<Record<number, string>>;
}

/** Twitch was asked and said no. */
export class TwitchRefusal extends Error {
  readonly status: number;
  readonly body: unknown;

  constructor(message: string, status: number, body: unknown) {
    super(message);
    this.status = status;
    this.body = body;
  }
}

/** What one channel answered to something that was done on all of them. */
type OthersAnswer<T> =
  { account: TwitchAccount; value: T } | { account: TwitchAccount; value?: undefined; error: string };

export const failuresOf = (answers: readonly OthersAnswer<unknown>[]) =>
  answers.flatMap(answer => ('error' in answer ? [{ name: answer.account.name, error: answer.error }] : []));

/** Says as which of the streamer's channels a call acts, through everything that it awaits. */
export function createActing({ store, auth, clientId, others = async () => [] }: ActionDeps) {
  const context = new AsyncLocalStorage<TwitchAccount | null>();

  function ensureAuth() {
    const account = context.getStore();
    if (account) {
      const { token, accountId, login = '' } = account;
      return { token, userId: String(accountId), login, clientId: account.clientId || clientId() };
    }
    const { tokens, user } = store.twitchAuth;
    if (!tokens?.access_token || !user?.user_id) {
      throw Object.assign(new Error('Twitch not connected'), { code: 'no_auth' });
    }
    return {
      token: tokens.access_token,
      userId: user.user_id,
      login: user.login,
      clientId: clientId(),
    };
  }

  /** One request as the acting channel, such as "GET /streams". Answers Twitch's entries. */
  async function call(route: string, { me = [], query, json, failure, words }: Call): Promise<unknown[]> {
    const acting = ensureAuth();
    const [method, path] = route.split(' ');
    const search = new URLSearchParams({
      ...Object.fromEntries(me.map(name => [name, acting.userId])),
      ...query,
    });
    const address = search.size > 0 ? `${path}?${search}` : path!;
    const { status, body } = await auth.helix(acting.clientId, acting.token, address, { method, json });
    if (status >= 200 && status < 300) return itemsOf(own(body, 'data'));
    const fallback = typeof failure === 'string' ? `${failure} (HTTP ${status})` : failure(status);
    throw new TwitchRefusal(words?.[status] ?? (toText(own(body, 'message')) || fallback), status, body);
  }

  const asChannel = <T>(account: TwitchAccount | null, run: () => T): T => context.run(account, run);

  const otherChannels = async () => (await guard('twitch', 'list of the other channels', others)) ?? [];

  return {
    ensureAuth,
    call,
    asChannel,
    otherChannels,

    /** Does the same on every other channel at once. What is done for one of them never spreads further. */
    async onOthers<T>(what: string, run: () => Promise<T>): Promise<OthersAnswer<T>[]> {
      if (context.getStore()) return [];
      const accounts = await otherChannels();
      return Promise.all(
        accounts.map(async account => {
          try {
            return { account, value: await asChannel(account, run) };
          } catch (error) {
            const { message } = error as Error;
            console.warn('[twitch]', what, 'on', `${account.name}:`, message);
            return { account, error: message };
          }
        }),
      );
    },
  };
}
export type Acting = ReturnType<typeof createActing>;
