import { useEffect, useState } from 'react';
import { Tip } from './Tip.tsx';

const REST = 450;
/** An element lower than this has room above it. */
const ROOM_ABOVE = 64;

/** A tap on one has done something already. */
const CONTROL = 'a, button, input, textarea, select, label, summary, [role="switch"]';
const HAS_TIP = '[title]:not([title=""]), [data-tip]';

const WATCHED = {
  subtree: true,
  childList: true,
  attributes: true,
  attributeFilter: ['title', 'class', 'style', 'hidden'],
};

/**
 * Shows the `title` of whatever the pointer rests on or a finger taps, in the app's own look. Meanwhile the text stands in `data-tip`,
 * so that the browser shows no tooltip beside it.
 */
export function TooltipLayer() {
  const [shown, setShown] = useState<{ on: Element; text: string } | null>(null);

  useEffect(() => {
    let current: HTMLElement | null = null;
    let timer: ReturnType<typeof setTimeout> | undefined;

    const watcher = new MutationObserver(() => {
      // An empty title stands in for the text: without one, the page has nothing to say here any more.
      if (!current?.isConnected || !current.checkVisibility() || !current.hasAttribute('title'))
        return hide();
      // The control has new words, such as "Copied".
      if (current.title) takeTitle(current);
    });

    function takeTitle(element: HTMLElement) {
      element.dataset.tip = element.title;
      element.title = '';
      const text = element.dataset.tip;
      setShown(before => (before?.on === element ? { on: element, text } : before));
    }

    function hide() {
      clearTimeout(timer);
      watcher.disconnect();
      if (current?.getAttribute('title') === '') current.title = current.dataset.tip ?? '';
      if (current) delete current.dataset.tip;
      current = null;
      setShown(null);
    }

    function pointAt(target: EventTarget | null, wait: number) {
      const next = target instanceof Element ? target.closest<HTMLElement>(HAS_TIP) : null;
      if (next === current) return;
      hide();
      if (!next) return;
      current = next;
      takeTitle(next);
      watcher.observe(document.documentElement, WATCHED);
      timer = setTimeout(() => setShown({ on: next, text: next.dataset.tip ?? '' }), wait);
    }

    function onMove({ target, pointerType }: PointerEvent) {
      if (pointerType !== 'touch') pointAt(target, REST);
    }
    function onTap({ target, pointerType }: PointerEvent) {
      if (pointerType === 'touch' && target instanceof Element && !target.closest(CONTROL))
        pointAt(target, 0);
    }
    // A finger that is lifted has left, too.
    const leavePage = ({ relatedTarget, pointerType }: PointerEvent) => {
      if (!relatedTarget && pointerType !== 'touch') hide();
    };

    document.addEventListener('pointermove', onMove);
    document.addEventListener('pointerup', onTap);
    document.addEventListener('pointerout', leavePage);
    document.addEventListener('pointerdown', hide, true);
    document.addEventListener('keydown', hide, true);
    document.addEventListener('scroll', hide, true);
    window.addEventListener('blur', hide);
    return () => {
      hide();
      document.removeEventListener('pointermove', onMove);
      document.removeEventListener('pointerup', onTap);
      document.removeEventListener('pointerout', leavePage);
      document.removeEventListener('pointerdown', hide, true);
      document.removeEventListener('keydown', hide, true);
      document.removeEventListener('scroll', hide, true);
      window.removeEventListener('blur', hide);
    };
  }, []);

  return (
    <Tip open={shown !== null} anchor={() => shown?.on ?? null} room={ROOM_ABOVE} className="over-all">
      {shown?.text}
    </Tip>
  );
}
