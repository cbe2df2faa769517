/*
 * Puts the overview together from three sources: the list of streams, the overview answer for the
 * chosen range, and the platforms' own numbers. Totals, series and the busy grid are derived here
 * once and handed down, so that the cards speak of the same range and the same streams. A running
 * stream changes the order of the page: its card and the tips move to the top. Each source may be
 * missing or fail by itself, and the rest still shows.
 */
import './overview.css';
import { Info } from 'lucide-react';
import { useMemo } from 'react';
import { hasMembers } from '#shared/platforms/list.ts';
import { t } from '../../../i18n/index.ts';
import type { NumbersAsked, Streams } from '../data.ts';
import { DAY, WEEK } from '../formats.ts';
import { CouldntLoad } from '../parts/Loaded.tsx';
import { RangeHead } from '../parts/RangeHead.tsx';
import { AudienceCard } from './AudienceCard.tsx';
import { BusiestTimeCard } from './BusiestTimeCard.tsx';
import { busyGrid } from './busyGrid.ts';
import { LastStreamCard } from './LastStreamCard.tsx';
import { LiveNowCard } from './LiveNowCard.tsx';
import { NextStreamCard } from './NextStreamCard.tsx';
import { membershipsLeftOut, PeopleCard } from './PeopleCard.tsx';
import { RangeSummaryCard } from './RangeSummaryCard.tsx';
import { labelsOf, RANGES } from './ranges.ts';
import { nextTips } from './tips.ts';
import { knownSince, rangeSeries, rangeTotals } from './totals.ts';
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
  // Looks at the first entry alone, so it relies on the newest stream standing first. The same
  // order makes finished[0] the last stream.
  const live = streams[0]?.isLive ? streams[0] : null;
  const finished = useMemo(() => streams.filter(({ isLive }) => !isLive), [streams]);
  // The second argument is null until the list has loaded, then the id of the running stream, or 0
  // when none runs. An empty list counts as loaded and gives 0.
  const overview = useOverview(range, listed.value && (live?.id ?? 0));
  const { value: answer } = overview;

  const known = useMemo(() => {
    // Uses the end of the range from the answer, so that streams are counted over the same span as
    // the answer's chat. Before an answer the present moment stands in.
    const to = answer?.to ?? Date.now();
    const from = to - RANGES[range].days * DAY;
    const since = knownSince(streams, answer);
    const totals = rangeTotals(streams, { from, to }, answer);
    // Known data must reach back to the start of the range, and for regulars a week further. With
    // a range of 7 days and data since 10 days ago, isKnown is true but hasRegulars is false, as
    // that takes 14. The busy grid takes only the streams of the range, to match the heatmap.
    return {
      totals,
      since,
      isKnown: since <= from,
      hasRegulars: since <= from - WEEK,
      series: rangeSeries(totals.streams, { from, to, since }, answer?.daily ?? [], RANGES[range].slot),
      busy: busyGrid(answer?.heatmap ?? [], totals.streams),
    };
  }, [streams, answer, range]);
  const { totals, since, isKnown, hasRegulars, series, busy } = known;
  const tips = nextTips({
    range,
    labels,
    answer,
    busy,
    isKnown,
    hasRegulars,
    isLive: live !== null,
    streams: totals.streams,
  });
  // False until there is an answer, so the hint about memberships waits for a platform that has
  // them.
  const withMembers = answer?.platforms.some(({ platform }) => hasMembers(platform)) ?? false;
  // Said once, for all that is missing below.
  const failed = [listed, overview].find(({ error }) => error);

  // The summary gives way only when the list failed and left no value, and the pair of cards only
  // when the overview did so. Older values stay on screen beside an error. The last finished
  // stream is shown during a live one too.
  return (
    <div className="stats-page">
      <RangeHead
        range={range}
        ranges={RANGES}
        onChoose={setRange}
        numbers={live ? undefined : numbers}
        isRefreshing={numbers.isAsking || overview.isAsking}
        onRefresh={() => {
          // Nothing here waits for the answer; isAsking on both sources shows the progress in the
          // head.
          void overview.ask();
          numbers.refresh();
        }}
      />
      {failed && <CouldntLoad {...failed} error={failed.error!} />}
      {live && <LiveNowCard stream={live} streams={streams} />}
      {live && <NextStreamCard tips={tips} />}
      {(listed.value || !listed.error) && (
        <RangeSummaryCard
          labels={labels}
          series={series}
          now={totals.now}
          beside={{ earlier: totals.before, isKept: totals.isKept, since }}
          isLoading={listed.value === null || (answer === null && !overview.error)}
          isKnown={answer !== null}
        />
      )}
      {!live && <NextStreamCard tips={tips} />}
      {finished[0] && <LastStreamCard stream={finished[0]} streams={finished} />}
      {(answer || !overview.error) && (
        <div className="stats-pair">
          <AudienceCard overview={overview} numbers={numbers.value} />
          <BusiestTimeCard overview={overview} busy={busy} />
        </div>
      )}
      {answer && (
        <PeopleCard
          people={answer.people}
          labels={labels}
          hasRegulars={hasRegulars}
          withMembers={withMembers}
        />
      )}
      <p className="sd-hint overview-foot">
        <Info size={13} aria-hidden="true" />
        <span>
          {t('From Twitch, YouTube, Kick and TikTok, and what Sendaro saw in your chat.')}{' '}
          {totals.now.earned + (totals.before?.earned ?? 0) > 0 && (
            <>
              {t('Money is an estimate in dollars.')} {withMembers && membershipsLeftOut()}
            </>
          )}
        </span>
      </p>
    </div>
  );
}
