import { WebSocket } from 'ws';
import type { ChatShareReason } from '#shared/contract/chatShare.ts';
import { createBackoff } from '../../lib/backoff.ts';
import { watchSilence } from '../../lib/silence.ts';

export const TIMES = {
  /** A relay that takes the connection and then says nothing. */
  handshakeMs: 15_000,
  firstRetryMs: 1000,
  longestRetryMs: 30_000,
  /** How often the relay is asked for a sign of life, and when its silence counts as a lost connection. */
  pingMs: 25_000,
  silenceMs: 35_000,
  /** For so long guests don't notice a drop. */
  graceMs: 15_000,
};

const WAITING_MAX = 60;
const OLDEST_MS = 2 * 60_000;
/** The room belongs to another key. */
const REFUSED = [4003, 1008];
const OK = 1000;

interface Item {
  json: string;
  at: number;
}

interface Deps {
  /** Holds the key to the room: it never stands in a log. */
  address: string;
  times: typeof TIMES;
}

/** One connection to a room of the relay worker, for as long as the streamer shares the chat. */
export function openUplink({ address, times }: Deps) {
  const retries = createBackoff({ base: times.firstRetryMs, cap: times.longestRetryMs });
  let socket: WebSocket | null = null;
  let waiting: Item[] = [];
  /** The relay may not have heard these: it drops what it gets twice. */
  let unanswered: Item[] = [];
  let error = '';
  let reason: ChatShareReason | null = null;
  let isRefused = false;
  let downSince = Date.now();
  let retry: NodeJS.Timeout | undefined;
  let grace: NodeJS.Timeout | undefined;
  let stopPings = () => {};

  const isOpen = () => socket?.readyState === WebSocket.OPEN;
  function keepNewest(items: Item[]) {
    const oldest = Date.now() - OLDEST_MS;
    return items.filter(({ at }) => at >= oldest).slice(-WAITING_MAX);
  }

  function send(json: string) {
    unanswered = [...unanswered, { json, at: Date.now() }].slice(-WAITING_MAX);
    // A dead connection is found by its silence.
    socket?.send(json, () => {});
  }

  function refuse(why: string) {
    isRefused = true;
    reason = 'key_rejected';
    error = why;
    waiting = [];
    unanswered = [];
    console.warn(`[chatshare] ${why}: sharing stops until there is a new link`);
  }

  function watch(current: WebSocket, onSilence: () => void) {
    let pingedAt = 0;
    const silence = watchSilence({
      askAfterMs: times.pingMs,
      ask() {
        pingedAt = Date.now();
        current.ping();
      },
      dropAfterMs: times.silenceMs,
      drop: onSilence,
    });
    current.on('pong', () => {
      silence.heard();
      unanswered = unanswered.filter(({ at }) => at > pingedAt);
    });
    stopPings = silence.stop;
  }

  function opened() {
    const seconds = Math.round((Date.now() - downSince) / 1000);
    const tries = retries.attempt();
    console.log(`[chatshare] uplink connected${tries ? ` after ${seconds} s and ${tries} tries` : ''}`);
    retries.reset();
    clearTimeout(grace);
    error = '';
    reason = null;
    downSince = 0;
    const late = keepNewest(waiting);
    waiting = [];
    for (const { json } of late) send(json);
  }

  function closed(code: number) {
    stopPings();
    socket = null;
    if (REFUSED.includes(code)) refuse('the relay refused the key');
    if (isRefused) return;
    if (downSince === 0) {
      downSince = Date.now();
      console.log(`[chatshare] uplink dropped (${code}${error && `, ${error}`})`);
      grace = setTimeout(() => {
        console.warn('[chatshare] guests see that the chat is offline');
      }, times.graceMs).unref();
    }
    waiting = keepNewest([...unanswered, ...waiting]);
    unanswered = [];
    retry = setTimeout(connect, retries.next()).unref();
  }

  function connect() {
    const current = new WebSocket(address, { handshakeTimeout: times.handshakeMs });
    socket = current;
    let why = '';
    let kind: ChatShareReason = 'offline';
    function drop(as: ChatShareReason, words: string) {
      why = words;
      kind = as;
      current.terminate();
    }
    current.on('open', () => {
      watch(current, () => drop('no_answer', 'the relay stopped answering'));
      opened();
    });
    current.on('error', problem => {
      why ||= problem.message;
    });
    current.on('unexpected-response', (_, { statusCode = 0 }) => {
      if (statusCode === 401 || statusCode === 403) refuse(`the relay refused the key (HTTP ${statusCode})`);
      drop('refused', `relay refused uplink (HTTP ${statusCode})`);
    });
    current.on('close', code => {
      if (socket !== current) return;
      if (why) [error, reason] = [why, isRefused ? reason : kind];
      closed(code);
    });
  }
  connect();

  return {
    send(frame: object) {
      const json = JSON.stringify(frame);
      if (isOpen()) send(json);
      else if (!isRefused) waiting = keepNewest([...waiting, { json, at: Date.now() }]);
    },
    isRefused: () => isRefused,
    status: () => ({ connected: isOpen(), error, reason, downMs: downSince ? Date.now() - downSince : 0 }),
    close() {
      clearTimeout(retry);
      clearTimeout(grace);
      stopPings();
      const last = socket;
      socket = null;
      last?.close(OK);
    },
  };
}
export type Uplink = ReturnType<typeof openUplink>;
