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
    const mine = box.getBoundingClientRect();
    const isBeneath = (control: Element) => {
      if (box.contains(control)) return false;
      const its = control.getBoundingClientRect();
      const [left, right] = [Math.max(mine.left, its.left), Math.min(mine.right, its.right)];
      const [top, bottom] = [Math.max(mine.top, its.top), Math.min(mine.bottom, its.bottom)];
      if (left >= right || top >= bottom) return false;
      // It may be scrolled away, or covered itself.
      const there = document.elementsFromPoint((left + right) / 2, (top + bottom) / 2);
      const cover = there.findIndex(one => one.matches(COVERS));
      return there.slice(0, cover < 0 ? undefined : cover).includes(control);
    };
    setInWay([...document.querySelectorAll(PRESSED)].some(isBeneath));
  }, LOOK_EVERY_MS);
  return isInWay;
}
