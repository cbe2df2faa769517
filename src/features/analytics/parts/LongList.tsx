/*
 * Draws the start of a long list and lets a button lengthen it, so that thousands of rows don't
 * reach the page at once. LongList holds how many are drawn; ShowMore gets that number and hands
 * back a larger one.
 */
import { type ReactNode, useState } from 'react';
import { formatNumber, t } from '../../../i18n/index.ts';
import { People } from './people.tsx';

export const SHOWN_FIRST = 300;
const SHOWN_MORE = 500;

interface ShowMoreProps {
  total: number;
  /** How many are drawn. */
  most: number;
  onMost: (most: number) => void;
}

/** A busy stream has thousands of lines, and nobody reads them all. */
export const ShowMore = ({ total, most, onMost }: ShowMoreProps) =>
  total > most && (
    <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => onMost(most + SHOWN_MORE)}>
      {t('Show more ({count} left)', { count: formatNumber(total - most) })}
    </button>
  );

interface LongListProps<Row> {
  rows: readonly Row[];
  children: (row: Row, index: number) => ReactNode;
}

/** People by the thousand. */
export function LongList<Row>({ rows, children }: LongListProps<Row>) {
  // With 1000 rows the page draws 300 with 700 left, then 800 with 200 left, then the limit is
  // 1300 and the button goes. The limit stays as it is when other rows come in.
  const [most, setMost] = useState(SHOWN_FIRST);
  return (
    <>
      <People>{rows.slice(0, most).map(children)}</People>
      <ShowMore total={rows.length} most={most} onMost={setMost} />
    </>
  );
}
