import { type RefObject, useEffect, useRef } from 'react';

/**
 * Puts the focus into a part of the page that has just come: on its first field, or else its heading, from which a
 * screen reader goes on.
 */
export function focusOn(part: Element | null | undefined) {
  const found =
    part?.querySelector<HTMLElement>('input, textarea, [role="combobox"]') ??
    part?.querySelector<HTMLElement>('h2, h3, h4, button:not(.sd-grip)');
  if (!found) return;
  if (found.tabIndex < 0) found.tabIndex = -1;
  found.focus();
  return found;
}

/** The same for what a press has made: what is typed takes the place of the name that it came with. */
export function startIn(part: Element | null | undefined) {
  const field = focusOn(part);
  if (field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement) field.select();
}

/**
 * For the list below which a button adds a row, a card or a step: typing goes on in the new one, over the name that it
 * came with. Call `expectRow` with the press.
 */
export function useNewRow<List extends HTMLElement>(list: RefObject<List | null>, count: number) {
  const expected = useRef(0);
  useEffect(() => {
    if (!count || count !== expected.current) return;
    expected.current = 0;
    startIn(list.current?.lastElementChild);
  }, [list, count]);
  return function expectRow() {
    expected.current = count + 1;
  };
}
