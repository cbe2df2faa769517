/*
 * Shows the running stream: viewers, a verdict on its pace, the chat so far, the main counts, and
 * below them the people who are new to the chat. The stream's own numbers and its timeline come
 * from different requests, so the chat count is settled between the two before the sentences and
 * the tile use it. Newcomers asks for its own data and keeps its own limit, so opening the full
 * list leaves the card above as it is.
 */
import { useState } from 'react';
import { plainWords } from '#shared/platforms/kickEmotes.ts';
import { MutedText, SectionCard, StatusPill } from '../../../components/controls/index.ts';
import { formatNumber, t } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import { PaceChart, PaceLegend } from '../charts/PaceChart.tsx';
import { useStreamPart } from '../data.ts';
import { clockText, durationText } from '../formats.ts';
import { Loaded } from '../parts/Loaded.tsx';
import { People, PersonRow } from '../parts/people.tsx';
import { StatTile, StatTiles } from '../parts/StatTile.tsx';
import { hoursLive, type Stream, supportOf, totalOf } from '../stream.ts';
import { usualPaceAmong } from '../usualPace.ts';
import { paceSentences } from './pace.ts';
import { useNewFollowers } from './useNewFollowers.ts';
import { WatchingNow } from './WatchingNow.tsx';

const GREETED = 4;
/**
 * The limit sent once the reader wants to see all; the list can't grow past it by another click to
 * a higher one.
 */
const GREETED_MOST = 2000;

/** Who writes in this chat for the first time, the newest first. */
function Newcomers({ stream }: { stream: Stream }) {
  const [most, setMost] = useState(GREETED);
  // The limit goes into the query and also to useStreamPart as its last argument. Keep the two the
  // same when changing what is asked for.
  const breakdown = useStreamPart(
    stream,
    query =>
      apiRequest('GET /api/stream-analytics/chat-breakdown', {
        query: { ...query, limit: String(most), newest: '1' },
      }),
    String(most),
  );
  // The count of all newcomers, not of the rows received. With a limit of 4, a count of 4 needs no
  // button and a count of 5 offers "See all 5". Before the first answer it is 0, so there is no
  // button either.
  const count = totalOf(breakdown.value?.firstTimersByPlatform ?? {});
  return (
    <SectionCard
      title={t('Say hi: first time in your chat')}
      action={
        count > most && (
          <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={() => setMost(GREETED_MOST)}>
            {t('See all {n}', { n: formatNumber(count) })}
          </button>
        )
      }
    >
      <Loaded of={breakdown}>
        {({ firstTimers }) =>
          firstTimers.length > 0 ? (
            <People>
              {firstTimers.map(one => (
                <PersonRow
                  key={`${one.platform}:${one.userId || one.user}`}
                  {...one}
                  end={one.firstAt > 0 && clockText(one.firstAt)}
                >
                  {one.firstText && (
                    <p dir="auto" translate="no">
                      <q>{plainWords({ platform: one.platform, text: one.firstText })}</q>
                    </p>
                  )}
                </PersonRow>
              ))}
            </People>
          ) : (
            <MutedText>
              {t('Nobody new yet. People chatting with you for the first time show up here.')}
            </MutedText>
          )
        }
      </Loaded>
    </SectionCard>
  );
}

interface LiveNowCardProps {
  stream: Stream;
  streams: readonly Stream[];
}

/** How the running stream does just now. */
export function LiveNowCard({ stream, streams }: LiveNowCardProps) {
  // 0 when there is no usual pace to go by; the legend then leaves it out.
  const usual = usualPaceAmong(streams, stream)?.perHour.chats ?? 0;
  // Kept as a function here and called with the stream's follows in the tile below.
  const newFollowers = useNewFollowers();
  const timeline = useStreamPart(stream, query =>
    apiRequest('GET /api/stream-analytics/timeline', { query }),
  );
  // Includes the last piece that the chart leaves out, since its chats have been written all the
  // same.
  const counted = timeline.value?.rows.reduce((sum, { chats }) => sum + chats, 0) ?? 0;
  // Either source may be behind the other, so the larger count wins: 120 from the stream and 135
  // from the timeline give 135. Headline and tile both use this number and so agree.
  const chats = Math.max(stream.chats, counted);
  const { headline, nudge } = paceSentences(chats, usual, hoursLive(stream));
  // The time live is worked out when the card renders, so it moves on only with the next render.
  return (
    <>
      <section className="ui-card sd-stack overview-live">
        <StatusPill tone="live" title={t('Updates every 30 seconds')}>
          {t('Live for {time}', { time: durationText(Date.now() - stream.startedAt) })}
        </StatusPill>
        <div className="overview-now">
          <WatchingNow />
          <div className="sd-stack">
            <div>
              <h2>{headline}</h2>
              <p className="sd-hint">{nudge}</p>
            </div>
            <Loaded of={timeline} waiting={<div className="overview-waiting" aria-busy="true" />}>
              {({ rows, bucketMs }) => {
                // The last piece has only begun.
                const whole = rows.slice(0, -1);
                // Two whole pieces are needed for a line, so the chart first appears with the
                // third row. Slicing an empty timeline is harmless and ends in the text below.
                return whole.length > 1 ? (
                  <>
                    <PaceLegend hasUsual={usual > 0} />
                    <PaceChart
                      label={t('Chat so far this stream, against your usual pace')}
                      rows={whole}
                      bucketMs={bucketMs}
                      usual={usual}
                      height={120}
                      isLive
                    />
                  </>
                ) : (
                  <MutedText center>{t('Chat shows up here as it comes in.')}</MutedText>
                );
              }}
            </Loaded>
          </div>
        </div>
        <StatTiles>
          <StatTile label={t('Chats so far')} value={chats} />
          <StatTile label={t('First-timers')} value={stream.firstTimeChatters} />
          <StatTile label={t('New followers')} {...newFollowers(stream.follows)} />
          <StatTile label={t('Gifts and tips')} value={supportOf(stream)} />
        </StatTiles>
      </section>
      <Newcomers stream={stream} />
    </>
  );
}
