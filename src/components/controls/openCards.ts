import { useEffect, useRef, useState } from 'react';

const KEY = 'sendaro.openCards';

function read(): string[] {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(KEY) ?? '');
    return Array.isArray(stored) ? stored.filter(id => typeof id === 'string') : [];
  } catch {
    return [];
  }
}

function write(open: readonly string[]) {
  try {
    localStorage.setItem(KEY, JSON.stringify(open));
  } catch {
    // Without storage the cards stay open until the page closes.
  }
}

/** Remembers which cards of a page are open. All pages share one list, so the ids have to be unique in the app. */
export function useOpenCards(cards: readonly { id: string }[]) {
  const [open, setOpen] = useState(read);
  const before = useRef<Set<string> | null>(null);

  function change(next: string[]) {
    setOpen(next);
    write(next);
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: only a changed list of cards can hold a new one.
  useEffect(() => {
    const known = before.current;
    const added = known ? cards.map(({ id }) => id).filter(id => !known.has(id)) : [];
    if (!added.length) return;
    before.current = null;
    change([...open, ...added]);
  }, [cards]);

  return {
    isOpen: (id: string) => open.includes(id),
    toggle: (id: string) => change(open.includes(id) ? open.filter(one => one !== id) : [...open, id]),
    /** Call it before adding a card: the next one to appear opens by itself. */
    markAdding() {
      before.current = new Set(cards.map(({ id }) => id));
    },
  };
}
