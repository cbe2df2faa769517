import { getPlatform } from '#shared/platforms/list.ts';
import { PLATFORM_COLORS, TEXT_TONES } from '../../theme/tokens.ts';
import type { PlatformIconProps } from './props.ts';

/** A platform's logo, or a dot in its colour where there is none. */
export function PlatformIcon({ platform, size = 14, className }: PlatformIconProps) {
  const known = getPlatform(platform);
  const label = known?.label ?? platform;
  if (known?.logo) {
    return (
      <img
        src={known.logo}
        alt={label}
        title={label}
        width={size}
        height={size}
        draggable={false}
        className={className}
        style={{ borderRadius: Math.round(size / 4), flex: 'none' }}
      />
    );
  }
  const dot = Math.max(6, Math.round(size / 2.2));
  return (
    <span
      role="img"
      aria-label={label || '?'}
      title={label || undefined}
      className={className}
      style={{
        width: dot,
        height: dot,
        borderRadius: '50%',
        flex: 'none',
        display: 'inline-block',
        background: known ? PLATFORM_COLORS[known.id] : TEXT_TONES.t4,
      }}
    />
  );
}
