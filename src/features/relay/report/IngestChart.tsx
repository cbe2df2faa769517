/*
 * Draws a stream's health samples as one SVG chart: coloured bands for flagged stretches, a grid,
 * and lines for bitrate, missed frames and loss. One set of scales, computed from the samples on
 * each render, places all of them, so they share the same time axis. Moving the pointer picks the
 * nearest sample, which adds a vertical line and swaps the legend in the caption for that moment
 * in words; leaving the chart brings the legend back.
 */
import { type PointerEvent, useState } from 'react';
import type { HealthSample } from '#shared/contract/relayReport.ts';
import { comma, formatNumber, formatTime, t, tp } from '../../../i18n/index.ts';
import {
  BANDS,
  BOX,
  bandsOf,
  chartScales,
  linePoints,
  missedFrames,
  PLOT,
  type Samples,
  type Scales,
} from './chart.ts';

/**
 * One decimal at all times, so that labels keep the same form: 6000 kbps is 6.0 and 2450 is 2.5 or
 * so, in the streamer's number format.
 */
const mbps = (kbps: number) =>
  formatNumber(kbps / 1000, { minimumFractionDigits: 1, maximumFractionDigits: 1 });

interface LegendMarkProps {
  color: string;
  label: string;
  look?: 'line' | 'dashed' | 'band';
}
export const ChartLegendMark = ({ color, label, look = 'line' }: LegendMarkProps) => (
  <span className="relay-legend" data-look={look} style={{ '--mark': color }}>
    {label}
  </span>
);

/** One moment in words. */
function momentText(sample: HealthSample, at: number, who: string) {
  // `pr` and `cpu` get no default, as undefined means there is no figure; `pe` and `pn` are shown
  // only along with `pr`, where a missing one reads as 0.
  const { lk, ls = 0, pr, pe = 0, pn = 0, cpu, f = '' } = sample;
  // `f` holds one letter per flag, and several may be set at once.
  const flags = BANDS.filter(({ letter }) => f.includes(letter)).map(({ label }) => t(label));
  // Parts that don't apply are falsy and filtered out before joining. No connections or no loss
  // drops out this way, while a CPU load of 0% is kept, since it is compared with undefined.
  return [
    formatTime(at, { timeStyle: 'medium' }),
    sample.in > 0
      ? t('{rate} Mbps from {who}', { rate: mbps(sample.in), who })
      : t('nothing from {who}', { who }),
    lk && tp(lk, '{count} connection', '{count} connections'),
    ls > 0 && t('{pct}% lost on the way', { pct: ls }),
    pr !== undefined &&
      t('missed frames: drawing {draw}%, encoding {enc}%, sending {send}%', { draw: pr, enc: pe, send: pn }),
    cpu !== undefined && t('CPU {pct}%', { pct: cpu }),
    flags.join(comma()),
  ]
    .filter(Boolean)
    .join(' · ');
}

function Legend({ samples, who }: { samples: Samples; who: string }) {
  // Lets the legend name only what occurs in at least one sample; the bitrate line is always
  // listed.
  const has = (test: (sample: HealthSample) => unknown) => samples.some(test);
  return (
    <>
      <ChartLegendMark
        color="var(--accent-bright)"
        label={t('Video coming in from {who} (bitrate)', { who })}
      />
      {has(({ ls = 0 }) => ls > 0) && (
        <ChartLegendMark color="var(--pink)" look="dashed" label={t('Video lost on the way (%)')} />
      )}
      {has(({ pr }) => pr !== undefined) && (
        <ChartLegendMark color="var(--warning)" look="dashed" label={t('Frames OBS missed (%)')} />
      )}
      {BANDS.filter(({ letter }) => has(({ f }) => f?.includes(letter))).map(({ letter, label, color }) => (
        <ChartLegendMark key={letter} color={color} look="band" label={t(label)} />
      ))}
    </>
  );
}

