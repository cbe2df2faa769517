import type { TipFeedError, TipFeedState, TipFeedStatus } from '#shared/contract/tips.ts';
import { asNumber, toText } from '#shared/settings/rules.ts';
import { createBackoff } from '../../lib/backoff.ts';
import { guard } from '../../lib/guard.ts';
import { createSeen } from '../../lib/seen.ts';

export const TIMES = {
  /** The waits before another try; the last one repeats. */
  retriesMs: [2000, 5000, 10_000, 30_000, 60_000],
  /** How often a service is asked for a sign of life, and when its silence counts as a lost connection. */
  pingMs: 25_000,
  silenceMs: 85_000,
  /** A service that hangs up sooner didn't like the token. */
  quickDropMs: 5000,
  /** A service that sends a token away for so long isn't just being restarted. */
  sentAwayMs: 15 * 60_000,
};

const SEEN_MAX = 200;

/** Each value as the service sent it. */
export interface Tip {
  user: unknown;
  amount: unknown;
  currency: unknown;
  message: unknown;
  /** The streamer tried it out at the service. */
  isTest?: unknown;
}

/** 0 for what is no number. */
export const amountOf = asNumber(0, 1e12, 0);

/** What a service's own code tells of its connection. */
export interface Feed {
  joined(): void;
  /** One that the service sends again has the same id. */
  tip(id: unknown, tip: Tip): void;
  /** When its token runs out, in milliseconds since the epoch; 0 for never. */
  expires(at: number): void;
  /** Later, and longer each time. `answer`: what the service said. */
  retry(error: TipFeedError, answer?: string): void;
  /** The same where it hung up at once on a token that has worked: it restarts, or the token was taken back. */
  sentAway(error: TipFeedError): void;
  /** Only another token helps. */
  refuse(error: TipFeedError): void;
  /** At once: the service asked for it. */
  reopen(): void;
  noteError(error: Error): void;
}

/** Takes up one token. Each call of the answer opens a connection with it, and answers what ends that one. */
export type Dial = (options: {
  address: string;
  token: string;
  /** The service has let the token in before. */
  hasWorked: boolean;
  feed: Feed;
  times: typeof TIMES;
}) => () => () => void;

interface Deps {
  name: string;
  address: string;
  dial: Dial;
  /** It has kept the token for more than a moment. */
  onLetIn: () => void;
  onTip: (tip: Tip) => void;
  /** It stands otherwise than before. */
  onChange: () => void;
  times: typeof TIMES;
}

/** One service's tips over its live socket, for as long as the streamer wants them. */
export function createFeed({ name, address, dial, onLetIn, onTip, onChange, times }: Deps) {
  const seen = createSeen(SEEN_MAX);
  const retries = createBackoff({ steps: times.retriesMs, spread: 0 });
  let status: TipFeedStatus = {
    state: 'off',
    error: '',
    answer: '',
    lastTipAt: 0,
    lastTip: null,
    expiresAt: 0,
  };
  let token = '';
  let open = () => () => {};
  let leave = () => {};
  let waiting: NodeJS.Timeout | undefined;
  let lasting: NodeJS.Timeout | undefined;
  let joinedAt = Number.POSITIVE_INFINITY;
  /** Since when the service has done nothing else with a token that had worked. */
  let sentAwaySince = Number.POSITIVE_INFINITY;
  /** The connection that ends now was more than a moment. */
  const hasLasted = () => performance.now() - joinedAt > times.quickDropMs;
  const isDoubted = () => performance.now() - sentAwaySince > times.sentAwayMs;

  function end(state: TipFeedState, error: TipFeedError | '' = '', answer = '') {
    clearTimeout(waiting);
    clearTimeout(lasting);
    leave();
    leave = () => {};
    status = { ...status, state, error, answer };
    guard('tips', `the state of ${name}`, onChange);
  }

  function connected() {
    status = { ...status, state: 'connected', error: '', answer: '' };
    guard('tips', `the state of ${name}`, onChange);
    console.log(`[tips] ${name}: connected`);
  }

  function start() {
    if (hasLasted()) sentAwaySince = Number.POSITIVE_INFINITY;
    end('connecting', isDoubted() ? 'bad_token' : '');
    try {
      leave = open();
    } catch (error) {
      feed.noteError(error as Error);
      feed.retry('cant_reach');
    }
  }

  function again(error: TipFeedError, answer?: string) {
    // One that lets everybody in and sends them away at once is asked ever more seldom.
    if (hasLasted()) retries.reset();
    joinedAt = Number.POSITIVE_INFINITY;
    const waitMs = retries.next();
    end('retrying', error, answer);
    console.log(`[tips] ${name}: not connected (${error}), next try in ${waitMs / 1000} s`);
    waiting = setTimeout(start, waitMs);
  }

  const feed: Feed = {
    joined() {
      joinedAt = performance.now();
      lasting = setTimeout(onLetIn, times.quickDropMs);
      if (!isDoubted()) return connected();
      // Each time before, it was let in as well.
      waiting = setTimeout(() => {
        sentAwaySince = Number.POSITIVE_INFINITY;
        connected();
      }, times.quickDropMs);
    },
    tip(id, tip) {
      const key = toText(id);
      if (key && !seen.add(key)) return;
      const lastTip = {
        user: toText(tip.user),
        amount: amountOf(tip.amount),
        currency: toText(tip.currency),
      };
      status = { ...status, lastTipAt: Date.now(), lastTip };
      guard('tips', `a tip of ${name}`, () => onTip(tip));
    },
    expires(at) {
      status = { ...status, expiresAt: at };
    },
    retry(error, answer) {
      sentAwaySince = Number.POSITIVE_INFINITY;
      again(error, answer);
    },
    sentAway(error) {
      sentAwaySince = Math.min(sentAwaySince, performance.now());
      again(isDoubted() ? 'bad_token' : error);
    },
    refuse(error) {
      end('bad_token', error);
      console.warn(`[tips] ${name}: stopped (${error})`);
    },
    reopen: start,
    // Messages quote the address, and with it the token.
    noteError(error: NodeJS.ErrnoException) {
      console.warn(`[tips] ${name}: connection failed (${error.code ?? error.name})`);
    },
  };

  return {
    status: () => status,
    /** One that came another way: the service may have sent it here as well, or is about to. */
    take: feed.tip,
    /** The same token changes nothing unless it was typed again, an empty one ends the feed. */
    follow(wanted: string, { isTyped = false, hasWorked = false } = {}) {
      if (wanted === token && !isTyped) return;
      token = wanted;
      status = { ...status, expiresAt: 0 };
      if (!token) return end('off');
      retries.reset();
      sentAwaySince = Number.POSITIVE_INFINITY;
      open = dial({ address, token, hasWorked, feed, times });
      start();
    },
    /** After sleep the connection is dead, even where it still looks open. */
    wake() {
      if (status.state !== 'off' && status.state !== 'bad_token') start();
    },
  };
}
