import { setTimeout as wait } from 'node:timers/promises';
import { WebSocket } from 'ws';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { ConnectionStatus, ConnectorCallbacks } from '#shared/records.ts';
import { isText, own, toNumber, toText } from '#shared/settings/rules.ts';
import { createBackoff } from '../../lib/backoff.ts';
import { guard, orElse } from '../../lib/guard.ts';
import { createSeen } from '../../lib/seen.ts';
import { watchSilence } from '../../lib/silence.ts';
import type { Wake } from '../../platforms/index.ts';
import type { ServiceAddresses } from '../serviceAddresses.ts';
import type { Helix } from '../twitchAuth.ts';
import { createLookups, createMemory, type Lookups } from './lookups.ts';
import { createNotifications, type Notifications } from './notifications.ts';
import { createPatience } from './patience.ts';
import { type Ask, type Missing, type Refusal, removeStale, subscribe } from './subscriptions.ts';
import type { Times } from './times.ts';

const SEEN_MAX = 500;
const RECONNECT_CAP_MS = 60_000;

export interface EventSubConfig extends ConnectorCallbacks {
  /** The client that the keys are made for. */
  clientId: string;
  /** The channel's Twitch user id. */
  userId: string;
  /** Asked before each request. Nothing while there is no working key for a moment. */
  getToken(): Promise<string | null | undefined> | string | null | undefined;
}

export interface Deps {
  addresses: Pick<ServiceAddresses, 'twitchEventSub'>;
  helix: Helix;
  onWake: Wake['onWake'];
  t: Translate;
}

/** One channel from its start to its close: whatever belongs to an earlier one leaves nothing behind. */
interface Run {
  config: EventSubConfig;
  ask: Ask;
  lookups: Lookups;
  notifications: Notifications;
}

