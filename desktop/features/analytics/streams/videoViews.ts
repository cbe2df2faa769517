import type { StreamSession } from '#shared/contract/streamAnalytics.ts';
import { own, toNumber, toText } from '#shared/settings/rules.ts';
import type { HelixResult } from '../../../connectors/twitchAuth.ts';
import { type Calls, createCalls, entriesOf } from '../calls.ts';
import type { SessionBook } from './savedStreams.ts';

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
export const POLL_MS = 15 * MINUTE_MS;
/** Twitch's first numbers of a fresh video are far too low. */
const FIRST_POLL_MS = 6 * HOUR_MS;
const STABLE_MS = 30 * MINUTE_MS;
const GIVE_UP_MS = 24 * HOUR_MS;
/** The app may have heard of the stream later than Twitch. */
const EARLY_MS = 10 * MINUTE_MS;
/** A timer is never exact. */
const GRACE_MS = 1000;

interface Deps {
  book: Pick<SessionBook, 'all' | 'update'>;
  /** With the streamer's sign-in. Fails when Twitch can't be reached. */
  askTwitch: (path: string) => Promise<HelixResult>;
  /** The signed-in channel's; empty while nobody is signed in. */
  userId: () => string;
  /** The stream's last word on its views; there may be none. */
  onSettled: (session: StreamSession) => void;
}

/** Follows the view count of each Twitch stream's video until it stands still. */
export function createVideoViews({ book, askTwitch, userId, onSettled }: Deps) {
  let running: Promise<{ polled: number; settled: number }> | null = null;

  const videos = async (calls: Calls, query: Record<string, string>) =>
    entriesOf(await calls.ask(() => askTwitch(`/videos?${new URLSearchParams(query)}`)));

  /** The first one that Twitch made while the stream ran: it may have joined late. */
  async function lookupVodForSession(calls: Calls, { startedAt, endedAt }: StreamSession) {
    if (!userId()) return null;
    const found = await videos(calls, { user_id: userId(), first: '10', type: 'archive' });
    const [first] = found
      .map(video => ({ id: toText(own(video, 'id')), at: Date.parse(toText(own(video, 'created_at'))) }))
      .filter(({ at }) => at > startedAt - EARLY_MS && at < Math.max(endedAt, startedAt + EARLY_MS))
      .sort((a, b) => a.at - b.at);
    return first?.id || null;
  }

  /** What is new of it after this look; nothing while Twitch tells nothing. */
  async function look(calls: Calls, session: StreamSession, now: number): Promise<Partial<StreamSession>> {
    const vodId = session.vodId ?? (await lookupVodForSession(calls, session));
    if (!vodId) return {};
    const [video] = await videos(calls, { id: vodId });
    if (!video) return { vodId };
    const count = toNumber(own(video, 'view_count')) || 0;
    if (count !== session.lastSeenViewCount) return { vodId, lastSeenViewCount: count, stableSinceAt: now };
    const isStable = now - session.stableSinceAt >= STABLE_MS;
    return isStable ? { vodId, vodFinalState: 'settled', finalViewCount: count } : { vodId };
  }

  const giveUp = ({ vodId, lastSeenViewCount }: StreamSession): Partial<StreamSession> => ({
    vodFinalState: vodId ? 'settled' : 'no_vod',
    finalViewCount: lastSeenViewCount,
  });

  async function run() {
    const now = Date.now();
    const counts = { polled: 0, settled: 0 };
    const settle = (session: StreamSession, news: Partial<StreamSession>) => {
      book.update(session.id, news);
      if (!news.vodFinalState) return;
      counts.settled++;
      onSettled({ ...session, ...news });
    };
    for (const session of book.all()) {
      if (session.vodFinalState !== 'pending' || !session.endedAt) continue;
      const age = now - session.endedAt;
      if (session.platform !== 'twitch') book.update(session.id, { vodFinalState: 'no_vod' });
      else if (age >= FIRST_POLL_MS && now - session.lastVodPollAt >= POLL_MS - GRACE_MS) {
        counts.polled++;
        book.update(session.id, { lastVodPollAt: now });
        const calls = createCalls();
        const news = await look(calls, session, now);
        // The app may have been closed since the stream. Where Twitch can't be reached, its last word is still to come.
        const isLast = age > GIVE_UP_MS && calls.areComplete();
        settle(session, isLast ? { ...news, ...giveUp({ ...session, ...news }) } : news);
      }
    }
    return counts;
  }

  return {
    pollVodSettlement() {
      running ??= run().finally(() => {
        running = null;
      });
      return running;
    },
  };
}
