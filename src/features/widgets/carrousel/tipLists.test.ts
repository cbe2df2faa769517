/*
 * Checks that the parallel lists of tips stay in step, so that one index means the same tip in all
 * of them. Three tips are switched off, swapped, removed and added to, each step working on the
 * result of the one before.
 */
import { expect, test } from 'vitest';
import { type CarrouselOverlay, carrouselOverlay } from '#shared/settings/carrousel.ts';
import { changeTip, swapTips, tipLists, withoutTip, withTip } from './tipLists.ts';
import { ALWAYS, ruleForTip } from './tips.ts';

test('what belongs to a tip stays with it, also the condition that an older version saved', () => {
  const config: CarrouselOverlay = {
    ...carrouselOverlay.defaults,
    tips: ['a', 'b', 'c'],
    tipImages: ['', 'b.png'],
    tipConditions: ['always', 'tts-on', 'platform-live'],
    tipConditionArgs: ['', '', 'kick'],
  };
  const live = { type: 'platform-live', arg: 'kick' };
  // tipLists comes first: it fills the short lists up to three entries and makes rules of the old
  // conditions.
  const off = changeTip(tipLists(config), 'tipRules', 1, { ...ruleForTip(config, 1), enabled: false });
  expect(off.tipRules.map(rule => [rule?.enabled, rule?.terms[0]])).toEqual([
    [true, ALWAYS.terms[0]],
    [false, { type: 'tts-on', arg: '' }],
    [true, live],
  ]);
  const moved = swapTips(off, 1);
  expect([moved.tips, moved.tipImages]).toEqual([
    ['a', 'c', 'b'],
    ['', '', 'b.png'],
  ]);
  expect(moved.tipRules[1]!.terms).toEqual([live]);
  // Without 'a', 'c' becomes the first and brings 'kick' along; the new tip goes last.
  const left = withTip(withoutTip(moved, 0));
  expect([left.tips, left.tipConditionArgs]).toEqual([
    ['c', 'b', ''],
    ['kick', '', ''],
  ]);
});
