/*
 * Lets a streamer browse or search the viewers seen in chat and pick one. The hook keeps the typed
 * text, the sort and the platform filter, and turns them into one key and one request; the
 * component only draws that state, so whoever renders it must call the hook and pass the result in
 * as `list`. Typed text travels through a rest period before it can switch the list to a search.
 * Which viewer is open isn't kept here: it comes in as a prop, and a click on a row hands that row
 * back to the caller.
 */
import { useEffect, useState } from 'react';
import type { ViewerSearchRow } from '#shared/contract/viewerMetrics.ts';
import { platformOptions } from '#shared/platforms/list.ts';
import { MutedText, SegmentedControl, SelectMenu } from '../../../components/controls/index.ts';
import { msg, t, tp } from '../../../i18n/index.ts';
import { seenAgo } from '../../../i18n/times.ts';
import { useTick } from '../../../overlay/useTick.ts';
import { apiRequest } from '../../../services/api.ts';
import { listen } from '../../../services/pageEvents.ts';
import { MINUTE } from '../formats.ts';
import { giftText } from '../giftText.ts';
import { identifierOf, type Viewer } from '../open.ts';
import { Loaded } from '../parts/Loaded.tsx';
import { PlatformMark } from '../parts/PlatformMark.tsx';
import { SearchBox } from '../parts/SearchBox.tsx';
import { type Asked, useAsked } from '../useAsked.ts';

/**
 * Goes with the list request alone; the search sends no limit. A string, like the other query
 * values.
 */
const LISTED = '60';
/**
 * Counted on the trimmed text: "a" still shows the list, "an" searches.
 */
const SEARCH_MIN = 2;
const REST_MS = 250;

/**
 * The values are sent as `sort` just as they stand, so they have to match what the route accepts;
 * `as const` makes them the type below.
 */
const SORTS = [
  { value: 'lastSeen', label: msg('Recent') },
  { value: 'chats', label: msg('Most chats') },
  { value: 'coins', label: msg('Top gifter') },
] as const;
type Sort = (typeof SORTS)[number]['value'];

/** What was typed, once the typing rests. */
function useRested(text: string) {
  const [rested, setRested] = useState(text);
  // Each change clears the timer of the one before. With "an" typed at 0 ms and "ann" at 100 ms,
  // the first timer is dropped and "ann" comes through at about 350 ms, so there is one request
  // and not two.
  useEffect(() => {
    const timer = setTimeout(setRested, REST_MS, text);
    return () => clearTimeout(timer);
  }, [text]);
  return rested;
}

/** The newest or most eager viewers, or whoever is searched. `channel`: whose chat counts. */
export function useViewerList(channel: string) {
  const [query, setQuery] = useState('');
  const [sort, setSort] = useState<Sort>('lastSeen');
  const [chosen, setPlatform] = useState('all');
  // Somebody was found elsewhere.
  useEffect(() => listen('analytics:open-viewer', () => setQuery('')), []);
  // `query` follows each keystroke for the box, while `wanted` lags behind it; `isSearch` and the
  // request go by the lagging one, so heading, rows and empty text switch together.
  const wanted = useRested(query.trim());
  const isSearch = wanted.length >= SEARCH_MIN;
  const platform = chosen === 'all' ? undefined : chosen;
  // Holds what tells one answer from another. A search leaves out sort and channel, since neither
  // affects it. The channel isn't sent with the list request either; it is here so that another
  // channel makes another key.
  const key = JSON.stringify(isSearch ? ['search', wanted, chosen] : [sort, chosen, channel]);
  const viewers: Asked<ViewerSearchRow[]> = useAsked(key, async () => {
    const { rows } = await (isSearch
      ? apiRequest('GET /api/metrics/users/search', { query: { q: wanted, platform } })
      : apiRequest('GET /api/metrics/viewers/list', { query: { limit: LISTED, sort, platform } }));
    return rows;
  });
  return { query, setQuery, sort, setSort, platform: chosen, setPlatform, isSearch, viewers };
}

function Row({ row, isOpen, onOpen }: { row: ViewerSearchRow; isOpen: boolean; onOpen: () => void }) {
  const { platform, user, chats, lastSeen } = row;
  // `giftText` or `seenAgo` may give an empty text; the filter on joining keeps it from leaving a
  // stray dot between the parts.
  const parts = [tp(chats, '{count} chat', '{count} chats'), giftText(row), seenAgo(lastSeen)];
  return (
    <li>
      <button type="button" aria-pressed={isOpen} onClick={onOpen}>
        <PlatformMark platform={platform} size={18} />
        <bdi translate="no">{user}</bdi>
        <span className="sd-hint">{parts.filter(Boolean).join(' · ')}</span>
      </button>
    </li>
  );
}

interface ViewerListProps {
  open: Viewer | null;
  onOpen: (viewer: Viewer) => void;
  list: ReturnType<typeof useViewerList>;
}

/** Everybody whom chat has seen, to pick one. */
export function ViewerList({ open, onOpen, list }: ViewerListProps) {
  // The rows say how long ago somebody was seen, which goes stale without a new render.
  useTick(MINUTE);
  const { query, setQuery, sort, setSort, platform, setPlatform, isSearch, viewers } = list;
  // Compared by platform and identifier, not as objects: the open viewer can come from elsewhere
  // than this list. The same identifier on two platforms is two people.
  const isIt = (row: ViewerSearchRow) =>
    open !== null && row.platform === open.platform && identifierOf(row) === identifierOf(open);
  return (
    <section className="ui-card sd-stack">
      <h2 className="ui-section-title">{isSearch ? t('Search results') : t('Recent viewers')}</h2>
      <SearchBox
        label={t('Search viewers')}
        placeholder={t('Search by name…')}
        value={query}
        onChange={setQuery}
      />
      <div className="sd-line">
        <SelectMenu
          size="md"
          ariaLabel={t('Platform')}
          value={platform}
          options={[
            { value: 'all', label: t('All platforms') },
            ...platformOptions({ kind: 'streaming', feature: 'events', order: 'chat' }),
          ]}
          onChange={setPlatform}
        />
        {!isSearch && (
          <SegmentedControl
            ariaLabel={t('Sort by')}
            value={sort}
            options={SORTS.map(({ value, label }) => ({ value, label: t(label) }))}
            onChange={setSort}
          />
        )}
      </div>
      <Loaded of={viewers}>
        {rows =>
          rows.length > 0 ? (
            <ul className="viewer-list" data-usage-ignore>
              {rows.map(row => (
                <Row
                  key={`${row.platform}:${identifierOf(row)}`}
                  row={row}
                  isOpen={isIt(row)}
                  onOpen={() => onOpen(row)}
                />
              ))}
            </ul>
          ) : (
            <MutedText center>
              {isSearch
                ? t('No matches.')
                : sort === 'coins'
                  ? t('No gifts yet.')
                  : t('Nobody has chatted yet. Viewers show up here once they say something in your chat.')}
            </MutedText>
          )
        }
      </Loaded>
    </section>
  );
}
