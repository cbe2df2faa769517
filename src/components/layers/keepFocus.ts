import { tabbable } from 'tabbable';

/** The focus never leaves the page or the dialog where it was lost. */
const ROOM = 'main, dialog, [role="dialog"], body';

/** An element with all around it, each with its place there. */
function placesOf(element: Element) {
  const places: { item: Element; parent: Element; index: number }[] = [];
  for (let item = element; item.parentElement && !item.matches(ROOM); item = item.parentElement)
    places.push({ item, parent: item.parentElement, index: [...item.parentElement.children].indexOf(item) });
  return places;
}

/** Without info signs, which open when they get the focus. */
const buttonsIn = (item: Element) =>
  item instanceof HTMLButtonElement
    ? [item]
    : [...item.querySelectorAll<HTMLButtonElement>('button:not(.sd-info)')];

/** For a button that is gone: the same one of the next item, else of the one before, else the nearest stop around. */
function heirOf(button: HTMLButtonElement, places: ReturnType<typeof placesOf>) {
  const top = places.findLastIndex(({ item, parent }) => parent.isConnected && item.parentElement !== parent);
  if (top < 0) return;
  const { item, parent, index } = places[top]!;
  const nth = buttonsIn(item).indexOf(button);
  const same = [parent.children[index], parent.children[index - 1]]
    .map(other => other?.tagName === item.tagName && buttonsIn(other)[nth])
    .find(other => other && !other.disabled);
  if (same) return same;
  const around = places.slice(top).filter(place => !place.parent.matches(ROOM));
  return around.flatMap(place => tabbable(place.parent)).find(stop => !stop.matches('.sd-info'));
}

/**
 * A button that removes its own item, or is disabled while it works, loses the focus, and whoever uses the keyboard or
 * listens to the page would be thrown back to its top. The next item's button takes the focus instead, and a disabled
 * one gets it back. Answers what ends it.
 */
export function keepFocus() {
  let byKeyboard = false;
  let watcher: MutationObserver | undefined;

  function onFocusIn({ target }: FocusEvent) {
    watcher?.disconnect();
    byKeyboard = target instanceof Element && target.matches(':focus-visible');
  }

  function onFocusOut({ target, relatedTarget }: FocusEvent) {
    if (relatedTarget || !byKeyboard || !document.hasFocus() || !(target instanceof HTMLButtonElement))
      return;
    const places = placesOf(target);
    const isLost = () => document.activeElement === document.body;

    const settle = () => {
      if (target.isConnected && target.disabled) return;
      watcher?.disconnect();
      if (!isLost()) return;
      if (target.isConnected) target.focus({ preventScroll: true });
      else heirOf(target, places)?.focus();
    };

    // A button that goes is still in the page now, and whoever takes it away may know a better place for the focus.
    setTimeout(() => {
      const wasLeft = target.isConnected && !target.disabled;
      if (wasLeft || !isLost()) return;
      watcher = new MutationObserver(settle);
      watcher.observe(document.body, { subtree: true, childList: true, attributeFilter: ['disabled'] });
      settle();
    });
  }

  document.addEventListener('focusin', onFocusIn);
  document.addEventListener('focusout', onFocusOut);
  return () => {
    watcher?.disconnect();
    document.removeEventListener('focusin', onFocusIn);
    document.removeEventListener('focusout', onFocusOut);
  };
}
