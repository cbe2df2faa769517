import { useEffect, useRef } from 'react';

/**
 * The pressed button goes with its view, and the keyboard would be thrown back to the top of the page. The button that
 * leads back takes the focus: each says in `data-to` which view it opens.
 */
export function useViewFocus(view: string) {
  const last = useRef(view);
  useEffect(() => {
    const before = last.current;
    last.current = view;
    if (before === view || document.activeElement !== document.body) return;
    document.querySelector<HTMLElement>(`[role="dialog"] [data-to="${before}"]`)?.focus();
  }, [view]);
}
