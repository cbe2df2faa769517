import { getPlatform } from '#shared/platforms/list.ts';
import { type Mark, markOf } from '#shared/platforms/marks.ts';
import { readableColor } from '../controls/colors.ts';

interface PlatformMarkProps {
  platform: string;
  label: string;
  size?: number;
  /** Nothing beside it says its name: a screen reader needs it here. */
  isAlone?: boolean;
}

/** Letter height as a share of the square, by the number of letters. */
const HEIGHTS = [62, 42, 30, 26];

function Drawn({ mark, label, size }: { mark: Mark; label: string; size: number }) {
  if ('path' in mark) {
    return (
      <svg
        role="img"
        aria-label={label}
        viewBox="0 0 24 24"
        width={size * 0.56}
        height={size * 0.56}
        fill={readableColor(mark.color)}
      >
        <path d={mark.path} />
      </svg>
    );
  }
  const { letters, color, ink } = mark;
  return (
    <svg role="img" aria-label={label} viewBox="0 0 100 100" width={size * 0.62} height={size * 0.62}>
      <rect width="100" height="100" rx="28" fill={color} />
      <text x="50" y="50" fill={ink} fontSize={HEIGHTS[letters.length - 1]}>
        {letters}
      </text>
    </svg>
  );
}

/** Any place to stream to, and any tip service: its logo, its drawn sign or a few letters. */
export function PlatformMark({ platform, label, size = 36, isAlone = false }: PlatformMarkProps) {
  const logo = getPlatform(platform)?.logo;
  const unknown: Mark = { letters: label.slice(0, 1).toUpperCase(), color: 'var(--ink-700)', ink: '#fff' };
  return (
    <span
      className="sd-mark"
      title={label}
      aria-hidden={!isAlone || undefined}
      style={{ width: size, height: size, borderRadius: size * 0.3 }}
    >
      {logo ? (
        <img
          src={logo}
          alt={label}
          width={size * 0.66}
          height={size * 0.66}
          style={{ borderRadius: size * 0.165 }}
        />
      ) : (
        <Drawn mark={markOf(platform) ?? unknown} label={label} size={size} />
      )}
    </span>
  );
}
