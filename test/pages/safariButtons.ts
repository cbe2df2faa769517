import type { Page } from 'playwright-core';

/** From now on a button takes no focus when it is clicked, and whatever had it is left, as in Safari. */
export const clickLikeSafari = (page: Page) =>
  page.evaluate(() => {
    const press = (event: MouseEvent) => {
      const { target } = event;
      if (!event.isTrusted || !(target instanceof Element && target.closest('button'))) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      const isLeft = target.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true }));
      if (isLeft) (document.activeElement as HTMLElement).blur();
    };
    window.addEventListener('mousedown', press, true);
  });
