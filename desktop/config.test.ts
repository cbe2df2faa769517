/*
 * Takes a temporary folder through three states, no `config.local.json`, a sound one and a cut-off
 * one, and checks what `readConfig` makes of each.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { readConfig } from './config.ts';

test('the local file replaces single values; a broken one stops the start', () => {
  const folder = mkdtempSync(join(tmpdir(), 'config-'));
  const relay = 'https://relay.example';
  expect(readConfig({ folder, relay })).toMatchObject({
    CHAT_RELAY_URL: relay,
    YOUTUBE_SHARED_SIGN_IN: true,
  });

  const file = join(folder, 'config.local.json');
  writeFileSync(file, '{"YOUTUBE_CLIENT_SECRET":"s","CHAT_RELAY_URL":"http://127.0.0.1:9/"}');
  expect(readConfig({ folder, relay })).toMatchObject({
    YOUTUBE_CLIENT_SECRET: 's',
    CHAT_RELAY_URL: 'http://127.0.0.1:9',
    YOUTUBE_CLIENT_ID: '',
  });
  writeFileSync(file, '{"half":');
  expect(() => readConfig({ folder, relay })).toThrow();
  rmSync(folder, { recursive: true });
});
