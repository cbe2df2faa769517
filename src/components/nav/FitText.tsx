import { useLayoutEffect, useRef } from 'react';

interface FitTextProps {
  text: string;
  /** The smallest letters, in pixels. */
  min?: number;
  oneLine?: boolean;
}

const overflows = (box: HTMLElement) =>
  box.scrollWidth > box.clientWidth + 0.5 || box.scrollHeight > box.clientHeight + 1;

function shrink(box: HTMLElement, min: number) {
  const { style } = box;
  style.fontSize = style.letterSpacing = style.overflowWrap = style.textOverflow = '';
  let size = Number.parseFloat(getComputedStyle(box).fontSize) || 10;
  if (!overflows(box)) return;
  style.letterSpacing = '-0.02em';
  while (size > min && overflows(box)) {
    size -= 0.5;
    style.fontSize = `${size}px`;
  }
  // A word broken in two can still be read, a cut one can't.
  if (overflows(box)) {
    style.overflowWrap = 'anywhere';
    style.textOverflow = 'ellipsis';
  }
}

/** A label in a place that doesn't grow: a longer word, as German has them, gets smaller letters. */
export function FitText({ text, min = 8, oneLine = false }: FitTextProps) {
  const ref = useRef<HTMLSpanElement>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another text has another width.
  useLayoutEffect(() => {
    const box = ref.current;
    if (!box) return;
    const measure = () => shrink(box, min);
    measure();
    let width = box.clientWidth;
    const sizes = new ResizeObserver(() => {
      // Its own smaller letters change the height only.
      if (box.clientWidth === width) return;
      width = box.clientWidth;
      measure();
    });
    sizes.observe(box);
    document.fonts.ready.then(measure);
    document.fonts.addEventListener('loadingdone', measure);
    return () => {
      sizes.disconnect();
      document.fonts.removeEventListener('loadingdone', measure);
    };
  }, [text, min]);

  return (
    <span ref={ref} className="nav-fit" data-one-line={oneLine || undefined}>
      {text}
    </span>
  );
}
