/*
 * Pins down what is derived from an action: its one-line summary, the platform and user of a test,
 * the indentation of steps and the tokens on offer. Most cases pass raw objects through
 * `readActions` first, so the helpers get what it returns; `indents` is given plain steps
 * directly.
 */
import { expect, test } from 'vitest';
import { readActions } from './actions.ts';
import { actionSummary, indents, testPlatform, testUser } from './sentences.ts';
import { availableTokens } from './tokens.ts';

/**
 * Spreading undefined adds nothing, so without a platform the key is absent rather than undefined.
 */
const trigger = (type: string, platform?: string) => ({ type, params: { ...(platform && { platform }) } });
const action = (triggers: object[], steps: string[] = []) =>
  readActions([{ triggers, events: steps.map(type => ({ type })) }])[0]!;

test('an action is told in one line', () => {
  expect(actionSummary(action([]))).toBe('When No trigger → no events');
  const long = action(
    [trigger('twitch_raid'), trigger('newer')],
    ['obs_scene', 'send_chat', 'newer', 'delay', 'stop'],
  );
  // Three of the five steps are named and 5 - 3 = 2 are counted. The unknown type "newer" stands
  // for itself, as trigger and as step.
  expect(actionSummary(long)).toBe('When Raid / newer → Set scene, Send message, newer, +2 more');
  const triggers = [
    { type: 'chat_command', params: { command: 'lurk' } },
    { type: 'twitch_cheer', params: { minBits: 500 } },
    { type: 'twitch_redeem', params: { rewardTitle: 'Hydrate' } },
    { type: 'timer', params: { intervalSec: 60 } },
    { type: 'goal_complete', params: { goalId: 'g1' } },
  ];
  // The pattern is open at its end, so what follows "Completed" is not checked.
  expect(actionSummary(action(triggers))).toMatch(
    /^When Command !lurk \/ Cheer \(500 bits or more\) \/ Channel point redeem "Hydrate" \/ every 60 seconds \/ Completed /,
  );
});

test.each([
  [[trigger('timer')], 'manual'],
  [[trigger('chat_command', 'any')], 'youtube'],
  [[trigger('chat_command', 'Kick'), trigger('twitch_sub')], 'kick'],
  [[trigger('chat_command', 'any'), trigger('tiktok_like')], 'tiktok'],
])('a test of %j comes from %s', (triggers, platform) => {
  // YouTube wins over TikTok in the second case although it is connected second: the order of the
  // chats in `testPlatform` decides, not the order of this list.
  expect(testPlatform(action(triggers).triggers, ['tiktok', 'youtube'])).toBe(platform);
});

test('a test is by somebody whom the trigger lets through, and by nobody where it waits for no viewer', () => {
  const user = (...triggers: object[]) => testUser(action(triggers).triggers);
  const chat = trigger('chat_command');
  // No trigger, no named user and "Any" in whatever case all lead to the default test user.
  expect([user(), user(chat), user({ ...chat, user: 'Any' })]).toEqual(Array(3).fill('TestUser'));
  // The name is the part before the comma, trimmed and without its @. In the second case the timer
  // comes first and decides, so the chat command after it does not count.
  expect([user({ ...chat, user: ' @ann, bob' }), user(trigger('timer'), chat)]).toEqual(['ann', '']);
});

test('steps inside loops and conditions stand further in', () => {
  const steps = [
    { id: '1', type: 'if', elseJumpToId: '4' },
    { id: '2', type: 'loop_n', untilId: '4' },
    { id: '3', type: 'delay' },
    { id: '4', type: 'loop_n', untilId: '1' },
    { id: '5', type: 'loop_n', untilId: '__end__' },
    { id: '6', type: 'delay' },
  ];
  // Step 1 reaches to step 4 and moves 2 and 3 in; step 2 moves 3 in once more. Step 4 points
  // backwards and moves nothing, while step 5 runs to the end and takes in step 6.
  expect(indents(steps)).toEqual([0, 1, 2, 0, 0, 1]);
});

test('texts are offered what the triggers can fill in', () => {
  const offered = (...triggers: object[]) => availableTokens(action(triggers).triggers).map(({ tok }) => tok);
  expect(offered(trigger('twitch_sub'))).toEqual(expect.arrayContaining(['user', 'value']));
  expect(offered(trigger('kick_follow'))).toContain('user');
  expect(offered(trigger('timer'))).not.toContain('user');
  const kick = offered(trigger('chat_command', 'kick'));
  expect(kick).toEqual(expect.arrayContaining(['user', 'args', 'var.']));
  // The same token is expected below once the platform is "any", so it depends on the platform and
  // not on chat as such.
  expect(kick).not.toContain('isVip');
  expect(offered(trigger('chat_contains', 'any'))).toEqual(expect.arrayContaining(['isVip', 'uniqueId']));
  expect(offered()).toContain('user');
});
