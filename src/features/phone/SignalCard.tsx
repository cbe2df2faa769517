/*
 * Shows how well the phone's stream is coming in: a quality word, a small graph of recent bit
 * rates and a row of figures. SignalCard draws nothing until the feed carries signal data, and
 * fills in the fields that such data leaves out. The quality word comes from signalQuality, unless
 * no bits arrive, which outranks loss and drops. The graph gets its rates separately from the
 * feed, so it can show a history while the figures show the present.
 */
import type { RelayFeedStatus } from '#shared/contract/relay.ts';
import { formatNumber, t, tp } from '../../i18n/index.ts';
import { signalQuality } from './session.ts';

const WIDTH = 220;
const HEIGHT = 40;
const MARGIN = 2;
/**
 * The graph's scale never ends below this rate, so a weak stream stays low in the picture instead
 * of filling it.
 */
const LEAST_TOP = 1000;

/**
 * Keyed by what signalQuality returns. Each text is a function, so t runs when the card renders
 * and not when the module loads.
 */
const QUALITY = {
  weak: { text: () => t('Weak'), tone: 'danger' },
  fair: { text: () => t('Fair'), tone: 'warning' },
  good: { text: () => t('Good'), tone: 'success' },
} as const;

function Sparkline({ rates }: { rates: readonly number[] }) {
  // With the floor, top can't be 0, so a row of zeros or no rates at all still divides cleanly.
  // Rates of 2000 and 5000 give 5000; 300 and 400 give 1000.
  const top = Math.max(LEAST_TOP, ...rates);
  const points = rates.map((value, index) => {
    // Spreads the points over the full width: five rates land at 0, 55, 110, 165 and 220. A single
    // rate would be 0 / 0, which is why the line is only drawn from two on.
    const x = (index * WIDTH) / (rates.length - 1);
    // SVG counts y downwards, so the value is subtracted. A rate of 0 sits at 38, half of top at
    // 20 and top itself at 2, leaving the margin free at both edges.
    const y = HEIGHT - MARGIN - (value / top) * (HEIGHT - 2 * MARGIN);
    return `${x.toFixed(1)},${y.toFixed(1)}`;
  });
  return (
    <svg
      className="phone-rates"
      viewBox={`0 0 ${WIDTH} ${HEIGHT}`}
      preserveAspectRatio="none"
      aria-hidden="true"
    >
      {rates.length > 1 && <polyline points={points.join(' ')} vectorEffect="non-scaling-stroke" />}
    </svg>
  );
}

interface FigureProps {
  value: string;
  label: string;
  hint?: string;
}

const Figure = ({ value, label, hint }: FigureProps) => (
  <div title={hint}>
    <dd>{value}</dd>
    <dt>{label}</dt>
  </div>
);

interface SignalCardProps {
  feed: Pick<RelayFeedStatus, 'signal' | 'kbps'>;
  rates: readonly number[];
}

/** How good the phone's connection is. */
export function SignalCard({ feed, rates }: SignalCardProps) {
  const { signal, kbps } = feed;
  if (!signal) return null;
  // A missing round trip becomes null, not 0, so that the last figure can tell "not measured" from
  // a real value and show the buffer instead.
  const { protocol, links = 0, lossPct = 0, dropped = 0, rttMs = null, bufferMs = 0 } = signal;
  const isBonded = protocol === 'srtla';
  const quality =
    kbps > 0 ? QUALITY[signalQuality(signal)] : { text: () => t('Nothing coming in'), tone: 'warning' };
  // Always one decimal, so 2000 ms reads as 2.0 with the decimal sign of the language.
  const seconds = formatNumber(bufferMs / 1000, { minimumFractionDigits: 1, maximumFractionDigits: 1 });
  return (
    <section className="ui-card sd-stack">
      <div className="phone-head">
        <span className="ui-label">{t('Signal')}</span>
        <b className="phone-quality" data-tone={quality.tone}>
          {quality.text()}
        </b>
        <span className="sd-hint">
          {isBonded
            ? t('Bonded · {connections}', {
                connections: tp(links, '{count} connection', '{count} connections'),
              })
            : t('SRT · one connection')}
        </span>
      </div>
      <Sparkline rates={rates} />
      <dl className="phone-figures">
        <Figure value={formatNumber(kbps)} label={t('kbps coming in')} />
        <Figure
          value={t('{pct}%', { pct: formatNumber(lossPct) })}
          label={t('Lost on the way')}
          hint={t(
            'Packets lost between the phone and the cloud since the last update. SRT resends most of them in time.',
          )}
        />
        <Figure
          value={formatNumber(dropped)}
          label={t('Too late to show')}
          hint={t(
            'Packets that arrived after their time: these are the glitches viewers see. A longer SRT latency in the app gives more time.',
          )}
        />
        {isBonded || rttMs === null ? (
          <Figure
            value={t('{n} s', { n: seconds })}
            label={t('Buffer')}
            hint={t('How much of the stream the cloud holds to smooth over gaps (the SRT latency).')}
          />
        ) : (
          <Figure
            value={t('{n} ms', { n: formatNumber(rttMs) })}
            label={t('Round trip')}
            hint={t('How long a packet takes to the cloud and back.')}
          />
        )}
      </dl>
    </section>
  );
}
