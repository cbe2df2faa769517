/*
 * Checks how a key press becomes the text of a shortcut, and how such a text is split up again for
 * display. Made-up presses go through hotkeyOf, and the table hands the expected text on to
 * isBareKey as well.
 */
import { expect, test } from 'vitest';
import { isBareKey } from '#shared/actions/hotkeys.ts';
import { hotkeyOf, hotkeyParts } from './hotkeys.ts';

const press = (code: string, ...held: ('ctrl' | 'alt' | 'shift' | 'meta')[]) => ({
  code,
  ctrlKey: held.includes('ctrl'),
  altKey: held.includes('alt'),
  shiftKey: held.includes('shift'),
  metaKey: held.includes('meta'),
});

test.each([
  [press('KeyA', 'shift'), 'Shift+A', false],
  [press('KeyK', 'meta', 'ctrl'), 'Ctrl+Super+K', false],
  [press('Minus', 'alt'), 'Alt+-', false],
  [press('KeyA'), 'A', true],
  [press('F13'), 'F13', false],
  [press('Numpad7'), 'num7', false],
  [press('ShiftLeft', 'shift'), '', true],
])('%j is %s', (pressed, hotkey, isBare) => {
  expect(hotkeyOf(pressed)).toBe(hotkey);
  // A lone Shift gives an empty text, and that counts as bare too.
  expect(isBareKey(hotkey)).toBe(isBare);
});

test('a letter is the one on the key, where the keyboard has Latin ones', () => {
  const layout = new Map([
    ['KeyY', 'z'],
    ['KeyF', 'а'],
  ]);
  // KeyY prints z here, so the layout wins. The Cyrillic letter on KeyF is outside a to z, so the
  // F of the code stays.
  expect(hotkeyOf(press('KeyY', 'ctrl'), layout)).toBe('Ctrl+Z');
  expect(hotkeyOf(press('KeyF', 'ctrl'), layout)).toBe('Ctrl+F');
});

test('keys are shown as they are called on a keyboard', () => {
  expect(hotkeyParts('CommandOrControl+ Shift+1')).toEqual(['Ctrl', 'Shift', '1']);
});
