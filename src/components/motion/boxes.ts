/** Where something stands inside the padding of its smooth box. */
export interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}
export type Layout = Map<Element, Box>;

/** Ghosts are on their way out, and some elements bring a motion of their own: both are left alone. */
export const isGhost = (node: Node) => node instanceof Element && node.closest('[data-ghost]') !== null;
export const hasOwnMotion = (node: Node) =>
  (node instanceof Element ? node : node.parentElement)?.closest('[data-own-motion]') != null;

export function boxOf(container: HTMLElement, element: Element): Box {
  const outer = container.getBoundingClientRect();
  const { x, y, width, height } = element.getBoundingClientRect();
  return {
    x: x - outer.x - container.clientLeft + container.scrollLeft,
    y: y - outer.y - container.clientTop + container.scrollTop,
    width,
    height,
  };
}

/** The direct children, and whatever deeper inside asks to move by itself with `data-flip`. */
export function layoutOf(container: HTMLElement): Layout {
  const marked = [...container.querySelectorAll('[data-flip]')].filter(
    element => !hasOwnMotion(element) && element.parentElement?.closest('[data-smooth-box]') === container,
  );
  const tracked = new Set([...container.children, ...marked]);
  return new Map(
    [...tracked].filter(element => !isGhost(element)).map(element => [element, boxOf(container, element)]),
  );
}

export const overlaps = (a: Box, b: Box) =>
  a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height;

export const isMoving = (element: Element) =>
  element.getAnimations().some(animation => animation.playState === 'running');
