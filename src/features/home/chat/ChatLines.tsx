import { type FocusEvent, type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { t } from '../../../i18n/index.ts';
import type { FeedRow } from '../../../live/feed.ts';
import { useLatest } from '../../../services/useLatest.ts';
import { HomeChatRow } from './ChatRow.tsx';

/** Platforms whose shown lines come from more than one channel. */
function severalChannels(rows: readonly FeedRow[]) {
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
  selected: number | undefined;
  onSelect: (row: FeedRow) => void;
  /** Somebody reads with the keyboard: the lines stand still until they are done. */
  onRead: (isReading: boolean) => void;
}

/** The lines of chat: one stop for the keyboard, with the arrow keys inside. */
export function ChatLines({ rows, selected, onSelect, onRead }: ChatLinesProps) {
  const list = useRef<HTMLDivElement>(null);
  const [reading, setReading] = useState<number | null>(null);
  const several = severalChannels(rows);
  const stop = rows.find(({ id }) => id === reading) ?? rows.at(-1);

  // React reports no blur for a line that is taken away: the next one is read, and with the last one the reading ends.
  useEffect(() => {
    if (reading === null || rows.some(({ id }) => id === reading)) return;
    const next = [...(list.current?.children ?? [])].at(rows.findIndex(({ id }) => id > reading));
    if (next instanceof HTMLElement) next.focus();
  }, [rows, reading]);
  const latest = useLatest(onRead);
  useEffect(() => () => latest.current(false), []);

  function onKeyDown(event: KeyboardEvent) {
    const lines = [...(list.current?.children ?? [])] as HTMLElement[];
    const at = lines.indexOf(event.target as HTMLElement);
    const next = { ArrowUp: at - 1, ArrowDown: at + 1, Home: 0, End: lines.length - 1 }[event.key];
    if (next === undefined) return;
    event.preventDefault();
    lines[next]?.focus();
  }
  function onFocus({ target }: FocusEvent) {
    if (!target.matches(':focus-visible')) return;
    setReading(rows[[...(list.current?.children ?? [])].indexOf(target)]?.id ?? null);
    onRead(true);
  }
  function onBlur({ relatedTarget }: FocusEvent) {
    if (list.current?.contains(relatedTarget)) return;
    setReading(null);
    onRead(false);
  }

  return (
    <div className="home-lines">
      <div
        ref={list}
        role="log"
        aria-live="off"
        aria-label={t('Chat')}
        onKeyDown={onKeyDown}
        onFocus={onFocus}
        onBlur={onBlur}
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
  );
}
