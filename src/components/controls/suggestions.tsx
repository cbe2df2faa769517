import {
  type KeyboardEvent,
  type ReactNode,
  type RefObject,
  useEffect,
  useId,
  useRef,
  useState,
} from 'react';
import { t } from '../../i18n/index.ts';
import { useLatest } from '../../services/useLatest.ts';
import { Popover } from '../layers/Popover.tsx';

const LEAST_WIDTH = 280;

export interface SuggestionOptions<Item> {
  /** None closes the list. */
  items: readonly Item[];
  onPick: (item: Item) => void;
  /** Where the keys begin: on the first item, or (-1) on none, so that Enter means the typed text. */
  first?: 0 | -1;
  /** The items are still those of a shorter text. */
  isSearching?: boolean;
  /** Enter, with the item that it means. */
  onEnter?: (item: Item | undefined) => void;
}

/** What completes the text of a box. The box keeps the focus, takes the keys and names the active item. */
export function useSuggestions<Item>({
  items,
  onPick,
  first = -1,
  isSearching = false,
  onEnter,
}: SuggestionOptions<Item>) {
  const [active, setActive] = useState<number>(first);
  const [isAwaited, setAwaited] = useState(false);
  const id = useId();
  const isOpen = items.length > 0;
  const itemId = (index: number) => `${id}${index}`;
  const chosen = isOpen ? items[active] : undefined;
  const enter = useLatest(() => onEnter?.(chosen));

  useEffect(() => {
    if (!isAwaited || isSearching) return;
    setAwaited(false);
    enter.current();
  }, [isAwaited, isSearching]);

  return {
    id,
    itemId,
    items,
    isOpen,
    active,
    setActive,
    onPick,
    chosen,
    /** Waits for what the typed text finds, unless the arrow keys have chosen already. */
    enter() {
      if (isSearching && first === 0 && active === 0) setAwaited(true);
      else onEnter?.(chosen);
    },
    /** For each typed text: the items are others now. */
    restart() {
      setActive(first);
      setAwaited(false);
    },
    /** True for a key that belonged to the list. */
    takesKey(event: KeyboardEvent) {
      const moves: Record<string, number> = { ArrowDown: active + 1, ArrowUp: active - 1 };
      const next = moves[event.key];
      if (!isOpen || next === undefined) return false;
      event.preventDefault();
      setActive(Math.max(first, Math.min(next, items.length - 1)));
      return true;
    },
    box: {
      'aria-autocomplete': 'list' as const,
      'aria-controls': isOpen ? id : undefined,
      'aria-activedescendant': isOpen && active >= 0 ? itemId(active) : undefined,
    },
  };
}

interface SuggestionsProps<Item> {
  of: ReturnType<typeof useSuggestions<Item>>;
  anchor: RefObject<HTMLElement | null>;
  onClose: () => void;
  onEscape?: () => void;
  children: (item: Item) => ReactNode;
}

export function Suggestions<Item>({ of, anchor, onClose, onEscape, children }: SuggestionsProps<Item>) {
  const list = useRef<HTMLDivElement>(null);
  const { id, itemId, items, isOpen, active, setActive, onPick } = of;

  useEffect(() => {
    if (isOpen) list.current?.children[active]?.scrollIntoView({ block: 'nearest' });
  }, [isOpen, active]);

  return (
    <Popover
      open={isOpen}
      onClose={onClose}
      onEscape={onEscape}
      anchor={anchor}
      gap={2}
      className="sd-suggestions"
      style={{ width: Math.max(LEAST_WIDTH, anchor.current?.offsetWidth ?? 0) }}
    >
      <div ref={list} id={id} role="listbox" aria-label={t('Results')} data-usage-ignore>
        {items.map((item, index) => (
          // biome-ignore lint/a11y/useFocusableInteractive: the box keeps the focus and names the active one.
          <div
            key={index}
            id={itemId(index)}
            role="option"
            className="sd-option"
            aria-selected={index === active}
            data-active={index === active || undefined}
            onPointerMove={({ movementX, movementY }) => {
              // A list that scrolls under a resting pointer doesn't choose.
              if (movementX || movementY) setActive(index);
            }}
            onMouseDown={event => {
              event.preventDefault();
              onPick(item);
            }}
          >
            {children(item)}
          </div>
        ))}
      </div>
    </Popover>
  );
}
