/*
 * Shows one metric over the chosen time: a menu to pick it, tiles that sum it up and a chart. The
 * metric comes from the choice or, without one, from whether Twitch is connected. Its source
 * decides whether the streams or the platform numbers are read, and growthRows turns them into
 * rows or a reason for their absence. The tiles and the chart share those rows, while the choice
 * itself is kept by the parent and changed through onChoose.
 */
import { MutedText, SectionCard, SelectMenu } from '../../../components/controls/index.ts';
import { formatNumber, t } from '../../../i18n/index.ts';
import { tell } from '../../../services/pageEvents.ts';
import { BarChart } from '../charts/BarChart.tsx';
import { LineChart } from '../charts/LineChart.tsx';
import type { NumbersAsked, Streams } from '../data.ts';
import { StatTile, StatTiles } from '../parts/StatTile.tsx';
import type { GrowthChoice } from './GrowthPage.tsx';
import { GROWTH_METRICS, type GrowthMetric, SOURCES } from './metrics.ts';
import { GROWTH_RANGES, type Span } from './ranges.ts';
import { bucketRows, type GrowthRow, growthRows, type Missing } from './series.ts';

/**
 * Both must be keys in GROWTH_METRICS, or the lookup in metricOf falls back to the first metric
 * there.
 */
const DEFAULTS = { twitch: 'twitchFollowers', others: 'appChats' };

function metricOf(chosen: string | null, { value: numbers }: NumbersAsked) {
  // The Twitch part may hold an error and no connected field, so the field is looked for before it
  // is read. Numbers that haven't arrived count as not connected, which is why the card waits
  // before it trusts this default.
  const isOnTwitch = numbers !== null && 'connected' in numbers.twitch && numbers.twitch.connected;
  const key = chosen ?? (isOnTwitch ? DEFAULTS.twitch : DEFAULTS.others);
  // A chosen key that is no longer in the list gives the first metric instead of nothing.
  return GROWTH_METRICS.find(metric => metric.key === key) ?? GROWTH_METRICS[0]!;
}

const write = (value: number) => formatNumber(value, { maximumFractionDigits: 1 });

/**
 * The source picks the form: a line for follower days, bars by day, week or month for streams, and
 * a bar per video for the rest. The line needs no buckets, because followerRows already fills the
 * days on which nobody came.
 */
function Chart({ metric, rows, span, bucket }: ChartProps) {
  const { label, color, source } = metric;
  if (source === 'twitchFollowers') {
    return (
      <LineChart
        label={t(label)}
        values={rows.map(({ value }) => value)}
        color={color}
        nameOf={index => rows[index]!.date}
      >
        {index => (
          <>
            <span className="sd-hint">{rows[index]!.date}</span>
            <b>{write(rows[index]!.value)}</b>
          </>
        )}
      </LineChart>
    );
  }
  // Only stream rows go through bucketRows, so several streams in a week share a bar. Videos
  // arrive in the order of their source and are sorted by time into a copy, as the rows are
  // read-only. Their key joins time and title, since two videos may have the same time.
  const bars =
    source === 'streams'
      ? bucketRows(rows, span, bucket, metric.isAverage).map(({ ts, value, name, when }) => ({
          key: String(ts),
          value,
          name,
          tip: t('{name}: {why}', { name: when, why: write(value) }),
        }))
      : rows
          .toSorted((a, b) => a.ts - b.ts)
          .map(({ ts, value, title }) => ({
            key: `${ts}:${title}`,
            value,
            name: title,
            tip: t('{name}: {why}', { name: title, why: write(value) }),
          }));
  return <BarChart label={t(label)} bars={bars} color={color} />;
}

interface ChartProps {
  metric: GrowthMetric;
  rows: readonly GrowthRow[];
  span: Span;
  bucket: (typeof GROWTH_RANGES)[keyof typeof GROWTH_RANGES]['bucket'];
}

/**
 * Needs at least one row: the reduce that finds the best has no start value and throws on an empty
 * list. The card's content function returns before this for no rows.
 */
