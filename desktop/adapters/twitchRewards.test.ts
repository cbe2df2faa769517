/*
 * Pins how loose settings become the fields of a Twitch reward. A new reward gets defaults for
 * what is missing, whereas a change must hold nothing that wasn't sent. Colours are tested on
 * their own because both paths use the same normalizer.
 */
import { expect, test } from 'vitest';
import { newReward, normalizeHex, rewardChange } from './twitchRewards.ts';

test('a new reward has all that Twitch wants, in the only form that it takes', () => {
  expect(newReward({})).toEqual({
    title: 'Untitled reward',
    cost: 100,
    prompt: '',
    is_user_input_required: false,
    should_redemptions_skip_request_queue: false,
    is_enabled: true,
  });
  // The leading space shows that trimming comes before the cut: all 45 places are left for the
  // letters.
  const sent = { title: ` ${'t'.repeat(60)}`, cost: 2_000_000, prompt: 'p'.repeat(300), maxPerStream: 2.7 };
  expect(newReward({ ...sent, backgroundColor: '#abc' })).toMatchObject({
    title: 't'.repeat(45),
    cost: 1_000_000,
    prompt: 'p'.repeat(200),
    background_color: '#AABBCC',
    is_max_per_stream_enabled: true,
    max_per_stream: 2,
  });
  // -5 is a number and is raised to the minimum of 1; "abc" isn't one, so the default of 100 steps
  // in.
  expect([newReward({ cost: -5 }).cost, newReward({ cost: 'abc' }).cost]).toEqual([1, 100]);
  expect(newReward({ title: '   ' }).title).toBe('');
});

test('a change holds only what was sent', () => {
  const cases: [sent: object, change: object][] = [
    [{}, {}],
    [
      { title: ' Hydrate ', cost: 'abc' },
      { title: 'Hydrate', cost: 1 },
    ],
    [
      { isPaused: 1, skipQueue: 0 },
      { is_paused: true, should_redemptions_skip_request_queue: false },
    ],
    [{ globalCooldownSec: 0 }, { is_global_cooldown_enabled: false, global_cooldown_seconds: 1 }],
    [{ maxPerStream: '', maxPerUserPerStream: null, globalCooldownSec: -1, backgroundColor: 'red' }, {}],
  ];
  for (const [sent, change] of cases) expect(rewardChange(sent), JSON.stringify(sent)).toEqual(change);
});

test('knows a colour in every way of writing it', () => {
  // Three digits are doubled, and eight lose their last two, the transparency.
  const colors = ['0a3', ' #0A3F5C ', '#0a3f5cff', 'red', '#12345', '', null];
  expect(colors.map(normalizeHex)).toEqual(['#00AA33', '#0A3F5C', '#0A3F5C', null, null, null, null]);
});
