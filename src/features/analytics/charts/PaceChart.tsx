/*
 * Draws the chat of a stream piece by piece, with the usual pace as a level line and labels at its
 * outstanding moments. The line is an SVG stretched to the room there is, while the labels are
 * HTML laid over it, so their text keeps its shape. Both take their heights from one scale. A
 * running stream gets no labels, and only its start and "now" are named below.
 */
import './charts.css';
import { type CSSProperties, Fragment } from 'react';
import type { TimelineRow } from '#shared/contract/streamAnalytics.ts';
import { t } from '../../../i18n/index.ts';
import { durationText, HOUR } from '../formats.ts';
import { type BusiestMinute, markersOf } from './markers.ts';
import { areaUnder, lineThrough, type Point, spread } from './scale.ts';

/**
 * Units of the drawing and not pixels, which is why the labels are placed across by share.
 */
const WIDTH = 640;
const MARKER_ABOVE = 34;

/** What the lines of the chart mean. */
export const PaceLegend = ({ hasUsual }: { hasUsual: boolean }) => (
  <span className="stats-legend">
    <span>
      <i data-line="chat" /> {t('Chat')}
    </span>
    {hasUsual && (
      <span>
        <i data-line="usual" /> {t('Your usual pace')}
      </span>
    )}
  </span>
);

interface PaceChartProps {
  label: string;
  rows: readonly TimelineRow[];
  bucketMs: number;
  /** Chats in an hour; 0 while unknown. */
  usual: number;
  busiest?: BusiestMinute | null;
  height?: number;
  isLive?: boolean;
}

/** A stream's chat, against what the streamer is used to. */
export function PaceChart(props: PaceChartProps) {
  const { label, rows, bucketMs, usual, busiest, height = 140, isLive = false } = props;
  const values = rows.map(({ chats }) => chats);
  // The hourly pace, brought down to one piece: 120 chats an hour are 10 in a piece of five
  // minutes.
  const usually = (usual * bucketMs) / HOUR;
  // With a usual 10 and a highest piece of 20, the top is 23. The least of 4 keeps one or two
  // chats in a quiet stream from looking like a peak.
  const top = Math.max(4, 1.25 * usually, ...values) * 1.15;
  // At the usual height of 140, zero stands at 137 and `top` at 27; the room above is for the
  // labels.
  const yOf = (value: number) => height - 3 - (value / top) * (height - 30);
  const points: Point[] = values.map((value, index) => [spread(index, values.length, WIDTH), yOf(value)]);
  // From the first point to the last there is one piece less than there are rows: 13 rows of five
  // minutes span an hour, named at 15, 30 and 45 minutes.
  const length = bucketMs * Math.max(1, rows.length - 1);
  const names = isLive
    ? [t('Start [beginning]'), t('Now')]
    : [t('Start [beginning]'), ...[0.25, 0.5, 0.75].map(share => durationText(length * share)), t('End')];

  return (
    <figure className="stats-pace">
      <div style={{ height }}>
        <svg role="img" aria-label={label} viewBox={`0 0 ${WIDTH} ${height}`} preserveAspectRatio="none">
          <path className="stats-pace-floor" d={`M0 ${height - 1}H${WIDTH}`} />
          {usually > 0 && <path className="stats-line-before" d={`M0 ${yOf(usually)}H${WIDTH}`} />}
          <path className="stats-pace-area" d={areaUnder(points, height)} />
          <path className="stats-pace-line" d={lineThrough(points)} />
        </svg>
        {!isLive &&
          markersOf(rows, bucketMs, busiest).map(({ kind, index, text }) => (
            <Fragment key={kind}>
              <span
                className="stats-marker"
                style={
                  {
                    '--at': index / (rows.length - 1),
                    top: Math.max(0, yOf(values[index]!) - MARKER_ABOVE),
                  } as CSSProperties
                }
              >
                {text}
              </span>
              <i
                className="stats-marked"
                data-kind={kind}
                style={{ left: `${(index / (rows.length - 1)) * 100}%`, top: yOf(values[index]!) }}
              />
            </Fragment>
          ))}
      </div>
      <figcaption>
        {names.map(name => (
          <span key={name}>{name}</span>
        ))}
      </figcaption>
    </figure>
  );
}
