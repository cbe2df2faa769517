/*
 * Fills the early-support buffer past its limit of 1000 to see which events it gives up.
 */
import { expect, test } from 'vitest';
import { event } from '../../test/hub.ts';
import { normalize } from '../platforms/index.ts';
import { createEarlySupport } from './earlySupport.ts';

test('a storm of likes pushes out no tip', () => {
  const early = createEarlySupport(() => false);
  const note = (type: string) => early.note(normalize(event(type, { platform: 'tiktok' })));
  note('tip');
  // Of 1201 events, each one past 1000 drops the oldest like, which leaves 1 + 999.
  for (let like = 0; like < 1200; like++) note('like');
  expect(early.since(0).map(({ type }) => type)).toEqual(['tip', ...Array(999).fill('like')]);
});