function Numbers({ metric, rows }: Pick<ChartProps, 'metric' | 'rows'>) {
  const sum = rows.reduce((total, { value }) => total + value, 0);
  // Averages are rounded to whole numbers: streams with 10 and 15 chatters show 13, not 25, as the
  // same people may be in both.
  const isAverage = metric.source === 'streams' && metric.isAverage;
  // On a tie the row that comes first stays the best, because only a greater value replaces it.
  const best = rows.reduce((most, row) => (row.value > most.value ? row : most));
  return (
    <StatTiles>
      <StatTile isMain label={t(metric.total)} value={write(isAverage ? Math.round(sum / rows.length) : sum)}>
        {t('In this range')}
      </StatTile>
      <StatTile isMain label={t(metric.count)} value={rows.length}>
        {t('In this range')}
      </StatTile>
      <StatTile
        isMain
        label={metric.source === 'streams' ? t('Best stream') : t('Best')}
        value={write(Math.max(0, best.value))}
      >
        {best.value > 0 && best.date}
      </StatTile>
    </StatTiles>
  );
}

/** Why there are no numbers, and what would bring them. */
function NoNumbers({ why }: { why: Missing }) {
  // The two forms of Missing have no field in common, so this check also tells the compiler that
  // missing exists below.
  if ('failed' in why)
    return <MutedText center>{t("Couldn't load: {error}", { error: why.failed })}</MutedText>;
  if (why.missing === 'youtube') return <MutedText center>{t('YouTube not connected.')}</MutedText>;
  return (
    <div className="growth-connect">
      <MutedText center>
        {t(
          "Twitch isn't connected, so its numbers can't load. Pick another metric above, or connect Twitch.",
        )}
      </MutedText>
      <button
        type="button"
        className="ui-btn-secondary"
        onClick={() => tell('sendaro:open-connections', { platform: 'twitch' })}
      >
        {t('Open Platforms')}
      </button>
    </div>
  );
}

interface OverTimeCardProps {
  span: Span;
  streams: Streams;
  numbers: NumbersAsked;
  choice: GrowthChoice;
  onChoose: (choice: GrowthChoice) => void;
}

/** One number over the chosen time. */
export function OverTimeCard({ span, streams, numbers, choice, onChoose }: OverTimeCardProps) {
  const metric = metricOf(choice.metric, numbers);
  const isStreams = metric.source === 'streams';
  const { value, error } = isStreams ? streams : numbers;
  // Before the first one that the app has seen, nobody knows.
  const first = isStreams ? (streams.value?.at(-1)?.startedAt ?? 0) : 0;
  // Only the chart gets this later start, so a long range doesn't open with empty bars. If the
  // oldest listed stream began 20 days ago, a range of 90 days is drawn from the week of that
  // stream. The last entry of the list is taken as the oldest.
  const known = { ...span, from: Math.max(span.from, first) };
  // Null until the source in use has answered. After that it is a list of rows or the reason why
  // there is none.
  const rows = value && growthRows(metric, span, { streams: streams.value ?? [], numbers: numbers.value });
  const source = t(SOURCES[metric.source]);
  // Which number suits the channel is known once Twitch has answered.
  const isOpen = choice.metric === null && numbers.value === null && !numbers.error;

  // The order of the checks matters: waiting comes first, then a failed load, then a missing
  // platform, and an empty list last, so that Numbers and Chart get at least one row.
  function content() {
    if (isOpen || (!rows && !error)) return <MutedText center>{t('Loading…')}</MutedText>;
    // The page says above why.
    if (!rows) return null;
    if (!Array.isArray(rows)) return <NoNumbers why={rows} />;
    if (rows.length === 0) {
      return (
        <MutedText center>
          {isStreams ? t('No streams in this range.') : t('No data from {source} in this range.', { source })}
        </MutedText>
      );
    }
    return (
      <>
        <Numbers metric={metric} rows={rows} />
        <Chart metric={metric} rows={rows} span={known} bucket={GROWTH_RANGES[choice.range].bucket} />
      </>
    );
  }

  return (
    <SectionCard title={t('Over time')}>
      <div className="sd-line">
        <SelectMenu
          ariaLabel={t('What to show')}
          className="growth-metric"
          value={metric.key}
          options={GROWTH_METRICS.map(({ key, label }) => ({ value: key, label: t(label) }))}
          onChange={key => onChoose({ ...choice, metric: key })}
        />
        <span className="sd-hint">{t('From {source}', { source })}</span>
      </div>
      {content()}
    </SectionCard>
  );
}
