import type { HealthSample } from '#shared/contract/relayReport.ts';
import { msg } from '#shared/msg.ts';
import { clamp } from '#shared/settings/rules.ts';

// The measures of the picture, in its own units.
export const BOX = { width: 640, height: 200 };
/** Left of it stands "12.5 Mb/s", and what that is in other languages. */
const PLOT = { left: 104, right: 632, top: 10, bottom: 172 };

export { PLOT };

/** A slow stream must not look like a full one. */
const LEAST_TOP_KBPS = 1000;
const HEADROOM = 1.1;
const THINNEST = 1.5;

/** By the letter of a sample: what was wrong with the stream meanwhile. */
export const BANDS: readonly { letter: string; label: string; color: string }[] = [
  { letter: 'z', label: msg('Picture frozen'), color: 'var(--warning)' },
  { letter: 's', label: msg('No sound'), color: 'var(--info)' },
  { letter: 'h', label: msg('Source dropped'), color: 'var(--danger)' },
  { letter: 'b', label: msg('BRB screen for a frozen picture'), color: 'var(--accent-bright)' },
];

export type Samples = readonly HealthSample[];

/** Where each value of a stream stands in the picture. */
export function chartScales(samples: Samples) {
  const span = samples.at(-1)?.t || 1;
  const highest = Math.max(LEAST_TOP_KBPS, ...samples.map(sample => sample.in || 0));
  const height = PLOT.bottom - PLOT.top;
  const x = (t: number) => PLOT.left + (t / span) * (PLOT.right - PLOT.left);
  return {
    span,
    /** The rates that the picture has a line for. */
    grid: [0, highest / 2, highest].map(Math.round),
    x,
    rate: (kbps: number) => PLOT.bottom - (kbps / (highest * HEADROOM)) * height,
    percent: (share: number) => PLOT.bottom - (clamp(share, 0, 100) / 100) * height,
    /** The sample at that place; of two as near, the earlier. */
    nearest(at: number) {
      const t = ((at - PLOT.left) / (PLOT.right - PLOT.left)) * span;
      return samples.reduce((best, sample) =>
        Math.abs(sample.t - t) < Math.abs(best.t - t) ? sample : best,
      );
    },
  };
}
export type Scales = ReturnType<typeof chartScales>;

/** One line through all samples that have the value. */
export const linePoints = (
  samples: Samples,
  { x }: Scales,
  heightOf: (sample: HealthSample) => number | undefined,
) =>
  samples
    .flatMap(sample => {
      const y = heightOf(sample);
      return y === undefined ? [] : `${x(sample.t).toFixed(1)},${y.toFixed(1)}`;
    })
    .join(' ');

/** A sample speaks of the time before it. */
export const bandsOf = (samples: Samples, { x }: Scales, sampleMs: number) =>
  BANDS.flatMap(({ letter, color }) =>
    samples
      .filter(({ f }) => f?.includes(letter))
      .map(({ t }) => {
        const from = x(Math.max(0, t - (sampleMs || 10_000) / 1000));
        return { key: letter + t, color, from, width: Math.max(THINNEST, x(t) - from) };
      }),
  );

/** Of the frames that OBS missed while drawing, encoding or sending: the worst. */
export const missedFrames = ({ pr, pe = 0, pn = 0 }: HealthSample) =>
  pr === undefined ? undefined : Math.max(pr, pe, pn);
