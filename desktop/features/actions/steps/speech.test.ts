/*
 * Checks which texts the speak step marks as paid, its way of asking to be heard however much chat
 * waits. A fake speech service notes the mark of each text that reaches it. The first test calls
 * the step directly, and the second runs a chain of actions in a whole app.
 */
import { expect, test } from 'vitest';
import { startActions } from '../../../../test/actions.ts';
import type { Speech } from '../../speech/index.ts';
import { newRun } from '../runner.ts';
import { createSpeechSteps } from './speech.ts';
import { createCall } from './step.ts';

/** `asked`: of each text, whether it is heard however much waits. */
const stepsFor = (asked: boolean[]) =>
  createSpeechSteps({
    speak({ isPaid = false }) {
      asked.push(isPaid);
      return { ok: true, id: '1', src: '', alias: 'Ann' };
    },
    blockedName: () => '',
    aloud: text => text,
    withSayable: text => text,
    withName: ({ text }) => text,
    engineFor: () => 'native',
    speakOutside: () => ({ ok: false }),
  } satisfies Speech['forActions']);

test.each([
  ['goal_complete', {}, true],
  ['alert', {}, true],
  ['twitch_redeem', { eventClass: 'reward' }, true],
  ['chat_command', {}, false],
  // A goal of likes moves with each of them.
  ['goal_progress', {}, false],
])('is %s heard however much chat waits?', async (triggerType, message, isHeard) => {
  const asked: boolean[] = [];
  const run = newRun({ action: { id: 'a', name: 'A' }, triggerType, message });
  await stepsFor(asked).speak!(createCall({ id: 's', type: 'speak', text: 'Well done!' }, run, String));
  // A run that is no longer wanted must stop before it speaks, so the second call adds nothing and
  // the list keeps one entry.
  run.isWanted = () => false;
  await stepsFor(asked).speak!(createCall({ id: 's', type: 'speak', text: 'One more' }, run, String));
  expect(asked).toEqual([isHeard]);
});

test('what another action says is heard as if the first one said it', async () => {
  const asked: boolean[] = [];
  const app = startActions({ steps: stepsFor(asked) });
  app.save(
    { steps: [{ type: 'run_action', actionId: 'a1' }] },
    { steps: [{ type: 'run_action', actionId: 'a2' }], queue: 'voice' },
    { steps: [{ type: 'speak', text: 'Well done!' }] },
  );
  // The manual start reaches a2 by way of a1, and the text there still counts as started by hand.
  app.manualFire('a0', {});
  await app.runs(3);
  expect(asked).toEqual([true]);
  await app.end();
});
