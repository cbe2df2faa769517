import { platformLabel } from '#shared/platforms/list.ts';
import type { ChatMessage, ConnectionState, ConnectorCallbacks } from '#shared/records.ts';
import type { KickChat } from '../connectors/kick/index.ts';
import type { TwitchEvents } from '../connectors/twitchEvents/index.ts';
import type { YoutubeChat } from '../connectors/youtube/index.ts';
import { guard } from '../lib/guard.ts';
import type { ExtraAccountRow } from '../platforms/index.ts';

interface Deps extends Pick<ConnectorCallbacks, 'onChat' | 'onEvent'> {
  /** Each makes one more connector, which reads one more channel. */
  connectors: {
    twitch: TwitchEvents['create'];
    kick: () => Pick<KickChat, 'connect' | 'disconnect'>;
    youtube: () => Pick<YoutubeChat, 'connect' | 'disconnect'>;
  };
  /** The app's own Twitch client. */
  clientId: () => string;
  /** A key of this account that works now. */
  token: (id: string, force?: boolean) => Promise<string | null>;
  /** The service pauses the platform until the app is updated. */
  isPaused: (platform: string) => boolean;
}

interface Reading {
  connector: unknown;
  stop(): void;
}
interface Running extends Reading {
  row: ExtraAccountRow;
  /** How the connector does. It goes no further: pages show the state of the first account. */
  health: { state: ConnectionState; error: string };
}
type Callbacks = Pick<ConnectorCallbacks, 'onChat' | 'onEvent' | 'onStatus'>;

/** An account whose new key is refused too isn't asked about at every moment. */
const RENEW_EVERY_MS = 10 * 60_000;

const labelOf = ({ platform, name, id }: ExtraAccountRow) => `${platformLabel(platform)} ${name || id}`;
/** The first account's stream is the streamer's: that of another one begins and ends nothing. */
const isStreamEdge = (message: ChatMessage) =>
  message.kind === 'event' && ['stream_online', 'stream_offline'].includes(message.type);

/** Reads the chats and alerts of the streamer's further accounts, each with a connector of its own. */
export function createExtraChannels({ connectors, clientId, token, onChat, onEvent, isPaused }: Deps) {
  const running = new Map<string, Running>();
  const renewedAt = new Map<string, number>();
  let wanted: readonly ExtraAccountRow[] = [];

  /** A key can die before its time, and its reader then ends for good: with another key it starts anew. */
  async function renew(id: string) {
    const last = renewedAt.get(id);
    if (last !== undefined && performance.now() - last < RENEW_EVERY_MS) return;
    renewedAt.set(id, performance.now());
    if (await token(id, true)) set(wanted);
  }

  function callbacksOf(row: ExtraAccountRow, health: Running['health']): Callbacks {
    const stamp = { channelId: row.id, channelName: row.name || row.login };
    return {
      onChat(message) {
        if (!isStreamEdge(message)) onChat({ ...message, ...stamp });
      },
      onEvent(event) {
        if (!isStreamEdge(event)) onEvent({ ...event, ...stamp });
      },
      onStatus({ state, error }) {
        Object.assign(health, { state, error: error ?? '' });
        if (state === 'error') console.warn(`[channels] ${labelOf(row)}:`, error || 'error');
      },
    };
  }

  /** Null for a platform that has no further accounts. */
  function open(row: ExtraAccountRow, callbacks: Callbacks): Reading | null {
    const { id, login, name, accountId } = row;
    if (row.platform === 'twitch') {
      const events = connectors.twitch();
      const getToken = () => token(id);
      events.start({
        clientId: row.clientId || clientId(),
        userId: accountId,
        getToken,
        ...callbacks,
        onStatus(status) {
          callbacks.onStatus(status);
          if (status.state === 'needs_auth')
            void guard('channels', `renewing ${labelOf(row)}`, () => renew(id));
        },
      });
      return { connector: events, stop: events.close };
    }
    if (row.platform === 'kick') {
      const chat = connectors.kick();
      chat.connect(login || name, callbacks.onChat, callbacks.onStatus);
      return { connector: chat, stop: chat.disconnect };
    }
    if (row.platform === 'youtube') {
      const chat = connectors.youtube();
      const channel = accountId || id.replace(/^youtube-/, '');
      chat.connect({
        getAccessToken: options => token(id, options?.forceRefresh),
        getChannelId: () => channel || null,
        freeFirst: true,
        ...callbacks,
      });
      return { connector: chat, stop: chat.disconnect };
    }
    return null;
  }

  function start(row: ExtraAccountRow) {
    const health: Running['health'] = { state: 'connecting', error: '' };
    try {
      const reading = open(row, callbacksOf(row, health));
      if (!reading) return;
      running.set(row.id, { row, health, ...reading });
      console.log(`[channels] reading ${labelOf(row)} too`);
    } catch (error) {
      console.warn(`[channels] ${labelOf(row)} could not start:`, (error as Error).message);
    }
  }

  /** Those whose platform turned their key down have ended by themselves, and are started anew. */
  const isOver = ({ row, health }: Running, now: ReadonlyMap<string, ExtraAccountRow>) =>
    !now.has(row.id) || health.state === 'needs_auth';

  /** Starts and stops what differs from these rows. */
  function set(rows: readonly ExtraAccountRow[]) {
    wanted = rows;
    const now = new Map(rows.filter(row => !isPaused(row.platform)).map(row => [row.id, row]));
    for (const one of [...running.values()].filter(one => isOver(one, now))) {
      running.delete(one.row.id);
      guard('channels', `stopping ${labelOf(one.row)}`, one.stop);
      if (!now.has(one.row.id)) console.log(`[channels] stopped reading ${labelOf(one.row)}`);
    }
    for (const row of now.values()) if (!running.has(row.id)) start(row);
  }

  return {
    set,
    stopAll: () => set([]),
    /** After the service paused a platform, or lets it go on. */
    recheck: () => set(wanted),
    status: () =>
      Object.fromEntries(
        [...running.values()].map(({ row: { id, platform, name }, health }) => [
          id,
          { platform, name, ...health },
        ]),
      ),
    /** The account from which a message came; null for a platform's first one. */
    account: (channelId: string) => running.get(channelId)?.row ?? null,
    /** What follows its chat. */
    connector: (channelId: string) => running.get(channelId)?.connector ?? null,
    rows: (platform?: string) =>
      [...running.values()].map(({ row }) => row).filter(row => !platform || row.platform === platform),
  };
}
