/*
 * Pins down the wheel's geometry with worked numbers: where a spin ends, how labels are cut or
 * shrunk, which way they run, and when a slice goes without one.
 */
import { expect, test } from 'vitest';
import { endAngle, fitAcross, fitLabel, hasRoomFor, slicesOf } from './geometry.ts';

const entries = (...labels: string[]) => labels.map(label => ({ label, weight: 1, color: '' }));

test('the wheel turns on from where it stands, and rests with the winner at the top', () => {
  // Two halves: "b" runs from 180 to 360 with its middle at 270. It takes 90 more to reach the
  // top, after five turns of 360: 1800 + 90 = 1890.
  const two = slicesOf(entries('a', 'b'));
  expect(endAngle(0, two, 1)).toBe(1890);
  // Again the same winner: five whole turns.
  expect(endAngle(1890, two, 1)).toBe(1890 + 1800);
  expect(endAngle(1890, two, 0)).toBe(1890 + 1800 + 180);
  // An index past the end lands here like the last slice.
  expect(endAngle(0, two, 7)).toBe(1890);
  const weighted = slicesOf([
    { label: 'rare', weight: 0, color: '' },
    { label: 'usual', weight: 3, color: '#123456' },
  ]);
  // Weight 0 is drawn as if it were 1: 1 of 4 parts is 90 degrees.
  expect(weighted.map(({ end, color }) => [end, color])).toEqual([
    [90, '#8b5cf6'],
    [360, '#123456'],
  ]);
});

test('a long label is cut, or written smaller first', () => {
  expect(fitLabel('Play with the viewers', 15, 100, false)).toEqual({ text: 'Play wi…', size: 15 });
  // Shrinking stops as soon as the label fits, at 12; the longer one below reaches 9 and is still
  // cut.
  expect(fitLabel('Ten letter', 15, 100, true)).toEqual({ text: 'Ten letter', size: 12 });
  expect(fitLabel('Play with the viewers', 15, 100, true)).toEqual({ text: 'Play with th…', size: 9 });
  // As wide as they are high, these would reach over the rim.
  expect(fitLabel('視聴者と遊ぶ', 15, 100, false)).toEqual({ text: '視聴者と…', size: 15 });
});

test('labels turn along the radius before they would lie on their neighbours', () => {
  const across = (...labels: string[]) => {
    const slices = slicesOf(entries(...labels));
    return fitAcross(
      slices,
      labels.map(label => fitLabel(label, 15, 236, false)),
      236,
    );
  };
  expect(across('Push-ups', 'Sing a song', 'Free sub')).toBe(true);
  expect(across(...Array.from({ length: 12 }, () => 'Sing a song'))).toBe(false);
});

test('a slice that is thinner than letters has none', () => {
  const labelled = (weights: number[]) =>
    slicesOf(weights.map(weight => ({ label: 'Prize', weight, color: '' })))
      .map(slice => hasRoomFor({ text: 'Prize', size: 15 }, slice, 236))
      .filter(Boolean).length;
  // At the rim, 64 equal slices are about 23 wide each, room enough for letters of 15. One part of
  // 2001 is less than 1 wide.
  expect(labelled(Array.from({ length: 64 }, () => 1))).toBe(64);
  expect(labelled([1000, 1, 1000])).toBe(2);
});
