/*
 * Fetches the chat breakdown of a stream and shows its newcomers: a total, the shares by platform,
 * and a list of people with their first message. The total and the shares come from the counts by
 * platform, the list from the rows, and both arrive in one answer.
 */
import { plainWords } from '#shared/platforms/kickEmotes.ts';
import { MutedText } from '../../../../components/controls/index.ts';
import { t, tp } from '../../../../i18n/index.ts';
import { apiRequest } from '../../../../services/api.ts';
import { useStreamPart } from '../../data.ts';
import { clockText } from '../../formats.ts';
import { Loaded } from '../../parts/Loaded.tsx';
import { LongList } from '../../parts/LongList.tsx';
import { PersonRow } from '../../parts/people.tsx';
import { PlatformShares } from '../../parts/shares.tsx';
import { type Stream, totalOf } from '../../stream.ts';

/**
 * Caps the named rows. The total is summed from firstTimersByPlatform instead of counting the
 * list, so it doesn't hang on this cap.
 */
const LISTED = '2000';

/** Who wrote for the first time ever, and what. */
export function FirstTimers({ stream }: { stream: Stream }) {
  const breakdown = useStreamPart(stream, query =>
    apiRequest('GET /api/stream-analytics/chat-breakdown', { query: { ...query, limit: LISTED } }),
  );
  // An empty list decides for the muted text, even before the counts are looked at. In a row, the
  // end joins the time of the first message with the number of messages in the window, and a
  // person without a first text gets no paragraph. The platform is part of the key because the
  // same name can exist on two of them.
  return (
    <Loaded of={breakdown}>
      {({ firstTimers, firstTimersByPlatform }) =>
        firstTimers.length === 0 ? (
          <MutedText center>{t('No first-time chatters in this window.')}</MutedText>
        ) : (
          <>
            <p className="sd-hint">
              {tp(
                totalOf(firstTimersByPlatform),
                '{count} first-time chatter · per-platform breakdown below',
                '{count} first-time chatters · per-platform breakdown below',
              )}
            </p>
            <PlatformShares counts={firstTimersByPlatform} />
            <LongList rows={firstTimers}>
              {one => (
                <PersonRow
                  key={`${one.platform}:${one.userId || one.user}`}
                  {...one}
                  end={`${clockText(one.firstAt)} · ${tp(one.chatsInWindow, '{count} msg', '{count} msgs')}`}
                >
                  {one.firstText && (
                    <p dir="auto" translate="no">
                      {plainWords({ platform: one.platform, text: one.firstText })}
                    </p>
                  )}
                </PersonRow>
              )}
            </LongList>
          </>
        )
      }
    </Loaded>
  );
}
