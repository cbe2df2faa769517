import { type CSSProperties, type ReactNode, useEffect, useRef } from 'react';

const PIXELS_PER_SECOND = 45;
const HOLD_MS = 1200;
const FADE = '14px';
/** A line that is hardly too long stands still. */
const SPARE = 4;

/** Slides a line to its end and back. Its edges fade where there is more to read. */
function slide(line: HTMLElement, text: HTMLElement, way: number) {
  const travel = Math.round((way / PIXELS_PER_SECOND) * 1000);
  const duration = 2 * (travel + HOLD_MS);
  const options = { duration, iterations: Number.POSITIVE_INFINITY };
  const [leave, arrive, back] = [HOLD_MS, HOLD_MS + travel, 2 * HOLD_MS + travel].map(ms => ms / duration);
  const ends = [
    { transform: 'none', edges: { '--left': '0px', '--right': FADE } },
    { transform: `translateX(${-way}px)`, edges: { '--left': FADE, '--right': '0px' } },
  ] as const;
  // Arabic and Hebrew begin on the right.
  const [first, last] = getComputedStyle(text).direction === 'rtl' ? [ends[1], ends[0]] : ends;
  const between = { '--left': FADE, '--right': FADE };
  return [
    text.animate(
      [
        { transform: first.transform },
        { transform: first.transform, offset: leave },
        { transform: last.transform, offset: arrive },
        { transform: last.transform, offset: back },
        { transform: first.transform },
      ],
      options,
    ),
    line.animate(
      [
        { ...first.edges, easing: 'step-end' },
        { ...between, offset: leave, easing: 'step-end' },
        { ...last.edges, offset: arrive, easing: 'step-end' },
        { ...between, offset: back, easing: 'step-end' },
        first.edges,
      ],
      options,
    ),
  ];
}

interface MarqueeTextProps {
  text: string;
  /** The widest that it may be, in characters. */
  width?: number;
  /** After the text, and moving with it. */
  suffix?: ReactNode;
  style?: CSSProperties;
}

/** One line that scrolls when it doesn't fit. */
export function MarqueeText({ text, width = 25, suffix, style }: MarqueeTextProps) {
  const line = useRef<HTMLDivElement>(null);
  const inner = useRef<HTMLSpanElement>(null);

  useEffect(() => {
    const [box, words] = [line.current!, inner.current!];
    let running: Animation[] = [];
    let last = 0;
    const stop = () => {
      for (const animation of running) animation.cancel();
      running = [];
    };
    const observer = new ResizeObserver(() => {
      const way = Math.max(0, words.offsetWidth - box.clientWidth);
      if (way === last) return;
      last = way;
      stop();
      if (way > SPARE) running = slide(box, words, way);
    });
    observer.observe(box);
    observer.observe(words);
    return () => {
      observer.disconnect();
      stop();
    };
  }, []);

  return (
    <div ref={line} className="marquee" title={text} style={{ maxWidth: `${width}ch`, ...style }}>
      <span ref={inner} dir="auto">
        {text}
        {suffix}
      </span>
    </div>
  );
}
