import { type RefObject, useEffect, useRef } from 'react';

/**
 * For the list below which a button adds a row: typing goes on in the new one, over the name that it came with. Call
 * `expectRow` with the press.
 */
export function useNewRow<List extends HTMLElement>(list: RefObject<List | null>, count: number) {
  const expected = useRef(0);
  useEffect(() => {
    if (!count || count !== expected.current) return;
    expected.current = 0;
    const field = list.current?.lastElementChild?.querySelector<HTMLInputElement>('input, textarea');
    field?.focus();
    field?.select();
  }, [list, count]);
  return function expectRow() {
    expected.current = count + 1;
  };
}
