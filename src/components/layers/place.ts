import { type RefObject, useLayoutEffect } from 'react';
import type { Align, Side } from '../controls/props.ts';

interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
}

export interface Placing {
  side?: Side;
  align?: Align;
  /** Pixels between the two. */
  gap?: number;
  /** The room wanted on the chosen side before the other, if larger, is taken; by default what the box needs. */
  room?: number;
}

const OPPOSITE = { top: 'bottom', bottom: 'top', left: 'right', right: 'left' } as const;
const EDGE = 8;

/** Where a floating box stands beside its anchor: on the wanted side if it fits, always inside the window. */
export function place(
  anchor: Box,
  box: { width: number; height: number },
  view: { width: number; height: number },
  { side = 'bottom', align = 'start', gap = 4, room }: Placing = {},
) {
  const upright = side === 'top' || side === 'bottom';
  const free = {
    top: anchor.top,
    bottom: view.height - anchor.top - anchor.height,
    left: anchor.left,
    right: view.width - anchor.left - anchor.width,
  };
  const wanted = room ?? (upright ? box.height : box.width) + gap + EDGE;
  const other = OPPOSITE[side];
  // On a phone there is no room at either side of anything.
  if (!upright && free[side] < wanted && free[other] < wanted)
    return place(anchor, box, view, { align, gap, room });
  const taken = free[side] < wanted && free[other] > free[side] ? other : side;

  const along = upright
    ? { start: anchor.left, size: anchor.width, own: box.width, view: view.width }
    : { start: anchor.top, size: anchor.height, own: box.height, view: view.height };
  const shift = { start: 0, center: 0.5, end: 1 }[align] * (along.size - along.own);
  const inside = (at: number, own: number, size: number) => Math.max(EDGE, Math.min(at, size - own - EDGE));
  const cross = inside(along.start + shift, along.own, along.view);

  const beside = {
    top: anchor.top - gap - box.height,
    bottom: anchor.top + anchor.height + gap,
    left: anchor.left - gap - box.width,
    right: anchor.left + anchor.width + gap,
  }[taken];
  return {
    side: taken,
    left: upright ? cross : inside(beside, box.width, view.width),
    top: upright ? inside(beside, box.height, view.height) : cross,
    room: free[taken] - gap - EDGE,
  };
}

/** Keeps a floating box beside its anchor while anything scrolls or changes size. */
export function usePlace(
  shown: boolean,
  anchor: () => Element | null,
  box: RefObject<HTMLElement | null>,
  placing: Placing,
) {
  // No list of dependencies: each drawing may have changed the content, and placing costs two measurements.
  useLayoutEffect(() => {
    const floating = box.current;
    if (!shown || !floating) return;

    function put() {
      const beside = anchor()?.getBoundingClientRect();
      if (!beside || !floating) return;
      const { clientWidth: width, clientHeight: height } = document.documentElement;
      const find = () => {
        // The layout size, not the size on screen, which an entrance animation may scale.
        const size = { width: floating.offsetWidth, height: floating.offsetHeight };
        return place(beside, size, { width, height }, placing);
      };
      // A list may grow no higher than this, so it is measured again.
      floating.style.setProperty('--room', `${find().room}px`);
      const { side, left, top } = find();
      floating.dataset.side = side;
      floating.style.left = `${left}px`;
      floating.style.top = `${top}px`;
      // Where an arrow points: the middle of the anchor, seen from the box.
      const middle =
        side === 'top' || side === 'bottom'
          ? beside.left + beside.width / 2 - left
          : beside.top + beside.height / 2 - top;
      floating.style.setProperty('--point', `${middle}px`);
    }

    put();
    const sizes = new ResizeObserver(put);
    sizes.observe(floating);
    window.addEventListener('resize', put);
    document.addEventListener('scroll', put, true);
    return () => {
      sizes.disconnect();
      window.removeEventListener('resize', put);
      document.removeEventListener('scroll', put, true);
    };
  });
}
