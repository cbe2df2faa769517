/*
 * Shows the platforms as tiles, in groups until something is typed and as one flat list of matches
 * after that. Grouping and searching are done by the helpers from the tiles module; the grid only
 * keeps the typed text and hands the picked item to its parent. A search without a match leads to
 * the custom entry, if the items have one.
 */
import './destinations.css';
import { Search } from 'lucide-react';
import { useState } from 'react';
import { StatusPill } from '../../../components/controls/index.ts';
import { fillSlot, PlatformMark } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { groupTiles, searchTiles, TILE_GROUPS, type TileGroup, type TileItem } from './tiles.ts';

interface TileProps {
  item: TileItem;
  isAdded: boolean;
  onPick: () => void;
}

/**
 * A tile already added can still be picked, since one platform may have several channels; only its
 * look and its title change. The item's own `hint` replaces that title in both cases.
 */
function Tile({ item, isAdded, onPick }: TileProps) {
  const { id, label, color, orientation, blurb, hint, tag } = item;
  const name = t(label);
  const usual = isAdded
    ? t('{name} is added. Add another {name} channel', { name })
    : t('Add {name}', { name });
  // A `tag` of the item takes the place of the "Added" pill, so the two don't show together.
  // "Vertical" stands beside either.
  return (
    <button
      type="button"
      className="relay-tile"
      style={{ '--brand': color || 'var(--accent-bright)' }}
      data-added={isAdded || undefined}
      data-to={id}
      title={hint ? t(hint) : usual}
      onClick={onPick}
    >
      <PlatformMark platform={id} label={name} size={44} />
      <span className="relay-tile-text">
        <b>{name}</b>
        {blurb && <small>{t(blurb)}</small>}
      </span>
      {(isAdded || tag || orientation === 'vertical') && (
        <span className="relay-tile-tags">
          {tag ?? (isAdded && <StatusPill tone="success">{t('Added')}</StatusPill>)}
          {orientation === 'vertical' && <StatusPill dot={false}>{t('Vertical')}</StatusPill>}
        </span>
      )}
    </button>
  );
}

/**
 * Generic so that `onPick` gives back the caller's own item type, with whatever it has beyond a
 * `TileItem`.
 */
interface TileGridProps<Item extends TileItem> {
  items: readonly Item[];
  added: readonly string[];
  onPick: (item: Item) => void;
  groups?: readonly TileGroup[];
}

/** Places to pick from, by their group or by what is typed. */
export function TileGrid<Item extends TileItem>({
  items,
  added,
  onPick,
  groups = TILE_GROUPS,
}: TileGridProps<Item>) {
  const [typed, setTyped] = useState('');
  // Null means that no search is on, while an empty array means a search without a match. Three
  // spaces give null, so the groups stay.
  const found = typed.trim() ? searchTiles(items, typed) : null;
  // Looked up in all items and not in the matches, as it is needed just when there are none.
  // Without such an item, a search that finds nothing leaves the space below the box empty.
  const custom = items.find(({ id }) => id === 'custom');
  // Used for each group and for the matches, so a tile looks and acts the same in both.
  const grid = (some: readonly Item[]) => (
    <ul className="relay-tiles">
      {some.map(item => (
        <li key={item.id}>
          <Tile item={item} isAdded={added.includes(item.id)} onPick={() => onPick(item)} />
        </li>
      ))}
    </ul>
  );
  return (
    <div className="sd-stack relay-picker">
      <div className="relay-search">
        <Search size={15} aria-hidden="true" />
        <input
          className="ui-input"
          type="search"
          // biome-ignore lint/a11y/noAutofocus: whoever opens the picker looks for one platform.
          autoFocus
          placeholder={t('Search {count} platforms', { count: items.length })}
          aria-label={t('Search platforms')}
          value={typed}
          onChange={({ target }) => setTyped(target.value)}
        />
      </div>
      {!found
        ? groupTiles(items, groups).map(({ id, title, items: own }) => (
            <section key={id}>
              {title && <h3 className="relay-group">{t(title)}</h3>}
              {grid(own)}
            </section>
          ))
        : found.length > 0
          ? grid(found)
          : custom && (
              <p className="sd-hint" role="status">
                {t('No platform called “{name}”.', { name: typed.trim() })}{' '}
                {fillSlot(
                  t('If it takes RTMP or SRT, add it as {x} with the server address it gives you.'),
                  <button type="button" className="sd-link" onClick={() => onPick(custom)}>
                    {t('Custom RTMP')}
                  </button>,
                )}
              </p>
            )}
    </div>
  );
}
