/*
 * Shows the deck as a grid of absolutely computed places and switches it between use and editing.
 * The list of keys comes from `useDeckList`, their pictures and presses from `useDeckKeys`, and
 * the order during a drag from `useKeyDrag`; the measured width decides the grid that all places
 * are computed from. A finished drag or a keyboard step goes to `reorder`, which saves it, and the
 * new list comes back as `shown`. Editing also opens the panel of further keys, which shares the
 * same list and pictures.
 */
import './homeDeck.css';
import { Plus } from 'lucide-react';
import { useCallback, useRef, useState } from 'react';
import { isDouble } from '../../../components/controls/index.ts';
import { sayPlace } from '../../../components/controls/useDragReorder.ts';
import { prefersReducedMotion } from '../../../components/motion/index.ts';
import { t } from '../../../i18n/index.ts';
import { useSongWatch } from '../../../live/useSongWatch.ts';
import { AddPanel, offeredKeys } from './AddPanel.tsx';
import { DeckKeyButton } from './DeckKeyButton.tsx';
import { cellPlace, DECK_GAP, gridOf, movedTo } from './grid.ts';
import { keyWords, useDeckList } from './useDeckCatalog.ts';
import { useDeckKeys } from './useDeckKeys.ts';
import { useKeyDrag } from './useKeyDrag.ts';

/** The streamer's keys on screen: the same as on a Stream Deck, with the same pictures. */
export function HomeDeck() {
  const list = useDeckList();
  const { catalog, shown, remove, reorder } = list;
  useSongWatch(shown.includes('songskip'));
  const [isEditing, setEditing] = useState(false);
  // Zero until the observer first reports, for which `gridOf` gives two columns of the smallest
  // key size.
  const [width, setWidth] = useState(0);
  const panel = useRef<HTMLElement>(null);
  // Pictures of keys that aren't on the deck are needed only while the panel is open.
  const offered = isEditing && catalog ? offeredKeys(catalog).flatMap(({ keys }) => keys) : [];
  // The offers include keys that are already on the deck, so the Set keeps a key from being asked
  // for twice.
  const { images, states, busy, press } = useDeckKeys([...new Set([...shown, ...offered])]);
  const grid = gridOf(width);
  // `order` differs from `shown` only during a drag. The items are still rendered in the order of
  // `shown`, and only their places follow `order`, so the dragged element stays where it is in the
  // document.
  const { drag, order, grab } = useKeyDrag(shown, grid, reorder);

  // The empty dependency list keeps this ref callback the same between renders; a new one each
  // time would make React disconnect and rebuild the observer at every render. The returned
  // function runs when the list leaves the page.
  const measure = useCallback((box: HTMLElement | null) => {
    if (!box) return;
    const sizes = new ResizeObserver(() => setWidth(box.clientWidth));
    sizes.observe(box);
    return () => sizes.disconnect();
  }, []);

  function edit(on: boolean) {
    setEditing(on);
    // Asks for the catalog at once instead of waiting for the next poll, so that the offers are
    // current.
    if (on) void list.ask();
  }
  function showPanel() {
    // The panel is not on the page before editing starts, so the first click can only open it.
    // Later clicks scroll to it.
    if (!isEditing) return edit(true);
    panel.current?.scrollIntoView({
      behavior: prefersReducedMotion() ? 'instant' : 'smooth',
      block: 'nearest',
    });
  }

  // One cell more than there are keys is counted, so there is always a blank for the plus. With 3
  // columns and 6 keys that is ceil(7 / 3) = 3 rows, and the blanks are cells 6, 7 and 8.
  const rows = Math.ceil((shown.length + 1) / grid.columns);
  const blanks = Array.from({ length: rows * grid.columns - shown.length }, (_, at) => shown.length + at);
  const at = (index: number) => cellPlace(index, grid);
  // Marks the cell where the key would land if it were let go now.
  const outline = drag && at(order.indexOf(drag.key));
  return (
    <section className="ui-card home-deck" aria-label={t('Stream deck')}>
      <header className="sd-card-head">
        <h2 className="ui-section-title">{t('Stream deck')}</h2>
        <button
          type="button"
          className="ui-btn-ghost ui-btn-sm sd-card-action"
          title={isEditing ? undefined : t('Add, remove or move buttons')}
          onClick={() => edit(!isEditing)}
        >
          {isEditing ? t('Done') : t('Edit')}
        </button>
      </header>
      {isEditing && <p className="sd-hint">{t('Drag a button to move it. The x takes it off.')}</p>}
      <ul
        ref={measure}
        className="home-keys"
        style={{ '--key': `${grid.size}px`, height: rows * (grid.size + DECK_GAP) - DECK_GAP }}
      >
        {shown.map(key => (
          <DeckKeyButton
            key={key}
            deckKey={key}
            words={keyWords(key, catalog)}
            image={images[key]}
            state={states[key]}
            place={drag?.key === key ? drag : at(order.indexOf(key))}
            isBusy={busy.includes(key)}
            isEditing={isEditing}
            isDragged={drag?.key === key}
            onPress={event => press(key, isDouble(event))}
            onRemove={() => remove(key)}
            onMove={by => {
              const to = shown.indexOf(key) + by;
              // A step before the first or past the last key finds nothing there and is ignored,
              // so the order doesn't wrap around.
              if (shown[to] === undefined) return;
              // `movedTo` takes the key out before it inserts, so `to` is the final index in both
              // directions: "a" to 1 in a, b, c gives b, a, c.
              reorder(movedTo(shown, key, to));
              sayPlace(keyWords(key, catalog).name, to, shown.length);
            }}
            onGrab={event => grab(key, event)}
          />
        ))}
        {outline && (
          <li
            className="home-key home-key-outline"
            aria-hidden="true"
            style={{ transform: `translate(${outline.x}px, ${outline.y}px)` }}
          />
        )}
        {blanks.map((index, first) => {
          const { x, y } = at(index);
          return (
            <li
              key={`blank ${index}`}
              className="home-key home-key-blank"
              style={{ transform: `translate(${x}px, ${y}px)` }}
            >
              {first === 0 && (
                <button
                  type="button"
                  title={t('Add a button')}
                  aria-label={t('Add a button')}
                  onClick={showPanel}
                >
                  <Plus size={18} aria-hidden="true" />
                </button>
              )}
            </li>
          );
        })}
      </ul>
      {isEditing && <AddPanel ref={panel} list={list} images={images} />}
    </section>
  );
}
