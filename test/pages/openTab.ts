import type { Page } from 'playwright-core';

/** Opens a page of the main window, once the window can hear of it. */
export async function openTab(page: Page, tab: string) {
  await page.getByRole('main').waitFor();
  await page.evaluate(detail => void window.dispatchEvent(new CustomEvent('sendaro:open-tab', { detail })), {
    tab,
  });
}

/** Opens every folded card, as somebody does who looks for a setting. */
export async function unfold(page: Page) {
  await page.locator('.sd-collapse-title').first().waitFor();
  const folded = page.locator('.sd-collapse-title[aria-expanded="false"]');
  while (await folded.count()) await folded.first().click();
}
