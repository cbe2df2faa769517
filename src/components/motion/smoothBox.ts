/*
 * Animates changes to a container after they have happened: the observer runs when the DOM is
 * already in its new state, so motion starts from the boxes that were measured last time. `layout`
 * and `size` hold that earlier state and are taken again when a change isn't animated or when
 * motion has shifted what was measured. Each batch of mutations is sorted by `readChanges`, then
 * passes through ghosts, slides, entrances and flashes, and ends with the height.
 */
import {
  type Box,
  boxOf,
  hasOwnMotion,
  isGhost,
  isMoving,
  type Layout,
  layoutOf,
  overlaps,
} from './boxes.ts';
import { readChanges } from './changes.ts';
import { MOTION, prefersReducedMotion } from './presence.tsx';

/** Measuring more on every press would be felt. */
const MOST_PRESSED = 1500;
const PRESS_KEPT_MS = 1500;
const MOST_EXTRA_GHOSTS = 6;
const FLASH_AGAIN_AFTER = 4000;

/** Puts a copy of a removed element back where it stood, to fade away. */
function leaveGhost(container: HTMLElement, element: Element, box: Box) {
  const ghost = element.cloneNode(true) as HTMLElement;
  // Labels and scripts that look for an id must find the living one.
  for (const copy of [ghost, ...ghost.querySelectorAll('[id]')]) copy.removeAttribute('id');
  // By this mark `readChanges` and `layoutOf` pass over the ghost, so that neither its coming nor
  // its going sets off more motion.
  ghost.dataset.ghost = '';
  ghost.ariaHidden = 'true';
  ghost.inert = true;
  Object.assign(ghost.style, {
    position: 'absolute',
    left: `${box.x}px`,
    top: `${box.y}px`,
    width: `${box.width}px`,
    height: `${box.height}px`,
    margin: '0',
    zIndex: '1',
    pointerEvents: 'none',
    animation: 'none',
    transition: 'none',
  });
  container.append(ghost);
  const fade = ghost.animate(
    { opacity: [1, 0], scale: [1, 0.985] },
    { duration: MOTION.FAST, easing: 'ease', fill: 'forwards' },
  );
  // Due at 240 ms, 80 after the fade should end, in case its finish event doesn't come.
  const gone = setTimeout(() => ghost.remove(), MOTION.FAST + 80);
  fade.onfinish = () => {
    clearTimeout(gone);
    ghost.remove();
  };
}

/**
 * Makes a container's changes move: it grows and shrinks, its children slide to their new places, what comes
 * fades in and what goes fades out. Answers what ends it.
 */
