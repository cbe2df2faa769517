import type { ReactNode } from 'react';
import { Face } from '../Face.tsx';

interface PersonProps {
  user: string;
  avatarUrl: string | null | undefined;
  /** Of the picture. */
  size: number;
  /** Whose logo stands at the picture. */
  platform?: string;
  before?: ReactNode;
  children?: ReactNode;
}

/** One viewer in a panel. */
export function Person({ user, avatarUrl, size, platform, before, children }: PersonProps) {
  return (
    <div className="panel-person">
      {before}
      <Face user={user} src={avatarUrl} size={size} platform={platform} />
      <bdi translate="no" className="viewer-name" title={user}>
        {user}
      </bdi>
      {children}
    </div>
  );
}
