import { isDeepStrictEqual } from 'node:util';
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { ConnectionState, ConnectionStatus, ConnectorCallbacks } from '#shared/records.ts';
import { itemsOf, own, toNumber } from '#shared/settings/rules.ts';
import type { InstagramSession } from '#shared/settings/signIns.ts';
import { messageOf } from '../../lib/messageOf.ts';
import type { Heard } from '../../lib/savedSeen.ts';
import { keyOf, liveIdOf, recordOf } from './comments.ts';
import { InstagramRefusal, type InstagramSite } from './site.ts';

export interface Deps {
  site: InstagramSite;
  /** The comments that came already, also before the app was started. */
  heard: Pick<Heard, 'add'>;
  breadcrumb: (kind: string, payload?: Record<string, unknown>) => void;
  t: Translate;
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
  const { site, breadcrumb, t, onChat, onStatus, session, username, heard } = options;
  const channel = username || null;
  let stopped = false;
  let broadcastId = '';
  /** Instagram hasn't said that no live runs: one is interrupted, or there was no answer yet. */
  let mayGoOn = true;
  /** When the newest comment was written, as Instagram counts it. */
  let cursor = 0;
  let scans: NodeJS.Timeout | undefined;
  let polls: NodeJS.Timeout | undefined;
  let scanning = false;
  let polling = false;
  let told: ConnectionStatus | null = null;

  const note = (what: string, payload = {}) => breadcrumb(`instagram:${what}`, payload);
  function tell(state: ConnectionState, fields: Partial<ConnectionStatus> = {}) {
    const status = { platform: 'instagram', state, ...fields };
    if (isDeepStrictEqual(status, told)) return;
    told = status;
    onStatus(status);
  }
  const tellAll = () =>
    broadcastId
      ? tell('connected', { channel, broadcastId })
      : tell('waiting_for_live', { channel, live: mayGoOn ? undefined : false });

  function leaveBroadcast() {
    clearInterval(polls);
    broadcastId = '';
    cursor = 0;
  }

  function stop() {
    stopped = true;
    clearInterval(scans);
    leaveBroadcast();
  }

  function failed(what: string, error: unknown) {
    if (stopped) return;
    const answer = messageOf(error);
    note(`${what}:request-error`, { error: answer });
    // No answer is no refusal: the next try may have one.
    if (!(error instanceof InstagramRefusal)) return;
    if (error.wantsSignIn) {
      stop();
      return tell('error', { reason: 'access_denied', error: `login_required: ${answer}` });
    }
    // Comments still come.
    if (what === 'scan' && broadcastId) return;
    clearInterval(polls);
    const text = msg("Instagram doesn't show the app your live: “{answer}”. Sendaro tries again by itself.");
    tell('error', { error: t(text, { answer }), detail: answer });
  }

  async function poll() {
    if (polling) return;
    polling = true;
    const live = broadcastId;
    try {
      // A second earlier: others may have written within the same one.
      const answer = await site.comments(live, Math.max(0, cursor - 1));
      if (live !== broadcastId) return;
      for (const comment of itemsOf(own(answer, 'comments'))) {
        cursor = Math.max(cursor, toNumber(own(comment, 'created_at')) || 0);
        const key = keyOf(comment);
        const record = (!key || heard.add(key)) && recordOf(comment, username);
        if (record) onChat(record);
      }
      tellAll();
    } catch (error) {
      if (live === broadcastId) failed('comments', error);
    } finally {
      polling = false;
    }
  }

  function follow(id: string) {
    if (id !== broadcastId) {
      if (!id) note('broadcast:ended', { broadcastId });
      else if (broadcastId) note('broadcast:replaced', { from: broadcastId, to: id });
      leaveBroadcast();
      broadcastId = id;
      if (id) note('broadcast:found', { broadcastId: id });
      tellAll();
    } else if (!id) tellAll();
    clearInterval(polls);
    // Also after a refusal, which ended them.
    if (id) polls = setInterval(poll, POLL_MS);
  }

  async function scan() {
    if (scanning) return;
    scanning = true;
    try {
      const live = await site.live(session.dsUserId);
      if (stopped) return;
      mayGoOn = own(live, 'broadcast_status') === 'interrupted';
      follow(liveIdOf(live));
    } catch (error) {
      failed('scan', error);
    } finally {
      scanning = false;
    }
  }

  async function start() {
    tell('connecting', { channel });
    if (!session.dsUserId) return tell('needs_auth', { error: 'missing ds_user_id cookie' });
    scans = setInterval(scan, SCAN_MS);
    await scan();
    // Without an answer nobody is known to be live.
    if (!stopped && told?.state === 'connecting') tellAll();
  }
  void start();

  return { isOver: () => stopped, stop };
}
