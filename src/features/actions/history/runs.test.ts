/*
 * Pins down how stored runs are put into words: which outcome a run has, how the text of a step is
 * told, which keys runs keep and what their trigger is called. Each test builds small runs or
 * lines and compares the results of the helpers in runs.ts with exact values. The expected texts
 * are the English ones, so a change of wording has to be made here too.
 */
import { expect, test } from 'vitest';
import type { ActionRun } from '#shared/contract/actions.ts';
import { keyedRuns, lineText, OUTCOMES, outcomeOf, sourceLabel } from './runs.ts';

/**
 * The given fields come last and win over the defaults. Two runs made with no fields share both
 * moment and action id, which is just what the key test needs.
 */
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

// toBe asks for the very same object, and ActionRow relies on that when it compares an outcome
// with OUTCOMES.failed. The word "error" in a text counts for nothing, and aborted goes before a
// failed step.
test('a run failed where a step says so, whatever its words are', () => {
  const line = { at: 1, type: 'log', text: 'error: not connected' };
  expect(outcomeOf(run({ steps: [line] }))).toBe(OUTCOMES.fine);
  expect(outcomeOf(run({ steps: [line, { ...line, outcome: 'failed' }] }))).toBe(OUTCOMES.failed);
  expect(outcomeOf(run({ steps: [{ ...line, outcome: 'failed' }], aborted: true }))).toBe(OUTCOMES.aborted);
});

// Each row holds the outcome, the stored text and what is shown. The last row has no outcome, so
// its text comes back untouched although it starts like an error. The row about Ann has one, yet
// matches no known error and stays as it is.
test.each([
  [
    'failed',
    'obs error: OBS not connected',
    "OBS isn't connected. Connect it under Services on the Actions page.",
  ],
  ['failed', 'obs error: OBS error code 501', "That isn't running in OBS. Start it there first."],
  ['failed', 'send_chat[twitch] failed: Twitch: no', 'Twitch: no'],
  ['failed', 'wheel error: wheel is already spinning', 'The wheel is still spinning.'],
  ['failed', 'set title on kick failed: too long', 'too long'],
  [
    'failed',
    'obs stream stop not done: OBS not connected',
    "OBS isn't connected. Connect it under Services on the Actions page.",
  ],
  ['failed', 'speak: skipped (Speaker.bot is away)', 'Speaker.bot is away'],
  [
    'failed',
    'speak: skipped (speakerbot not connected)',
    "Speaker.bot isn't connected. Set it up in TTS, Engine.",
  ],
  [
    'failed',
    'shoutout error: empty login',
    'This step has nobody to act on: no viewer started the action, or no name was given.',
  ],
  [
    'failed',
    'goal_adjust: goal "error: x" not found',
    'There is no such goal any more. Open the step and pick one.',
  ],
  [
    'failed',
    'timer_control: timer "" not found',
    'Something is left empty in this step. Open it and fill that in.',
  ],
  [
    'failed',
    'obs error: Your request must contain at least one of the following fields: `sceneName` with optional `canvasUuid`.',
    'Something is left empty in this step. Open it and fill that in.',
  ],
  [
    'skipped',
    'speak[native]: ok=false reason="no aliases configured"',
    'No voice is set up yet. Add one in TTS, Voices.',
  ],
  [
    'skipped',
    'shoutout error: You need to be live to shout someone out.',
    'You need to be live to shout someone out.',
  ],
  [
    'skipped',
    'timeout: skipped (Ann was made up for a test)',
    'timeout: skipped (Ann was made up for a test)',
  ],
  [undefined, 'obs error: only a word', 'obs error: only a word'],
] as const)('of a step that %s, "%s" is told as "%s"', (outcome, text, told) => {
  expect(lineText({ outcome, text })).toBe(told);
});

test('a run keeps its name when newer ones come, also beside one of the same moment', () => {
  const names = (runs: ActionRun[]) => keyedRuns(runs).map(([key]) => key);
  // The list runs from new to old, so the older twin is the last of the two.
  const [second, first] = names([run({}), run({})]);
  expect(first).not.toBe(second);
  // A newer run and a third twin are put in front, and slice(2) leaves the two old ones. Their
  // keys hold because keyedRuns counts twins from the oldest on; counted from the front, the third
  // twin would take a key that was already given.
  expect(names([run({ at: 2 }), run({}), run({}), run({})]).slice(2)).toEqual([second, first]);
});

// A reason in brackets is split off, the rest is named by itself, and the two are joined again. A
// trigger that nobody knows, like "newer", is shown as it is stored.
test('what set an action off has the name that its editor gives it', () => {
  expect(
    ['manual', 'twitch_follow', 'run_action', 'newer', 'twitch_follow (cooldown)', 'timer (queue full)'].map(
      triggerSource => sourceLabel({ triggerSource }),
    ),
  ).toEqual([
    'test',
    'Twitch: Follow',
    'Run: Another action',
    'newer',
    'Twitch: Follow (cooldown)',
    'Timer: every N seconds (queue full)',
  ]);
  // The command has to survive that split as well, or the second label would lose its "!lamp".
  const called = (triggerSource: string) => sourceLabel({ triggerSource, command: 'lamp' });
  expect([called('chat_command'), called('chat_command (cooldown)')]).toEqual([
    'Command !lamp',
    'Command !lamp (cooldown)',
  ]);
});
