import type { Page } from 'playwright-core';

// What a streamer does on a page of settings, by the names that stand there.

/** One change of one option. */
export interface Change {
  option: string;
  act: (page: Page) => Promise<unknown>;
  /** Only new lines show it. */
  isForNewLines?: true;
}

const exact = (name: string) => ({ name, exact: true });

export const number = (option: string, value: number): Change => ({
  option,
  act: page => page.getByRole('spinbutton', exact(option)).fill(String(value)),
});
export const flip = (option: string): Change => ({
  option,
  act: page => page.getByRole('switch', exact(option)).click(),
});
export const color = (option: string, value: string): Change => ({
  option,
  act: page => page.getByRole('textbox', exact(option)).fill(value),
});
export const choose = (option: string, value: string): Change => ({
  option,
  act: page => page.getByRole('radiogroup', exact(option)).getByRole('radio', exact(value)).click(),
});
export const press = (option: string): Change => ({
  option,
  act: page => page.getByRole('button', exact(option)).click(),
});
export const uncheck = (option: string): Change => ({
  option,
  act: page => page.getByRole('checkbox', exact(option)).uncheck(),
});
export const pick = (option: string, value: string): Change => ({
  option,
  async act(page) {
    await page.getByRole('combobox', exact(option)).click();
    await page.getByRole('option', exact(value)).click();
  },
});
/** Types on the keyboard into a box that may hold something. */
export const type = (option: string, value: string): Change => ({
  option,
  act: page => page.getByRole('textbox', exact(option)).pressSequentially(value),
});
/** Types into a box and presses Enter. */
export const add = (option: string, value: string): Change => ({
  option,
  async act(page) {
    const box = page.getByLabel(option, { exact: true }).and(page.locator('input'));
    await box.fill(value);
    await box.press('Enter');
  },
});
export const onNewLines = (change: Change): Change => ({ ...change, isForNewLines: true });
