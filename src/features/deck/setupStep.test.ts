/*
 * Checks the order in which deckSetupStep weighs the status fields, by switching them on one after
 * another and comparing the steps that come out.
 */
import { expect, test } from 'vitest';
import type { DeckStatus } from '#shared/contract/deck.ts';
import { deckSetupStep } from './setupStep.ts';

/**
 * The starting point: no app, no plugin, no device. The cases below only name what differs from
 * it.
 */
const nothing: DeckStatus = {
  appFound: false,
  installed: false,
  installedVersion: '',
  bundledVersion: '',
  canInstall: false,
  needsUpdate: false,
  connected: false,
  devices: [],
  theme: 'prism',
};

test('leads from an unopened box to lit keys', () => {
  // These add up, so their order matters: each row keeps what the rows before it switched on.
  const steps: Partial<DeckStatus>[] = [
    {},
    { appFound: true },
    { canInstall: true },
    { installed: true },
    { connected: true },
    { needsUpdate: true },
  ];
  // At index 2 this merges the first three rows, giving appFound and canInstall, which is the
  // "add" case.
  const seen = steps.map((_, index) => Object.assign({}, nothing, ...steps.slice(0, index + 1)));
  expect(seen.map(status => deckSetupStep(status, false))).toEqual([
    ...['noApp', 'missing', 'add', 'open', 'ready', 'update'],
  ]);
  // The waiting flag turns "add" into "waiting", but changes nothing while there is no status.
  expect([deckSetupStep(seen[2], true), deckSetupStep(null, true), deckSetupStep('web', false)]).toEqual([
    ...['waiting', 'loading', 'web'],
  ]);
});
