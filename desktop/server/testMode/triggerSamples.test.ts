import { expect, test } from 'vitest';
import { TRIGGER_TYPES, type TriggerParam } from '#shared/actions/triggerTypes.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { seenFrom, triggerMatches } from '../../features/actions/matching.ts';
import { sampleFor } from './triggerSamples.ts';

/** They are set off in ways of their own, and tell nothing. */
const BY_ITSELF = ['timer', 'webhook_in', 'manual', 'hotkey', 'tts_speech_start', 'tts_speech_end'];

const OWN = new Map([
  ['platform', 'kick'],
  ['canvas', 'vertical'],
  ['regex', ''],
]);
/** As a new trigger has it, and as a streamer might choose it. */
const CHOICES = [
  (param: TriggerParam) => param.default,
  ({ key, type }: TriggerParam) => (type === 'number' ? 77 : (OWN.get(key) ?? 'Own choice')),
];

test('the test of an action is what its trigger waits for, whatever that asks', () => {
  const missed = TRIGGER_TYPES.filter(({ id }) => !BY_ITSELF.includes(id)).flatMap(({ id: type, params }) =>
    CHOICES.map(choose => ({
      id: 't',
      type,
      params: Object.fromEntries(params.map(param => [param.key, choose(param)])),
    })).filter(trigger => !triggerMatches(trigger, seenFrom(sampleFor(trigger, DEFAULTS.settings)))),
  );
  expect(missed).toEqual([]);
});
