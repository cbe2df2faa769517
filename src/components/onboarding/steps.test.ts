/*
 * Checks two rules for streaming from a phone: when the overlay step counts as done, and which
 * optional steps are offered. The facts hold just the settings these cases need, hence the casts.
 */
import { expect, test } from 'vitest';
import type { OnboardingRecord } from './record.ts';
import { coreSteps, optionalSteps, type SetupFacts } from './steps.ts';

const isPhoneDone = (record: Partial<OnboardingRecord>, phoneApp = '') => {
  const facts = { settings: { relay: { ingestSource: 'phone', phoneApp } } } as unknown as SetupFacts;
  return coreSteps(record as OnboardingRecord, facts).find(({ key }) => key === 'overlay')?.done;
};

test('an overlay in OBS chooses no way to stream from a phone, and brings nobody back to the first steps', () => {
  expect(isPhoneDone({ overlaySeen: true })).toBe(false);
  expect(isPhoneDone({ overlaySeen: true }, 'own')).toBe(true);
  // No phone app is chosen here; the step is done because an overlay was seen and a test worked.
  expect(isPhoneDone({ overlaySeen: true, tested: true })).toBe(true);
});

test('who streams from a phone is offered no alerts, which its picture has no room for', () => {
  const offered = (ingestSource: string) => {
    const settings = { relay: { ingestSource }, music: {}, tts: {} };
    return optionalSteps(null, { settings } as unknown as SetupFacts).map(({ key }) => key);
  };
  // Only "alerts" drops out, and the order stays.
  expect([offered('obs'), offered('phone')]).toEqual([
    ['tts', 'alerts', 'songs', 'preflight'],
    ['tts', 'songs', 'preflight'],
  ]);
});