function Grid({ scales, startedAt }: { scales: Scales; startedAt: number }) {
  const { grid, rate, span, x } = scales;
  // Seconds since the start. With a span of 3600, the labels stand at 0, 1800 and 3600, and each
  // is anchored so that its text stays within the chart's ends.
  const ends = [
    { at: 0, anchor: 'start' },
    { at: span / 2, anchor: 'middle' },
    { at: span, anchor: 'end' },
  ] as const;
  return (
    <g className="relay-grid">
      {grid.map(kbps => (
        <g key={kbps}>
          <line x1={PLOT.left} x2={PLOT.right} y1={rate(kbps)} y2={rate(kbps)} />
          <text x={PLOT.left - 8} y={rate(kbps) + 4} textAnchor="end">
            {kbps === 0 ? '0' : t('{rate} Mb/s', { rate: mbps(kbps) })}
          </text>
        </g>
      ))}
      {ends.map(({ at, anchor }) => (
        <text key={anchor} x={x(at)} y={BOX.height - 8} textAnchor={anchor}>
          {formatTime(startedAt + at * 1000)}
        </text>
      ))}
    </g>
  );
}

/**
 * `startedAt` is in milliseconds while a sample's `t` is in seconds, hence the factor of 1000
 * wherever they are added.
 */
interface IngestChartProps {
  samples: Samples;
  sampleMs: number;
  startedAt: number;
  who: string;
}

/** What came in during a stream; the pointer reads one moment of it. */
export function IngestChart({ samples, sampleMs, startedAt, who }: IngestChartProps) {
  // Null while the pointer is elsewhere, which is what shows the legend.
  const [picked, setPicked] = useState<HealthSample | null>(null);
  // A line needs two points. The check stands after the hook, so that the hook runs on every
  // render.
  if (samples.length < 2) return null;
  const scales = chartScales(samples);

  function point({ currentTarget, clientX }: PointerEvent<SVGSVGElement>) {
    // The SVG is scaled to the page, so screen pixels have to become viewBox units: 100 pixels
    // into a chart 400 wide is a quarter of `BOX.width`. The size is measured on each move and so
    // survives a resize.
    const { left, width } = currentTarget.getBoundingClientRect();
    setPicked(scales.nearest(((clientX - left) / width) * BOX.width));
  }
  return (
    <figure className="relay-chart">
      <svg
        viewBox={`0 0 ${BOX.width} ${BOX.height}`}
        role="img"
        aria-label={t('What came in from {who} during the stream', { who })}
        onPointerMove={point}
        onPointerLeave={() => setPicked(null)}
      >
        {bandsOf(samples, scales, sampleMs).map(({ key, color, from, width }) => (
          <rect
            key={key}
            x={from}
            y={PLOT.top}
            width={width}
            height={PLOT.bottom - PLOT.top}
            fill={color}
            opacity={0.28}
          />
        ))}
        <Grid scales={scales} startedAt={startedAt} />
        <polyline
          points={linePoints(samples, scales, sample => scales.rate(sample.in || 0))}
          stroke="var(--accent-bright)"
          strokeWidth={1.6}
        />
        <polyline
          points={linePoints(samples, scales, sample => {
            // A sample without a figure hands on undefined and not 0, which would claim that no
            // frames were missed.
            const missed = missedFrames(sample);
            return missed === undefined ? missed : scales.percent(missed);
          })}
          stroke="var(--warning)"
          strokeWidth={1.2}
          strokeDasharray="3 2"
        />
        {samples.some(({ ls = 0 }) => ls > 0) && (
          <polyline
            points={linePoints(samples, scales, ({ ls = 0 }) => scales.percent(ls))}
            stroke="var(--pink)"
            strokeWidth={1.2}
            strokeDasharray="2 2"
          />
        )}
        {picked && (
          <line
            className="relay-pointer"
            x1={scales.x(picked.t)}
            x2={scales.x(picked.t)}
            y1={PLOT.top}
            y2={PLOT.bottom}
          />
        )}
      </svg>
      <figcaption className="sd-hint">
        {picked ? (
          momentText(picked, startedAt + picked.t * 1000, who)
        ) : (
          <Legend samples={samples} who={who} />
        )}
      </figcaption>
    </figure>
  );
}
