/*
 * Draws one count of a stream over its length, with the stream before as a second line.
 * `askTimelines` fetches both timelines, and the rendering picks the chosen metric from their
 * rows. The lines are matched by index, not by clock time, so both must be cut into slices of the
 * same length. That is why the second request waits for the answer to the first.
 */
import { useState } from 'react';
import { alertsOf } from '#shared/alertCounts.ts';
import { clockTime } from '#shared/clockTime.ts';
import type { TimelineRow } from '#shared/contract/streamAnalytics.ts';
import {
  MutedText,
  SectionCard,
  SegmentedControl,
  SelectMenu,
} from '../../../../components/controls/index.ts';
import { formatNumber, msg, t } from '../../../../i18n/index.ts';
import { apiRequest } from '../../../../services/api.ts';
import { CHART_COLORS } from '../../../../theme/tokens.ts';
import { LineChart } from '../../charts/LineChart.tsx';
import { useStreamPart } from '../../data.ts';
import { gapText, MINUTE } from '../../formats.ts';
import { Loaded } from '../../parts/Loaded.tsx';
import { endOf, type Stream } from '../../stream.ts';

/**
 * A column of a timeline row, or 'alerts', which `countIn` works out from several of them. A
 * column added to the row joins this type by itself, but is offered in the menu only once it is in
 * `METRICS`.
 */
type Metric = Exclude<keyof TimelineRow, 'tOffset' | 'events'> | 'alerts';
const countIn = (row: TimelineRow, metric: Metric) => (metric === 'alerts' ? alertsOf(row) : row[metric]);

/**
 * The order counts twice: it is the order of the menu, and a metric's place decides its colour in
 * `colorOf`. Moving an entry recolours the ones it passes.
 */
const METRICS: readonly (readonly [Metric, string])[] = [
  ['chats', msg('Chats')],
  ['uniqueChatters', msg('Chatters')],
  ['alerts', msg('Alerts')],
  ['follows', msg('Follows')],
  ['subs', msg('Subs')],
  ['giftSubs', msg('Gift subs')],
  ['gifts', msg('Gifts')],
  ['coins', msg('Coins')],
  ['cheers', msg('Cheers')],
  ['bits', msg('Bits')],
  ['tips', msg('Tips')],
  ['superchats', msg('Super Chats')],
  ['members', msg('Members')],
  ['raids', msg('Raids')],
  ['rewards', msg('Channel-point redeems')],
  ['shares', msg('Shares')],
  ['joins', msg('Joins')],
];
/**
 * Colours start over when the palette runs out: with a palette of 8, the metric at index 9 would
 * take colour 1. The metric has to be in `METRICS`, since an index of -1 finds no colour.
 */
const colorOf = (metric: Metric) =>
  CHART_COLORS[METRICS.findIndex(([key]) => key === metric) % CHART_COLORS.length]!;

const SLICES = { auto: msg('Auto'), '1m': msg('1m'), '5m': msg('5m'), '15m': msg('15m') };
type Slice = keyof typeof SLICES;
/**
 * The 0 of 'auto' is falsy, so `askTimelines` sends no `bucketMs` for it and the length is left to
 * the server.
 */
const LENGTHS: Record<Slice, number> = { auto: 0, '1m': MINUTE, '5m': 5 * MINUTE, '15m': 15 * MINUTE };

/** The same slices of the stream before, whose span says which it was. */
async function askTimelines(query: object, slice: Slice, before: Stream | null) {
  const bucket = LENGTHS[slice] ? { bucketMs: String(LENGTHS[slice]) } : {};
  // Has to be awaited before the other request is built, which needs the `bucketMs` of this
  // answer.
  const now = await apiRequest('GET /api/stream-analytics/timeline', { query: { ...query, ...bucket } });
  if (!before) return { now, before: null };
  // Takes the slice length from the answer, not from the choice. Under 'auto', two streams of
  // different length could otherwise be cut differently, and the same index would mean different
  // times.
  const range = { from: String(before.startedAt), to: String(endOf(before)), bucketMs: String(now.bucketMs) };
  const earlier = apiRequest('GET /api/stream-analytics/timeline', { query: range });
  // Without it, this stream's own line still says what it says.
  return { now, before: await earlier.catch(() => null) };
}

/** How any number went from the start to the end, beside the stream before. */
export function OverTheStream({ stream, before }: { stream: Stream; before: Stream | null }) {
  const [metric, setMetric] = useState<Metric>('chats');
  const [slice, setSlice] = useState<Slice>('auto');
  // The metric is no part of the question: a row holds all the counts, so another metric only
  // redraws what is loaded, while another slice length needs new rows.
  const timelines = useStreamPart(stream, query => askTimelines(query, slice, before), slice);
  const color = colorOf(metric);

  return (
    <SectionCard title={t('Over the stream')}>
      <div className="sd-line stream-chart-tools">
        <SelectMenu
          ariaLabel={t('What to show')}
          value={metric}
          options={METRICS.map(([value, label]) => ({ value, label: t(label) }))}
          onChange={setMetric}
        />
        <SegmentedControl
          ariaLabel={t('Every')}
          value={slice}
          options={(Object.keys(SLICES) as Slice[]).map(value => ({ value, label: t(SLICES[value]) }))}
          onChange={setSlice}
        />
        {before && (
          <span className="stats-legend">
            <span>
              <i style={{ '--line-color': color }} /> {t('this stream')}
            </span>
            <span>
              <i data-line="usual" /> {t('last stream')}
            </span>
          </span>
        )}
      </div>
      <Loaded of={timelines} waiting={t('Loading timeline…')}>
        {({ now, before: earlier }) => {
          const values = now.rows.map(row => countIn(row, metric));
          // Undefined without a stream before, or when its request failed. A shorter earlier
          // stream gives fewer values: with 10 against 14, indexes 10 to 13 have no counterpart,
          // and the hover text leaves out its second number there.
          const earlierValues = earlier?.rows.map(row => countIn(row, metric));
          if (values.length === 0) {
            return <MutedText center>{t('No data in this stream window.')}</MutedText>;
          }
          // Read from the answer too, as that is the only place that tells the length chosen under
          // 'auto'.
          const slices = { slice: gapText(now.bucketMs) };
          return (
            <>
              <LineChart
                label={t('Over the stream')}
                values={values}
                before={earlierValues}
                color={color}
                parts={2}
                nameOf={index => clockTime(now.rows[index]!.tOffset)}
              >
                {index => (
                  <>
                    <span className="sd-hint">{clockTime(now.rows[index]!.tOffset)}</span>
                    <b>
                      {formatNumber(values[index])} {t('this stream')}
                    </b>
                    {earlierValues?.[index] !== undefined && (
                      <span>
                        {formatNumber(earlierValues[index])} {t('last stream')}
                      </span>
                    )}
                  </>
                )}
              </LineChart>
              <p className="sd-hint">
                {earlier
                  ? t(
                      'Each dot is {slice} of stream time. Hover for exact counts, with last stream at the same point.',
                      slices,
                    )
                  : t('Each dot is {slice} of stream time. Hover for exact counts.', slices)}
              </p>
            </>
          );
        }}
      </Loaded>
    </SectionCard>
  );
}
