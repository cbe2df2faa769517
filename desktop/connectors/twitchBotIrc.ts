import { cut, own, toText } from '#shared/settings/rules.ts';
import { createBackoff } from '../lib/backoff.ts';
import { guard } from '../lib/guard.ts';
import { askOutside } from '../lib/outside.ts';
import { type IrcSocket, openIrcSocket } from './ircSocket.ts';
import type { ServiceAddresses } from './serviceAddresses.ts';

const TIMES = { tokenRefreshMs: 3_600_000, reconnectMinMs: 2000, reconnectMaxMs: 60_000 };

interface Options {
  /** Of the service's relay, which lends out the bot's key. */
  relay: string;
  channelLogin: string;
  channelId: string;
  /** The streamer's own key, which proves whose channel it is. Asked each time, since a borrowed one goes stale. */
  getUserToken(): Promise<string | null | undefined> | string | null | undefined;
  /** Told once, until the key works again. */
  onUserTokenRejected?(): void;
  onUserTokenAccepted?(): void;
}

/** Nobody but the streamer can mend it, so that trying again is no use. */
class UserTokenRefused extends Error {}

async function borrowKey({ relay, channelId, getUserToken }: Options) {
  const userToken = await getUserToken();
  // It may be on its way: nobody has refused anything.
  if (!userToken) throw new Error('no Twitch login to ask the relay with');
  const address = `${relay.replace(/\/$/, '')}/bot/irc-token`;
  const { ok, status, text, body } = await askOutside(address, {
    method: 'POST',
    json: { channel: channelId, userToken },
  });
  if (!ok) {
    const said = `relay /bot/irc-token ${status}: ${cut(text, 160)}`;
    throw status === 401 && /bad user token/i.test(text) ? new UserTokenRefused(said) : new Error(said);
  }
  return { token: toText(own(body, 'token')), login: toText(own(body, 'login')), at: performance.now() };
}

/**
 * Keeps the service's shared bot in the streamer's chat, so that viewers find it in the list. It neither reads nor
 * writes there. Its key stays in memory.
 */
export function createTwitchBotIrc({
  addresses,
  times = TIMES,
}: {
  addresses: Pick<ServiceAddresses, 'twitchIrc'>;
  times?: typeof TIMES;
}) {
  const backoff = createBackoff({ base: times.reconnectMinMs, cap: times.reconnectMaxMs, spread: 0 });
  let options: Options | null = null;
  let bot: Awaited<ReturnType<typeof borrowKey>> | null = null;
  let refused = false;
  let socket: IrcSocket | null = null;
  let reconnect: NodeJS.Timeout | undefined;
  let hourly: NodeJS.Timeout | undefined;

  /** False when the bot isn't wanted any more. */
  async function fetchBot(mine: Options) {
    const borrowed = await borrowKey(mine);
    if (options !== mine) return false;
    refused = false;
    if (!borrowed.token || !borrowed.login) throw new Error('relay returned no token/login');
    bot = borrowed;
    guard('BOT-IRC', 'onUserTokenAccepted', () => mine.onUserTokenAccepted?.());
    return true;
  }

  function noteRefusal(error: Error, mine: Options) {
    if (!(error instanceof UserTokenRefused) || refused) return;
    refused = true;
    guard('BOT-IRC', 'onUserTokenRejected', () => mine.onUserTokenRejected?.());
  }

  function connectLater(mine: Options) {
    clearTimeout(reconnect);
    const delay = backoff.next();
    console.log(`[BOT-IRC] reconnect in ${delay} ms`);
    reconnect = setTimeout(() => connect(mine).catch(failed(mine, 'reconnect failed')), delay);
  }

  const failed = (mine: Options, step: string) => (error: Error) => {
    if (options !== mine) return;
    console.warn(`[BOT-IRC] ${step}: ${error.message}`);
    noteRefusal(error, mine);
    if (!(error instanceof UserTokenRefused)) connectLater(mine);
  };

  async function connect(mine: Options) {
    const isFresh = bot && performance.now() - bot.at < times.tokenRefreshMs;
    if (!isFresh && !(await fetchBot(mine))) return;
    const { token, login } = bot!;
    socket?.leave();
    const opened = openIrcSocket({
      address: addresses.twitchIrc,
      login: { nick: login, password: `oauth:${token}` },
      channel: mine.channelLogin,
      onOpen() {
        backoff.reset();
        console.log('[BOT-IRC] joined', mine.channelLogin, login);
      },
      onLine({ command, params }) {
        // Viewers can write these words too.
        if (command !== 'NOTICE' || !params.at(-1)?.includes('Login authentication failed')) return;
        bot = null;
        console.warn('[BOT-IRC] auth rejected: will refetch token');
        opened.close();
      },
      onError: ({ message }) => console.warn('[BOT-IRC] socket error:', message),
      onClose(code, reason) {
        console.log('[BOT-IRC] socket closed', code, cut(reason, 80));
        socket = null;
        connectLater(mine);
      },
    });
    socket = opened;
  }

  /** An open chat can't take a new key. */
  async function refresh(mine: Options) {
    try {
      if (!(await fetchBot(mine))) return;
      clearTimeout(reconnect);
      await connect(mine);
    } catch (error) {
      if (!socket) return failed(mine, 'token refresh failed')(error as Error);
      console.warn('[BOT-IRC] token refresh failed:', (error as Error).message);
      noteRefusal(error as Error, mine);
    }
  }

  function stop() {
    options = null;
    clearTimeout(reconnect);
    clearInterval(hourly);
    socket?.leave();
    socket = null;
    bot = null;
  }

  return {
    /** Stays out when it isn't told where to go. */
    start(next: Options) {
      stop();
      if (!next.relay || !next.channelLogin || !next.channelId) return;
      options = next;
      refused = false;
      backoff.reset();
      hourly = setInterval(refresh, times.tokenRefreshMs, next);
      connect(next).catch(failed(next, 'initial connect failed'));
    },
    stop,
  };
}
export type TwitchBotIrc = ReturnType<typeof createTwitchBotIrc>;
