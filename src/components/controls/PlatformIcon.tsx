import type { PlatformId } from '#shared/platforms/ids.ts';
import { platformDescriptor } from '../../theme/platforms.ts';
import { TEXT_TONES } from '../../theme/tokens.ts';

interface PlatformIconProps {
  platform: PlatformId | (string & {});
  size?: number;
  /** The platform's name stands beside it: a screen reader would say it twice. */
  isNamed?: boolean;
  className?: string;
}

/** A platform's logo, or a dot in its colour where there is none. */
export function PlatformIcon({ platform, size = 14, isNamed = false, className }: PlatformIconProps) {
  const { label: name, color, logo } = platformDescriptor(platform);
  const label = isNamed ? '' : name;
  if (logo) {
    return (
      <img
        src={logo}
        alt={label}
        title={label || undefined}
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
      {...(isNamed ? { 'aria-hidden': true } : { role: 'img', 'aria-label': label || '?' })}
      title={label || undefined}
      className={className}
      style={{
        width: dot,
        height: dot,
        borderRadius: '50%',
        flex: 'none',
        display: 'inline-block',
        background: color ?? TEXT_TONES.t4,
      }}
    />
  );
}
