import type { PusherError, PusherErrorKind } from '#shared/contract/relay.ts';

/** Before each retry; the last one repeats. */
const BACKOFF_S = [2, 5, 10, 20, 30];
const KEY_REJECT_LIMIT = 3;
/** Facebook hangs up again and again once it has closed a live video. */
const FACEBOOK_HANGUPS = 6;
const FACEBOOK_ENDED_MS = 3 * 60_000;

const OF_THE_INPUT: ReadonlySet<PusherErrorKind> = new Set(['input', 'input_ended']);
const HANGUPS: ReadonlySet<PusherErrorKind> = new Set(['dropped', 'tls']);

interface Circumstances {
  /** The platform was taking the stream. */
  live: boolean;
  /** It did so at some time. */
  wasLive: boolean;
  /** How long ago it dropped. */
  downMs: number;
}

/** Counts what failed, and says when trying on makes no sense. */
export function createTries(platform: string) {
  let attempt = 0;
  let keyRejects = 0;
  let startFails = 0;
  let hangups = 0;

  return {
    attempt: () => attempt,
    /** It has run well for a while. */
    recovered() {
      attempt = 0;
    },
    tookStream() {
      hangups = 0;
    },

    /** `refused`: it never took the stream, and that is no accident any more. Told once. */
    failed({ kind }: PusherError, { live, wasLive, downMs }: Circumstances) {
      const neverTook = !wasLive && !OF_THE_INPUT.has(kind);
      const refused = neverTook && ++startFails === 2;

      if (!live && wasLive) hangups = HANGUPS.has(kind) ? hangups + 1 : 0;
      const videoEnded =
        platform === 'facebook' && hangups >= FACEBOOK_HANGUPS && downMs >= FACEBOOK_ENDED_MS;

      // A hang-up may be the key too, so it doesn't break the row.
      if (kind === 'key_rejected') keyRejects++;
      else if (kind !== 'key_suspect') keyRejects = 0;

      const givesUp = videoEnded || keyRejects >= KEY_REJECT_LIMIT;
      const waitMs = BACKOFF_S[Math.min(attempt, BACKOFF_S.length - 1)]! * 1000;
      if (!givesUp) attempt++;
      return { refused, videoEnded, givesUp, waitMs };
    },
  };
}
