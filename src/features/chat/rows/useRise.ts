import { useLayoutEffect, useRef } from 'react';

const RISE_MS = 360;
const EASING = 'cubic-bezier(0.16, 1, 0.3, 1)';

/**
 * For a list that grows at its lower end: it has room for new rows at once, and rises to its new place as one picture,
 * which the browser only moves.
 */
export function useRise() {
  const list = useRef<HTMLDivElement>(null);
  const known = useRef(new WeakSet<Element>());
  const rise = useRef<Animation>(null);
  useLayoutEffect(() => {
    const box = list.current!;
    const fresh = [...box.children].filter(row => !known.current.has(row)) as HTMLElement[];
    for (const row of fresh) known.current.add(row);
    const first = fresh.find(row => row.classList.contains('enters'));
    if (!first) return;
    // The last row may still be on its way.
    const left = new DOMMatrix(getComputedStyle(box).transform).f;
    const way = box.offsetTop + box.offsetHeight - first.offsetTop + left;
    rise.current?.cancel();
    const next = box.animate([{ transform: `translateY(${way}px)` }, { transform: 'translateY(0)' }], {
      duration: RISE_MS,
      easing: EASING,
    });
    rise.current = next;
    box.parentElement!.dataset.rises = '';
    next.onfinish = () => {
      delete box.parentElement?.dataset.rises;
    };
  });
  return list;
}
