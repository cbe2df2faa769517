import { expect, test } from 'vitest';
import type { ActionRun } from '#shared/contract/actions.ts';
import { failureText, keyed, OUTCOMES, outcomeOf, sourceLabel } from './runs.ts';

const run = (fields: Partial<ActionRun>): ActionRun => ({
  at: 1,
  actionId: 'a',
  actionName: 'A',
  triggerSource: 'manual',
  user: null,
  platform: null,
  durationMs: 0,
  steps: [],
  aborted: false,
  ...fields,
});

test('a run failed where a step says so, whatever its words are', () => {
  const line = { at: 1, type: 'log', text: 'error: not connected' };
  expect(outcomeOf(run({ steps: [line] }))).toBe(OUTCOMES.fine);
  expect(outcomeOf(run({ steps: [line, { ...line, outcome: 'failed' }] }))).toBe(OUTCOMES.failed);
  expect(outcomeOf(run({ steps: [{ ...line, outcome: 'failed' }], aborted: true }))).toBe(OUTCOMES.aborted);
});

test.each([
  ['obs error: OBS not connected', 'OBS not connected'],
  ['send_chat[twitch] failed: Twitch: no', 'Twitch: no'],
  ['set title on kick failed: too long', 'too long'],
  ['EXCEPTION x is not a function', 'x is not a function'],
  ['goal_adjust: goal "error: x" not found', 'goal_adjust: goal "error: x" not found'],
])('"%s" tells the reason "%s"', (text, reason) => {
  expect(failureText({ text })).toBe(reason);
});

test('a run keeps its name when newer ones come, also beside one of the same moment', () => {
  const names = (runs: ActionRun[]) => keyed(runs).map(([key]) => key);
  const [second, first] = names([run({}), run({})]);
  expect(first).not.toBe(second);
  expect(names([run({ at: 2 }), run({}), run({}), run({})]).slice(2)).toEqual([second, first]);
});

test('what set an action off has the name that its editor gives it', () => {
  expect(
    ['manual', 'twitch_follow', 'run_action', 'newer', 'twitch_follow (cooldown)', 'timer (queue full)'].map(
      sourceLabel,
    ),
  ).toEqual([
    'test',
    'Twitch: Follow',
    'Run: Another action',
    'newer',
    'Twitch: Follow (cooldown)',
    'Timer: every N seconds (queue full)',
  ]);
});
