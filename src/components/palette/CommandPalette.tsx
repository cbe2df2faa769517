/*
 * Draws a search dialog from which the keyboard or the pointer opens a page, a setting or a
 * tutorial. The navigation sections become an index of entries, the typed query turns it into
 * groups, and the groups laid end to end give the rows that one selected number counts through.
 * The arrow keys, the pointer and the screen reader's active row share that number, while the
 * focus stays in the text field. Choosing an entry remembers its id, closes the dialog and then
 * opens the target, in that order.
 */
import './palette.css';
import { Clock, CornerDownLeft, type LucideIcon, Search, Zap } from 'lucide-react';
import { type KeyboardEvent, useEffect, useId, useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { t, useLanguage } from '../../i18n/index.ts';
import { openTab } from '../../services/pageEvents.ts';
import { Backdrop } from '../layers/Modal.tsx';
import { ICONS, type NavSection } from '../nav/index.ts';
import { giveFocus } from '../widgets/goThere.ts';
import { buildPaletteIndex, KIND_WORDS, type PaletteEntry } from './entries.ts';
import { readRecent, rememberRecent } from './recent.ts';
import { scorePaletteEntries } from './score.ts';

interface CommandPaletteProps {
  open: boolean;
  onClose: () => void;
  sections: readonly NavSection[];
  sourceRun: boolean;
}

/**
 * A group without a heading holds the plain search results. Groups may be empty here, since the
 * drawing skips those.
 */
interface Group {
  heading?: string;
  icon?: LucideIcon;
  entries: readonly PaletteEntry[];
}

/** What most streamers come for, first things first: the first few that this build has. */
const QUICK_ACTIONS = [
  ...['action:connections', 'page:ttsEngine', 'page:alertBox', 'page:triggers', 'page:sendaroBotLoyalty'],
  ...['page:obsSources', 'page:appearance', 'page:language', 'page:streamerMode', 'page:about'],
];
/**
 * The cut to six comes before recent entries are taken out, so the list can get shorter: with two
 * of the six among the recent ones, four stay.
 */
const MOST_QUICK = 6;

const MOST_RESULTS = 12;
/**
 * Counted apart from the other results, so tutorials can't crowd out pages, and a search shows 12
 * + 4 = 16 rows at most.
 */
const MOST_GUIDES = 4;

function groupsFor(index: readonly PaletteEntry[], query: string, recentIds: readonly string[]): Group[] {
  // Follows the order of the ids, not of the index. An id that the index doesn't have gives an
  // empty list, which flatMap drops, so a remembered page that is gone leaves no gap.
  const find = (ids: readonly string[]) => ids.flatMap(id => index.find(entry => entry.id === id) ?? []);
  if (!query.trim()) {
    const recent = find(recentIds);
    return [
      { heading: t('Recent'), icon: Clock, entries: recent },
      {
        heading: t('Quick actions'),
        icon: Zap,
        entries: find(QUICK_ACTIONS)
          .slice(0, MOST_QUICK)
          .filter(entry => !recent.includes(entry)),
      },
    ];
  }
  // Asks for 40 in place of the scorer's usual 12, because the split by kind comes afterwards and
  // tutorials ranked below a dozen pages would be lost otherwise.
  const found = scorePaletteEntries(index, query, 40);
  const guides = found.filter(({ kind }) => kind === 'guide').slice(0, MOST_GUIDES);
  return [
    { entries: found.filter(({ kind }) => kind !== 'guide').slice(0, MOST_RESULTS) },
    { heading: t('Tutorials'), entries: guides },
  ];
}

interface PaletteRowProps {
  id: string;
  entry: PaletteEntry;
  selected: boolean;
  onSelect: () => void;
  onChoose: () => void;
}

function PaletteRow({ id, entry, selected, onSelect, onChoose }: PaletteRowProps) {
  const Icon = ICONS[entry.icon];
  const row = useRef<HTMLDivElement>(null);
  // Arrow keys can select a row outside the visible part of the list. With 'nearest', a row that
  // is fully in view doesn't move the list.
  useEffect(() => {
    if (selected) row.current?.scrollIntoView({ block: 'nearest' });
  }, [selected]);
  return (
    // biome-ignore lint/a11y/useFocusableInteractive: the field keeps the focus and names the selected row.
    // biome-ignore lint/a11y/useKeyWithClickEvents: the field takes the keys.
    <div
      ref={row}
      id={id}
      role="option"
      className="palette-row"
      aria-selected={selected}
      onPointerMove={({ movementX, movementY }) => {
        // A list that scrolls under a resting pointer doesn't select.
        if (movementX || movementY) onSelect();
      }}
      onClick={onChoose}
    >
      <Icon size={17} aria-hidden="true" />
      <span className="palette-words">
        <span>{entry.label}</span>
        {entry.kind !== 'page' && <span className="palette-path">{entry.path}</span>}
      </span>
      <span className="palette-kind">{t(KIND_WORDS[entry.kind])}</span>
    </div>
  );
}

function Results({ onClose, sections, sourceRun }: Omit<CommandPaletteProps, 'open'>) {
  const language = useLanguage();
  const [query, setQuery] = useState('');
  // A position in `rows`, not an id, so it goes back to 0 when the query changes. With no rows
  // ArrowDown makes it -1, which matches no row and does nothing on Enter.
  const [selected, setSelected] = useState(0);
  // Read once when this mounts, so the write in `choose` doesn't reorder the rows on screen.
  const [recentIds] = useState(readRecent);
  const id = useId();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the entries are in the streamer's language.
  const index = useMemo(() => buildPaletteIndex(sections, sourceRun), [sections, sourceRun, language]);
  const groups = useMemo(() => groupsFor(index, query, recentIds), [index, query, recentIds]);
  // Same order as on the screen; empty groups add nothing, so skipping them there doesn't shift
  // the numbers.
  const rows = groups.flatMap(({ entries }) => entries);
  const rowId = (entry: PaletteEntry) => `${id}${entry.id}`;

  // Enter with no results hands over undefined, which is left alone.
  function choose(entry: PaletteEntry | undefined) {
    if (!entry) return;
    rememberRecent(entry.id);
    // Closed first of all: a dialog that opens now gives the focus back to where it was before the search.
    flushSync(onClose);
    if (entry.href) window.open(entry.href, '_blank', 'noopener');
    else if (entry.tab) {
      const { tab, section } = entry;
      // Flushed so that React has drawn the opened tab before the check for a dialog and the
      // search for `main` below look at the DOM.
      flushSync(() => openTab(tab, section));
      // A setting takes the focus itself, and what opens as a dialog has it by now.
      if (!section && !document.activeElement?.closest('[role=dialog]'))
        giveFocus(document.querySelector('main'));
    }
  }

  function onKeyDown(event: KeyboardEvent) {
    // Enter also ends the composing of Japanese, Korean and Chinese words.
    if (event.nativeEvent.isComposing) return;
    // Both arrows stop at the ends and don't wrap around: with 3 rows, ArrowDown on row 2 stays at
    // 2.
    const moves: Record<string, () => void> = {
      ArrowDown: () => setSelected(Math.min(selected + 1, rows.length - 1)),
      ArrowUp: () => setSelected(Math.max(selected - 1, 0)),
      Enter: () => choose(rows[selected]),
    };
    // Keys without a move keep their normal effect, so typing goes on; for the others the caret
    // must not jump in the field.
    if (!Object.hasOwn(moves, event.key)) return;
    event.preventDefault();
    moves[event.key]?.();
  }

  return (
    <>
      <div className="palette-field">
        <Search size={18} aria-hidden="true" />
        <input
          // biome-ignore lint/a11y/noAutofocus: the palette was opened to type into.
          autoFocus
          type="text"
          role="combobox"
          aria-label={t('Search')}
          aria-expanded="true"
          aria-controls={`${id}rows`}
          aria-activedescendant={rows[selected] && rowId(rows[selected])}
          autoComplete="off"
          spellCheck={false}
          placeholder={t('Search for widgets, settings or features')}
          value={query}
          onChange={event => {
            setQuery(event.target.value);
            // The best match of the new query is first, and an old position could lie past the end
            // of a shorter list.
            setSelected(0);
          }}
          onKeyDown={onKeyDown}
        />
        <button type="button" className="ui-btn-ghost ui-btn-sm palette-cancel" onClick={onClose}>
          {t('Cancel')}
        </button>
      </div>

      <div id={`${id}rows`} role="listbox" aria-label={t('Search')} className="palette-list">
        {groups
          .filter(({ entries }) => entries.length > 0)
          .map(({ heading, icon: Icon, entries }) => (
            // biome-ignore lint/a11y/useSemanticElements: a fieldset can't stand in a list box.
            <div key={heading ?? ''} role="group" aria-label={heading}>
              {heading && (
                <div className="palette-heading" aria-hidden="true">
                  {Icon && <Icon size={13} />}
                  {heading}
                </div>
              )}
              {entries.map(entry => (
                <PaletteRow
                  key={entry.id}
                  id={rowId(entry)}
                  entry={entry}
                  selected={entry === rows[selected]}
                  onSelect={() => setSelected(rows.indexOf(entry))}
                  onChoose={() => choose(entry)}
                />
              ))}
            </div>
          ))}
      </div>
      {rows.length === 0 && (
        <p className="palette-none" role="status">
          {t('No results for “{q}”', { q: query.trim() })}
        </p>
      )}

      <div className="palette-keys">
        <span>
          <kbd>Esc</kbd>
          {t('close')}
        </span>
        <span>
          <kbd>↑</kbd>
          <kbd>↓</kbd>
          {t('navigate')}
        </span>
        <span>
          <kbd>
            <CornerDownLeft size={11} aria-label={t('Enter')} />
          </kbd>
          {rows[selected]?.kind === 'guide' ? t('open in a new tab') : t('open')}
        </span>
      </div>
    </>
  );
}

/** Jumps to any page or setting by a few typed letters. */
export function CommandPalette({ open, onClose, ...rest }: CommandPaletteProps) {
  const box = useRef<HTMLDivElement>(null);
  // `|| undefined` takes the attribute away while nothing closes, as React would write false out
  // as text, which a plain attribute selector still matches.
  return (
    <Backdrop open={open} onClose={onClose} box={box} className="palette-backdrop">
      {closing => (
        <div
          ref={box}
          className="sd-modal palette"
          role="dialog"
          aria-modal="true"
          aria-label={t('Search')}
          tabIndex={-1}
          data-closing={closing || undefined}
        >
          <Results onClose={onClose} {...rest} />
        </div>
      )}
    </Backdrop>
  );
}
