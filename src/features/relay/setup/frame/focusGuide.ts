import { prefersReducedMotion } from '../../../../components/motion/index.ts';

/** The next screen has been drawn by then. */
const DRAWN_MS = 80;

/** After a change of step: the guide's top comes into view, and the keyboard goes on from there. */
export function focusGuide(id = 'setup') {
  setTimeout(() => {
    const guide = document.getElementById(id);
    if (!guide) return;
    if (guide.getBoundingClientRect().top < 0) {
      guide.scrollIntoView({ block: 'start', behavior: prefersReducedMotion() ? 'instant' : 'smooth' });
    }
    if (guide.contains(document.activeElement)) return;
    if (guide.tabIndex < 0) guide.tabIndex = -1;
    guide.focus({ preventScroll: true });
  }, DRAWN_MS);
}
