import type { Translate } from '#shared/platforms/capabilities.ts';
import type { ChatMessage, ConnectionStatus } from '#shared/records.ts';
import { createBackoff } from '../../lib/backoff.ts';
import { createTikTokLiveClient, type LiveClientOptions, type TikTokLiveClient } from './client.ts';
import { describeRefusal, isNoSuchAccount, isOffline } from './failures.ts';
import { describeCatalog } from './giftCatalog.ts';
import { createJoinWaits } from './joinWaits.ts';
import { watchRoomLive } from './roomWatch.ts';
import { SigningError } from './signing.ts';

/** While the streamer is away, which may be all day, the log hears of the first try and of every 30th. */
const QUIET_TRIES = 30;

interface Channel {
  /** Lower case, without the "@". */
  username: string;
  signApiKey: string;
  onChat: (message: ChatMessage) => void;
  onStatus: (status: ConnectionStatus) => void;
}
type ConnectOptions = Omit<Channel, 'username' | 'signApiKey'> & { signApiKey?: string };

interface Deps extends Pick<LiveClientOptions, 'addresses' | 'gifts' | 'onMessage'> {
  /** Another channel, or the same one from scratch. */
  onFresh: () => void;
  /** Another try at the same channel. */
  onAttempt: () => void;
  onStreamEnd: () => void;
  /** Of the live that was joined. */
  onTitle: (title: string) => void;
  t: Translate;
}

