/*
 * Words the notices about a finished stream: that it ended, what Twitch finally counted, and
 * whether its summary was written. They all pass through `tell`, which adds the link to the
 * session and a key of its own for each kind. The first two compare the stream's end with the
 * present; when too much time has passed they name the day and come without a popup.
 */
import type { StreamSession } from '#shared/contract/streamAnalytics.ts';
import type { Translate, TranslateCount } from '#shared/platforms/capabilities.ts';
import { cut } from '#shared/settings/rules.ts';
import { dayOf } from '#shared/written.ts';
import type { NoticeRequest, Notifications } from '../../../notices/notifications.ts';

const ONCE_A_DAY_MS = 24 * 3_600_000;
const MINUTE_MS = 60_000;
/** Told later than that, it is no news any more. */
const NEWS_MS = 60 * MINUTE_MS;

interface Deps {
  notifications: Pick<Notifications, 'add'>;
  t: Translate;
  tp: TranslateCount;
}

/** What the bell tells of a stream that is over. */
export function createStreamNotices({ notifications, t, tp }: Deps) {
  // Keys look like `session-final:12`, so different kinds of notice for one stream don't share a
  // key. The notice is spread last and could replace the defaults above it.
  const tell = (sessionId: number, key: string, notice: NoticeRequest) =>
    notifications.add({
      kind: 'stats',
      category: 'analytics',
      link: { tab: 'analytics', subtab: 'sessions', sessionId },
      dedupKey: `${key}:${sessionId}`,
      cooldownMs: ONCE_A_DAY_MS,
      ...notice,
    });

  const people = ({ chats, uniqueChatters }: StreamSession) => [
    tp(chats, '{count} chat', '{count} chats'),
    tp(uniqueChatters, '{count} chatter', '{count} chatters'),
  ];
  const firstTimers = ({ firstTimeChatters }: StreamSession) =>
    tp(firstTimeChatters, '{count} first-timer', '{count} first-timers');

  // The total is rounded before it is split, so 119.6 minutes become 2 h 0 min and not 1 h 60 min.
  // A stream of 20 seconds counts as one minute.
  function lengthOf({ startedAt, endedAt }: StreamSession) {
    const all = Math.max(1, Math.round((endedAt - startedAt) / MINUTE_MS));
    return { hours: Math.floor(all / 60), minutes: all % 60 };
  }
  function fullLength(session: StreamSession) {
    const { hours, minutes } = lengthOf(session);
    return hours > 0
      ? t('{hours} h {minutes} min stream.', { hours, minutes })
      : t('{minutes} min stream.', { minutes });
  }
  function partialLength(session: StreamSession) {
    const { hours, minutes } = lengthOf(session);
    return hours > 0
      ? t("{hours} h {minutes} min. Twitch's views follow if it keeps the video.", { hours, minutes })
      : t("{minutes} min. Twitch's views follow if it keeps the video.", { minutes });
  }

  // Goes by the day the stream began, also when it ran past midnight.
  const ofDay = ({ startedAt }: StreamSession) => t('Your stream of {day}', { day: dayOf(startedAt) });
  const isOld = ({ endedAt }: StreamSession, afterMs: number) => Date.now() - endedAt > afterMs;

  return {
    ended(session: StreamSession) {
      // A stream with neither chats nor events gets no notice.
      if (session.chats + session.events === 0) return;
      const isLate = isOld(session, NEWS_MS);
      const isCounting = session.vodFinalState === 'pending';
      // While views are pending, the first-timers are left out and the length carries the remark
      // about Twitch's views.
      const parts = isCounting
        ? [...people(session), partialLength(session)]
        : [...people(session), firstTimers(session), fullLength(session)];
      // Being late outweighs being partial: an old stream is titled by its day even if its views
      // are still pending.
      tell(session.id, 'session', {
        type: 'broadcast_summary',
        title: isLate
          ? ofDay(session)
          : isCounting
            ? t('Broadcast ended: partial summary ready')
            : t('New broadcast analytics ready'),
        body: parts.join(' · '),
        popup: !isLate,
      });
    },
    /** Nothing is said without a number, nor of a summary that nobody writes. */
    viewsCounted(session: StreamSession, isSummaryComing: boolean) {
      const { id, finalViewCount } = session;
      // Null means that no number is known. A count of 0 is still told.
      if (finalViewCount === null) return;
      // Views may come a whole day after the end and still pop up, where the notice of the end has
      // one hour.
      const isLate = isOld(session, ONCE_A_DAY_MS);
      const views = isSummaryComing
        ? tp(
            finalViewCount,
            'Final tally: 1 view on the VOD. AI summary generating now.',
            'Final tally: {count} views on the VOD. AI summary generating now.',
          )
        : tp(finalViewCount, 'Final tally: 1 view on the VOD.', 'Final tally: {count} views on the VOD.');
      tell(id, 'session-final', {
        type: 'broadcast_finalized',
        title: t('Twitch view counts finalized'),
        body: isLate ? `${ofDay(session)} · ${views}` : views,
        popup: !isLate,
      });
    },
    summaryReady(id: number, narrative: string) {
      tell(id, 'session-ai', {
        type: 'broadcast_ai_summary',
        title: t('AI summary ready'),
        body: cut(narrative, 220),
      });
    },
    // Its key differs from that of `summaryReady`, so a failure and a later success are separate
    // notices. It never pops up.
    summaryFailed(id: number, why: string) {
      tell(id, 'session-ai-failed', {
        type: 'broadcast_ai_summary_failed',
        title: t("AI summary didn't run"),
        body: why,
        popup: false,
      });
    },
  };
}
export type StreamNotices = ReturnType<typeof createStreamNotices>;
