/*
 * Moves a decorative light over the card by writing two CSS variables on its element. Pointer
 * events only set a target; a loop of animation frames eases towards it and stops once it is near
 * enough. The component starts this in an effect and hands back the teardown, unless reduced
 * motion is preferred.
 */
import { type RefObject, useEffect, useRef } from 'react';
import { prefersReducedMotion } from '../../../components/motion/index.ts';

interface Spot {
  x: number;
  y: number;
}

/** In parts of the card: where the light rests without a box to rest on. */
const REST: Spot = { x: 0.78, y: 0.45 };
/**
 * Share of the way from the resting spot to the pointer: resting at 0.5 with the pointer at 0.9,
 * the target is 0.56.
 */
const FOLLOWS = 0.15;
/**
 * Share of the remaining way for each frame, so the light slows down as it arrives.
 */
const STEP = 0.06;
const ARRIVED = 0.0008;

/** The light rests on what stands below the headline, and leans towards the pointer. */
function followPointer(card: HTMLElement, light: HTMLElement) {
  let now: Spot | null = null;
  let target = REST;
  let frame = 0;

  // Measured anew each time, because the marked box comes and goes with the card's content.
  function rest(): Spot {
    const box = card.querySelector('[data-light]')?.getBoundingClientRect();
    const { left, top, width, height } = card.getBoundingClientRect();
    if (!box || !width || !height) return REST;
    return {
      x: (box.left + box.width / 2 - left) / width,
      y: (box.top + box.height / 2 - top) / height,
    };
  }
  function move() {
    now ??= rest();
    const away = { x: target.x - now.x, y: target.y - now.y };
    now = { x: now.x + away.x * STEP, y: now.y + away.y * STEP };
    light.style.setProperty('--x', `${100 * now.x}%`);
    light.style.setProperty('--y', `${100 * now.y}%`);
    // Zero marks the loop as stopped, which is what lets head start it again; while a frame is
    // pending, head only moves the target.
    frame = Math.abs(away.x) + Math.abs(away.y) > ARRIVED ? requestAnimationFrame(move) : 0;
  }
  function head(next: Spot) {
    target = next;
    frame ||= requestAnimationFrame(move);
  }
  function onMove({ clientX, clientY }: PointerEvent) {
    const { left, top, width, height } = card.getBoundingClientRect();
    const { x, y } = rest();
    head({
      x: x + FOLLOWS * ((clientX - left) / width - x),
      y: y + FOLLOWS * ((clientY - top) / height - y),
    });
  }
  const onLeave = () => head(rest());

  onLeave();
  card.addEventListener('pointermove', onMove);
  card.addEventListener('pointerleave', onLeave);
  return () => {
    cancelAnimationFrame(frame);
    card.removeEventListener('pointermove', onMove);
    card.removeEventListener('pointerleave', onLeave);
  };
}

export function HeroLight({ card }: { card: RefObject<HTMLElement | null> }) {
  const light = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (prefersReducedMotion() || !card.current || !light.current) return;
    return followPointer(card.current, light.current);
  }, [card]);
  return (
    <div ref={light} className="golive-light" aria-hidden="true">
      {['spot', 'dots', 'floor', 'rim', 'line'].map(layer => (
        <i key={layer} data-layer={layer} />
      ))}
    </div>
  );
}