export function smoothBox(container: HTMLElement, duration: number = MOTION.MOVE): () => void {
  if (prefersReducedMotion()) return () => {};

  const oldPosition = container.style.position;
  // Ghosts are placed absolutely, by coordinates inside the container's padding box, so the
  // container has to be positioned.
  if (getComputedStyle(container).position === 'static') container.style.position = 'relative';
  // `layoutOf` looks for this mark to tell which box a `data-flip` element belongs to, so it must
  // be set before the first measuring.
  container.dataset.smoothBox = '';

  let layout: Layout = layoutOf(container);
  let size = { width: container.offsetWidth, height: container.offsetHeight };
  let growing: Animation | null = null;
  let pressed: Layout = new Map();
  let pressEnd: ReturnType<typeof setTimeout> | undefined;
  const flashedAt = new WeakMap<Element, number>();

  function retake() {
    layout = layoutOf(container);
  }

  function endGrowth() {
    growing?.cancel();
    growing = null;
    delete container.dataset.smoothEasing;
  }

  function stepHeight() {
    if (document.hidden && !growing) {
      size.height = container.offsetHeight;
      return;
    }
    // Read before `endGrowth`: during a growth this is the height on screen, afterwards the
    // natural one. A box halted at 150 on its way from 100 to 200, whose content now needs 240,
    // goes on from 150 to 240.
    const start = growing ? container.offsetHeight : size.height;
    endGrowth();
    const natural = container.offsetHeight;
    size.height = natural;
    if (Math.abs(natural - start) < 2) return;
    container.dataset.smoothEasing = '';
    growing = container.animate(
      { height: [`${start}px`, `${natural}px`], overflow: ['clip', 'clip'] },
      { duration, easing: MOTION.EASE },
    );
    // The animation has to be ended first, so that size and places are measured at the natural
    // height.
    growing.onfinish = () => {
      endGrowth();
      size = { width: container.offsetWidth, height: container.offsetHeight };
      retake();
    };
  }

  function leave(removed: Element[], added: Element[]) {
    const fresh = added
      .map(element => boxOf(container, element))
      .filter(({ width, height }) => width > 1 && height > 1);
    const isGone = (element: Element) => removed.some(one => one.contains(element));
    // `layout` must still be the one from before the change here, as removed elements can no
    // longer be measured.
    const leaving = [...layout].filter(([element]) => isGone(element));
    // An element that nobody tracks still leaves from where it stood when it was pressed.
    const extra = removed
      .filter(element => !leaving.some(([one]) => one === element || one.contains(element)))
      .flatMap(element => (pressed.has(element) ? [[element, pressed.get(element)!] as const] : []))
      .slice(0, MOST_EXTRA_GHOSTS);
    for (const [element, box] of [...leaving, ...extra]) {
      const visible = box.width >= 2 && box.height >= 2;
      // No ghost is left where new content already stands. Boxes that merely touch don't overlap:
      // one ending at 40 leaves room for one that begins there.
      if (visible && !fresh.some(one => overlaps(one, box))) leaveGhost(container, element, box);
    }
  }

  function slide(next: Layout) {
    const folding = [...container.querySelectorAll('.ui-collapse')].some(isMoving);
    if (growing || folding) return;
    const slides: Promise<Animation>[] = [];
    for (const [element, { x, y }] of next) {
      const old = layout.get(element);
      if (!old || (Math.abs(old.x - x) <= 3 && Math.abs(old.y - y) <= 3) || isMoving(element)) continue;
      // An element that was at y 80 and now stands at 40 starts from '0px 40px', where it was, and
      // slides to '0 0'.
      const from = `${old.x - x}px ${old.y - y}px`;
      slides.push(element.animate({ translate: [from, '0 0'] }, { duration, easing: MOTION.EASE }).finished);
    }
    // A change on the way measured them between their places.
    if (slides.length) Promise.allSettled(slides).then(retake);
  }

  function enter(added: Element[]) {
    for (const element of added) {
      // What arrives inside another new element is carried by it, and would otherwise fade and
      // shift twice.
      const within = added.some(one => one !== element && one.contains(element));
      if (within || isMoving(element)) continue;
      element.animate(
        { opacity: [0, 1], translate: ['0 4px', '0 0'] },
        { duration: MOTION.MOVE, easing: MOTION.EASE },
      );
    }
  }

  function flash(reworded: Set<Element>, added: Element[]) {
    const now = performance.now();
    for (const element of reworded) {
      const last = flashedAt.get(element) ?? Number.NEGATIVE_INFINITY;
      // Skipped words don't renew the time, so an element that changes constantly still flashes
      // once every 4 seconds at most.
      if (now - last < FLASH_AGAIN_AFTER || added.some(one => one.contains(element))) continue;
      flashedAt.set(element, now);
      element.animate({ opacity: [0.3, 1] }, { duration: MOTION.FAST });
    }
  }

  const changes = new MutationObserver(records => {
    const change = readChanges(container, records);
    if (!change) return;
    if (document.hidden) return retake();
    if (!change.onlyOwnMotion) {
      // Measured before `enter` shifts the newcomers by 4 pixels, which would end up in their
      // boxes. `layout` is replaced only after `leave` and `slide` have read the old places.
      const next = layoutOf(container);
      leave(change.removed, change.added);
      slide(next);
      enter(change.added);
      flash(change.reworded, change.added);
      layout = next;
    } else retake();
    // Comes last because `slide` gives way to a running growth: started earlier, this one would
    // keep the children from sliding.
    stepHeight();
  });
  changes.observe(container, {
    subtree: true,
    childList: true,
    characterData: true,
    characterDataOldValue: true,
    attributeFilter: ['style', 'class', 'hidden', 'open'],
  });

  const sizes = new ResizeObserver(() => {
    if (growing) return;
    const { offsetWidth: width, offsetHeight: height } = container;
    // A new width can move the children without any mutation, and the next change would then slide
    // them from outdated places.
    if (Math.abs(width - size.width) > 1) retake();
    size = { width, height };
  });
  sizes.observe(container);

  // Remembers where everything inside stood at a press, for `leave` to place ghosts of elements
  // that `layout` doesn't track. The boxes are dropped after `PRESS_KEPT_MS`, counted from the
  // latest press that was measured.
  function notePress(event: Event) {
    if (event instanceof KeyboardEvent && event.key !== 'Enter' && event.key !== ' ') return;
    const inside = container.querySelectorAll('*');
    if (inside.length > MOST_PRESSED) return;
    const living = [...inside].filter(element => !isGhost(element) && !hasOwnMotion(element));
    pressed = new Map(living.map(element => [element, boxOf(container, element)]));
    clearTimeout(pressEnd);
    pressEnd = setTimeout(() => pressed.clear(), PRESS_KEPT_MS);
  }
  const unfolded = ({ target }: Event) => {
    if ((target as Element).matches('.ui-collapse')) retake();
  };
  const listeners = new AbortController();
  const { signal } = listeners;
  // Capturing lets the boxes be measured before handlers deeper inside can change anything or stop
  // the event.
  container.addEventListener('pointerdown', notePress, { capture: true, signal });
  container.addEventListener('keydown', notePress, { capture: true, signal });
  container.addEventListener('transitionend', unfolded, { signal });

  // Puts the inline position back as it was and takes away remaining ghosts, whose animations
  // would otherwise still be running in the container.
  return () => {
    changes.disconnect();
    sizes.disconnect();
    listeners.abort();
    clearTimeout(pressEnd);
    endGrowth();
    for (const ghost of container.querySelectorAll('[data-ghost]')) ghost.remove();
    delete container.dataset.smoothBox;
    container.style.position = oldPosition;
  };
}
