/*
 * Walks through the cases in which a voice stays silent, and those in which it speaks.
 */
import { expect, test } from 'vitest';
import { whySilent } from './whySilent.ts';

const engines = { azure: { enabled: false }, elevenlabs: { enabled: true } };

test.each([
  ['a free service speaks without a choice', 'edge', '', undefined],
  ['a paid one needs a voice', 'elevenlabs', '', 'No voice'],
  ['and has one', 'elevenlabs', 'r1', undefined],
  ['unless its service took it away', 'elevenlabs', 'gone', 'Voice is gone'],
  ['but not while it is off', 'azure', 'x', 'Service is off'],
])('%s', (_, engine, voice, word) => {
  // The voice doubles as the id, so 'gone' is found among the lost ids. A voice that speaks gives
  // null, hence undefined here.
  expect(whySilent({ id: voice, engine, voice }, { engines }, ['gone'])?.[0]).toBe(word);
});
