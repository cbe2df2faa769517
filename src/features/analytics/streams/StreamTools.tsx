/*
 * Lays out the search box, the sort switch, the count and the reload button above the list of
 * streams. It holds no state: the query and the sort order come in as props and changes go back
 * through the setters, so filtering and sorting are left to the owner of those values.
 */
import { RefreshCw } from 'lucide-react';
import type { ReactNode } from 'react';
import { IconButton, SegmentedControl } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { SearchBox } from '../parts/SearchBox.tsx';
import { STREAM_SORTS, type StreamSort } from './rows.ts';

interface StreamToolsProps {
  query: string;
  setQuery: (query: string) => void;
  /**
   * Must be a `value` from `STREAM_SORTS`; the labels there are translated at render, not in the
   * table.
   */
  sort: StreamSort;
  setSort: (sort: StreamSort) => void;
  /**
   * Disables the reload button, so a second click can't start another load meanwhile.
   */
  isAsking: boolean;
  onReload: () => void;
  /** How many there are. */
  children: ReactNode;
}

/** What the list of streams is searched and sorted with. */
export const StreamTools = ({
  query,
  setQuery,
  sort,
  setSort,
  isAsking,
  onReload,
  children,
}: StreamToolsProps) => (
  <div className="stream-tools">
    <SearchBox
      label={t('Search streams')}
      placeholder={t('Search by title, game or date…')}
      value={query}
      onChange={setQuery}
    />
    <SegmentedControl
      ariaLabel={t('Sort by')}
      value={sort}
      options={STREAM_SORTS.map(({ value, label }) => ({ value, label: t(label) }))}
      onChange={setSort}
    />
    <span className="stream-count">
      <span className="sd-hint" role="status">
        {children}
      </span>
      <IconButton
        icon={RefreshCw}
        title={t('Reload the list')}
        disabled={isAsking}
        aria-busy={isAsking}
        onClick={onReload}
      />
    </span>
  </div>
);
