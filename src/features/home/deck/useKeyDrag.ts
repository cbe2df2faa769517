/*
 * Lets a key be dragged by the pointer and works out the order that the others take meanwhile.
 * `grab` starts on pointerdown and puts its own listeners on the element, `move` updates place and
 * order, and `end` reports a changed order once and clears everything. The list given in is not
 * changed; the caller saves the new order.
 */
import { type PointerEvent, useRef, useState } from 'react';
import { cellPlace, cellUnder, type Grid, movedTo } from './grid.ts';

/** A press that trembles is none. */
const STARTS_AT = 5;

interface Drag {
  key: string;
  order: readonly string[];
  x: number;
  y: number;
}

/** Keys that follow the pointer, and make room for the dragged one. */
export function useKeyDrag(keys: readonly string[], grid: Grid, onDrop: (order: readonly string[]) => void) {
  const [drag, setDrag] = useState<Drag | null>(null);
  // The same value as the state, readable at once: `move` and `end` are made in one render and
  // would keep seeing that render's `drag`.
  const current = useRef<Drag | null>(null);
  function become(next: Drag | null) {
    current.current = next;
    setDrag(next);
  }

  function grab(key: string, event: PointerEvent<HTMLElement>) {
    if (event.button !== 0) return;
    const element = event.currentTarget;
    const start = { x: event.clientX, y: event.clientY };
    const from = cellPlace(keys.indexOf(key), grid);
    // Keeps the pointer's events coming to this element, where the listeners are, even when the
    // pointer leaves it.
    element.setPointerCapture(event.pointerId);

    function move({ clientX, clientY }: globalThis.PointerEvent) {
      const [dx, dy] = [clientX - start.x, clientY - start.y];
      const order = current.current?.order ?? keys;
      // Counts only until the drag has begun: 3 by 3 pixels is 4.2 and does nothing, 3 by 4 is 5
      // and starts it. Coming back near the start afterwards doesn't end it.
      if (!current.current && Math.hypot(dx, dy) < STARTS_AT) return;
      const [x, y] = [from.x + dx, from.y + dy];
      // The middle of the key decides, not the pointer. Between two cells the last order stays,
      // and a cell past the last key means the end of the list.
      const cell = cellUnder(x + grid.size / 2, y + grid.size / 2, grid);
      become({ key, x, y, order: cell === null ? order : movedTo(order, key, cell) });
    }
    function end({ type }: Event) {
      const order = current.current?.order;
      const isChanged = order?.some((one, index) => one !== keys[index]);
      // A cancelled pointer, a plain click or a key brought back to its place saves nothing.
      if (type === 'pointerup' && order && isChanged) onDrop(order);
      become(null);
      element.removeEventListener('pointermove', move);
      for (const over of ['pointerup', 'pointercancel']) element.removeEventListener(over, end);
    }
    element.addEventListener('pointermove', move);
    for (const over of ['pointerup', 'pointercancel']) element.addEventListener(over, end);
  }

  return { drag, order: drag?.order ?? keys, grab };
}
