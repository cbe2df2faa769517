/*
 * Draws the small pieces of the song card: a round picture with a progress ring, a veil with a
 * play icon for a paused track, and three equalizer bars. The ring avatar works out its geometry
 * from the picture size and lays the veil over the image. The pieces take what they show from
 * props and keep no state, so what moves is left to CSS classes and a stroke transition.
 */
import { Play } from 'lucide-react';
import { clamp } from '#shared/settings/rules.ts';

/** Over the picture of a track that waits. */
export const PausedVeil = ({ isPaused, size }: { isPaused: boolean; size: number }) => (
  <span className={isPaused ? 'music-veil paused' : 'music-veil'}>
    <Play size={size / 2} color="#fff" fill="#fff" />
  </span>
);

interface RingProps {
  src: string;
  onError: () => void;
  size: number;
  percent: number;
  color: string;
  showRing: boolean;
  isPaused: boolean;
}

/** A round picture with the track's progress round it. */
export function ProgressRingAvatar({ src, onError, size, percent, color, showRing, isPaused }: RingProps) {
  // The stroke is 8% of the picture, but at least 2 pixels. With size 48 it is 4, so the whole box
  // is 56 wide, and the radius of 26 puts the inner edge of the stroke right on the rim of the
  // picture.
  const width = Math.max(2, Math.round(size * 0.08));
  const whole = size + 2 * width;
  const radius = size / 2 + width / 2;
  const length = 2 * Math.PI * radius;
  // Clamping keeps a percent outside 0 to 100 from giving a negative dash or one longer than the
  // circle. At size 48 the length is about 163.4, so 25 percent gives an arc of about 40.8.
  const arc = (length * clamp(percent, 0, 100)) / 100;
  // Round ends would show as a dot before anything has played.
  const isDot = arc < width;
  const circle = { cx: whole / 2, cy: whole / 2, r: radius, fill: 'none', strokeWidth: width };
  return (
    <span
      className="music-ring"
      style={{ width: whole, height: whole, padding: width, '--ring': `${width}px` }}
    >
      {showRing && (
        <svg width={whole} height={whole} aria-hidden="true">
          <circle {...circle} stroke="rgba(0, 0, 0, 0.08)" />
          <circle
            {...circle}
            stroke={isDot ? 'transparent' : color}
            strokeLinecap={isDot ? 'butt' : 'round'}
            strokeDasharray={`${arc} ${length}`}
            style={{ transition: isDot ? 'none' : 'stroke-dasharray 250ms linear' }}
          />
        </svg>
      )}
      <img src={src} alt="" referrerPolicy="no-referrer" onError={onError} />
      <PausedVeil isPaused={isPaused} size={size} />
    </span>
  );
}

/** Three bars that dance while music plays. */
export const EqualizerBars = ({ color = '#000', size = 18, playing = true }) => (
  <svg
    className={playing ? 'music-bars playing' : 'music-bars'}
    viewBox="0 0 18 18"
    width={size}
    height={size}
    fill={color}
    aria-hidden="true"
  >
    {[2, 7, 12].map(x => (
      <rect key={x} x={x} y={4} width={3} height={10} rx={1.5} />
    ))}
  </svg>
);
