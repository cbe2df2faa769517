import { type RefObject, useEffect } from 'react';
import { MOTION, prefersReducedMotion } from '../motion/index.ts';

const OPTION = '[role="tab"], [role="radio"]';
const STRIP = '[role="tablist"], [role="radiogroup"]';
const CHOSEN = '[aria-selected="true"], [aria-checked="true"]';
const MOST_LEVELS = 6;
const MOST_MOVED = 8;

const isRow = (box: Element) => {
  const { display, flexDirection } = getComputedStyle(box);
  return display.includes('flex') && flexDirection.startsWith('row');
};

/** What stands under the switched strip: the content that has just changed. */
function contentBelow(option: Element, shell: Element) {
  let at: Element = option.closest(STRIP) ?? option;
  for (let level = 0; level < MOST_LEVELS; level++) {
    const parent = at.parentElement;
    if (!parent || parent === shell) break;
    if (at.nextElementSibling && !isRow(parent)) break;
    at = parent;
  }
  const below: HTMLElement[] = [];
  for (let next = at.nextElementSibling; next; next = next.nextElementSibling) {
    const { height, top } = next.getBoundingClientRect();
    if (next instanceof HTMLElement && height > 0 && top < window.innerHeight) below.push(next);
  }
  return below.slice(0, MOST_MOVED);
}

/** Whatever a tab strip or a choice inside the shell switches to rises into its place. */
export function useTabSwitchAnimation(shell: RefObject<HTMLElement | null>) {
  useEffect(() => {
    function onClick({ target }: MouseEvent) {
      const option = target instanceof Element && target.closest(OPTION);
      const root = shell.current;
      if (!option || !root?.contains(option) || option.matches(CHOSEN) || prefersReducedMotion()) return;
      requestAnimationFrame(() => {
        for (const block of contentBelow(option, root)) {
          const from = { opacity: 0, transform: 'translateY(10px)' };
          block.animate([from, {}], { duration: MOTION.MOVE, easing: MOTION.EASE, fill: 'backwards' });
        }
      });
    }
    // Ahead of the page's own handlers, which mark the option as chosen.
    document.addEventListener('click', onClick, true);
    return () => document.removeEventListener('click', onClick, true);
  }, [shell]);
}
