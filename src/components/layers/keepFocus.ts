import { tabbable } from 'tabbable';

/** The focus never leaves the page or the dialog where it was lost. */
const ROOM = 'main, dialog, [role="dialog"], body';

/** For so long it stays in its card, which may be loading what opens there. */
const LOADS_MS = 1500;

/** An element with all around it, each with what stood beside it. */
function placesOf(element: Element) {
  const places: { item: Element; parent: Element; children: Element[] }[] = [];
  for (let item = element; item.parentElement && !item.matches(ROOM); item = item.parentElement)
    places.push({ item, parent: item.parentElement, children: [...item.parentElement.children] });
  return places;
}

/** Taken away, or folded and on its way out. */
const isGone = (element: Element) => !element.isConnected || element.closest('[inert]') !== null;

const HEADING = 'h2, h3, h4';
const headingOf = (part: Element) =>
  part.matches(HEADING) ? (part as HTMLElement) : part.querySelector<HTMLElement>(HEADING);

/** A step that is over leads on to the one whose turn it is now. */
function nextStep(places: readonly { parent: Element }[]) {
  const step = places.map(({ parent }) => parent.querySelector('[aria-current="step"]')).find(Boolean);
  return step && !step.contains(places[0]!.parent) && headingOf(step);
}

/** Without info signs, which open when they get the focus. */
const buttonsIn = (item: Element) =>
  item instanceof HTMLButtonElement
    ? [item]
    : [...item.querySelectorAll<HTMLButtonElement>('button:not(.sd-info)')];

/**
 * For a button that is gone: the same one of the next item, else of the one before, else the heading of what has come in
 * its place, else the nearest stop or heading around: within its card, unless nothing `isLoading` there.
 */
function heirOf(button: HTMLButtonElement, places: ReturnType<typeof placesOf>, isLoading: boolean) {
  const top = places.findLastIndex(
    ({ item, parent }) => !isGone(parent) && (item.parentElement !== parent || isGone(item)),
  );
  if (top < 0) return;
  const { item, parent, children } = places[top]!;
  const around = places.slice(top).filter(place => !place.parent.matches(ROOM));
  const step = nextStep(around);
  if (step) return step;

  const come = [...parent.children].filter(child => !children.includes(child));
  const at = children.indexOf(item);
  const nth = buttonsIn(item).indexOf(button);
  const beside = item.isConnected ? [] : [children[at + 1], children[at - 1]];
  // What has come is no next item, unless one button took the place of another.
  const same = [...(item === button ? come : []), ...beside]
    .map(other => other?.isConnected && other.tagName === item.tagName && buttonsIn(other)[nth])
    .find(other => other && !other.disabled);
  const card = around.findIndex(place => place.parent.matches('section'));
  return (
    same ||
    come.map(headingOf).find(heading => heading !== null) ||
    around
      .slice(0, isLoading && card >= 0 ? card + 1 : undefined)
      .map(place => tabbable(place.parent).find(stop => !stop.matches('.sd-info')) ?? headingOf(place.parent))
      .find(Boolean)
  );
}

/**
 * A button that removes its own item, or is disabled while it works, loses the focus, and whoever uses the keyboard or
 * listens to the page would be thrown back to its top. The next item's button takes the focus instead, and a disabled
 * one gets it back. Answers what ends it.
 */
export function keepFocus() {
  let byKeyboard = false;
  let watcher: MutationObserver | undefined;
  let patience: ReturnType<typeof setTimeout> | undefined;
  function rest() {
    watcher?.disconnect();
    clearTimeout(patience);
    patience = undefined;
  }

  function onFocusIn({ target }: FocusEvent) {
    rest();
    byKeyboard = target instanceof Element && target.matches(':focus-visible');
  }

  /** Who clicked before may go on with the keys. */
  function onKey() {
    byKeyboard = true;
  }

  function onFocusOut({ target, relatedTarget }: FocusEvent) {
    if (relatedTarget || !byKeyboard || !(target instanceof HTMLButtonElement)) return;
    const places = placesOf(target);
    const isLost = () => document.activeElement === document.body;

    const settle = (isLoading: boolean) => {
      if (!isGone(target) && target.disabled) return;
      if (!isLost()) return rest();
      if (!isGone(target)) return target.focus({ preventScroll: true });
      const heir = heirOf(target, places, isLoading);
      if (!heir && isLoading) {
        patience ??= setTimeout(() => settle(false), LOADS_MS);
        return;
      }
      rest();
      if (heir?.matches(HEADING)) heir.tabIndex = -1;
      heir?.focus();
    };

    // A button that goes is still in the page now, and whoever takes it away may know a better place for the focus.
    const look = () =>
      setTimeout(() => {
        const wasLeft = !isGone(target) && !target.disabled;
        if (wasLeft || !isLost()) return;
        rest();
        watcher = new MutationObserver(() => settle(true));
        watcher.observe(document.body, { subtree: true, childList: true, attributeFilter: ['disabled'] });
        settle(true);
      });
    if (document.hasFocus()) look();
    // Much may go while the streamer is elsewhere, such as in the browser to sign in.
    else window.addEventListener('focus', look, { once: true });
  }

  document.addEventListener('keydown', onKey, true);
  document.addEventListener('focusin', onFocusIn);
  document.addEventListener('focusout', onFocusOut);
  return () => {
    rest();
    document.removeEventListener('keydown', onKey, true);
    document.removeEventListener('focusin', onFocusIn);
    document.removeEventListener('focusout', onFocusOut);
  };
}
