import './fitted.css';
import { type CSSProperties, useLayoutEffect, useRef } from 'react';
import { keepMeasured } from './keepMeasured.ts';

/** Where a line may end: at blanks, and between any two letters of the scripts that have none. */
const BREAKS =
  /[\s\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]+/u;
const MEASURED_AT = 100;

/** How wide the longest of its lines is, for each pixel of letter size. */
function longestOf(box: HTMLElement, lines: string) {
  const words = box.cloneNode() as HTMLElement;
  words.className += ' measured';
  Object.assign(words.style, { fontSize: `${MEASURED_AT}px`, width: '', maxWidth: 'none' });
  words.textContent = lines;
  box.after(words);
  const width = words.clientWidth;
  words.remove();
  return width / MEASURED_AT;
}

interface Letters {
  /** In pixels, where there is room. */
  size: number;
  family: string;
  weight?: number;
  /** It has one line, and not one for each word. */
  isWhole?: boolean;
}

/**
 * What an element of the class `fitted` needs: its size, and the width of its longest word. That is measured, since
 * capitals are half as wide again, and anew when a font arrives.
 */
export function useFitted<Box extends HTMLElement>(text: string, { size, family, weight, isWhole }: Letters) {
  const ref = useRef<Box>(null);
  // A clock that ticks is as wide as before.
  const shape = (isWhole ? text : text.split(BREAKS).join('\n')).replace(/\d/g, '0');
  // biome-ignore lint/correctness/useExhaustiveDependencies: other letters are measured too.
  useLayoutEffect(() => {
    return keepMeasured(() => {
      const box = ref.current!;
      box.style.setProperty('--longest', String(longestOf(box, shape)));
    });
  }, [shape, family, weight]);
  return { ref, size: { '--size': `${size}px` } as CSSProperties };
}
