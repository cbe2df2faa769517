/*
 * Checks the pure rules of the guide: which button leads on from a screen, and how full the second
 * step's bar is.
 */
import { expect, test } from 'vitest';
import { type FooterFacts, footerOf, progressOf, routeOf, type Screen } from './cloudFlow.ts';

/**
 * Each row below overrides a few of these, so its fields name what matters.
 */
const facts: FooterFacts = {
  ...{ places: [{ enabled: true }], installState: '', signInState: '', isConnected: false, outcome: '' },
};

test.each<[Screen, Partial<FooterFacts>, string]>([
  ['platforms', { places: [] }, 'privately ghost'],
  ['platforms', { places: [{ enabled: false }] }, 'next secondary'],
  ['install', { installState: 'missing' }, 'installed secondary'],
  ['install', { installState: 'old' }, 'skipPlugin ghost'],
  ['signin', { signInState: 'other' }, 'anyway secondary'],
  ['test', {}, 'skipTest ghost'],
  ['test', { outcome: 'fixes' }, 'goLive secondary'],
  ['test', { isConnected: true }, 'goLive '],
])('from %s, with %o, "%s" leads on', (screen, fields, expected) => {
  // The look loses its 'ui-btn' prefix, so the main button leaves nothing after the space, as in
  // 'goLive '.
  const { text, look } = footerOf(screen, { ...facts, ...fields })!;
  expect(`${text} ${look.replace(/^ui-btn-?/, '')}`).toBe(expected);
});

test('the second step fills up to its end on each of the three ways', () => {
  // The part counts on 'connect' alone, so the other calls leave it at 1.
  const filled = (kind: 'obs' | 'phone', screen: Screen, part = 1) => {
    const progress = progressOf(routeOf(kind, 'plugin'), screen, part);
    return `${progress.part}/${progress.total}`;
  };
  expect([filled('obs', 'source'), filled('obs', 'test')]).toEqual(['1/4', '4/4']);
  expect([filled('phone', 'source'), filled('phone', 'connect'), filled('phone', 'connect', 3)]).toEqual([
    ...['1/4', '2/4', '4/4'],
  ]);
});
