import './overview.css';
import { Info } from 'lucide-react';
import { useMemo } from 'react';
import { t } from '../../../i18n/index.ts';
import type { NumbersAsked, Streams } from '../data.ts';
import { DAY } from '../formats.ts';
import { CouldntLoad } from '../parts/Loaded.tsx';
import { RangeHead } from '../parts/RangeHead.tsx';
import { AudienceCard } from './AudienceCard.tsx';
import { BusiestTimeCard } from './BusiestTimeCard.tsx';
import { busyGrid } from './busyGrid.ts';
import { LastStreamCard } from './LastStreamCard.tsx';
import { LiveNowCard } from './LiveNowCard.tsx';
import { NextStreamCard } from './NextStreamCard.tsx';
import { PeopleCard } from './PeopleCard.tsx';
import { RangeSummaryCard } from './RangeSummaryCard.tsx';
import { labelsOf, RANGES } from './ranges.ts';
import { nextTips } from './tips.ts';
import { rangeSeries, rangeTotals } from './totals.ts';
import { useOverview, useRange } from './useOverview.ts';

interface OverviewPageProps {
  streams: Streams;
  numbers: NumbersAsked;
}

/** How the last streams went, and what to try next. */
export function OverviewPage({ streams: listed, numbers }: OverviewPageProps) {
  const [range, setRange] = useRange();
  const labels = labelsOf(range);
  const streams = listed.value ?? [];
  const live = streams[0]?.isLive ? streams[0] : null;
  const finished = useMemo(() => streams.filter(({ isLive }) => !isLive), [streams]);
  const overview = useOverview(range, listed.value && (live?.id ?? 0));
  const { value: answer } = overview;

  const known = useMemo(() => {
    const to = answer?.to ?? Date.now();
    const span = { from: to - RANGES[range].days * DAY, to };
    const totals = rangeTotals(streams, span, answer);
    return {
      totals,
      series: rangeSeries(totals.streams, span, answer?.daily ?? [], RANGES[range].slot),
      busy: busyGrid(answer?.heatmap ?? [], totals.streams),
    };
  }, [streams, answer, range]);
  const tips = nextTips({
    ...{ range, labels, answer, busy: known.busy, isLive: live !== null },
    streams: known.totals.streams,
  });
  // Said once, for all that is missing below.
  const failed = [listed, overview].find(({ error }) => error);

  return (
    <div className="stats-page">
      <RangeHead
        range={range}
        ranges={RANGES}
        onChoose={setRange}
        numbers={live ? undefined : numbers}
        isRefreshing={numbers.isAsking || overview.isAsking}
        onRefresh={() => {
          void overview.ask();
          numbers.refresh();
        }}
      />
      {failed && <CouldntLoad {...failed} error={failed.error!} />}
      {live && <LiveNowCard stream={live} streams={streams} />}
      {live && <NextStreamCard tips={tips} />}
      {(listed.value || !listed.error) && (
        <RangeSummaryCard
          {...{ labels, series: known.series, now: known.totals.now, earlier: known.totals.before }}
          isLoading={listed.value === null || (answer === null && !overview.error)}
          isKnown={answer !== null}
        />
      )}
      {!live && <NextStreamCard tips={tips} />}
      {finished[0] && <LastStreamCard stream={finished[0]} streams={finished} />}
      {(answer || !overview.error) && (
        <div className="stats-pair">
          <AudienceCard overview={overview} numbers={numbers.value} />
          <BusiestTimeCard overview={overview} busy={known.busy} />
        </div>
      )}
      {answer && <PeopleCard people={answer.people} labels={labels} />}
      <p className="sd-hint overview-foot">
        <Info size={13} aria-hidden="true" />
        <span>
          {t('From Twitch, YouTube, Kick and TikTok, and what Sendaro saw in your chat.')}{' '}
          {known.totals.now.earned + known.totals.before.earned > 0 &&
            t('Money is an estimate in dollars. Super Chats and memberships are left out.')}
        </span>
      </p>
    </div>
  );
}
