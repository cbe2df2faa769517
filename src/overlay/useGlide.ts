import { useLayoutEffect, useRef } from 'react';

const GLIDE = { duration: 320, easing: 'cubic-bezier(0.22, 1, 0.36, 1)', composite: 'add' } as const;

/** For a list whose rows come and go at once: those that stay move to their new places, and don't jump. */
export function useGlide() {
  const list = useRef<HTMLDivElement>(null);
  const places = useRef(new Map<HTMLElement, number>());
  useLayoutEffect(() => {
    // Once its place is measured, a hidden page keeps every row until somebody looks.
    const rows = (document.hidden ? [] : [...(list.current?.children ?? [])]) as HTMLElement[];
    const before = places.current;
    places.current = new Map(rows.map(row => [row, row.offsetTop]));
    for (const [row, top] of places.current) {
      const way = (before.get(row) ?? top) - top;
      // Ways add up: the next change may come while a row still moves.
      if (way !== 0) row.animate({ transform: [`translateY(${way}px)`, 'translateY(0)'] }, GLIDE);
    }
  });
  return list;
}
