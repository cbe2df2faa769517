import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { CustomCommand } from '#shared/settings/sendaroBot/commands.ts';
import { newUserData, storeIn } from '../../test/store.ts';
import { createSecrets } from '../shell/chromium/secrets.ts';
import type { Secrets } from '../shell/index.ts';
import { SECRET_MASK } from './index.ts';
import { listRollingBackups } from './rollingCopies.ts';
import { unmaskSecrets } from './secrets.ts';
import type { Store } from './types.ts';

let userData: string;
let remove: () => void;
let opened: Store[];
/** What the store says on the console. */
let said: string[];
beforeEach(() => {
  said = [];
  for (const level of ['log', 'warn', 'error'] as const) {
    vi.spyOn(console, level).mockImplementation((...words) => void said.push(words.join(' ')));
  }
  ({ userData, remove } = newUserData());
  mkdirSync(userData);
  opened = [];
});
afterEach(() => {
  for (const store of opened) store.close();
  remove();
});

function start(options?: Parameters<typeof storeIn>[1]): Store {
  opened.at(-1)?.close();
  const store = storeIn(userData, options);
  store.init();
  opened.push(store);
  return store;
}

const read = (path: string) => readFileSync(join(userData, path), 'utf8');
const everyFile = () =>
  readdirSync(userData, { recursive: true, withFileTypes: true })
    .filter(entry => entry.isFile())
    .map(entry => readFileSync(join(entry.parentPath, entry.name), 'utf8'))
    .join('\n');

/** A keychain that can be locked, and that can be there without working. */
function keychain() {
  const real = createSecrets(join(userData, '..', 'test-key'));
  const state = { available: true, works: true };
  const guarded =
    <T>(step: (text: string) => T) =>
    (text: string) => {
      if (!state.works) throw new Error('the keychain is locked');
      return step(text);
    };
  const secrets: Secrets = {
    available: () => state.available,
    seal: guarded(real.seal),
    open: guarded(real.open),
  };
  return { state, secrets };
}

const tokens = (name: string) => ({ access_token: `PLAIN-${name}`, refresh_token: `PLAIN-${name}-refresh` });

const request = {
  id: 's',
  type: 'http',
  url: 'https://me:PLAIN-pass@lamp.test/api/webhooks/7/PLAIN-hook?key=PLAIN-query&by={user}',
  headers: '{ "Authorization": "Bearer PLAIN-header", "Accept": "*/*" }',
  body: 'api_key=PLAIN-form&text={text}',
};

/** Every kind of secret that the app stores, each with "PLAIN" in it. */
function fill(store: Store) {
  store.updateTwitchAuth({ clientId: 'public-id', tokens: tokens('twitch') });
  store.updateTwitchAuth({ ownBackup: { tokens: tokens('backup'), user: null } });
  store.updateTwitchBotAuth({ tokens: tokens('bot') });
  store.updateSpotifyAuth({ tokens: tokens('spotify') });
  store.updateYoutubeAuth({ clientSecret: 'PLAIN-youtube-secret', tokens: tokens('youtube') });
  store.updateKickAuth({ clientSecret: 'PLAIN-kick-secret', tokens: tokens('kick') });
  const session = {
    sessionid: 'PLAIN-session',
    dsUserId: '',
    csrfToken: '',
    obtainedAt: 1,
  };
  store.updateInstagramAuth({ session });
  store.updateRumble({ apiUrl: 'https://rumble.test/PLAIN-rumble' });
  store.updateKofi({ verificationToken: 'PLAIN-kofi' });
  store.updateDonations({ streamlabs: { token: 'PLAIN-tips' } });
  store.updateConnections({ tiktok: { username: 'me', signApiKey: 'PLAIN-sign' } });
  store.setRelayDestinations([
    { id: 'one', platform: 'twitch', key: 'PLAIN-stream-key' },
    { id: 'two', platform: 'srt', server: 'srt://a.test:9000?passphrase=PLAIN-phrase&latency=200' },
  ]);
  store.setRelayObsBackup({ streamServiceSettings: { key: 'PLAIN-obs-key' } });
  store.setRelayCloud({ url: 'https://cloud.test', email: 'me@test', token: 'PLAIN-cloud-token-0001' });
  Object.assign(store.settings.integrations.hue, { username: 'PLAIN-hue', bridgeIp: '10.0.0.2' });
  store.updateSettings({
    chatShare: { key: 'PLAIN-share' },
    videoScheduler: {
      supabaseUrl: 'https://PLAIN-db.test',
      supabaseKey: 'PLAIN-db',
      r2AccessKeyId: 'PLAIN-id',
    },
    analytics: { claudeApiKey: 'PLAIN-model' },
    actions: { items: [{ id: 'a', name: 'Lamp', triggers: [], events: [request] }] },
    sendaroBot: {
      customCommands: [
        { id: 'c', response: '$(customapi https://rank.test/?key=PLAIN-rank)' } as CustomCommand,
      ],
    },
  });
  store.persist();
}

