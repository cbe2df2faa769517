/*
 * Draws the lines of chat as a list with a single tab stop, and tells the feed when they have to
 * stand still. Two things hold them from here: being scrolled away from the newest line, and
 * reading by keyboard. Focus in the list drives the reading state, which in turn decides the tab
 * stop, what is copied, and where focus goes when a line disappears. Rows and drawn children must
 * stay in the same order, since one is looked up by the index of the other.
 */
import {
  type ClipboardEvent,
  type FocusEvent,
  type KeyboardEvent,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { plainWords } from '#shared/platforms/kickEmotes.ts';
import { t } from '../../../i18n/index.ts';
import type { FeedRow } from '../../../live/feed.ts';
import { copyLine } from '../../../services/marking.ts';
import { useLatest } from '../../../services/useLatest.ts';
import { useNewestEdge } from '../../chatWindows/newest/index.ts';
import { HomeChatRow } from './ChatRow.tsx';
import type { Hold } from './useFrozen.ts';

/** Platforms whose shown lines come from more than one channel. */
function severalChannels(rows: readonly FeedRow[]) {
  // The first channel seen for each platform. Lines from channels a, a and b make the platform
  // count as several at the third. A line without a channel name never does.
  const first = new Map<string, string | undefined>();
  const several = new Set<string>();
  for (const { platform, channelName } of rows) {
    if (!first.has(platform)) first.set(platform, channelName);
    else if (channelName && first.get(platform) !== channelName) several.add(platform);
  }
  return several;
}

interface ChatLinesProps {
  rows: readonly FeedRow[];
  hasEarlier: boolean;
  /** They go on with what comes. */
  isMoving: boolean;
  selected: number | undefined;
  onSelect: (row: FeedRow) => void;
  onHold: (why: Hold, isHeld: boolean) => void;
}

/** Whoever reads further back or marks a text sees it: the lines stand still until they are done. */
function useReadingBack({ rows, isMoving, onHold }: Pick<ChatLinesProps, 'rows' | 'isMoving' | 'onHold'>) {
  const { list, isAway, onScroll, jump } = useNewestEdge<HTMLDivElement>(rows);
  const latest = useLatest({ hold: onHold, jump });
  useEffect(() => latest.current.hold('scrolled', isAway), [isAway]);
  // Runs before the browser paints, so the lines that were held back don't show at the old
  // position first.
  useLayoutEffect(() => {
    if (isMoving) latest.current.jump();
  }, [isMoving]);
  // When the list goes, nobody is left to scroll back, so its hold has to go with it.
  useEffect(() => () => latest.current.hold('scrolled', false), []);
  return { ref: list, onScroll };
}

/** The lines of chat: one stop for the keyboard, with the arrow keys inside. */
export function ChatLines({ rows, hasEarlier, isMoving, selected, onSelect, onHold }: ChatLinesProps) {
  const scroller = useReadingBack({ rows, isMoving, onHold });
  const list = useRef<HTMLDivElement>(null);
  const [reading, setReading] = useState<number | null>(null);
  const several = severalChannels(rows);
  // Tab enters at the line being read, or else at the newest.
  const stop = rows.find(({ id }) => id === reading) ?? rows.at(-1);

  // React reports no blur for a line that is taken away: the next one is read, and with the last one the reading ends.
  useEffect(() => {
    if (reading === null || rows.some(({ id }) => id === reading)) return;
    // Relies on ids that rise down the list. If 7 is gone from 5, 8, 9, the index is 1 and 8 gets
    // the focus. With only 5 and 6 left it is -1, which at() takes as the last line.
    const next = [...(list.current?.children ?? [])].at(rows.findIndex(({ id }) => id > reading));
    if (next instanceof HTMLElement) next.focus();
  }, [rows, reading]);
  const hold = useLatest(onHold);
  useEffect(() => () => hold.current('keyboard', false), []);

  function onKeyDown(event: KeyboardEvent) {
    const lines = [...(list.current?.children ?? [])] as HTMLElement[];
    const at = lines.indexOf(event.target as HTMLElement);
    // Up from the first line gives -1 and Down from the last gives the length. Neither has a line,
    // so the focus stays put.
    const next = { ArrowUp: at - 1, ArrowDown: at + 1, Home: 0, End: lines.length - 1 }[event.key];
    if (next === undefined) return;
    event.preventDefault();
    lines[next]?.focus();
  }
  function onFocus({ target }: FocusEvent) {
    // A click with the mouse focuses a line as well, but mustn't count as reading by keyboard.
    if (!target.matches(':focus-visible')) return;
    setReading(rows[[...(list.current?.children ?? [])].indexOf(target)]?.id ?? null);
    onHold('keyboard', true);
  }
  function onBlur({ relatedTarget }: FocusEvent) {
    // Moving from line to line also blurs, and the hold has to outlast that.
    if (list.current?.contains(relatedTarget)) return;
    setReading(null);
    onHold('keyboard', false);
  }
  function onCopy(event: ClipboardEvent) {
    const row = rows.find(({ id }) => id === reading);
    if (row) copyLine(event, plainWords(row));
  }

  return (
    <div className="home-lines">
      <div {...scroller}>
        <div>
          {hasEarlier && <p className="sd-hint">{t('Earlier lines are in Data, Chat logs.')}</p>}
          <div
            ref={list}
            role="log"
            aria-live="off"
            aria-label={t('Chat')}
            onKeyDown={onKeyDown}
            onFocus={onFocus}
            onBlur={onBlur}
            onCopy={onCopy}
          >
            {rows.map(row => (
              <HomeChatRow
                key={row.id}
                row={row}
                namesChannel={several.has(row.platform)}
                isSelected={row.id === selected}
                isStop={row === stop}
                onSelect={onSelect}
              />
            ))}
          </div>
        </div>
      </div>
    </div>
  );
}