const isSocketAddress = (address: unknown): address is string =>
  isText(address) && /^wss?:\/\/[^#]+$/.test(address) && URL.canParse(address);

/** One channel's chat and events over Twitch's event socket. */
export function createConnection({ addresses, helix, onWake, t }: Deps, name: string, times: Times) {
  const seen = createSeen(SEEN_MAX);
  const sessions = new Set<string>();
  const backoff = createBackoff({
    base: times.reconnectMs,
    cap: RECONNECT_CAP_MS,
    floor: times.reconnectMs,
  });
  let run: Run | null = null;
  let memory = createMemory('');
  /** The socket that owns the session. All others only deliver what was on its way. */
  let current: WebSocket | null = null;
  let reconnect: NodeJS.Timeout | undefined;
  let forgetWake = () => {};

  function report({ config }: Run, status: Omit<ConnectionStatus, 'platform'>) {
    guard('twitch-events', 'onStatus', () => config.onStatus({ platform: 'twitch_events', ...status }));
  }

  /** `error`: why it never came about. */
  function reconnectLater(mine: Run, error?: string) {
    clearTimeout(reconnect);
    const delayMs = backoff.next();
    const attempt = backoff.attempt();
    report(mine, { state: 'reconnecting', delayMs, attempt, error });
    console.log(`[TWITCH-EVENTS] reconnect in ${delayMs} ms (attempt ${attempt})`);
    reconnect = setTimeout(() => open(mine), delayMs);
  }

  /** A new session, or one that moves here from its old socket with all that it subscribed to. */
  function open(mine: Run, moved?: { to: string; from: WebSocket }) {
    const socket = new WebSocket(moved?.to ?? addresses.twitchEventSub, {
      handshakeTimeout: times.welcomeMs,
    });
    current = socket;
    const isCurrent = () => socket === current;
    const closeOld = () => moved?.from.close();
    const grace = moved && setTimeout(closeOld, times.graceMs).unref();
    /** All that was asked for is subscribed to. */
    let isWhole = moved !== undefined;
    let hasOpened = false;
    let why: string | undefined;

    const silence = watchSilence({
      dropAfterMs: times.welcomeMs,
      tickMs: times.tickMs,
      drop(quietMs) {
        if (!isCurrent()) return;
        const [quiet, limit] = [quietMs, silence.limit()].map(ms => Math.round(ms / 1000));
        console.warn(`[TWITCH-EVENTS] no message for ${quiet} s (limit ${limit} s): reconnecting`);
        socket.terminate();
      },
    });

    function ready() {
      backoff.reset();
      report(mine, { state: 'connected' });
    }

    const subscribeTo = (sessionId: string, rows?: Missing) =>
      subscribe({ ...mine, rows, userId: mine.config.userId, sessionId, wanted: isCurrent, t });

    function refused({ state, error, half }: Refusal) {
      if (state === 'needs_auth') close();
      report(mine, { state, error });
      // Twitch itself ends a session that reads nothing, but never one that reads a part.
      if (half) socket.terminate();
    }

    /** Asks again for what Twitch had no answer for. */
    async function complete(sessionId: string, missing: Missing) {
      for (let rows = missing; rows.length > 0; ) {
        await wait(times.missingMs, undefined, { ref: false });
        if (!isCurrent()) return;
        const outcome = await subscribeTo(sessionId, rows);
        if (!isCurrent()) return;
        if (outcome.state === 'needs_auth') return refused(outcome);
        if (outcome.state === 'connected') rows = outcome.missing;
      }
      isWhole = true;
    }

    async function settle(sessionId: string) {
      const outcome = await subscribeTo(sessionId);
      if (!isCurrent()) return;
      if (outcome.state !== 'connected') return refused(outcome);
      ready();
      void complete(sessionId, outcome.missing);
      const { ask, config, lookups, notifications } = mine;
      await guard('twitch-events', 'asking for missed votes', async () => {
        const { votes } = memory;
        await votes.catchUp(ask, config.userId, notifications.passOnNotification);
        if (config.onPoll) await votes.find(ask, config.userId, notifications.passOnNotification);
      });
      if (!isCurrent()) return;
      const isDead = (id: string) => sessions.has(id) && id !== sessionId;
      await guard('twitch-events', 'cleanupOrphanSubs', () => removeStale(ask, isDead));
      if (isCurrent()) await guard('twitch-events', 'loadBadges', lookups.loadBadges);
    }

    function welcome(session: unknown) {
      const seconds = toNumber(own(session, 'keepalive_timeout_seconds'));
      if (seconds > 0) silence.allow(seconds * 1000 + Math.max(times.marginMs, seconds * 500));
      // Also of one that has moved: it gets a new one.
      const id = toText(own(session, 'id'));
      sessions.add(id);
      if (moved) {
        ready();
        closeOld();
      } else settle(id);
    }

    function move(session: unknown) {
      const to = own(session, 'reconnect_url');
      // Half a table of subscriptions would stay half.
      if (isWhole && isSocketAddress(to)) open(mine, { to, from: socket });
      else socket.terminate();
    }

    socket.on('open', () => {
      hasOpened = true;
      if (isCurrent()) report(mine, { state: 'connecting' });
    });
    socket.on('message', data => {
      const frame: unknown = orElse(null, () => JSON.parse(String(data)));
      const metadata = own(frame, 'metadata');
      const payload = own(frame, 'payload');
      const type = own(metadata, 'message_type');
      if (type === 'notification') {
        const id = toText(own(metadata, 'message_id'));
        const event = own(payload, 'event');
        if (!id || seen.add(id)) {
          mine.notifications.passOnNotification(toText(own(own(payload, 'subscription'), 'type')), event);
        }
      }
      if (!isCurrent()) return;
      silence.heard();
      if (type === 'session_welcome') welcome(own(payload, 'session'));
      if (type === 'session_reconnect') move(own(payload, 'session'));
      if (type === 'revocation') {
        report(mine, { state: 'error', error: 'subscription revoked' });
        // Chat would stay silent while the connection lives on. Asking anew brings it back, or tells why not.
        socket.terminate();
      }
    });
    socket.on('error', ({ message }) => {
      if (!hasOpened) why = message;
      if (isCurrent()) report(mine, { state: 'error', error: message });
    });
    socket.on('close', () => {
      silence.stop();
      clearTimeout(grace);
      closeOld();
      if (!isCurrent()) return;
      // What it was still waiting for must not say that it is connected.
      current = null;
      reconnectLater(mine, why);
    });
  }

  function close() {
    clearTimeout(reconnect);
    forgetWake();
    run?.notifications.end();
    run = null;
    const socket = current;
    current = null;
    socket?.close();
    backoff.reset();
  }

  /** At once, with the old socket open until the new one is on its way. */
  function reconnectNow() {
    if (!run) return;
    clearTimeout(reconnect);
    backoff.reset();
    const old = current;
    open(run);
    old?.terminate();
  }

  return {
    start(config: EventSubConfig) {
      close();
      forgetWake = onWake(name, reconnectNow);
      const ask: Ask = async (path, options) => {
        const token = await config.getToken();
        if (!token) throw new Error('no Twitch sign-in right now');
        return helix(config.clientId, token, path, options);
      };
      if (memory.channelId !== config.userId) memory = createMemory(config.userId);
      const patience = createPatience(times.lineMs);
      const lookups = createLookups({ ask, memory, patience, times });
      run = {
        config,
        ask,
        lookups,
        notifications: createNotifications({ config, lookups, votes: memory.votes, patience }),
      };
      open(run);
    },
    /** Ends it without a word. */
    close,
    reconnectNow,
  };
}
export type Connection = ReturnType<typeof createConnection>;
