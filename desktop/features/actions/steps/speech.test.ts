import { expect, test } from 'vitest';
import type { Speech } from '../../speech/index.ts';
import { newRun } from '../runner.ts';
import { createSpeechSteps } from './speech.ts';
import { createCall } from './step.ts';

test.each([
  ['goal_complete', {}, true],
  ['alert', {}, true],
  ['twitch_redeem', { eventClass: 'reward' }, true],
  ['chat_command', {}, false],
  // A goal of likes moves with each of them.
  ['goal_progress', {}, false],
])('is %s heard however much chat waits?', async (triggerType, message, isHeard) => {
  const asked: boolean[] = [];
  const steps = createSpeechSteps({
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
  const run = newRun({ action: { id: 'a', name: 'A' }, triggerType, message });
  await steps.speak!(createCall({ id: 's', type: 'speak', text: 'Well done!' }, run, String));
  expect(asked).toEqual([isHeard]);
});
