/*
 * Draws the wheel as two SVG layers: the slices with their labels, which the overlay turns, and a
 * frame that stays put. Labels are first fitted to the radius, then one direction is chosen for
 * the whole wheel, and last each slice decides whether its label has room. Both layers put the
 * point 0, 0 in the middle and derive their radius from the same size, so they line up when
 * stacked.
 */
import './wheel.css';
import { memo } from 'react';
import type { Settings } from '#shared/settings/index.ts';
import {
  type FittedLabel,
  fitAcross,
  fitLabel,
  hasRoomFor,
  isUpsideDown,
  LABEL_AT,
  middleOf,
  type Slice,
  slicePath,
} from './geometry.ts';

export type WheelLook = Settings['wheel']['overlay'];

interface WheelDiscProps {
  slices: readonly Slice[];
  look: Pick<WheelLook, 'size' | 'fontSize' | 'longLabels'>;
  /** The slice that has won: the others step back, and its name stands over them. */
  winner?: number;
  /** It stands still: no label is upside down. */
  rests?: boolean;
}

interface LabelProps {
  label: FittedLabel;
  slice: Slice;
  radius: number;
  across: boolean;
  rests: boolean;
}

/**
 * Turns to the slice's middle, moves out along the radius, then turns the text itself. With the
 * middle at 270 and text along the radius (-90), the letters stand at 180, upside down; at rest
 * `turned` becomes 90 and they stand at 360, upright. The title keeps the full label when the
 * drawn text is cut.
 */
function Label({ label, slice, radius, across, rests }: LabelProps) {
  const middle = middleOf(slice);
  const own = across ? 0 : -90;
  // Only for a wheel at rest: in a spin, which labels are upside down changes all the time.
  const turned = rests && isUpsideDown(middle + own) ? own + 180 : own;
  return (
    <text
      transform={`rotate(${middle}) translate(0 ${-LABEL_AT * radius}) rotate(${turned})`}
      fontSize={label.size}
    >
      <title>{slice.label}</title>
      {label.text}
    </text>
  );
}

/** The slices with their labels: drawn once, and then only turned. */
export const WheelDisc = memo(({ slices, look, winner, rests = false }: WheelDiscProps) => {
  const radius = look.size / 2 - 4;
  // In the order of `slices`, since the drawing below looks labels up by the slice's index.
  const labels = slices.map(({ label }) =>
    fitLabel(label, look.fontSize, radius, look.longLabels === 'shrink'),
  );
  const across = fitAcross(slices, labels, radius);
  const half = look.size / 2;
  // `winner` is compared with `undefined` because 0 is a valid index: the first slice can win.
  return (
    <svg
      viewBox={`${-half} ${-half} ${look.size} ${look.size}`}
      aria-hidden="true"
      data-won={winner !== undefined || undefined}
    >
      {slices.map((slice, index) => (
        <g
          key={slice.start}
          className="wheel-slice"
          data-lost={(winner !== undefined && winner !== index) || undefined}
        >
          <path d={slicePath(slice, radius)} fill={slice.color} />
          {hasRoomFor(labels[index]!, slice, radius) && (
            <Label label={labels[index]!} slice={slice} radius={radius} across={across} rests={rests} />
          )}
        </g>
      ))}
    </svg>
  );
});

/** Light and frame. They stand still while the wheel turns under them. */
export const WheelFrame = ({ size }: { size: number }) => {
  const half = size / 2;
  // The same inset as in `WheelDisc`; change both together. At size 400 the slices and the shade
  // reach 196, and the rim, 6 wide around 197, covers 194 to 200 and so hides the slices' outer
  // edge.
  const radius = half - 4;
  return (
    <svg className="wheel-frame" viewBox={`${-half} ${-half} ${size} ${size}`} aria-hidden="true">
      <defs>
        <radialGradient id="wheel-shade" cx="0.5" cy="0.5" r="0.5">
          <stop offset="0.1" stopColor="#fff" stopOpacity="0.2" />
          <stop offset="0.62" stopColor="#fff" stopOpacity="0" />
          <stop offset="0.78" stopColor="#000" stopOpacity="0" />
          <stop offset="1" stopColor="#000" stopOpacity="0.34" />
        </radialGradient>
        <linearGradient id="wheel-rim" x1="0" y1="0" x2="0" y2="1">
          <stop offset="0" stopColor="#fff" />
          <stop offset="1" stopColor="#b9bbd8" />
        </linearGradient>
      </defs>
      <circle r={radius} fill="url(#wheel-shade)" />
      <circle r={half - 3} fill="none" stroke="url(#wheel-rim)" strokeWidth="6" />
      <circle r={half - 7} fill="none" stroke="#0b0b10" strokeOpacity="0.5" strokeWidth="2" />
      <circle r={radius * 0.12} fill="#0b0b10" stroke="#fff" strokeWidth="3" />
    </svg>
  );
};
