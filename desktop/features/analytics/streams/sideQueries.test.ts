/*
 * Checks what `connectorReliability` makes of connection logs: first from rows written by hand at
 * fixed minutes around a stream, then from rows that `createSideLogs` writes over two runs in the
 * same folder.
 */
import { appendFileSync, mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { keeperIn, saveAll } from '../../../../test/keeper.ts';
import { newUserData } from '../../../../test/store.ts';
import { createSideLogs } from './sideLogs.ts';
import { connectorReliability } from './sideQueries.ts';

const MINUTE = 60_000;
const NINE = Date.UTC(2026, 0, 31, 21);

it('tells how long chat was connected between the start of a stream and its end', async () => {
  const { userData, remove } = newUserData();
  mkdirSync(userData, { recursive: true });
  const row = (minute: number, platform: string, state: string, error = '') => {
    const line = { at: NINE + minute * MINUTE, sessionId: 1, platform, state, error };
    appendFileSync(join(userData, 'connector-states.jsonl'), `${JSON.stringify(line)}\n`);
  };
  // Connected before the stream and never heard of again: it counts as up for all 120 minutes, but
  // not as a connect within them.
  row(-60, 'kick', 'connected');
  row(-50, 'twitch', 'connected');
  // The app was killed, which nobody wrote down.
  row(30, 'twitch', 'connecting');
  // Up from 0 to 30 and from 31 to 120, which makes 119 minutes in all and 89 at the longest.
  row(31, 'twitch', 'connected');
  // An error with this text is expected to leave `errors` at 0, and the idle at 80 is no
  // disconnect.
  row(40, 'tiktok', 'error', 'ann is not live');
  row(50, 'tiktok', 'connected');
  row(80, 'tiktok', 'idle');
  const stats = await connectorReliability({ folder: userData, from: NINE, to: NINE + 120 * MINUTE });
  const none = { connects: 0, disconnects: 0, errors: 0 };
  const up = (total: number, longest = total) => ({
    totalUptimeMs: total * MINUTE,
    longestUptimeMs: longest * MINUTE,
  });
  expect(stats).toEqual({
    kick: { ...none, ...up(120) },
    twitch: { ...none, connects: 1, disconnects: 1, ...up(119, 89) },
    tiktok: { ...none, connects: 1, ...up(30) },
  });
  remove();
});

it('takes no restart of the app for a chat that was lost', async () => {
  const { userData: folder, remove } = newUserData();
  mkdirSync(folder, { recursive: true });
  for (let run = 0; run < 2; run++) {
    const logs = createSideLogs({
      keeper: keeperIn(folder),
      folder,
      currentId: () => 1,
      countModAction() {},
    });
    for (const state of ['connecting', 'connected'] as const)
      logs.on.connectionChanged?.('kick', state, { error: null });
    // Writes the idle row that ends this run's connection, so that the next run's connect follows
    // a regular end.
    logs.stop();
    await saveAll();
  }
  const { kick } = await connectorReliability({ folder, from: 1, to: Date.now() });
  // Uptimes are left out, as they depend on the real clock.
  expect(kick).toMatchObject({ connects: 2, disconnects: 0 });
  remove();
});
