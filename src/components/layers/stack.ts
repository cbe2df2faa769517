import { type RefObject, useEffect, useRef } from 'react';
import { flushSync } from 'react-dom';
import { tabbable } from 'tabbable';
import { useLatest } from '../../services/useLatest.ts';

/** Something open over the page: a dialog, a menu, a picker. Only the topmost answers Escape and presses. */
interface Layer {
  /** Where a press or the focus counts as inside: its box, and the control that opened it. */
  parts: () => readonly (Element | null)[];
  onEscape: () => void;
  onPressOutside?: (event: PointerEvent) => void;
  /** Keeps Tab within this element. */
  trap?: () => HTMLElement | null;
  /** Answers Escape only: a press concerns what is open under it. */
  isTip?: true;
  /** Wants an answer before the page goes on. */
  isDialog?: true;
}

// One stack for the page: whatever opened a layer, they all lie over each other on one screen. Each stands in a ref,
// since its callbacks may change from one drawing to the next.
const stack: RefObject<Layer>[] = [];

const holds = ({ parts }: Layer, target: EventTarget | null) =>
  parts().some(part => part?.contains(target as Node | null));

function keepFocusInside(event: KeyboardEvent, box: HTMLElement) {
  const stops = tabbable(box);
  const active = document.activeElement;
  const { DOCUMENT_POSITION_FOLLOWING: AFTER, DOCUMENT_POSITION_PRECEDING: BEFORE } = Node;
  const ahead = event.shiftKey ? BEFORE : AFTER;
  const inside = active && box.contains(active) ? active : null;
  // While there is a next stop inside, the browser finds it better.
  if (inside && stops.some(stop => inside.compareDocumentPosition(stop) & ahead)) return;
  event.preventDefault();
  ((event.shiftKey ? stops.at(-1) : stops[0]) ?? box).focus();
}

function onKeyDown(event: KeyboardEvent) {
  // Escape and Enter also steer the composing of Japanese, Korean and Chinese text.
  if (event.isComposing) return;
  if (event.key === 'Escape') {
    event.stopPropagation();
    event.preventDefault();
    stack.at(-1)?.current.onEscape();
  }
  if (event.key === 'Tab') {
    const box = stack.findLast(layer => layer.current.trap)?.current.trap?.();
    if (box) keepFocusInside(event, box);
  }
}

function onPointerDown(event: PointerEvent) {
  const top = stack.findLast(layer => !layer.current.isTip)?.current;
  if (top && !holds(top, event.target)) top.onPressOutside?.(event);
}

function push(layer: RefObject<Layer>) {
  if (stack.length === 0) {
    document.addEventListener('keydown', onKeyDown, true);
    document.addEventListener('pointerdown', onPointerDown, true);
  }
  stack.push(layer);
  return () => {
    stack.splice(stack.indexOf(layer), 1);
    if (stack.length) return;
    document.removeEventListener('keydown', onKeyDown, true);
    document.removeEventListener('pointerdown', onPointerDown, true);
  };
}

/**
 * For what opens by itself: runs after `ms`, or later when something else is open over the page by then. Answers what
 * cancels it.
 */
export function whenNothingIsOpen(act: () => void, ms: number) {
  // Drawn at once: another one may be due in the same moment, and must see it.
  const look = () => (stack.length === 0 ? flushSync(act) : wait());
  let timer: ReturnType<typeof setTimeout>;
  function wait() {
    timer = setTimeout(look, ms);
  }
  wait();
  return () => clearTimeout(timer);
}

/** Closes the menus that are open over the page. False while a dialog is, which wants an answer first. */
export function closeMenus() {
  if (stack.some(({ current }) => current.isDialog)) return false;
  // Drawn at once: they give the focus back, and whatever opens next takes it.
  flushSync(() => {
    // Tips leave with the focus. A name that is being typed counts then, as when its box is left by a click.
    for (const { current } of stack.toReversed()) if (!current.isTip) current.onEscape();
  });
  return true;
}

/** Puts a layer on the stack while `open`. */
export function useLayer(open: boolean, layer: Layer) {
  const latest = useLatest(layer);
  useEffect(() => (open ? push(latest) : undefined), [open]);
}

// Dialogs can close in another order than they opened: the page scrolls again after the last.
let locks = 0;
let scrolling = '';

function lockScroll() {
  const { style } = document.body;
  if (locks++ === 0) {
    scrolling = style.overflow;
    style.overflow = 'hidden';
  }
  return () => {
    if (--locks === 0) style.overflow = scrolling;
  };
}

/** Gives the focus to a box while it is open, and back to where it was. */
export function useBorrowedFocus(open: boolean, box: RefObject<HTMLElement | null>) {
  const opener = useRef<Element | null>(null);
  const wasOpen = useRef(false);
  // Asked before the box is drawn: a field inside may take the focus as soon as it is there.
  if (open && !wasOpen.current) opener.current = document.activeElement;
  wasOpen.current = open;

  useEffect(() => {
    if (!open) return;
    if (!box.current?.contains(document.activeElement)) box.current?.focus({ preventScroll: true });
    return () => {
      const back = opener.current;
      if (back instanceof HTMLElement && back.isConnected) back.focus({ preventScroll: true });
    };
  }, [open, box]);
}

/** All that a dialog needs of the keyboard: focus moves in, stays, and returns; Escape closes. */
export function useFocusTrap(
  open: boolean,
  box: RefObject<HTMLElement | null>,
  onClose: () => void,
  onPressOutside?: (event: PointerEvent) => void,
) {
  useLayer(open, {
    parts: () => [box.current],
    onEscape: onClose,
    onPressOutside,
    trap: () => box.current,
    isDialog: true,
  });
  useBorrowedFocus(open, box);
  useEffect(() => (open ? lockScroll() : undefined), [open]);
}
