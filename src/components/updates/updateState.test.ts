/*
 * Checks updateStateOf against a table of app status and paused rules, with no restart asked for
 * or failed, so the two install steps don't occur.
 */
import { expect, test } from 'vitest';
import type { UpdatesSnapshot } from '#shared/contract/updates.ts';
import { updateStateOf } from './updateState.ts';

const HELD = [{ pause: 'tiktok', below: '2', why: '', known: true }];

// The two downloading rows without updateAsked differ only in HELD: such a download stays silent
// unless a rule holds something back.
test.each([
  [{ status: 'current', version: '' }, [], null],
  [{ status: 'current', version: '' }, HELD, 'needed'],
  [{ status: 'available', version: '2' }, HELD, 'available'],
  [{ status: 'downloading', version: '2' }, HELD, 'downloading'],
  [{ status: 'downloading', version: '2' }, [], null],
  [{ status: 'downloading', version: '2', updateAsked: true }, [], 'downloading'],
  [{ status: 'ready', version: '2' }, [], 'ready'],
  [{ status: 'error', version: '2' }, [], 'failed'],
  [{ status: 'store', version: '' }, [], null],
] as const)('the update card for %j with %j held back tells: %s', (app, paused, step) => {
  // Holds just the fields that updateStateOf reads, hence the cast.
  const updates = { app, rules: { paused, waiting: [] } } as unknown as UpdatesSnapshot;
  expect(updateStateOf(updates, { installing: false, installFailed: false })).toBe(step);
});
