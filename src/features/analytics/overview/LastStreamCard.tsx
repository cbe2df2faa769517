/*
 * Sums up one finished stream: when and where it ran, its chat over time, and a row of counts set
 * against the usual stream. The usual pace is worked out once from the other figures handed in and
 * then serves both the chart and the tiles. The timeline is asked for separately, so the date and
 * the tiles show while the chart still waits.
 */
import { MutedText, PlatformIcon, SectionCard } from '../../../components/controls/index.ts';
import { formatNumber, t } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import { PaceChart, PaceLegend } from '../charts/PaceChart.tsx';
import { useStreamPart } from '../data.ts';
import { durationText, streamDate } from '../formats.ts';
import { openStream } from '../open.ts';
import { Change } from '../parts/Change.tsx';
import { Loaded } from '../parts/Loaded.tsx';
import { StatTile, StatTiles } from '../parts/StatTile.tsx';
import { endOf, platformsOf, type Stream, supportOf } from '../stream.ts';
import { type Compared, comparedWithUsual, usualPaceAmong } from '../usualPace.ts';
import { useNewFollowers } from './useNewFollowers.ts';

/** A smaller change is chance. */
const FLAT = 0.15;

interface LastStreamCardProps {
  stream: Stream;
  /** All that are over. */
  streams: readonly Stream[];
}

/** How the newest finished stream went. */
export function LastStreamCard({ stream, streams }: LastStreamCardProps) {
  // May be missing, so what follows has to do without it: the chart gets 0 and the tiles pass it
  // on to comparedWithUsual.
  const usual = usualPaceAmong(streams, stream);
  const timeline = useStreamPart(stream, query =>
    apiRequest('GET /api/stream-analytics/timeline', { query }),
  );
  // 0 stands for no usual pace and also takes the usual line out of the legend.
  const chatsPerHour = usual?.perHour.chats ?? 0;
  const support = supportOf(stream);
  // The moment with the highest count, taken from a sorted copy so that stream.moments keeps its
  // order. It is undefined without moments, and the chart then gets no mark. The chart wants time
  // since the start: a moment half an hour in is passed as 1,800,000 ms.
  const [spike] = stream.moments.toSorted((a, b) => b.count - a.count);
  // The hook returns a function, which turns the count into the text of the tile and its tip.
  const newFollowers = useNewFollowers()(stream.follows);
  const tile = (key: Compared, label: string, value: string, tip?: string) => {
    // Without a comparison the tile shows its number alone. A change is passed as a fraction, in
    // the same unit as FLAT, where 0.15 means 15 %.
    const compared = comparedWithUsual(stream, usual, key);
    return (
      <StatTile label={label} tip={tip} value={value}>
        {compared && (
          <Change
            by={compared.change}
            form="percent"
            flat={FLAT}
            title={t('Compared with your usual stream of this length')}
            label={t('vs. usual')}
          />
        )}
      </StatTile>
    );
  };
  // The legend and the chart both need at least two rows, so that no legend stands over the text
  // for a missing timeline. Gifts and tips get a tile only when there were some.
  return (
    <SectionCard
      title={t('Last stream')}
      action={
        <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => openStream(stream.id)}>
          {t('Full recap')}
        </button>
      }
    >
      <div className="overview-when">
        {streamDate(stream.startedAt)} · {durationText(endOf(stream) - stream.startedAt)}
        {platformsOf(stream).map(platform => (
          <PlatformIcon key={platform} platform={platform} size={15} />
        ))}
        {timeline.value && timeline.value.rows.length > 1 && <PaceLegend hasUsual={chatsPerHour > 0} />}
      </div>
      <Loaded of={timeline} waiting={<div className="overview-waiting" aria-busy="true" />}>
        {({ rows, bucketMs }) =>
          rows.length > 1 ? (
            <PaceChart
              label={t('Chat during your last stream, with its busiest moments marked')}
              rows={rows}
              bucketMs={bucketMs}
              usual={chatsPerHour}
              busiest={spike && { at: spike.at - stream.startedAt, chats: spike.count }}
            />
          ) : (
            <MutedText center>{t('No chat timeline for this stream.')}</MutedText>
          )
        }
      </Loaded>
      <StatTiles>
        {tile('chats', t('Chats'), formatNumber(stream.chats))}
        {tile('uniqueChatters', t('Chatters'), formatNumber(stream.uniqueChatters))}
        {tile('firstTimeChatters', t('First-timers'), formatNumber(stream.firstTimeChatters))}
        {tile('follows', t('New followers'), newFollowers.value, newFollowers.tip)}
        {support > 0 && tile('support', t('Gifts and tips'), formatNumber(support))}
      </StatTiles>
    </SectionCard>
  );
}
