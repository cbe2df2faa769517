/*
 * Draws a text as an SVG picture of a QR code with the app's mark in its middle. drawQr does the
 * geometry and counts in modules, and the viewBox takes over that unit, so size only scales the
 * result. The dots come as one path that leaves out the three corner eyes and the middle square;
 * the component fills those gaps itself, with a ring and a core per eye and with Mark.
 */
import { useMemo } from 'react';
import { t } from '../../i18n/index.ts';
import { drawQr } from './drawing.ts';

interface QrCodeProps {
  text: string;
  size?: number;
  label?: string;
}

// Dark on white in every theme, or cameras don't read it.
const DOTS = '#17182d';
const RINGS = '#4a3fd0';
const MARK = '#6c5cf0';

/** The app's mark, in a box of 120. */
const Mark = () => (
  <>
    <rect width="120" height="120" rx="30" fill={MARK} />
    <g transform="translate(18.6 18.6) scale(0.69)">
      <rect
        x="14"
        y="14"
        width="62"
        height="62"
        rx="18"
        fill="none"
        stroke="#fff"
        strokeWidth="6"
        opacity="0.4"
      />
      <rect
        x="29"
        y="29"
        width="62"
        height="62"
        rx="18"
        fill="none"
        stroke="#fff"
        strokeWidth="6"
        opacity="0.7"
      />
      <rect x="44" y="44" width="62" height="62" rx="18" fill="#fff" />
      <path d="M67 62v26l21-13z" fill={MARK} stroke={MARK} strokeWidth="5" strokeLinejoin="round" />
    </g>
  </>
);

/** A text for the camera of a phone. Whoever can see it can read the text. */
export function QrCode({ text, size = 240, label = t('QR code') }: QrCodeProps) {
  // Only the text decides the geometry. A new size or label draws again without building the code
  // anew.
  const { side, dots, eyes, hole } = useMemo(() => drawQr(text), [text]);
  // The mark takes 0.86 of the free square, with 0.07 left on each side. For 25 modules and a
  // short text the square is 7 wide and begins at 13, so the mark begins at 13.49 and is 6.02
  // wide.
  const inset = hole.at + 0.07 * hole.side;
  return (
    <svg
      role="img"
      aria-label={label}
      width={size}
      height={size}
      viewBox={`0 0 ${side} ${side}`}
      style={{ maxWidth: '100%', height: 'auto', borderRadius: 12, background: '#fff' }}
    >
      <path d={dots} fill={DOTS} />
      {eyes.map(([x, y]) => (
        <g key={`${x} ${y}`}>
          <rect
            x={x + 0.5}
            y={y + 0.5}
            width="6"
            height="6"
            rx="1.9"
            fill="none"
            stroke={RINGS}
            strokeWidth="1"
          />
          <rect x={x + 2} y={y + 2} width="3" height="3" rx="0.9" fill={DOTS} />
        </g>
      ))}
      <g transform={`translate(${inset} ${inset}) scale(${(0.86 * hole.side) / 120})`}>
        <Mark />
      </g>
    </svg>
  );
}
