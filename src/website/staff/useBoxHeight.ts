/*
 * Holds the height of a text box that its handle can drag, step with the arrow keys or reset by
 * double click. A drag updates state on each move but keeps the height through `keepBoxHeight`
 * only when it ends, while keys and the double click keep it at once. The caller puts `style` on
 * the box that `box` refers to and `handle` on the grip.
 */
import { type KeyboardEvent, type PointerEvent, type RefObject, useState } from 'react';
import { clampBoxHeight, keepBoxHeight, keptBoxHeight } from './boxHeight.ts';

const STEP = 24;

/** Lets a text box be drawn higher or lower by a handle above it. */
export function useBoxHeight(box: RefObject<HTMLTextAreaElement | null>, text: string) {
  const [height, setHeight] = useState(keptBoxHeight);
  /** The text that was there while somebody dragged: it may be longer than the box, which then scrolls. */
  const [draggedOver, setDraggedOver] = useState<string | null>(null);
  // Typing makes this false, so the dragged height turns from a fixed one into a minimum and the
  // box can grow with its text again.
  const isFixed = draggedOver === text;

  function choose(next: number | null) {
    setHeight(next);
    setDraggedOver(null);
    keepBoxHeight(next);
  }

  function onPointerDown(event: PointerEvent<HTMLElement>) {
    const handle = event.currentTarget;
    const from = event.clientY;
    const before = box.current?.offsetHeight ?? 0;
    // Up is a smaller `clientY`: a box of 100 dragged from 300 to 260 asks for 140 before
    // clamping.
    const heightAt = ({ clientY }: { clientY: number }) => clampBoxHeight(before + from - clientY);
    handle.setPointerCapture(event.pointerId);
    handle.onpointermove = moved => {
      setHeight(heightAt(moved));
      setDraggedOver(text);
    };
    handle.onlostpointercapture = ended => {
      handle.onpointermove = null;
      handle.onlostpointercapture = null;
      // A press that did not move keeps nothing, so the chosen height stays as it was.
      if (ended.clientY !== from) keepBoxHeight(heightAt(ended));
    };
  }

  function onKeyDown(event: KeyboardEvent) {
    const step = ({ ArrowUp: STEP, ArrowDown: -STEP } as Record<string, number>)[event.key];
    if (!step) return;
    event.preventDefault();
    choose(clampBoxHeight((box.current?.offsetHeight ?? 0) + step));
  }

  return {
    style: height === null ? undefined : isFixed ? { height, fieldSizing: 'fixed' } : { minHeight: height },
    handle: { onPointerDown, onKeyDown, onDoubleClick: () => choose(null) },
  } as const;
}
