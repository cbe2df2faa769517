/*
 * Keeps a read-only connection to one Twitch channel's chat and turns its IRC lines into chat
 * lines for a callback. The current `reading` holds the channel and its callbacks, and passes
 * through open, the socket's close and openLater until disconnect clears it. One backoff is shared
 * by all attempts; it starts over on a welcome from the server, a wake or a disconnect.
 */
import type { ChatLine, ConnectionStatus, ConnectorCallbacks, Role } from '#shared/records.ts';
import { type IrcSocket, openIrcSocket } from '../connectors/ircSocket.ts';
import type { ServiceAddresses } from '../connectors/serviceAddresses.ts';
import { createBackoff } from '../lib/backoff.ts';
import { guard } from '../lib/guard.ts';
import { type IrcLine, twitchAction, twitchBadges, type Wake } from '../platforms/index.ts';

const TIMES = { reconnectMs: 1000, reconnectMaxMs: 60_000 };

interface Deps {
  addresses: Pick<ServiceAddresses, 'twitchIrc'>;
  onWake: Wake['onWake'];
  times?: typeof TIMES;
}

interface Reading {
  channel: string;
  onMessage: ConnectorCallbacks['onChat'];
  onStatus: ConnectorCallbacks['onStatus'];
}

/**
 * The highest role wins, so the order of the checks matters: a VIP who also subscribes is 'vip'. A
 * lead moderator is recognised by the badge, since the mod tag can be 0 there.
 */
function roleOf({ badges, mod, subscriber }: IrcLine['tags']): Role | null {
  const sets = twitchBadges(badges).map(({ id }) => id);
  if (sets.includes('broadcaster')) return 'broadcaster';
  if (mod === '1' || sets.includes('lead_moderator')) return 'mod';
  if (sets.includes('vip')) return 'vip';
  return subscriber === '1' ? 'sub' : null;
}

/** Twitch also notes things, such as a watch streak, with the viewer's words behind the channel. */
const isLine = ({ command, params }: IrcLine) =>
  command === 'PRIVMSG' || (command === 'USERNOTICE' && params.length > 1);

function lineOf({ tags, nick, params }: IrcLine): ChatLine {
  const rewardId = tags['custom-reward-id'] ?? '';
  const source = tags['source-room-id'];
  return {
    user: tags['display-name'] || tags.login || nick || 'anon',
    platform: 'twitch',
    role: roleOf(tags),
    text: twitchAction(params.at(-1)).text,
    rewardId,
    isRedemptionEcho: rewardId !== '',
    ...(source && source !== tags['room-id'] && { sourceChannelId: source }),
    timestamp: Date.now(),
  };
}

/** Reads any Twitch channel's chat without a sign-in: its lines, and nothing else. */
export function createAnonymousTwitchChat({ addresses, onWake, times = TIMES }: Deps) {
  const backoff = createBackoff({
    base: times.reconnectMs,
    cap: times.reconnectMaxMs,
    floor: times.reconnectMs,
  });
  let reading: Reading | null = null;
  let socket: IrcSocket | null = null;
  let reconnect: NodeJS.Timeout | undefined;
  let forgetWake = () => {};

  const report = ({ onStatus }: Pick<Reading, 'onStatus'>, status: Omit<ConnectionStatus, 'platform'>) =>
    guard('TWITCH-CHAT', 'onStatus', () => onStatus({ platform: 'twitch', ...status }));

  function openLater(mine: Reading) {
    const delayMs = backoff.next();
    const attempt = backoff.attempt();
    report(mine, { state: 'reconnecting', delayMs, attempt });
    console.log(`[TWITCH-CHAT] reconnect in ${delayMs} ms (attempt ${attempt})`);
    // The timer hands `mine` on to open, so the retry keeps the same channel and callbacks.
    reconnect = setTimeout(open, delayMs, mine);
  }

  // Clears a waiting retry and leaves the old socket first, because reconnectNow may call this
  // while either still exists. `joined` and `failure` belong to this one attempt.
  function open(mine: Reading) {
    const { channel, onMessage } = mine;
    let joined = false;
    let failure = '';
    clearTimeout(reconnect);
    socket?.leave();
    report(mine, { state: 'connecting', channel });
    socket = openIrcSocket({
      address: addresses.twitchIrc,
      // Twitch lets anybody read under such a name.
      login: { nick: `justinfan${Math.floor(10_000 + Math.random() * 90_000)}` },
      channel,
      onLine(line) {
        if (isLine(line)) guard('TWITCH-CHAT', 'onMessage', () => onMessage(lineOf(line)));
        // 001 is the IRC server's welcome: from here on the attempt counts as connected, and the
        // next wait starts from the base again.
        if (line.command !== '001') return;
        joined = true;
        backoff.reset();
        report(mine, { state: 'connected', channel });
      },
      onError({ message }) {
        failure = message;
      },
      onClose(_, reason) {
        // A close after the welcome is a lost connection; one before it is a failed attempt, where
        // the socket's error tells more than the close reason. Both lead to another try.
        if (joined) report(mine, { state: 'disconnected', reason: reason || failure });
        else report(mine, { state: 'error', error: failure || reason });
        openLater(mine);
      },
    });
  }

  function disconnect() {
    clearTimeout(reconnect);
    forgetWake();
    socket?.leave();
    socket = null;
    reading = null;
    backoff.reset();
  }

  // Wakes and callers skip the remaining wait this way. After disconnect there is no reading, so
  // nothing opens.
  function reconnectNow() {
    if (!reading) return;
    backoff.reset();
    open(reading);
  }

  return {
    connect(channel: string, onMessage: Reading['onMessage'], onStatus: Reading['onStatus']) {
      // For the channel already being read, the callbacks of the first call stay in use and the
      // new ones are dropped.
      if (channel && channel === reading?.channel) return;
      disconnect();
      if (!channel) {
        // disconnect has already cleared `reading`, so idle goes to the callback just passed in.
        report({ onStatus }, { state: 'idle' });
        return;
      }
      forgetWake = onWake('twitch chat', reconnectNow);
      reading = { channel, onMessage, onStatus };
      open(reading);
    },
    disconnect,
    reconnectNow,
  };
}
