import { type KeyboardEvent, type ReactNode, useCallback, useLayoutEffect, useRef, useState } from 'react';
import { useControlName } from './fieldLabel.tsx';
import type { Icon } from './props.ts';

export interface SegmentedOption<Value extends string> {
  value: Value;
  label: ReactNode;
  icon?: Icon;
  title?: string;
}

type Layout = 'row' | 'tight' | 'scroll';
const GAP = 2;
const ICON_GAP = 6;
const PADDING = 12;
const LEAST_PADDING = 4;
const STEPS: Record<string, 1 | -1> = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 };

/** The room that equal columns need when the widest label has this much space beside it. */
const roomFor = (widest: number, count: number, padding: number) =>
  count * (widest + padding) + GAP * (count - 1);

const widthsOf = (track: HTMLElement) =>
  [...track.children].map(option => {
    const [icon, label] = [option.querySelector('svg'), option.querySelector('span')];
    // Widths come rounded, and a label that lacks a tenth of a pixel loses its last letters.
    return (label?.scrollWidth ?? 0) + 1 + (icon ? icon.getBoundingClientRect().width + ICON_GAP : 0);
  });

/** Beside each label of a strip: as much as leaves every choice in sight, or the usual where some must be scrolled to. */
function stripPadding(widths: readonly number[], room: number) {
  const left = room - widths.reduce((sum, width) => sum + width, 0);
  const padding = Math.floor(left / widths.length / 2);
  return padding < LEAST_PADDING ? PADDING : Math.min(PADDING, padding);
}

interface SegmentedControlProps<Value extends string> {
  value: Value | null | undefined;
  options: readonly SegmentedOption<Value>[];
  onChange: (value: Value) => void;
  /** Keeps every choice in one row of equal widths, however narrow. */
  oneRow?: boolean;
  disabled?: boolean;
  ariaLabel?: string;
}

/** One of a few. */
export function SegmentedControl<Value extends string>({
  value,
  options,
  onChange,
  oneRow = false,
  disabled = false,
  ariaLabel,
}: SegmentedControlProps<Value>) {
  const box = useRef<HTMLDivElement>(null);
  const track = useRef<HTMLDivElement>(null);
  const [layout, setLayout] = useState<Layout>('row');
  const [more, setMore] = useState({ left: false, right: false });
  const name = useControlName(ariaLabel);
  const chosen = options.findIndex(option => option.value === value);
  const labels = options.map(({ label }) => (typeof label === 'object' ? '' : label)).join('\n');

  // biome-ignore lint/correctness/useExhaustiveDependencies: other labels are measured afresh.
  useLayoutEffect(() => {
    const [outer, inner] = [box.current, track.current];
    if (!outer || !inner || oneRow) return setLayout('row');
    const measure = () => {
      const width = outer.clientWidth - 2 * Number.parseFloat(getComputedStyle(outer).paddingLeft);
      const widths = widthsOf(inner);
      const count = widths.length;
      if (width <= 0 || !count) return;
      const widest = Math.max(...widths);
      const comfortable = roomFor(widest, count, 16);
      // Asked for in every layout: a control that is as wide as its content would never widen again.
      outer.style.setProperty('--wanted', `${comfortable}px`);
      outer.style.setProperty('--padding', `${stripPadding(widths, width - GAP * (count - 1))}px`);
      setLayout(comfortable <= width ? 'row' : roomFor(widest, count, 8) <= width ? 'tight' : 'scroll');
    };
    measure();
    const sizes = new ResizeObserver(measure);
    sizes.observe(outer);
    // The labels change their width when their font arrives.
    document.fonts.addEventListener('loadingdone', measure);
    return () => {
      sizes.disconnect();
      document.fonts.removeEventListener('loadingdone', measure);
    };
  }, [labels, oneRow]);

  const lookForMore = useCallback(() => {
    const inner = track.current;
    if (!inner) return;
    const left = inner.scrollLeft > 1;
    const right = inner.scrollLeft + inner.clientWidth < inner.scrollWidth - 1;
    setMore(before => (before.left === left && before.right === right ? before : { left, right }));
  }, []);

  useLayoutEffect(() => {
    const inner = track.current;
    const option = inner?.children[chosen];
    if (layout === 'scroll' && inner && option instanceof HTMLElement) {
      const over = option.offsetLeft + option.offsetWidth - inner.clientWidth;
      // Not scrollIntoView, which would scroll the page too.
      if (inner.scrollLeft < over) inner.scrollLeft = over;
      if (inner.scrollLeft > option.offsetLeft) inner.scrollLeft = option.offsetLeft;
    }
    lookForMore();
  }, [chosen, layout, lookForMore]);

  function onKeyDown(event: KeyboardEvent) {
    const step = STEPS[event.key];
    if (!step || !options.length) return;
    event.preventDefault();
    const next = (Math.max(chosen, 0) + step + options.length) % options.length;
    onChange(options[next]!.value);
    const button = track.current?.children[next];
    if (button instanceof HTMLElement) button.focus({ preventScroll: true });
  }

  return (
    <div
      ref={box}
      className="sd-segments"
      role="radiogroup"
      data-layout={layout}
      data-more-left={(layout === 'scroll' && more.left) || undefined}
      data-more-right={(layout === 'scroll' && more.right) || undefined}
      style={{ '--count': options.length, '--chosen': chosen }}
      {...name}
    >
      {chosen >= 0 && layout !== 'scroll' && <span className="sd-segment-pill" aria-hidden="true" />}
      <div ref={track} className="sd-segment-track" role="none" onScroll={lookForMore}>
        {options.map(({ value: own, label, icon: Icon, title }, index) => (
          // biome-ignore lint/a11y/useSemanticElements: a native radio button couldn't hold its own label.
          <button
            key={own}
            type="button"
            role="radio"
            title={title}
            aria-checked={index === chosen}
            tabIndex={index === Math.max(chosen, 0) ? 0 : -1}
            disabled={disabled}
            onClick={() => onChange(own)}
            onKeyDown={onKeyDown}
          >
            {Icon && <Icon size={14} />}
            <span>{label}</span>
          </button>
        ))}
      </div>
    </div>
  );
}
