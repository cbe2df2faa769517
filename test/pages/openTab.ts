import type { Page } from 'playwright-core';

/** Opens a page of the main window, once the window can hear of it. */
export async function openTab(page: Page, tab: string) {
  await page.getByRole('main').waitFor();
  await page.evaluate(detail => void window.dispatchEvent(new CustomEvent('sendaro:open-tab', { detail })), {
    tab,
  });
}
