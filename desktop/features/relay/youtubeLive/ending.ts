import { quotaResetAt } from '../../../connectors/youtubeUsage/index.ts';
import { messageOf } from '../../../lib/messageOf.ts';
import { type YoutubeCalls, YoutubeTrouble } from './calls.ts';
import type { Made } from './ownBroadcasts.ts';

const MINUTE_MS = 60_000;
/** Each try that YouTube refuses costs units of the day. */
const REFUSED_MAX_MS = 60 * MINUTE_MS;
const USED_MS = 5 * MINUTE_MS;
/** So many tries later, the streamer has to see to it. */
const TOLD_AFTER = 3;

interface Deps {
  made: Made;
  connect: () => Promise<YoutubeCalls | null>;
  /** The streamer has to end it; null: none any more. */
  tell(title: string | null): void;
}

const say = (id: string, what: string) => console.log(`[relay] YouTube broadcast ${id}${what}`);

/** Ends what this app made on YouTube once the stream is over, and tries until that is done. */
export function createEnding({ made, connect, tell }: Deps) {
  /** Those of an earlier run of the app, too. */
  const due = new Set(made.ids());
  let [tries, nextAt] = [0, 0];
  /** The stream ended a moment ago, and YouTube may not have noticed. */
  let isFresh = false;

  function done(id: string, what: string) {
    due.delete(id);
    made.forget(id);
    say(id, what);
  }

  async function end(youtube: YoutubeCalls, id: string) {
    const lifeCycle = await youtube.lifeCycleOf(id).catch(() => 'live');
    if (['', 'complete', 'revoked'].includes(lifeCycle)) return done(id, ' is over');
    if (['live', 'liveStarting', 'testing'].includes(lifeCycle)) {
      await youtube.turn(id, 'complete');
      return done(id, ': ended');
    }
    due.delete(id);
    if (made.isOld(id)) made.forget(id);
    say(id, ': never went live, kept for the next stream');
  }

  return {
    /** Of a stream that is over; none while one runs, which may have gone on in an older broadcast. */
    set(ids: readonly string[]) {
      due.clear();
      for (const id of ids) due.add(id);
      [tries, nextAt, isFresh] = [0, 0, true];
      tell(null);
    },
    isDue: () => due.size > 0 && Date.now() >= nextAt,
    async run() {
      const youtube = await connect();
      let [isRefused, isUsedUp] = [false, false];
      // Another program, or the cloud, may stream there by now.
      const isUsed = !isFresh && (await youtube?.receivingKeys().catch(() => []))?.length;
      isFresh = false;
      if (isUsed) {
        nextAt = Date.now() + USED_MS;
        return;
      }
      await Promise.all(
        [...due].map(async id => {
          try {
            if (!youtube) throw new Error('no YouTube sign-in');
            await end(youtube, id);
          } catch (error) {
            say(id, ` didn't end: ${messageOf(error)}`);
            isRefused ||= error instanceof YoutubeTrouble;
            isUsedUp ||= error instanceof YoutubeTrouble && error.isQuota;
          }
        }),
      );
      if (due.size === 0) {
        tries = 0;
        return tell(null);
      }
      tries += 1;
      const wait = isRefused ? Math.min(REFUSED_MAX_MS, MINUTE_MS * 2 ** (tries - 1)) : MINUTE_MS;
      nextAt = isUsedUp ? quotaResetAt(Date.now()) : Date.now() + wait;
      const lasting = [...due].find(id => !made.hasAutoStop(id));
      if (lasting && (isUsedUp || tries >= TOLD_AFTER)) tell(made.titleOf(lasting));
    },
  };
}
