/*
 * Draws a week grid of the minutes spent live in each hour of each weekday. liveSpans merges
 * recorded streams with Twitch broadcasts, streamedHours spreads them over the local clock, and
 * the resulting cells feed both the shades and the tips. If all cells are 0, a text takes the
 * place of the grid.
 */
import { useMemo } from 'react';
import { MutedText, SectionCard } from '../../../components/controls/index.ts';
import { formatNumber, t } from '../../../i18n/index.ts';
import { shadeOf, WeekGrid } from '../charts/WeekGrid.tsx';
import type { NumbersAsked, Streams } from '../data.ts';
import { hourName, weekdayName } from '../formats.ts';
import { liveSpans, streamedHours } from './hours.ts';
import type { Span } from './ranges.ts';

const HOURS = Array.from({ length: 24 }, (_, hour) => hour);
/**
 * Heads stand over the hours 0, 3, 6 and so on up to 21; the others get an empty one.
 */
const NAMED_EVERY = 3;

interface WhenYouStreamCardProps {
  span: Span;
  streams: Streams;
  numbers: NumbersAsked;
}

/** The hours of the week in which the streamer was live. */
export function WhenYouStreamCard({ span, streams, numbers }: WhenYouStreamCardProps) {
  // The parent keeps span the same object until the range or the data changes. A new one on each
  // render would make this count all hours again.
  const cells = useMemo(
    () => streamedHours(liveSpans(streams.value ?? [], numbers.value), span),
    [streams.value, numbers.value, span],
  );
  // Twitch broadcasts alone can fill the grid while the streams are still null, so the loading
  // text depends on the cells first.
  const isEmpty = cells.flat().every(minutes => minutes === 0);
  return (
    <SectionCard
      title={t('When you stream')}
      hint={t('Darker squares mean more minutes live in that hour, in your time zone.')}
    >
      {isEmpty ? (
        <MutedText center>
          {streams.value === null ? t('Loading…') : t('No streams in this range.')}
        </MutedText>
      ) : (
        <>
          <WeekGrid
            label={t('When you stream')}
            cells={cells}
            heads={HOURS.map(hour => (hour % NAMED_EVERY ? '' : formatNumber(hour)))}
            tipOf={(day, hour) =>
              t('{day} {hour}: about {min} min streamed', {
                day: weekdayName(day),
                hour: hourName(hour),
                min: formatNumber(cells[day]![hour]!),
              })
            }
          />
          <p className="sd-hint growth-shades">
            {t('Less')}
            {[0.2, 0.4, 0.6, 0.8, 1].map(share => (
              <i key={share} style={{ '--shade': shadeOf(share) }} />
            ))}
            {t('More [scale]')}
            <span>{t('All times shown in your local timezone.')}</span>
          </p>
        </>
      )}
    </SectionCard>
  );
}
