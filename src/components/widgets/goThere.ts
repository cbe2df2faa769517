import { pause } from '../../services/pause.ts';
import { prefersReducedMotion } from '../motion/index.ts';

const RETRY_MS = 50;
const RETRIES = 20;

/** Where a screen reader goes on reading, and Tab goes on from. */
export function giveFocus(element: Element | null) {
  if (!(element instanceof HTMLElement)) return;
  if (element.tabIndex < 0) element.tabIndex = -1;
  element.focus({ preventScroll: true });
}

export async function scrollToAnchor(id: string, instant = false) {
  let element = document.getElementById(id);
  for (let tries = 0; !element && tries < RETRIES; tries++) {
    await pause(RETRY_MS);
    element = document.getElementById(id);
  }
  if (!element) return;
  if (instant || prefersReducedMotion()) {
    element.scrollIntoView({ behavior: 'instant' });
  } else {
    // From far away only the last part is a ride.
    const ride = window.innerHeight * 0.6;
    const { top } = element.getBoundingClientRect();
    if (Math.abs(top) > 1.5 * ride) {
      window.scrollBy({ top: top - Math.sign(top) * ride, behavior: 'instant' });
    }
    element.scrollIntoView({ behavior: 'smooth' });
  }
  giveFocus(element);
}
