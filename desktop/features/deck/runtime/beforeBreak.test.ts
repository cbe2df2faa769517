/*
 * Checks against real files that the state of a break outlives the object that wrote it.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, test } from 'vitest';
import { keeperIn } from '../../../../test/keeper.ts';
import { createBeforeBreak } from './beforeBreak.ts';

const folder = mkdtempSync(join(tmpdir(), 'sendaro-break-'));
afterEach(() => rmSync(folder, { recursive: true, maxRetries: 5 }));

test('a mic that a break has muted is known after a crash, and left alone once the streamer has used it', () => {
  const before = createBeforeBreak(keeperIn(folder));
  before.sceneChanged('Game');
  before.sceneChanged('Be right back');
  before.muting('Mic/Aux');
  // A second keeper on the same folder stands for the restart. The scene is on disk too, because
  // muting() saves both values together.
  const afterCrash = createBeforeBreak(keeperIn(folder));
  expect([afterCrash.scene(), afterCrash.mutedMic()]).toEqual(['Game', 'Mic/Aux']);
  // Another device's name must not clear the remembered mic.
  afterCrash.unmuted('Desktop');
  expect(afterCrash.mutedMic()).toBe('Mic/Aux');
  afterCrash.unmuted('Mic/Aux');
  expect(createBeforeBreak(keeperIn(folder)).mutedMic()).toBe('');
});
