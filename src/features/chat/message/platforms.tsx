import type { PlatformId } from '#shared/platforms/ids.ts';
import { getPlatform, platformLabel } from '#shared/platforms/list.ts';
import { withAlpha } from '../../../theme/tokens.ts';

interface PlatformLook {
  name: string;
  /** Of areas, and the text that can be read on them. */
  color: string;
  ink: string;
  /** Of a small mark on a dark ground. */
  dot: string;
  /** Around the logo. */
  glow: string;
}

const WHITE = '#ffffff';
const BLACK = '#0b0d12';

const LOOKS: Record<PlatformId, Omit<PlatformLook, 'name'>> = {
  twitch: { color: '#9147ff', ink: WHITE, dot: '#a970ff', glow: '#9146ff' },
  youtube: { color: '#ff0033', ink: WHITE, dot: '#ff4458', glow: '#ff0000' },
  kick: { color: '#53fc18', ink: BLACK, dot: '#53fc18', glow: '#53fc18' },
  tiktok: { color: '#ff0050', ink: WHITE, dot: '#25f4ee', glow: '#fe2c55' },
  instagram: { color: '#e1306c', ink: WHITE, dot: '#e1306c', glow: '#e1306c' },
  facebook: { color: '#0866ff', ink: WHITE, dot: '#0866ff', glow: '#0866ff' },
  rumble: { color: '#85c742', ink: BLACK, dot: '#85c742', glow: '#85c742' },
  kofi: { color: '#13c3ff', ink: BLACK, dot: '#13c3ff', glow: WHITE },
};
const UNKNOWN = { color: '#666666', ink: WHITE, dot: '#888888', glow: WHITE };

/** How overlays show a platform. One that nobody knows stands for itself, in grey. */
export function platformLook(id: string): PlatformLook {
  const known = getPlatform(id);
  return { name: platformLabel(id), ...(known ? LOOKS[known.id] : UNKNOWN) };
}

/** What the style sheets know of a platform: its colour, the text on it, and the colour of a small dot. */
export function platformVars(platform: string) {
  const { color, ink, dot } = platformLook(platform);
  return { '--c': color, '--ink': ink, '--dot': dot };
}

interface IconProps {
  platform: string;
  size: number;
  /** Pixels of light around it. */
  glow?: number;
}

/** A round logo. Nothing for a platform without one. */
export function ChatPlatformIcon({ platform, size, glow = 0 }: IconProps) {
  const logo = getPlatform(platform)?.logo;
  if (!logo) return null;
  const light = withAlpha(platformLook(platform).glow, 0.7);
  return (
    <span
      role="img"
      aria-label={platformLabel(platform)}
      className="chat-logo"
      style={{
        width: size,
        height: size,
        backgroundImage: `url("${logo}")`,
        filter: glow > 0 ? `drop-shadow(0 0 ${glow / 2}px ${light})` : undefined,
      }}
    />
  );
}

/** Where a message was seen: on several platforms when the app itself posted it. */
export const messagePlatforms = ({
  platform,
  echoPlatforms,
}: {
  platform: string;
  echoPlatforms?: string[];
}) => (echoPlatforms?.length ? [...new Set(echoPlatforms)] : [platform]);

const stackGap = (size: number) => Math.max(2, Math.round(size * 0.15));

export const logoStackWidth = (count: number, size: number) =>
  Math.max(1, count) * size + (Math.max(1, count) - 1) * stackGap(size);

export function PlatformLogoStack({
  platforms,
  size,
  glow,
}: Omit<IconProps, 'platform'> & { platforms: string[] }) {
  return (
    <span className="chat-logos" style={{ gap: stackGap(size) }}>
      {platforms.map(platform => (
        <ChatPlatformIcon key={platform} platform={platform} size={size} glow={glow} />
      ))}
    </span>
  );
}

/** A dot in the platform's colour, for looks without logos. */
export function PlatformDot({ platform, size, glow = 0, pulses }: IconProps & { pulses?: boolean }) {
  const { dot } = platformLook(platform);
  return (
    <span
      className={pulses ? 'chat-dot pulses' : 'chat-dot'}
      style={{
        width: size,
        height: size,
        background: dot,
        boxShadow: glow > 0 ? `0 0 ${glow}px ${glow / 3}px ${withAlpha(dot, 0.7)}` : undefined,
      }}
    />
  );
}
