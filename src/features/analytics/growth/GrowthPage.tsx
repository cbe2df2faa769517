import './growth.css';
import { RefreshCw } from 'lucide-react';
import { useMemo } from 'react';
import { SegmentedControl } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { timeAgoShort } from '../../../i18n/timeAgo.ts';
import type { NumbersAsked, Streams } from '../data.ts';
import { CouldntLoad } from '../parts/Loaded.tsx';
import { ChannelCards } from './ChannelCards.tsx';
import { ChatByPlatformCard } from './ChatByPlatformCard.tsx';
import { OverTimeCard } from './OverTimeCard.tsx';
import { GROWTH_RANGES, type GrowthRange, spanOf } from './ranges.ts';
import { WhenYouStreamCard } from './WhenYouStreamCard.tsx';

/** What the streamer has chosen to see. It stays while they look at other pages of the analytics. */
export interface GrowthChoice {
  range: GrowthRange;
  /** Null for what fits the channel. */
  metric: string | null;
}

export interface GrowthPageProps {
  streams: Streams;
  numbers: NumbersAsked;
  choice: GrowthChoice;
  onChoose: (choice: GrowthChoice) => void;
}

/** How the channel changes over the months. */
export function GrowthPage({ streams, numbers, choice, onChoose }: GrowthPageProps) {
  const { range } = choice;
  // biome-ignore lint/correctness/useExhaustiveDependencies: new numbers are newer than the old end.
  const span = useMemo(() => spanOf(range), [range, streams.value, numbers.value]);
  const fetchedAt = numbers.value?.oldestFetchedAt;
  const failed = streams.error ?? numbers.error;
  const known = { span, streams, numbers };
  return (
    <div className="stats-page">
      <div className="growth-head">
        <SegmentedControl
          ariaLabel={t('Time to look back on')}
          value={range}
          options={(Object.keys(GROWTH_RANGES) as GrowthRange[]).map(value => ({
            value,
            label: t(GROWTH_RANGES[value].label),
          }))}
          onChange={next => onChoose({ ...choice, range: next })}
        />
        <span>
          {fetchedAt ? (
            <span className="sd-hint">{t('Fetched {ago}', { ago: timeAgoShort(fetchedAt) })}</span>
          ) : null}
          <button
            type="button"
            className="ui-btn-secondary ui-btn-sm"
            aria-busy={numbers.isAsking}
            title={t(
              'Numbers come straight from Twitch, YouTube and Kick and are kept for 30 minutes. Refresh fetches them again now.',
            )}
            onClick={numbers.refresh}
          >
            <RefreshCw size={14} aria-hidden="true" />
            {t('Refresh')}
          </button>
        </span>
      </div>
      {failed && (
        <CouldntLoad
          error={failed}
          isAsking={streams.isAsking || numbers.isAsking}
          ask={() => {
            void streams.ask();
            void numbers.ask();
          }}
        />
      )}
      <OverTimeCard {...known} choice={choice} onChoose={onChoose} />
      <div className="stats-pair">
        {(streams.value || !streams.error) && <WhenYouStreamCard {...known} />}
        <ChatByPlatformCard range={range} />
      </div>
      {numbers.value && <ChannelCards numbers={numbers.value} />}
    </div>
  );
}
