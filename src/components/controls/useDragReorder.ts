import { type DragEvent, useRef, useState } from 'react';
import { t } from '../../i18n/index.ts';
import { sayAgain } from '../../services/say.ts';
import type { GripHandle } from './Grip.tsx';

/** A card stands under the pointer: the dragged one would come before or after it. */
type DropMark = 'before' | 'after' | undefined;

export interface DragCard {
  /** For the card's handle alone: texts in the card can still be marked with the mouse. */
  handle: GripHandle;
  card: {
    'data-drag-card': true;
    'data-dragging': true | undefined;
    'data-mark': DropMark;
    onDragOver: (event: DragEvent) => void;
    onDrop: (event: DragEvent) => void;
  };
}

/** A word for whoever moves an item without seeing it. */
export const sayPlace = (name: string, index: number, count: number) =>
  sayAgain(t('{name}: {n} of {count}', { name, n: index + 1, count }));

/** Lets the cards of a list be put into another order. */
export function useDragReorder<Item>(list: readonly Item[], onReorder: (list: Item[]) => void) {
  const source = useRef<number>(null);
  const [drag, setDrag] = useState<{ from: number; over: number } | null>(null);

  function end() {
    source.current = null;
    setDrag(null);
  }

  return (index: number): DragCard => {
    const isOther = drag?.over === index && drag.from !== index;
    return {
      handle: {
        draggable: true,
        onDragStart(event) {
          source.current = index;
          event.dataTransfer.effectAllowed = 'move';
          // Firefox drags nothing without data.
          event.dataTransfer.setData('text/plain', '');
          const card = event.currentTarget.closest('[data-drag-card]');
          if (card) {
            const box = card.getBoundingClientRect();
            event.dataTransfer.setDragImage(card, event.clientX - box.left, event.clientY - box.top);
          }
          // The browser takes the picture first, and the card fades afterwards.
          setTimeout(() => source.current === index && setDrag({ from: index, over: index }));
        },
        onDragEnd: end,
        onStep(step, name) {
          const to = index + step;
          if (list[to] === undefined) return;
          onReorder(list.toSpliced(index, 1).toSpliced(to, 0, list[index]!));
          sayPlace(name, to, list.length);
        },
      },
      card: {
        'data-drag-card': true,
        'data-dragging': drag?.from === index || undefined,
        'data-mark': isOther ? (index > drag.from ? 'after' : 'before') : undefined,
        onDragOver(event) {
          if (source.current === null) return;
          event.preventDefault();
          event.dataTransfer.dropEffect = 'move';
          if (drag?.over !== index) setDrag({ from: source.current, over: index });
        },
        onDrop(event) {
          const from = source.current;
          if (from === null) return;
          event.preventDefault();
          end();
          if (from !== index) onReorder(list.toSpliced(from, 1).toSpliced(index, 0, list[from]!));
        },
      },
    };
  };
}
