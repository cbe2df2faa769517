/*
 * Shows the views of a stream's Twitch video, its rank and a link to watch it, with a note once
 * Twitch has deleted it.
 */
import { SectionCard } from '../../../../components/controls/index.ts';
import { formatNumber, t } from '../../../../i18n/index.ts';
import { StatTile, StatTiles } from '../../parts/StatTile.tsx';
import { isDeleted, type StreamVideo } from '../rows.ts';

/** What became of the stream's video; nothing without one. */
export function TwitchVideoCard({ video }: { video: StreamVideo | null }) {
  // Callers can pass null and needn't check first.
  if (!video) return null;
  const { url, viewCount, rank } = video;
  // The link needs a url and the second tile a rank. The rank is optional because streamRows works
  // it out among the videos Twitch still lists, and saved ones don't take part.
  return (
    <SectionCard
      title={t('Twitch video')}
      action={
        url && (
          <a className="ui-btn-secondary ui-btn-sm" href={url} target="_blank" rel="noreferrer">
            {t('Watch on Twitch')}
          </a>
        )
      }
    >
      <StatTiles>
        <StatTile label={t('Video views')} value={viewCount} />
        {rank && (
          <StatTile
            label={t('Rank in your videos')}
            value={t('#{n} of {total}', { n: formatNumber(rank.place), total: formatNumber(rank.of) })}
          />
        )}
      </StatTiles>
      {isDeleted(video) && (
        <p className="sd-hint">
          {t('Twitch has deleted this video. Its picture and last view count are kept here.')}
        </p>
      )}
    </SectionCard>
  );
}
