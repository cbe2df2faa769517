import './face.css';
import { platformDescriptor } from '../../theme/platforms.ts';
import { ChatAvatar } from '../chat/message/index.ts';

interface FaceProps {
  user: string | null | undefined;
  src: unknown;
  size: number;
  /** Whose logo stands at the picture. */
  platform?: string;
}

/** A viewer's picture, or the first letter of the name. */
export function Face({ user, src, size, platform = '' }: FaceProps) {
  const { logo, label } = platformDescriptor(platform);
  return (
    <span className="viewer-face" style={{ '--size': `${size}px` }}>
      <ChatAvatar user={user || '?'} size={size} preferRoleIcon={false} background="transparent" src={src} />
      {logo && <img className="face-platform" src={logo} alt={label} />}
    </span>
  );
}
