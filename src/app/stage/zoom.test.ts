/*
 * Checks both fits on a phone-sized and a desktop-sized stage, with cases limited by width and by
 * height.
 */
import { expect, test } from 'vitest';
import { fitChat, fitOverlay } from './zoom.ts';

const phone = { width: 390, height: 270 };
const desktop = { width: 900, height: 740 };

test('an overlay is drawn as large as it can be seen whole', () => {
  const alert = { width: 600, height: 360 };
  expect(fitOverlay(alert, desktop)).toBe(1);
  expect(fitOverlay(alert, phone)).toBe(0.6);
  expect(fitOverlay({ width: 600, height: 1 }, phone)).toBe(0.65);
});

test('chat is seen whole where there is room, and a phone shows its newest lines', () => {
  const chat = { width: 480, height: 1320 };
  expect(fitChat(chat, desktop)).toBe(0.5);
  // A height of 270 is under 320, so width decides: (390 - 48) / 480 = 0.7125, rounded to 0.71.
  expect(fitChat(chat, phone)).toBe(0.71);
});
