import { t } from '../../i18n/index.ts';
import { tell } from '../../services/pageEvents.ts';
import { unfoldCard } from '../controls/index.ts';
import { prefersReducedMotion } from '../motion/index.ts';
import { giveFocus } from '../widgets/goThere.ts';

const FIRST_MS = 100;
const RETRY_MS = 150;
const TRIES = 15;
const FLASH_MS = 2000;

const NAMED = 'h1, h2, h3, h4, label, b, span, div, button';

function find(root: ParentNode, texts: readonly string[]) {
  const isIt = (element: Element) =>
    element.childElementCount <= 2 && texts.includes(element.textContent.trim().toLowerCase());
  return [...root.querySelectorAll<HTMLElement>(NAMED)].find(isIt);
}

/** A button above the page, by a name that stays while its words change. */
const findInBar = (texts: readonly string[]) =>
  [...document.querySelectorAll<HTMLElement>('.app-bar [data-found-as]')].find(({ dataset }) =>
    texts.includes(String(dataset.foundAs).toLowerCase()),
  );

const FOLD = 'button[aria-expanded="false"]:not([aria-haspopup])';

/** What stands folded under this name. */
function open(hit: Element) {
  const fold = hit.closest<HTMLElement>(FOLD) ?? hit.querySelector<HTMLElement>(FOLD);
  fold?.click();
}

/** Scrolls to a heading or label of the page that is just opening, and lets its card light up. */
function reveal(text: string, onFound: (hit: HTMLElement) => void) {
  const texts = [text, t(text)].map(one => one.trim().toLowerCase());
  let tries = 0;

  function look() {
    tries += 1;
    const page = document.querySelector('main');
    const hit = (page && find(page, texts)) ?? findInBar(texts);
    const card = hit?.closest<HTMLElement>('.ui-card');
    const folded = unfoldCard(card);
    if (!hit || (folded && !folded.contains(hit))) {
      // The page may still be loading, or the card unfolding.
      tell('sendaro:look-inside');
      if (tries < TRIES) setTimeout(look, RETRY_MS);
      return;
    }
    if (!folded) open(hit);
    hit.scrollIntoView({ behavior: prefersReducedMotion() ? 'instant' : 'smooth', block: 'center' });
    onFound(hit);
    const lit = card ?? hit;
    lit.dataset.found = '';
    setTimeout(() => delete lit.dataset.found, FLASH_MS);
  }
  setTimeout(look, FIRST_MS);
}

const boxOf = (label: HTMLElement) => label.closest('.sd-field')?.querySelector('input') ?? label;

/**
 * Shows what somebody looks for. The texts are in English, the page in the streamer's language. `box`: the label of what
 * they come to fill in there.
 */
export const revealSearchHit = (text: string, box = '') =>
  reveal(text, hit => (box ? reveal(box, label => giveFocus(boxOf(label))) : giveFocus(hit)));
