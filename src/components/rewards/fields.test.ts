/*
 * Checks the way of a reward through the form: from Twitch's shape to a draft, from two drafts to
 * the changes worth sending, and from typed text to numbers.
 */
import { expect, test } from 'vitest';
import { changedReward, draftOf, NEW_REWARD, typedCost, typedLimit } from './fields.ts';

test('a reward of Twitch is edited as it is, without the numbers of limits that are off', () => {
  // The limit per user is off but still has its 3, which must come out blank. The cooldown is
  // missing altogether and comes out blank too.
  const reward = {
    id: 'r',
    title: 'Hydrate',
    cost: 250,
    prompt: 'Drink!',
    background_color: '#00C7AC',
    is_user_input_required: true,
    should_redemptions_skip_request_queue: true,
    is_enabled: false,
    is_paused: true,
    max_per_stream_setting: { is_enabled: true, max_per_stream: 5 },
    max_per_user_per_stream_setting: { is_enabled: false, max_per_user_per_stream: 3 },
  };
  expect(draftOf(reward)).toEqual({
    title: 'Hydrate',
    cost: 250,
    prompt: 'Drink!',
    backgroundColor: '#00C7AC',
    requireInput: true,
    skipQueue: true,
    maxPerStream: 5,
    maxPerUserPerStream: '',
    globalCooldownSec: '',
    isEnabled: false,
    isPaused: true,
  });
  // A cost of 0 falls back to 100, and a missing is_enabled counts as on.
  expect(draftOf({ id: 'r', title: '', cost: 0 })).toEqual(NEW_REWARD);
});

test('of a reward that exists only what was changed is sent', () => {
  const before = { ...NEW_REWARD, title: 'Hydrate', maxPerStream: 5, maxPerUserPerStream: 3 };
  // The emptied limit is sent as 0. The limit of 3 was not touched, so it is left out.
  expect(changedReward(before, { ...before, title: 'Drink', maxPerStream: '' })).toEqual({
    title: 'Drink',
    maxPerStream: 0,
  });
  expect(changedReward(before, before)).toEqual({});
});

test('typed numbers are brought to what Twitch takes, and a blank limit stays blank', () => {
  expect(['', '0', '-5', '12.9', '2000000'].map(typedCost)).toEqual([1, 1, 1, 12, 1_000_000]);
  expect(['', '0', 'x', '7'].map(typedLimit)).toEqual(['', 0, 0, 7]);
});
