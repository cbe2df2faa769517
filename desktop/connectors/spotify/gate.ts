import type { TranslateCount } from '#shared/platforms/capabilities.ts';
import { own, toText } from '#shared/settings/rules.ts';
import { createEvents } from '../../lib/events.ts';
import { type AskOutside, askOutside, type OutsideAnswer } from '../../lib/outside.ts';
import { createTimers } from '../../lib/timers.ts';
import type { ServiceAddresses } from '../serviceAddresses.ts';

const SECOND = 1000;
const MINUTE = 60 * SECOND;
const USUAL_WAIT_S = 60;
/** A week. Timers end at once when they are to wait for a month. */
const LONGEST_WAIT_S = 7 * 24 * 3600;

/** Spotify said no, or would: `status` alone tells why. 0 means that nobody is signed in. */
export class SpotifyRefusal extends Error {
  readonly status: number;

  constructor(message: string, status: number) {
    super(message);
    this.status = status;
  }
}

export const refusalStatus = (error: unknown) => (error instanceof SpotifyRefusal ? error.status : null);

export interface GateDeps {
  addresses: Pick<ServiceAddresses, 'spotifyApi'>;
  /** Null while nobody is signed in. */
  getToken: () => Promise<string | null>;
  tp: TranslateCount;
  askOutside?: AskOutside;
}

export type AskSpotify = (
  method: 'GET' | 'POST',
  path: `/${string}`,
  query?: Record<string, string>,
) => Promise<unknown>;

/** "GET /search": an app that somebody made for themselves has an allowance for each (December 2026). */
export type Kind = `${'GET' | 'POST'} /${string}`;
const ALL = 'all';

/**
 * The way of every request. All copies of the app share one quota: once Spotify asks to wait, nothing is sent until
 * the wait is over. Where only an allowance is used up, the other kinds of request go on.
 */
export function createSpotifyGate({ addresses, getToken, tp, askOutside: send = askOutside }: GateDeps) {
  const events = createEvents<{ limit: [until: number | null] }>('spotify');
  const timers = createTimers();
  const closed = new Map<string, number>();

  function rateLimit(...kinds: Kind[]) {
    const until = Math.max(...[ALL, ...kinds].map(kind => closed.get(kind) ?? 0));
    return until > Date.now() ? { until } : null;
  }

  function refusal(until: number) {
    const minutes = Math.max(1, Math.ceil((until - Date.now()) / MINUTE));
    const sentence = tp(
      minutes,
      'Spotify is limiting requests right now; it asked to wait about {count} more minute.',
      'Spotify is limiting requests right now; it asked to wait about {count} more minutes.',
    );
    return new SpotifyRefusal(sentence, 429);
  }

  function announce(what: string) {
    const until = closed.get(what) ?? 0;
    events.emit('limit', until);
    timers.after(Math.max(SECOND, until - Date.now() + 500), () => {
      if ((closed.get(what) ?? 0) > Date.now()) return announce(what);
      console.log(`[spotify] rate limit over (${what}): Spotify requests resume`);
      events.emit('limit', null);
    });
  }

  function close(kind: Kind, { headers, body }: OutsideAnswer) {
    const isSpent = [own(body, 'error'), body].some(part => own(part, 'reason') === 'QUOTA_EXCEEDED');
    const what = isSpent ? kind : ALL;
    const asked = Number(headers.get('retry-after'));
    const seconds = Math.min(asked > 0 ? asked : USUAL_WAIT_S, LONGEST_WAIT_S);
    const before = closed.get(what) ?? 0;
    const until = Math.max(before, Date.now() + seconds * SECOND);
    closed.set(what, until);
    if (before <= Date.now()) {
      const end = new Date(until).toLocaleTimeString();
      console.log(`[spotify] rate limited (${what}): Spotify asked to wait ${seconds} s, until ${end}`);
      announce(what);
    }
    return refusal(until);
  }

  const ask: AskSpotify = async (method, path, query = {}) => {
    const kind: Kind = `${method} /${path.slice(1).replace(/^tracks\/.+/, 'tracks')}`;
    const limit = rateLimit(kind);
    if (limit) throw refusal(limit.until);
    const token = await getToken();
    if (!token) throw new SpotifyRefusal('Not authorized', 0);
    const search = new URLSearchParams(query);
    const address = `${addresses.spotifyApi}${path}${search.size > 0 ? `?${search}` : ''}`;
    const answer = await send(address, {
      method,
      headers: { authorization: `Bearer ${token}`, 'content-type': 'application/json' },
    });
    if (answer.status === 429) throw close(kind, answer);
    if (answer.ok) return answer.body;
    const why = toText(own(own(answer.body, 'error'), 'message'));
    throw new SpotifyRefusal(why || `Spotify ${method} ${path} failed (${answer.status})`, answer.status);
  };

  return {
    ask,
    /** Until when nothing, or not all of these kinds, may be asked; null while Spotify answers. */
    rateLimit,
    /** Hears when a wait begins, and null once it is over. */
    onRateLimitChange: (listener: (until: number | null) => void) => events.on('limit', listener),
    stop: timers.stop,
  };
}
export type SpotifyGate = ReturnType<typeof createSpotifyGate>;