/** Keeps one LIVE connected: joins, notices its end, and returns to it with growing waits. */
export function createConnection(deps: Deps) {
  const { addresses, gifts, onMessage, onFresh, onAttempt, onStreamEnd, onTitle, t } = deps;
  // TikTok throttles whoever returns within a second, which costs more chat than the wait.
  const looks = createBackoff({ base: 5000, factor: 1.6, cap: 60_000, floor: 5000 });
  const joins = createJoinWaits();
  let channel: Channel | null = null;
  /** Stays after a failed join, until the next try replaces it. */
  let client: TikTokLiveClient | null = null;
  let primaryLive = false;
  let retry: NodeJS.Timeout | undefined;
  /** Since the last join. */
  let tries = 0;
  let stopWatch = () => {};
  /** The last reason that the log heard of. */
  let told = '';
  let status: Omit<ConnectionStatus, 'platform'> = { state: 'idle' };

  /** Its chat may be away for long while the live goes on. */
  function tell() {
    const shown = client?.isShown() && { live: true, channel: channel?.username };
    channel?.onStatus({ platform: 'tiktok', ...status, ...shown });
  }
  function report(next: typeof status) {
    status = next;
    tell();
  }

  const reportOffline = (name: string) =>
    report({
      state: 'error',
      reason: 'offline',
      error: t("@{name} isn't live on TikTok right now.", { name }),
    });

  function down() {
    primaryLive = false;
    stopWatch();
  }

  function scheduleReconnect(delay: number, offline = false) {
    clearTimeout(retry);
    tries++;
    if (!offline) console.log(`[tiktok] reconnecting in ${delay}ms (attempt ${tries})`);
    else if (tries === 1 || tries % QUIET_TRIES === 0) {
      const often = `checking about every ${Math.round(delay / 1000)}s (try ${tries})`;
      console.log(`[tiktok] @${channel?.username} isn't live on TikTok: ${often}`);
    }
    retry = setTimeout(attemptConnect, delay);
  }
  function beginAnew() {
    looks.reset();
    tries = 0;
  }

  function noteReason({ message }: Error) {
    if (message !== told) console.warn(`[tiktok] couldn't join @${channel?.username}:`, message);
    told = message;
  }

  function follow(live: TikTokLiveClient, name: string) {
    stopWatch();
    stopWatch = watchRoomLive({
      isLive: live.isLive,
      onLook: () => primaryLive || tell(),
      onOver: () => endLive(name),
    });
  }

  function fail(error: Error, tried: TikTokLiveClient, { username, signApiKey }: Channel) {
    down();
    if (tried.isShown()) follow(tried, username);
    if (!isOffline(error)) noteReason(error);
    if (isNoSuchAccount(error)) {
      const text = t('TikTok has no account called @{name}. Check the spelling.', { name: username });
      return report({ state: 'error', reason: 'not_found', error: text });
    }
    if (error.cause instanceof SigningError) {
      const { text, values, final } = describeRefusal(error.cause, signApiKey !== '');
      const detail = error.message;
      report({ state: 'error', reason: final ? 'sign_key' : null, error: t(text, values), detail });
      return final ? undefined : scheduleReconnect(joins.next(error.cause.refusal.waitMs));
    }
    const offline = isOffline(error);
    if (offline) reportOffline(username);
    else report({ state: 'error', error: error.message });
    const waits = offline || !tried.room() ? looks : joins;
    scheduleReconnect(waits.next(), offline);
  }

  function endLive(name: string) {
    console.log(`[tiktok] @${name}: TikTok says the live has ended; waiting for the next one`);
    client?.leave();
    client = null;
    down();
    onStreamEnd();
    // Nothing but another key brings the next live's chat.
    if (status.reason === 'sign_key') return tell();
    reportOffline(name);
    beginAnew();
    scheduleReconnect(looks.next(), true);
  }

  function settle(joined: TikTokLiveClient, name: string) {
    beginAnew();
    told = '';
    primaryLive = true;
    follow(joined, name);
    const [catalog, sample] = describeCatalog(gifts());
    console.log(`[tiktok] connected to @${name}: ${catalog}`);
    if (sample) console.log('[tiktok]', sample);
    report({ state: 'connected', channel: name });
    onTitle(joined.room()?.title ?? '');
  }

  async function attemptConnect() {
    if (!channel) return;
    clearTimeout(retry);
    const { username, signApiKey } = channel;
    onAttempt();
    report({ state: 'connecting', channel: username });

    let next: TikTokLiveClient;
    let dropped = false;
    const isCurrent = () => client === next;
    try {
      next = createTikTokLiveClient({
        addresses,
        username,
        signApiKey,
        gifts,
        t,
        onFound: tell,
        onMessage: message => isCurrent() && onMessage(message),
        onDrop() {
          if (!isCurrent()) return;
          dropped = true;
          primaryLive = false;
          follow(next, username);
          report({ state: 'disconnected' });
          scheduleReconnect(joins.next());
        },
      });
    } catch (error) {
      const text = t('Invalid TikTok username: {error}', { error: (error as Error).message });
      return report({ state: 'error', reason: 'not_found', error: text });
    }
    client?.leave();
    client = next;
    down();

    let failure: Error | null = null;
    try {
      await next.join();
    } catch (error) {
      next.quit();
      failure = error as Error;
    }
    // Another try has taken over, or the drop has already set one.
    if (!isCurrent() || dropped) return;
    if (failure) fail(failure, next, channel);
    else settle(next, username);
  }

  function disconnect() {
    clearTimeout(retry);
    client?.leave();
    client = null;
    channel = null;
    told = '';
    down();
    beginAnew();
    joins.reset();
  }

  return {
    /** Ends with the first try. Its outcome, like every later one, is a status. */
    async connect(name: string, { signApiKey = '', ...callbacks }: ConnectOptions) {
      const username = name.trim().replace(/^@/, '').toLowerCase();
      if (client && channel?.username === username && channel.signApiKey === signApiKey) return;
      disconnect();
      if (!username) return callbacks.onStatus({ platform: 'tiktok', state: 'idle' });
      onFresh();
      channel = { username, signApiKey, ...callbacks };
      await attemptConnect();
    },
    disconnect,
    /** After sleep the socket is dead, even one that looks open. */
    async reconnectNow() {
      beginAnew();
      await attemptConnect();
    },
    channel: () => channel,
    client: () => client,
    isLive: () => primaryLive,
  };
}
