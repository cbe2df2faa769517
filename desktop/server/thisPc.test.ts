/*
 * Starts a hub on a new user folder and checks what createThisPc tells: first the short status,
 * then the diagnostics, then how the log clean-up treats the same file. The steps build on each
 * other, since the sign-in, the connection and the log file are put in place between the checks.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { startHub } from '../../test/hub.ts';
import { newUserData } from '../../test/store.ts';
import { createTwitchAdapter } from '../adapters/twitch.ts';
import { createLogRetention } from '../logs/logRetention.ts';
import { createThisPc } from './thisPc.ts';

it('describes this PC without a secret or a name that is signed out', async () => {
  const home = newUserData();
  const { hub, store, stop } = await startHub({ home });
  hub.platforms.register(createTwitchAdapter({ store } as never));
  const folder = join(home.userData, 'logs');
  const logs = createLogRetention({ store, dir: () => folder });
  const { status, diagnostics } = createThisPc({
    store,
    build: { version: () => '1.2.3', appInfo: () => ({ version: '1.2.3', packaged: false, sandbox: false }) },
    hub,
    logs,
    speechEngine: () => null,
    userDataDir: home.userData,
  });
  store.twitchAuth.user = { user_id: '1', login: 'me', display_name: '@Me ' };
  // The user is known but no token is held, so the name is held back.
  expect(status().signIns.twitch).toBe('');
  store.twitchAuth.tokens = { access_token: 'secret-token' };
  hub.onStatus({ platform: 'kick', state: 'connected', channel: 'my-channel' });
  // With a token the name is told, without its @ and space. Twitch isn't listed, as only Kick has
  // reported a connection.
  expect(status()).toMatchObject({
    version: '1.2.3',
    signIns: { twitch: 'Me', youtube: '', kick: '' },
    platforms: [{ id: 'kick', state: 'connected' }],
  });

  mkdirSync(folder, { recursive: true });
  // Five characters make the five bytes expected below. The file has only just been written, so it
  // is the date in its name that makes it count as expired.
  writeFileSync(join(folder, 'main-2020-01-01.jsonl'), '12345');
  const told = await diagnostics();
  expect(told).toMatchObject({
    logs: { files: 1, bytes: 5 },
    backups: { files: 0, bytes: 0 },
    ttsEngine: null,
    logRetention: { days: 30, files: 1, expiredFiles: 1 },
  });
  expect(told.platforms[0]).toEqual({
    id: 'twitch',
    enabled: true,
    connected: false,
    authed: true,
    state: 'idle',
  });
  expect(await logs.run(0)).toMatchObject({ days: 0, removed: 0 });
  // Zero days removed nothing, while three are raised to seven and the old file goes.
  expect(await logs.run(3)).toEqual({ days: 7, removed: 1, bytes: 5, failed: 0 });
  // The match minds capitals, so a key such as memoryMB doesn't trip over "Me".
  expect(JSON.stringify(told)).not.toMatch(/secret-token|my-channel|Me/);
  await stop();
  home.remove();
});
