import { own } from '#shared/settings/rules.ts';
import type { CloudSignIn } from '#shared/settings/signIns.ts';
import { createBackoff } from '../../lib/backoff.ts';
import { guard } from '../../lib/guard.ts';
import { openOutside } from '../../lib/outside.ts';
import { pause } from '../../lib/pause.ts';
import { watchSilence } from '../../lib/silence.ts';
import { createEventReader } from './events.ts';
import type { CloudRequest } from './index.ts';

const NAME_MAX = 60;
const STATUS_MS = 15_000;
/** Of a service that has no such link yet. */
const NO_LINK_MS = 10 * 60_000;
const LONG_UP_MS = 60_000;
/** The service says something every half minute, be it nothing. */
const SILENCE_MS = 3 * 60_000;

/** What the service tells over the link, by the event's name. */
export interface LinkHandlers {
  /** The link is open. */
  open?(): unknown;
  /** It was open, and is no more. */
  close?(): unknown;
  ask?(question: unknown): unknown;
  'ws-open'?(page: unknown): unknown;
  'ws-close'?(page: unknown): unknown;
  /** Something that the account keeps for the app changed. */
  sync?(change: unknown): unknown;
  kofi?(tip: unknown): unknown;
  notice?(notice: unknown): unknown;
}
type Told = Exclude<keyof LinkHandlers, 'open' | 'close'>;
const TOLD: readonly string[] = ['ask', 'ws-open', 'ws-close', 'sync', 'kofi', 'notice'] satisfies Told[];

export interface PcLinkOptions {
  /** What this PC is doing, without anything private. */
  statusOf: () => object;
  /** The computer's name. */
  name: string;
  handlers: LinkHandlers;
  statusEveryMs?: number;
}

interface Deps {
  saved: () => CloudSignIn | null;
  /** The service no longer takes this token. */
  forget: (token: string) => void;
  forward: (request: CloudRequest) => Promise<{ status: number; body: unknown }>;
}

/**
 * One request to the service that stays open while the app is signed in: it shows this PC on the website, and the
 * service tells its events down there.
 */
export function createPcLink({ saved, forget, forward }: Deps) {
  let options: PcLinkOptions | null = null;
  let run: AbortController | null = null;
  /** The status that the service has; empty while it has none. */
  let sent = '';
  let pushesNotices = false;

  async function sendStatus({ statusOf }: PcLinkOptions) {
    const status = guard('cloud', 'reading the status of this PC', statusOf);
    const text = JSON.stringify(status);
    if (!status || text === sent) return;
    sent = text;
    const answer = await forward({ method: 'POST', path: '/api/pc/status', body: { status } });
    const isTaken = answer.status >= 200 && answer.status < 300;
    // Too soon after the last one: the next look sends it again.
    if (sent === text && (!isTaken || own(answer.body, 'dropped') === true)) sent = '';
    if (!isTaken && answer.status !== 429) {
      console.warn(`[cloud] the service didn't take this PC's status (${answer.status})`);
    }
  }

  function tell(handlers: LinkHandlers, name: string, data: unknown) {
    if (!TOLD.includes(name) || !data) return;
    // None waits for another one.
    queueMicrotask(
      () => void guard('cloud', `what the service tells ("${name}")`, () => handlers[name as Told]?.(data)),
    );
  }

  /** Reads until the link ends. Answers false when this PC was signed out on the website. */
  async function read(body: ReadableStream<Uint8Array>, { handlers }: PcLinkOptions, heard: () => void) {
    const decoder = new TextDecoder();
    const eventsIn = createEventReader();
    for await (const chunk of body) {
      heard();
      for (const { name, data } of eventsIn(decoder.decode(chunk, { stream: true }))) {
        if (name === 'signed-out') return false;
        tell(handlers, name, data);
      }
    }
    return true;
  }

  /** One turn: opens the link and reads it to its end. Answers how long to wait at least, or null for no more turns. */
  async function hold(now: CloudSignIn, options: PcLinkOptions, stopped: AbortSignal) {
    const turn = new AbortController();
    const signal = AbortSignal.any([stopped, turn.signal]);
    const name = options.name.slice(0, NAME_MAX);
    const response = await openOutside(
      `${now.url}/api/pc/link${name && `?name=${encodeURIComponent(name)}`}`,
      {
        headers: { authorization: `Bearer ${now.token}`, accept: 'text/event-stream' },
        timeoutMs: Number.POSITIVE_INFINITY,
        signal,
      },
    );
    const { status, ok, body } = response;
    if (!ok || !body) {
      await body?.cancel();
      if (status === 401) {
        console.warn("[cloud] the service no longer accepts this PC's sign-in");
        forget(now.token);
        return null;
      }
      if (status === 404) return NO_LINK_MS;
      throw new Error(`the service answered ${status}`);
    }

    pushesNotices = response.headers.get('x-sendaro-notices') === 'yes';
    sent = '';
    const look = () => void sendStatus(options);
    look();
    const timer = setInterval(look, options.statusEveryMs ?? STATUS_MS).unref();
    const silence = watchSilence({
      dropAfterMs: SILENCE_MS,
      drop: () => turn.abort(new Error('the service went quiet')),
    });
    guard('cloud', 'catching up', () => options.handlers.open?.());
    try {
      if (await read(body, options, silence.heard)) return 0;
      console.log('[cloud] this PC was signed out on the website');
      forget(now.token);
      return null;
    } finally {
      silence.stop();
      clearInterval(timer);
      turn.abort();
      guard('cloud', 'closing', () => options.handlers.close?.());
    }
  }

  async function holdOn(options: PcLinkOptions, stopped: AbortSignal) {
    const backoff = createBackoff({ base: 3000, cap: 60_000, spread: 0 });
    for (let now = saved(); now?.token && !stopped.aborted; now = saved()) {
      const began = Date.now();
      let waitMs = backoff.next();
      let why = 'the service closed it';
      try {
        const least = await hold(now, options, stopped);
        // A sign-in that was made meanwhile has a run of its own.
        if (least === null) return;
        waitMs = Math.max(waitMs, least);
      } catch (error) {
        why = (error as Error).message;
      }
      if (stopped.aborted) return;
      const upMs = Date.now() - began;
      if (upMs > LONG_UP_MS) backoff.reset();
      const seconds = Math.round(upMs / 1000);
      console.log(`[cloud] link down after ${seconds} s (${why.slice(0, 200)}), again in ${waitMs / 1000} s`);
      await pause(waitMs, stopped);
    }
  }

  function stop() {
    run?.abort();
    run = null;
    pushesNotices = false;
  }

  /** Also whenever a link that looks open may be dead. */
  function restart() {
    stop();
    if (!options || !saved()?.token) return;
    run = new AbortController();
    void guard('cloud', 'the link to the service', () => holdOn(options!, run!.signal));
  }

  return {
    start(given: PcLinkOptions) {
      options = given;
      restart();
    },
    restart,
    stop,
    /** The service tells of the stream's troubles over the link. */
    pushesNotices: () => pushesNotices,
  };
}
