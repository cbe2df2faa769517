import { type RefObject, useState } from 'react';
import { usePoll } from '../../services/usePoll.ts';

const LOOK_EVERY_MS = 700;
const PRESSED = 'button, a, input, textarea, select, [role="button"], [role="switch"], [role="slider"]';
/** Has a place for the button, and lets nobody press what it hides. */
const COVERS = '.try-bar';

/** Whether something that can be pressed lies beneath the element, at whose place nothing else may move it. */
export function useInWay(place: RefObject<HTMLElement | null>) {
  const [isInWay, setInWay] = useState(false);
  usePoll(() => {
    const box = place.current;
    if (!box) return;
    const { left, right, top, bottom } = box.getBoundingClientRect();
    const heights = [top, (top + bottom) / 2, bottom];
    const points = [left, (left + right) / 2, right].flatMap(x => heights.map(y => [x, y] as const));
    const isPressed = points.some(([x, y]) => {
      const below = document.elementsFromPoint(x, y).filter(one => !box.contains(one));
      const cover = below.findIndex(one => one.matches(COVERS));
      return below.slice(0, cover < 0 ? undefined : cover).some(one => one.closest(PRESSED) !== null);
    });
    setInWay(isPressed);
  }, LOOK_EVERY_MS);
  return isInWay;
}
