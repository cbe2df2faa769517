/*
 * Decides whether to show the hint at the help button. It starts shown if nothing is stored under
 * SEEN, and a timer, a scroll or focus in a text field hides it for this mount; only end() stores
 * the mark that keeps it away later.
 */
import { useEffect, useState } from 'react';
import { keep, recall } from '../../services/stored.ts';

const SEEN = 'sd-help-seen';
const SHOWN_MS = 12_000;
const SCROLLED_PX = 40;
const TYPED_IN = 'input, textarea, [contenteditable], [role="textbox"]';

/** Points a newcomer to the help button, until they get to work. */
export function useNudge() {
  const [isShown, setShown] = useState(() => recall(SEEN) === null);

  useEffect(() => {
    if (!isShown) return;
    const hide = () => setShown(false);
    const timer = setTimeout(hide, SHOWN_MS);
    function onScroll({ target }: Event) {
      // When the page itself scrolls, the target is the document, which is no Element.
      const scroller = target instanceof Element ? target : document.documentElement;
      if (scroller.scrollTop > SCROLLED_PX) hide();
    }
    function onFocus({ target }: FocusEvent) {
      if (target instanceof Element && target.matches(TYPED_IN)) hide();
    }
    // Scroll events of inner elements don't bubble; capturing catches them. Removal must pass the
    // same flag.
    document.addEventListener('scroll', onScroll, true);
    document.addEventListener('focusin', onFocus);
    return () => {
      clearTimeout(timer);
      document.removeEventListener('scroll', onScroll, true);
      document.removeEventListener('focusin', onFocus);
    };
  }, [isShown]);

  return {
    isShown,
    /** For good: the streamer knows the button. */
    end() {
      setShown(false);
      keep(SEEN, '1');
    },
  };
}
