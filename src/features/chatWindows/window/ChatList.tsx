/*
 * Draws the given rows as a listbox that can be walked through with the arrow keys. Which row is
 * chosen belongs to the caller: it comes in as `selected`, and each change goes out through
 * `select`. The scroll position and that choice together decide whether the feed's rows are held.
 * The look and the censor are worked out once here and shared by the rows.
 */
import { type ClipboardEvent, type KeyboardEvent, useMemo } from 'react';
import { compileCensor } from '#shared/censor/index.ts';
import { plainWords } from '#shared/platforms/kickEmotes.ts';
import { t, viewersLanguage } from '../../../i18n/index.ts';
import type { FeedRow } from '../../../live/feed.ts';
import { useSetting } from '../../../live/index.tsx';
import { copyLine } from '../../../services/marking.ts';
import { JumpToNewest, useHeldRows, useNewestEdge } from '../newest/index.ts';
import { ChatWindowRow } from '../rows/ChatWindowRow.tsx';
import { isBare, rowsLook } from '../rows/look.ts';
import { useChatWindow, useWindowSettings } from './chatWindow.ts';

/** To look which rows are in sight costs more with each line than it spares, unless there are many. */
const MANY_ROWS = 300;

interface ChatListProps {
  /** From top to bottom. */
  rows: readonly FeedRow[];
  selected: number | null;
  select: (id: number | null) => void;
}

/** The rows, from their newest edge on. They stay where they are while the streamer reads further back. */
export function ChatList({ rows, selected, select }: ChatListProps) {
  const { feed } = useChatWindow();
  const { settings } = useWindowSettings();
  const { newestPosition, hoverActionsEnabled, censorHighlight } = settings;
  const isTop = newestPosition === 'top';
  const { list, onScroll, ...edge } = useNewestEdge<HTMLDivElement>(rows, isTop);
  // A chosen row counts like having scrolled away, even while the list stands at its newest edge.
  useHeldRows(feed, edge.isAway || selected !== null);

  const words = useSetting('censor');
  const language = viewersLanguage();
  // Null while the highlight is off. Otherwise it is compiled again only when the words, the
  // switch or the language change, and not with each new row.
  const censor = useMemo(
    // What viewers would not see is shown here also while they see everything.
    () => (censorHighlight.enabled ? compileCensor({ ...words, enabled: true }, language) : null),
    [words, censorHighlight.enabled, language],
  );
  const look = useMemo(() => rowsLook(settings), [settings]);

  function onKeyDown(event: KeyboardEvent) {
    // The step follows the screen, not the age of the lines: up is -1 at either setting of the
    // newest edge. Other keys give undefined and end below, after Escape had its chance to clear
    // the choice.
    const step = { ArrowUp: -1, ArrowDown: 1 }[event.key];
    if (event.key === 'Escape') select(null);
    if (!step || !hoverActionsEnabled || rows.length === 0) return;
    // Otherwise the browser would scroll the list by itself as well.
    event.preventDefault();
    const now = rows.findIndex(({ id }) => id === selected);
    // With no choice, or one that is no longer among the rows, either arrow starts at the newest
    // row. Of five rows with the newest at the bottom that is index 4. Down then stays at 4, and
    // up goes to 3.
    const next = now < 0 ? (isTop ? 0 : rows.length - 1) : Math.min(Math.max(now + step, 0), rows.length - 1);
    select(rows[next]!.id);
    document.getElementById(`row-${rows[next]!.id}`)?.scrollIntoView({ block: 'nearest' });
  }

  function onCopy(event: ClipboardEvent) {
    // Without a chosen row nothing is done here, and the browser copies what is marked.
    const row = rows.find(({ id }) => id === selected);
    if (row) copyLine(event, plainWords(row));
  }

  return (
    <div className="window-chat">
      <div
        ref={list}
        role="listbox"
        tabIndex={0}
        aria-label={t('Chat')}
        aria-activedescendant={selected === null ? undefined : `row-${selected}`}
        className="window-scroll"
        onScroll={onScroll}
        onKeyDown={onKeyDown}
        onCopy={onCopy}
      >
        <div
          className={isBare(settings) ? 'window-rows over-game' : 'window-rows'}
          data-many={rows.length > MANY_ROWS || undefined}
          style={{ ...look, '--censored': censorHighlight.color || '#fb7185' }}
        >
          {rows.map(row => (
            <ChatWindowRow
              key={row.id}
              row={row}
              settings={settings}
              censor={censor}
              isSelected={row.id === selected}
              select={select}
              hide={feed.hide}
            />
          ))}
        </div>
      </div>
      <JumpToNewest edge={edge} isTop={isTop} />
    </div>
  );
}
