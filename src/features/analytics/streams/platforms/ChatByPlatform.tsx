/*
 * Shows the shares of chat by platform, and below them the same for first-time chatters, both from
 * one answer. It uses the counts by platform and leaves the list of people in that answer alone.
 */
import { formatNumber, t } from '../../../../i18n/index.ts';
import { apiRequest } from '../../../../services/api.ts';
import { useStreamPart } from '../../data.ts';
import { Loaded } from '../../parts/Loaded.tsx';
import { PlatformShares } from '../../parts/shares.tsx';
import { type Stream, totalOf } from '../../stream.ts';

/** Where chat came from, and who was new in it. */
export function ChatByPlatform({ stream }: { stream: Stream }) {
  const breakdown = useStreamPart(stream, query =>
    // Nobody is named here.
    apiRequest('GET /api/stream-analytics/chat-breakdown', { query: { ...query, limit: '1' } }),
  );
  return (
    <Loaded of={breakdown}>
      {({ byPlatform, firstTimersByPlatform }) => {
        // Summed from the counts, since the list of newcomers is cut to one by the limit above.
        // The sum also decides between the shares and the hint.
        const newcomers = totalOf(firstTimersByPlatform);
        return (
          <>
            <PlatformShares counts={byPlatform} />
            <h3 className="ui-label">
              {t('First-time chatters')} · {formatNumber(newcomers)}
            </h3>
            {newcomers > 0 ? (
              <PlatformShares counts={firstTimersByPlatform} />
            ) : (
              <p className="sd-hint">{t('No first-time chatters in this window.')}</p>
            )}
          </>
        );
      }}
    </Loaded>
  );
}
