/*
 * Draws a button that calls `edge.jump` while `edge.isAway` holds, with an arrow towards the side
 * where the newest row is. The count is left out at 0 and capped: 99 shows as "99", 100 as "99+".
 */
import './newest.css';
import { ArrowDown, ArrowUp } from 'lucide-react';
import { t } from '../../../i18n/index.ts';
import type { NewestEdge } from './useNewestEdge.ts';

/** The way back, while the streamer reads further back. */
export function JumpToNewest({ edge, isTop }: { edge: NewestEdge; isTop?: boolean }) {
  if (!edge.isAway) return null;
  const Arrow = isTop ? ArrowUp : ArrowDown;
  return (
    <button type="button" className="jump-to-newest" data-top={isTop || undefined} onClick={edge.jump}>
      <Arrow size={15} aria-hidden="true" />
      {t('Jump to current')}
      {edge.unread > 0 && <span className="jump-count">{edge.unread > 99 ? '99+' : edge.unread}</span>}
    </button>
  );
}
