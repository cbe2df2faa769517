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
  path: string,
  query?: Record<string, string>,
) => Promise<unknown>;

/**
 * The way of every request. All copies of the app share one quota: once Spotify asks to wait, nothing is sent until
 * the wait is over.
 */
export function createSpotifyGate({ addresses, getToken, tp, askOutside: send = askOutside }: GateDeps) {
  const events = createEvents<{ limit: [until: number | null] }>('spotify');
  const timers = createTimers();
  let closedUntil = 0;

  const rateLimit = () => (closedUntil > Date.now() ? { until: closedUntil } : null);

  function refusal() {
    const minutes = Math.max(1, Math.ceil((closedUntil - Date.now()) / MINUTE));
    const sentence = tp(
      minutes,
      'Spotify is limiting requests right now; it asked to wait about {count} more minute.',
      'Spotify is limiting requests right now; it asked to wait about {count} more minutes.',
    );
    return new SpotifyRefusal(sentence, 429);
  }

  function announce() {
    events.emit('limit', closedUntil);
    timers.after(Math.max(SECOND, closedUntil - Date.now() + 500), () => {
      if (rateLimit()) return announce();
      console.log('[spotify] rate limit over: Spotify requests resume');
      events.emit('limit', null);
    });
  }

  function close({ headers }: OutsideAnswer) {
    const asked = Number(headers.get('retry-after'));
    const seconds = Math.min(asked > 0 ? asked : USUAL_WAIT_S, LONGEST_WAIT_S);
    const wasOpen = !rateLimit();
    closedUntil = Math.max(closedUntil, Date.now() + seconds * SECOND);
    if (!wasOpen) return;
    const end = new Date(closedUntil).toLocaleTimeString();
    console.log(`[spotify] rate limited: Spotify asked to wait ${seconds} s, until ${end}`);
    announce();
  }

  const ask: AskSpotify = async (method, path, query = {}) => {
    if (rateLimit()) throw refusal();
    const token = await getToken();
    if (!token) throw new SpotifyRefusal('Not authorized', 0);
    const search = new URLSearchParams(query);
    const address = `${addresses.spotifyApi}${path}${search.size > 0 ? `?${search}` : ''}`;
    const answer = await send(address, {
      method,
      headers: { authorization: `Bearer ${token}`, 'content-type': 'application/json' },
    });
    if (answer.status === 429) {
      close(answer);
      throw refusal();
    }
    if (answer.ok) return answer.body;
    const why = toText(own(own(answer.body, 'error'), 'message'));
    throw new SpotifyRefusal(why || `Spotify ${method} ${path} failed (${answer.status})`, answer.status);
  };

  return {
    ask,
    /** Until when nothing may be asked; null while Spotify answers. */
    rateLimit,
    /** Hears when a wait begins, and null once it is over. */
    onRateLimitChange: (listener: (until: number | null) => void) => events.on('limit', listener),
    stop: timers.stop,
  };
}
export type SpotifyGate = ReturnType<typeof createSpotifyGate>;
