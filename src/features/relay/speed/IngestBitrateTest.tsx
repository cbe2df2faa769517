/*
 * Records the bitrate at which the stream arrives and shows it as three figures and a line.
 * `IngestBitrateTest` hands the relay to `useSamples`, which adds the main feed's kbps as statuses
 * come in; the average, the lowest value and `BitrateChart` all work from that list, while "Now"
 * reads the latest status itself. When the main feed isn't online, a notice takes the place of the
 * figures, but the list is kept as long as the component stays mounted.
 */
import './speed.css';
import { useEffect, useRef, useState } from 'react';
import { SectionCard } from '../../../components/controls/index.ts';
import { formatNumber, t } from '../../../i18n/index.ts';
import { OffNotice } from '../OffNotice.tsx';
import type { RelayState } from '../state/useRelay.ts';
import { directAudience } from '../wording/audience.ts';
import { senderWords } from '../wording/refusal.ts';
import { ResultTile } from './ResultTile.tsx';

/** Three minutes of a status every three seconds. */
const SAMPLES = 60;
/** A status may come more often. */
const APART_MS = 900;
/**
 * Units of the viewBox, not pixels: the drawing is stretched to whatever size the element gets.
 */
const WIDTH = 600;
const HEIGHT = 80;
/** Between the line and both edges. */
const EDGE = 3;

export function BitrateChart({ values }: { values: readonly number[] }) {
  // At least 1, so that a list of zeros divides by 1 and lies flat at the bottom instead of giving
  // NaN.
  const top = Math.max(1, ...values);
  // From edge to edge, from the first value on.
  const drawn = values.length === 1 ? [...values, ...values] : values;
  // A single value was doubled above, so the divisor is never 0 here; for an empty list the
  // callback doesn't run.
  const points = drawn.map((value, at) => {
    const x = (at / (drawn.length - 1)) * WIDTH;
    // SVG counts y downwards, hence the subtraction. The highest value lands at 80 - 74 - 3 = 3,
    // and a zero at 80 - 0 - 3 = 77.
    return `${x.toFixed(1)},${(HEIGHT - (value / top) * (HEIGHT - 2 * EDGE) - EDGE).toFixed(1)}`;
  });
  return (
    <svg
      className="speed-chart"
      viewBox={`0 0 ${WIDTH} ${HEIGHT}`}
      preserveAspectRatio="none"
      aria-hidden="true"
    >
      {points.length > 1 && <polyline points={points.join(' ')} />}
    </svg>
  );
}

/** What has come in so far, at most one value for each second. */
function useSamples({ status }: RelayState) {
  const [samples, setSamples] = useState<readonly number[]>([]);
  const takenAt = useRef(0);
  // Runs for each new status object, also one that was only changed in the window, which is why
  // the time has to be checked below.
  useEffect(() => {
    const main = status?.feeds.main;
    if (!main?.online) {
      // With the time back at 0, the first status after a pause is taken at once. The samples from
      // before the pause stay.
      takenAt.current = 0;
      return;
    }
    if (Date.now() - takenAt.current < APART_MS) return;
    takenAt.current = Date.now();
    // Only the newest 60 stay: the 61st pushes out the first.
    setSamples(old => [...old, main.kbps].slice(-SAMPLES));
  }, [status]);
  return samples;
}

/**
 * Zero stands for "nothing heard yet" here, so it becomes an ellipsis rather than a figure.
 */
const kbpsText = (kbps: number) => (kbps > 0 ? formatNumber(Math.round(kbps)) : '…');

/** Whether the stream arrives as fast as the program sends it. */
export function IngestBitrateTest({ relay, intro }: { relay: RelayState; intro: string }) {
  const { status, isCloud, settings } = relay;
  /** The cloud takes a stream all the same, and shows it. */
  const isOff = !isCloud && !settings.enabled;
  const samples = useSamples(relay);
  // Zeros stay in the chart but would spoil the figures: 0, 6000 and 5000 give an average of 5500
  // and a lowest of 5000.
  const heard = samples.filter(value => value > 0);
  // With nothing heard this is 0 / 1 = 0, which `kbpsText` shows as an ellipsis.
  const average = heard.reduce((sum, value) => sum + value, 0) / Math.max(1, heard.length);
  const main = status?.feeds.main;
  const who = status?.ingestSource === 'video' ? t('your streaming app') : senderWords(status).who;
  const isPublic =
    status?.enabled && status.destinations.some(({ enabled, state }) => enabled && state === 'live');
  // Empty when there is nothing to say. It is shown with and without a running stream, but gives
  // way to the `isPublic` sentence.
  const direct = directAudience(status);
  const tile = { unit: t('kbps') };
  return (
    <SectionCard title={t('Test with {who}', { who })} hintInline={intro}>
      {main?.online ? (
        <>
          <div className="speed-tiles">
            <ResultTile {...tile} label={t('Now')} value={formatNumber(Math.round(main.kbps))} />
            <ResultTile {...tile} label={t('Average')} value={kbpsText(average)} />
            <ResultTile
              {...tile}
              label={t('Lowest')}
              value={kbpsText(heard.length > 0 ? Math.min(...heard) : 0)}
            />
          </div>
          <BitrateChart values={samples} />
          <p className="relay-tone" data-tone={isPublic || direct ? 'warning' : 'muted'} role="status">
            {isPublic
              ? t('Sendaro is on: this stream is going to your platforms.')
              : direct || t('Nothing is going to your platforms.')}
          </p>
        </>
      ) : (
        <>
          {isOff ? (
            <OffNotice relay={relay} />
          ) : (
            <p className="sd-well sd-hint" role="status">
              {t('Waiting for {who} to start streaming…', { who })}
            </p>
          )}
          {direct && (
            <p className="relay-tone" data-tone="warning">
              {direct}
            </p>
          )}
        </>
      )}
    </SectionCard>
  );
}