test('no secret stands readable in any file, view or log, and all are back after a restart', () => {
  const store = start();
  fill(store);
  store.flushNow();
  const before = structuredClone(store.all);
  const restarted = start();
  expect(restarted.all).toEqual(before);
  start();

  expect(everyFile()).not.toContain('PLAIN');
  expect(everyFile()).toContain('public-id');
  expect(said.join('\n')).not.toContain('PLAIN');
  const shown = JSON.stringify([restarted.safeConnections(), restarted.getRelayDestinationsPublic()]);
  expect(shown).not.toContain('PLAIN');
  const settings = JSON.stringify(restarted.safeSettings());
  expect(settings.replace('https://PLAIN-db.test', '')).not.toContain('PLAIN');
  expect(Buffer.concat(restarted.settingsJson()).toString()).toBe(settings);
});

test('an unchanged secret keeps its ciphertext, so that a start is no new state', () => {
  fill(start());
  start();
  const first = read('config.json');
  const store = start();
  store.persist();
  store.flushNow();
  expect(read('config.json')).toBe(first);
  expect(listRollingBackups(join(userData, 'backups'))).toHaveLength(1);
});

test('a locked keychain costs no sign-in; a sign-out in the meantime does', () => {
  const { state, secrets } = keychain();
  const before = start({ secrets });
  fill(before);
  before.flushNow();

  state.works = false;
  const crashes: object[] = [];
  const locked = start({ secrets, recordSync: (_, crash) => crashes.push(crash) });
  expect(locked.twitchAuth).toMatchObject({ tokens: null, clientId: 'public-id' });
  expect(locked.relay.destinations[0]?.key).toBe('');
  expect(locked.relay.destinations[1]?.server).toBe('srt://a.test:9000?passphrase=&latency=200');
  expect(locked.settings.actions.items[0]?.events[0]).toMatchObject({
    url: 'https://me:@lamp.test/api/webhooks/7/?key=&by={user}',
    body: 'api_key=&text={text}',
  });
  expect(crashes).toEqual([{ kind: 'tokenDecryptFailed', message: 'the keychain is locked' }]);
  // A page that saves what it was shown.
  locked.updateSettings({ ...locked.safeSettings(), fontSize: 44 });
  locked.updateConnections(locked.safeConnections());
  locked.updateSpotifyAuth({ tokens: null, user: null });
  // The address was readable but for its key, so this is the streamer's own doing.
  locked.settings.sendaroBot.customCommands[0]!.response = '';
  locked.flushNow();

  state.works = true;
  const store = start({ secrets });
  expect(store.settings.fontSize).toBe(44);
  expect(store.twitchAuth.tokens).toEqual(tokens('twitch'));
  expect(store.relay.destinations[0]?.key).toBe('PLAIN-stream-key');
  expect(store.relay.destinations[1]?.server).toContain('=PLAIN-phrase&');
  expect(store.settings.chatShare.key).toBe('PLAIN-share');
  expect(store.settings.actions.items[0]?.events).toEqual([request]);
  expect(store.connections.tiktok.signApiKey).toBe('PLAIN-sign');
  expect(store.spotifyAuth.tokens).toBeNull();
  expect(store.settings.sendaroBot.customCommands[0]?.response).toBe('');
});

