import './parts.css';
import type { ReactNode } from 'react';
import { formatNumber } from '../../../i18n/index.ts';

interface StatTileProps {
  label: string;
  /** What the label means. */
  tip?: string;
  /** A number is written as a count. */
  value: number | string;
  /** The number that matters most of its row. */
  isMain?: boolean;
  onClick?: () => void;
  /** Under the value: how it compares, or when it was. */
  children?: ReactNode;
}

/** Each takes the room of more than one digit. */
const WIDE = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}]/gu;
const digitsIn = (text: string) => text.length + 0.7 * (text.match(WIDE)?.length ?? 0);

/** One number with its name. */
export function StatTile({ label, tip = label, value, isMain = false, onClick, children }: StatTileProps) {
  const Box = onClick ? 'button' : 'div';
  const written = typeof value === 'number' ? formatNumber(value) : value;
  return (
    <Box className="stats-tile" data-main={isMain || undefined} onClick={onClick} type={onClick && 'button'}>
      <span className="stats-tile-label" title={tip}>
        {label}
      </span>
      <span className="stats-tile-value" style={{ '--digits': digitsIn(written) }}>
        {written}
      </span>
      {children && <span className="stats-tile-note">{children}</span>}
    </Box>
  );
}

export const StatTiles = ({ children }: { children: ReactNode }) => (
  <div className="stats-tiles">{children}</div>
);
