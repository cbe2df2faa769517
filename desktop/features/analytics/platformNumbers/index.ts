/*
 * Puts the readers of Twitch, YouTube and Kick behind one object. They share a single store of
 * kept answers, so clearing it affects all three. Each can be called by itself, or all at once,
 * where failures and time-outs are turned into answers instead of errors.
 */
import { plainError } from '#shared/plainError/index.ts';
import { inTime } from '../../../lib/inTime.ts';
import { messageOf } from '../../../lib/messageOf.ts';
import { createKept, KEPT_MS } from './kept.ts';
import { createKickNumbers } from './kick.ts';
import { createTwitchNumbers } from './twitch.ts';
import { createYoutubeNumbers } from './youtube.ts';

/**
 * Counts for each platform separately; as they are asked side by side, the whole wait is about
 * this long too, not three times as long.
 */
const PATIENCE_MS = 12_000;

interface Deps {
  twitch: Omit<Parameters<typeof createTwitchNumbers>[0], 'kept'>;
  youtube: Omit<Parameters<typeof createYoutubeNumbers>[0], 'kept'>;
  kick: Omit<Parameters<typeof createKickNumbers>[0], 'kept'>;
}

/** A platform that fails or hangs costs only its own numbers. */
const orFailure = <T>(platform: string, reading: Promise<T>) =>
  inTime(PATIENCE_MS, reading, 'the request timed out').catch((error: unknown) => ({
    ok: false as const,
    error: plainError(error, { platform }) ?? messageOf(error),
  }));

/** What only the platforms know: followers, subscribers, views. */
export function createPlatformNumbers({ twitch, youtube, kick }: Deps) {
  const kept = createKept();
  const readers = {
    twitch: createTwitchNumbers({ kept, ...twitch }),
    youtube: createYoutubeNumbers({ kept, ...youtube }),
    kick: createKickNumbers({ kept, ...kick }),
  };

  return {
    ...readers,
    async all(force: boolean) {
      // No reading can reject here, since orFailure turns errors into values; otherwise one
      // failure would discard the other two answers.
      const [ofTwitch, ofYoutube, ofKick] = await Promise.all([
        orFailure('Twitch', readers.twitch(force)),
        orFailure('YouTube', readers.youtube(force)),
        orFailure('Kick', readers.kick(force)),
      ]);
      // Failed and unconnected platforms have no `fetchedAt`. They are left out, and if no time
      // remains the oldest is given as 0.
      const times = [ofTwitch, ofYoutube, ofKick].flatMap(one => ('fetchedAt' in one ? [one.fetchedAt] : []));
      return {
        twitch: ofTwitch,
        youtube: ofYoutube,
        kick: ofKick,
        fetchedAt: Date.now(),
        oldestFetchedAt: times.length > 0 ? Math.min(...times) : 0,
        cacheTtlMs: KEPT_MS,
      };
    },
    clearCache: kept.clear,
  };
}
export type PlatformNumbers = ReturnType<typeof createPlatformNumbers>;