test('what cannot be sealed stays in memory, the log says so, and it is sealed once that works', () => {
  const { state, secrets } = keychain();
  const store = start({ secrets });
  state.available = false;
  store.updateTwitchAuth({ tokens: tokens('twitch') });
  store.flushNow();
  expect(store.twitchAuth.tokens).toEqual(tokens('twitch'));
  expect(everyFile()).not.toContain('PLAIN');
  expect(said.filter(line => line.includes('kept only until the app closes'))).toHaveLength(1);

  state.available = true;
  store.flushNow();
  expect(start({ secrets }).twitchAuth.tokens).toEqual(tokens('twitch'));
});

test('secrets that older versions left readable are sealed at the first start, in the copies too', () => {
  const older = JSON.stringify({
    twitchAuth: { tokens: tokens('twitch') },
    kickAuth: { clientSecret: 'PLAIN-kick-secret' },
    relay: { destinations: [{ id: 'one', server: 'rtmp://me:PLAIN-pass@a.test/live' }] },
    settings: { actions: { obs: { password: 'PLAIN-obs' } } },
  });
  mkdirSync(join(userData, 'backups'));
  // As some editors save it.
  writeFileSync(join(userData, 'config.json'), `\uFEFF${older}`);
  writeFileSync(join(userData, 'backups', 'config-20200101-000000.json'), older);

  const store = start();
  expect(store.kickAuth.clientSecret).toBe('PLAIN-kick-secret');
  store.flushNow();
  expect(everyFile()).not.toContain('PLAIN');

  // Also when that start has to fall back on such a copy.
  writeFileSync(join(userData, 'config.json'), 'damaged');
  for (const name of readdirSync(join(userData, 'backups')))
    writeFileSync(join(userData, 'backups', name), older);
  expect(start().twitchAuth.tokens).toEqual(tokens('twitch'));
  expect(everyFile()).not.toContain('PLAIN');
});

test('a mask that comes back means the stored secret of the same item, wherever it moved to', () => {
  const stored = {
    obs: { password: 'one' },
    webhooks: [{ id: 'a', url: 'url-a' }, { id: 'b', url: 'url-b' }, { url: 'no id' }],
  };
  const patch = {
    obs: { password: SECRET_MASK },
    webhooks: [
      { id: 'b', url: SECRET_MASK },
      { id: 'new', url: SECRET_MASK },
      { url: SECRET_MASK },
      { id: 'a', url: '' },
    ],
    chatProfiles: [{ id: 'p', overrides: { obs: { password: SECRET_MASK } } }],
    never: { password: SECRET_MASK },
  };
  expect(unmaskSecrets(patch, stored)).toEqual({
    obs: { password: 'one' },
    webhooks: [{ id: 'b', url: 'url-b' }, { id: 'new', url: '' }, { url: 'no id' }, { id: 'a', url: '' }],
    chatProfiles: [{ id: 'p', overrides: { obs: { password: 'one' } } }],
    never: { password: '' },
  });
});

test('of a signing key, pages see enough to tell which one it is, and may send that back', () => {
  const store = start();
  const cases = [
    ['euler_0123456789', 'euler_••••••••6789'],
    ['euler_01234567', 'eule••••••••••'],
    ['seven77', 'seve••••'],
  ] as const;
  for (const [signApiKey, shown] of cases) {
    store.updateConnections({ tiktok: { signApiKey } });
    expect(store.safeConnections().tiktok.signApiKey).toBe(shown);
    // Also from a page that still shows the key before.
    for (const [, stale] of cases) store.updateConnections({ tiktok: { signApiKey: stale } });
    expect(store.connections.tiktok.signApiKey).toBe(signApiKey);
  }
  store.updateConnections({ tiktok: { signApiKey: '' } });
  expect(store.connections.tiktok.signApiKey).toBe('');
});
