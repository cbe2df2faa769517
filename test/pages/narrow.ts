import type { Page } from 'playwright-core';

/** A chat box in OBS. Every overlay can be read in it, with a long name and a big amount. */
export const NARROW = { width: 400, height: 700 };

/** Names of so many letters fit anywhere; longer ones may end in "…". */
const SHORT_NAME = 12;

/** Amounts and short names of an overlay that viewers don't see whole. */
export const cutTexts = (page: Page) =>
  page.evaluate(shortName => {
    const isCut = (text: Element) => {
      const range = document.createRange();
      range.selectNodeContents(text);
      const { left, right } = range.getBoundingClientRect();
      for (let box: Element | null = text; box; box = box.parentElement) {
        const edge = box.getBoundingClientRect();
        const clips = getComputedStyle(box).overflowX !== 'visible';
        if (clips && (left < edge.left - 1 || right > edge.right + 1)) return true;
      }
      return false;
    };
    return [...document.querySelectorAll('.amount, .viewer-name')]
      .filter(text => text.matches('.amount') || text.textContent!.length <= shortName)
      .filter(isCut)
      .map(text => text.textContent);
  }, SHORT_NAME);
