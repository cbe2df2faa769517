import {
  type SimpleIcon,
  siBilibili,
  siCloudflare,
  siDailymotion,
  siMixcloud,
  siPicartodottv,
  siSteam,
  siSubstack,
  siTelegram,
  siVimeo,
  siX,
} from 'simple-icons';
import { getPlatform } from '#shared/platforms/list.ts';
import { readableColor } from '../controls/colors.ts';

/** Places to stream to that the app has no chat with. */
const DRAWN: Record<string, SimpleIcon> = {
  bilibili: siBilibili,
  cloudflare: siCloudflare,
  dailymotion: siDailymotion,
  mixcloud: siMixcloud,
  picarto: siPicartodottv,
  steam: siSteam,
  substack: siSubstack,
  telegram: siTelegram,
  vimeo: siVimeo,
  x: siX,
};

interface PlatformMarkProps {
  platform: string;
  label: string;
  size?: number;
  /** The lettered square of a platform without a logo: its colour, its letters and their colour. */
  color?: string;
  mark?: string;
  ink?: string;
}

/** Letter height as a share of the square, by the number of letters. */
const HEIGHTS = [62, 42, 30];

function Letters({ label, size, color = 'var(--ink-700)', mark, ink = '#fff' }: PlatformMarkProps) {
  const letters = mark || label.slice(0, 1).toUpperCase();
  return (
    <svg role="img" aria-label={label} viewBox="0 0 100 100" width={size} height={size}>
      <rect width="100" height="100" rx="28" fill={color} />
      <text x="50" y="50" fill={ink} fontSize={HEIGHTS[letters.length - 1] ?? 30}>
        {letters}
      </text>
    </svg>
  );
}

export function PlatformMark(props: PlatformMarkProps) {
  const { platform, label, size = 36 } = props;
  const logo = getPlatform(platform)?.logo;
  const drawn = Object.hasOwn(DRAWN, platform) ? DRAWN[platform] : undefined;
  return (
    <span className="sd-mark" title={label} style={{ width: size, height: size, borderRadius: size * 0.3 }}>
      {logo ? (
        <img
          src={logo}
          alt={label}
          width={size * 0.66}
          height={size * 0.66}
          style={{ borderRadius: size * 0.165 }}
        />
      ) : drawn ? (
        <svg
          role="img"
          aria-label={label}
          viewBox="0 0 24 24"
          width={size * 0.56}
          height={size * 0.56}
          fill={readableColor(drawn.hex)}
        >
          <path d={drawn.path} />
        </svg>
      ) : (
        <Letters {...props} size={size * 0.62} />
      )}
    </span>
  );
}
