import './growth.css';
import { useMemo } from 'react';
import type { NumbersAsked, Streams } from '../data.ts';
import { CouldntLoad } from '../parts/Loaded.tsx';
import { RangeHead } from '../parts/RangeHead.tsx';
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
  const failed = streams.error ?? numbers.error;
  const known = { span, streams, numbers };
  return (
    <div className="stats-page">
      <RangeHead
        range={range}
        ranges={GROWTH_RANGES}
        onChoose={next => onChoose({ ...choice, range: next })}
        numbers={numbers}
      />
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
