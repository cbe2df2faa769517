import type { ConnectionState, ConnectionStatus, ConnectorCallbacks } from '#shared/records.ts';
import { itemsOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import type { InstagramSession } from '#shared/settings/signIns.ts';
import { createBackoff } from '../../lib/backoff.ts';
import type { Heard } from '../../lib/heard.ts';
import { messageOf } from '../../lib/messageOf.ts';
import { createTimers } from '../../lib/timers.ts';
import type { InstagramClient, Realtime } from '../instagramAuth/index.ts';
import { commentsIn, keyOf, liveIdOf, recordOf } from './comments.ts';

export type BuildClient = (session: InstagramSession) => Promise<InstagramClient>;

export interface Deps {
  buildClient: BuildClient;
  /** The comments that came already, over either road, also before the app was started. */
  heard: Pick<Heard, 'add'>;
  breadcrumb: (kind: string, payload?: Record<string, unknown>) => void;
}

interface Options extends Deps, Pick<ConnectorCallbacks, 'onChat' | 'onStatus'> {
  session: InstagramSession;
  /** In lower case; empty while it isn't known. */
  username: string;
}

const SCAN_MS = 30_000;
const POLL_MS = 2000;

/** Follows the lives of one account until it is stopped. */
export function followAccount(options: Options) {
  const { buildClient, breadcrumb, onChat, onStatus, session, username, heard } = options;
  const timers = createTimers();
  const backoff = createBackoff({ base: 5000, factor: 1.6, cap: 60_000, floor: 5000 });
  const stats = { chat: 0, join: 0, decodeErrors: 0 };
  /** Null before it is built, and once this connection is over. */
  let client: InstagramClient | null = null;
  let stopped = false;
  let broadcastId = '';
  /** When the newest comment that polling brought was written, as Instagram counts it. */
  let cursor = 0;
  let realtime: Realtime | null = null;
  let scans: NodeJS.Timeout | undefined;
  let polls: NodeJS.Timeout | undefined;
  let scanning = false;
  let polling = false;

  const note = (what: string, payload = {}) => breadcrumb(`instagram:${what}`, payload);
  const tell = (state: ConnectionState, fields: Partial<ConnectionStatus> = {}) =>
    onStatus({ platform: 'instagram', state, ...fields });
  const channel = username || null;

  function passOnComment(comment: unknown) {
    const key = keyOf(comment);
    if (key && !heard.add(key)) return;
    const record = recordOf(comment, username);
    if (!record) return;
    stats[record.kind === 'event' ? 'join' : 'chat']++;
    onChat(record);
  }

  /** Comments as they are written. Without it they come by polling alone, a moment later. */
  function subscribe() {
    if (!client || realtime) return;
    const live = broadcastId;
    const mine = client.listen(live, {
      onMessages(messages) {
        try {
          // Who joined without a word is told by polling only.
          for (const comment of commentsIn(messages))
            if (toText(own(comment, 'text'))) passOnComment(comment);
        } catch (error) {
          stats.decodeErrors++;
          note('realtime:decode-error', { error: messageOf(error) });
        }
      },
      onError: error => note('realtime:error', { error: messageOf(error) }),
      onClose() {
        note('realtime:closed', { broadcastId: live });
        if (realtime === mine) realtime = null;
      },
    });
    realtime = mine;
    mine.ready.then(
      () => note('realtime:connected', { broadcastId: live }),
      error => {
        note('realtime:connect-error', { error: messageOf(error) });
        mine.close();
        if (realtime === mine) realtime = null;
      },
    );
  }

  async function poll() {
    if (!client || polling) return;
    polling = true;
    const live = broadcastId;
    // A second earlier: others may have written within the same one.
    const answer = await client.comments(live, Math.max(0, cursor - 1)).catch(() => null);
    polling = false;
    if (live !== broadcastId) return;
    for (const comment of itemsOf(own(answer, 'comments'))) {
      cursor = Math.max(cursor, toNumber(own(comment, 'created_at')) || 0);
      passOnComment(comment);
    }
  }

  function leaveBroadcast() {
    clearInterval(polls);
    realtime?.close();
    realtime = null;
    broadcastId = '';
    cursor = 0;
  }

  function follow(id: string) {
    if (id === broadcastId) {
      // The channel may have closed since.
      if (id) subscribe();
      return;
    }
    const before = broadcastId;
    leaveBroadcast();
    if (!id) {
      note('broadcast:ended', { broadcastId: before });
      return tell('waiting_for_live', { channel });
    }
    if (before) note('broadcast:replaced', { from: before, to: id });
    note('broadcast:found', { broadcastId: id });
    broadcastId = id;
    tell('connected', { channel, broadcastId: id });
    subscribe();
    polls = setInterval(poll, POLL_MS);
  }

  function stop() {
    stopped = true;
    client = null;
    timers.stop();
    clearInterval(scans);
    leaveBroadcast();
  }

  async function scan() {
    if (!client || scanning) return;
    scanning = true;
    try {
      const story = await client.story(session.dsUserId);
      if (!stopped) follow(liveIdOf(story));
    } catch (error) {
      note('scan:request-error', { error: messageOf(error) });
      if (own(error, 'statusCode') === 403 && !stopped) {
        stop();
        tell('error', {
          reason: 'access_denied',
          error: `HTTP 403: ${messageOf(error) || 'Instagram refused'}`,
        });
      }
    } finally {
      scanning = false;
    }
  }

  async function start() {
    tell('connecting', { channel });
    if (!session.dsUserId) return tell('needs_auth', { error: 'missing ds_user_id cookie' });
    try {
      const built = await buildClient(session);
      if (stopped) return;
      client = built;
    } catch (error) {
      if (stopped) return;
      const reason = `build client failed: ${messageOf(error)}`;
      const attempt = backoff.attempt();
      const delayMs = backoff.next();
      note('buildClient:error', { error: messageOf(error) });
      note('reconnect:scheduled', { delayMs, attempt, reason });
      timers.after(delayMs, start);
      return tell('reconnecting', { delayMs, reason });
    }
    await scan();
    if (stopped) return;
    scans = setInterval(scan, SCAN_MS);
    if (!broadcastId) tell('waiting_for_live', { channel });
  }
  void start();

  return {
    isOver: () => stopped,
    stats: () => ({
      ...stats,
      username: channel,
      broadcastId: broadcastId || null,
      connected: client !== null,
    }),
    stop,
  };
}
