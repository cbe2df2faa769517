import { Crown, Gift, Heart, type LucideIcon, Shield, Star } from 'lucide-react';
import { type CSSProperties, useState } from 'react';
import { pickNameColor } from '#shared/nameColor.ts';
import { withAlpha } from '../../../theme/tokens.ts';

/** `scale`: the sign's share of the circle, so that all look equally large. */
const ROLE_ICONS: Partial<
  Record<string, { Icon: LucideIcon; color: string; scale: number; isHollow?: true }>
> = {
  mod: { Icon: Shield, color: '#5dade2', scale: 0.58, isHollow: true },
  vip: { Icon: Star, color: '#ec4899', scale: 0.6 },
  sub: { Icon: Gift, color: '#38bdf8', scale: 0.55 },
  broadcaster: { Icon: Crown, color: '#f59e0b', scale: 0.62 },
  member: { Icon: Heart, color: '#34d399', scale: 0.58 },
};

/** Behind a letter's circle: the game must not show through. */
const SHADE = '#141417';

interface ChatAvatarProps {
  user: string | undefined;
  role?: string | null;
  size: number;
  preferRoleIcon: boolean;
  background: string;
  src: unknown;
  /** Between the picture and the edge of its circle. */
  padding?: number;
  grow?: CSSProperties;
}

/** The sender: a sign of the role, a picture, or the first letter. */
export function ChatAvatar({
  user = '',
  role,
  size,
  preferRoleIcon,
  background,
  src,
  padding = 0,
  grow,
}: ChatAvatarProps) {
  const [isLost, setLost] = useState(false);
  const circle: CSSProperties = { width: size, height: size, background, ...grow };
  const sign = preferRoleIcon && ROLE_ICONS[role ?? ''];
  if (sign) {
    const { Icon, color, scale, isHollow } = sign;
    return (
      <span className="chat-avatar" style={circle}>
        <Icon size={size * scale} color={color} strokeWidth={2.5} fill={isHollow ? 'none' : color} />
      </span>
    );
  }
  if (typeof src === 'string' && src && !isLost) {
    return (
      <span className="chat-avatar" style={{ ...circle, padding }}>
        <img src={src} alt="" referrerPolicy="no-referrer" onError={() => setLost(true)} />
      </span>
    );
  }
  const color = pickNameColor(user);
  return (
    <span
      className="chat-avatar"
      style={{
        ...circle,
        background: `linear-gradient(135deg, ${color}, ${withAlpha(color, 0.65)}) ${SHADE}`,
        fontSize: size * 0.44,
      }}
    >
      {(Array.from(user)[0] ?? '').toUpperCase()}
    </span>
  );
}
