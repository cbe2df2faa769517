import { useEffect, useRef, useState } from 'react';
import { isList, isText } from '#shared/settings/rules.ts';
import { keepJson, recallJson } from '../../services/stored.ts';
import { startIn } from './newRow.ts';

const OPEN = 'sendaro.openCards';
/** Of those that are open until somebody folds them. */
const FOLDED = 'sendaro.foldedCards';

function read(key = OPEN): string[] {
  const stored = recallJson(key);
  return isList(stored) ? stored.filter(isText) : [];
}

function keep(id: string, isIn: boolean, key = OPEN) {
  const others = read(key).filter(one => one !== id);
  keepJson(key, isIn ? [...others, id] : others);
}

function recallTurned(id: string) {
  if (read().includes(id)) return true;
  return read(FOLDED).includes(id) ? false : undefined;
}

/** Remembers, where it has an id, how somebody has turned one card. Until somebody turns it, it is as its page wants it. */
export function useOpenCard(id: string | undefined, isOpenAtFirst: boolean) {
  const [turned, setTurned] = useState(() => (id === undefined ? undefined : recallTurned(id)));
  const isOpen = turned ?? isOpenAtFirst;
  function turn(next: boolean) {
    setTurned(next);
    if (id === undefined) return;
    keep(id, next);
    if (isOpenAtFirst || next) keep(id, !next, FOLDED);
  }
  return {
    isOpen,
    toggle: () => turn(!isOpen),
    /** With its switch. That doesn't keep it open for the next time. */
    show: (next: boolean) => (next ? setTurned(true) : turn(false)),
  };
}

/** Opens the card that somebody is led to, and answers its title if it was folded. */
export function unfoldCard(card: Element | null | undefined) {
  const title = card?.querySelector<HTMLElement>(':scope > header .sd-collapse-title[aria-expanded="false"]');
  title?.click();
  return title;
}

/** Remembers which cards of a page are open. All pages share one list, so the ids have to be unique in the app. */
export function useOpenCards(cards: readonly { id: string }[]) {
  const [open, setOpen] = useState(read);
  const before = useRef<Set<string> | null>(null);
  const list = useRef<HTMLUListElement>(null);
  const [made, setMade] = useState('');

  function change(id: string, isOpen: boolean) {
    keep(id, isOpen);
    setOpen(read());
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: only a changed list of cards can hold a new one.
  useEffect(() => {
    const known = before.current;
    const added = known ? cards.map(({ id }) => id).filter(id => !known.has(id)) : [];
    if (!added.length) return;
    before.current = null;
    for (const id of added) change(id, true);
    setMade(added.at(-1)!);
  }, [cards]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when its fields are there.
  useEffect(() => {
    if (made) startIn(list.current?.children[cards.findIndex(({ id }) => id === made)]);
  }, [made]);

  return {
    /** The cards, in the same order: typing goes on in a new one. */
    list,
    isOpen: (id: string) => open.includes(id),
    toggle: (id: string) => change(id, !open.includes(id)),
    /** Call it before adding a card: the next one to appear opens by itself. */
    markAdding() {
      before.current = new Set(cards.map(({ id }) => id));
    },
  };
}
