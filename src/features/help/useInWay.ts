import { type RefObject, useState } from 'react';
import { usePoll } from '../../services/usePoll.ts';

const LOOK_EVERY_MS = 700;
const PRESSED = 'button, a, input, textarea, select, [role="button"], [role="switch"], [role="slider"]';

/** Whether something that can be pressed lies beneath the element, at whose place nothing else may move it. */
export function useInWay(place: RefObject<HTMLElement | null>) {
  const [isInWay, setInWay] = useState(false);
  usePoll(() => {
    const box = place.current;
    if (!box) return;
    const { left, right, top, bottom } = box.getBoundingClientRect();
    const height = (top + bottom) / 2;
    const middles = [[(left + right) / 2, height] as const, [left, height] as const];
    const points = [...middles, [left, top], [right, top], [left, bottom], [right, bottom]] as const;
    const below = points.flatMap(([x, y]) => document.elementsFromPoint(x, y));
    setInWay(below.some(one => !box.contains(one) && one.closest(PRESSED) !== null));
  }, LOOK_EVERY_MS);
  return isInWay;
}
