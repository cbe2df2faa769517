import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { t } from '../../../../src/i18n/node.ts';
import { startStandIn } from '../../../../test/services/standIn.ts';
import { until } from '../../../../test/until.ts';
import { pluginItems } from './checkItems.ts';
import type { PluginPc } from './find.ts';
import { createObsPlugin } from './index.ts';

let website: Awaited<ReturnType<typeof startStandIn>>;
/**
 * The authorization headers that reached the website, to show which token was sent and how often.
 */
const asked: string[] = [];

beforeAll(async () => {
  website = await startStandIn({
    'GET /download/obs-plugin.json': () => ({ body: { version: '1.10.0' } }),
    'GET /api/auth/me': ({ headers }) => {
      asked.push(String(headers.authorization));
      return { body: { signedIn: true, email: 'Ann@example.com' } };
    },
  });
});
afterAll(() => website.stop());

/** What `reg` prints. */
const entry = (name: string, value: string) => `
HKEY_LOCAL_MACHINE\\Software\\Microsoft\\Windows\\CurrentVersion\\Uninstall\\SendaroOBS
    ${name}    REG_SZ    ${value}

`;

/**
 * `registry` goes by the part of the key before "\Microsoft", such as "HKCU\Software", and `files`
 * by full path. A filled `elsewhere` puts OBS on another PC.
 */
function onWindows(
  registry: { [key: string]: { [name: string]: string } },
  files: { [path: string]: string },
  elsewhere = '',
) {
  const pc: PluginPc = {
    platform: 'win32',
    env: { APPDATA: 'C:\\Ann', ProgramData: 'C:\\Data' },
    home: 'C:\\Users\\ann',
    exists: path => path in files,
    read: async path => files[path] ?? Promise.reject(new Error('ENOENT')),
    // Takes the arguments as `reg` gets them: "query", the key, "/v", the name. The first and
    // third aren't needed here.
    async run(_program, [, key = '', , name = '']) {
      const value = registry[key.split('\\Microsoft')[0]!]?.[name];
      return { ok: Boolean(value), stdout: value ? entry(name, value) : '', stderr: '' };
    },
  };
  // OBS is linked but doesn't know the plugin. The wording matters, since it is what turns the
  // failure into `loaded: false` instead of null.
  const vendorRequest = vi.fn().mockRejectedValue(new Error('No vendor was found by that name.'));
  const obs = { isConnected: () => true, elsewhere: () => elsewhere, vendorRequest };
  return createObsPlugin({ obs, website: () => website.address, pretends: false, pc });
}

test('an entry whose folder is gone doesn’t count, and the token goes to the service alone', async () => {
  const log = vi.spyOn(console, 'warn');
  const plugin = onWindows(
    {
      'HKLM\\Software\\WOW6432Node': { DisplayVersion: '9.0.0', InstallLocation: 'D:\\Gone' },
      'HKCU\\Software': { DisplayVersion: '1.9.2', InstallLocation: 'D:\\My OBS' },
    },
    {
      'D:\\My OBS\\bin\\64bit\\sendaro.dll': '',
      'C:\\Ann\\obs-studio\\plugin_config\\sendaro\\account.json': '{"token":"hush"}',
    },
  );
  // The first `status` comes before the look it starts has found anything, hence null.
  expect(plugin.status()).toMatchObject({ installed: null, outdated: false });
  // Joins the look that `status` has just started, so the website is asked for the account once.
  await plugin.refresh();
  const status = plugin.status('ann@EXAMPLE.com');
  // The first entry has the higher version, but no library lies in its folder, so the second one
  // counts. 1.10.0 is newer than 1.9.2 although it sorts before it as text, and the two spellings
  // of the address are the same account.
  expect(status).toEqual({
    installed: true,
    version: '1.9.2',
    latest: '1.10.0',
    outdated: true,
    loaded: false,
    signedIn: true,
    account: 'Ann@example.com',
    sameAccount: true,
  });
  expect(asked).toEqual(['Bearer hush']);
  // Neither the log nor the status may carry the token.
  expect(JSON.stringify([log.mock.calls, status])).not.toContain('hush');
});

test('one that was copied there by hand has no version, and is never outdated', async () => {
  const plugin = onWindows({}, { 'C:\\Data\\obs-studio\\plugins\\sendaro\\bin\\64bit\\sendaro.dll': '' });
  await plugin.refresh();
  // There is no account file on this PC, so the sign-in is false and not null.
  expect(plugin.status()).toMatchObject({ installed: true, version: '', outdated: false, signedIn: false });
});

test('a website that doesn’t answer hides nothing of this PC', async () => {
  const hold = Promise.withResolvers<void>();
  // Holds the answer back until the promise resolves, which keeps the look from finishing.
  website.trouble('/download/obs-plugin.json', { until: hold.promise });
  const plugin = onWindows({}, { 'C:\\Data\\obs-studio\\plugins\\sendaro\\bin\\64bit\\sendaro.dll': '' });
  // What was found on the PC is in the snapshot before the website has answered; otherwise this
  // would wait in vain.
  await until(() => plugin.status().installed);
  expect(plugin.status().latest).toBe('');
  hold.resolve();
  // The look is still running, so this waits for the same one and no second look starts.
  await plugin.refresh();
  website.trouble('/download/obs-plugin.json', null);
  expect(plugin.status().latest).toBe('1.10.0');
});

test('one that lies where OBS 34 looks has its version too', async () => {
  const InstallLocation = 'C:\\Data\\obs-studio\\plugins\\sendaro';
  const entry = { DisplayVersion: '1.10.0', InstallLocation };
  // The library lies in the folder itself, without "bin\64bit". The first registry key has no
  // entry here, so the search goes on to the second.
  const plugin = onWindows({ 'HKLM\\Software': entry }, { [`${InstallLocation}\\sendaro.dll`]: '' });
  await plugin.refresh();
  expect(plugin.status()).toMatchObject({ installed: true, version: '1.10.0' });
});

test('nothing that means closing OBS is asked for during a stream', () => {
  // Everything is wrong at once, so each case below shows which items win and which are held back.
  const old = { installed: true, version: '1.0.0', latest: '1.1.0', outdated: true, loaded: false };
  const plugin = { ...old, signedIn: true, account: 'ann@example.com', sameAccount: false };
  const ids = (now: Partial<typeof plugin>, isLive = false) =>
    pluginItems(
      { ...plugin, ...now },
      { isLive, sendsOtherwise: false, isElsewhere: false, email: 'bob@example.com' },
      t,
    ).map(({ id }) => id.replace('obs-plugin-', ''));
  expect(ids({})).toEqual(['not-loaded', 'other-account', 'update']);
  // The account still differs here, but being signed out comes first and hides that.
  expect(ids({ signedIn: false, loaded: true, outdated: false })).toEqual(['signed-out']);
  // A plugin that isn't loaded is told even during a stream, a missing one only outside it.
  expect([ids({}, true), ids({ installed: false }), ids({ installed: false }, true)]).toEqual([
    ['not-loaded'],
    ['missing'],
    [],
  ]);
});

test('of an OBS on another PC, the link alone tells', async () => {
  // A plugin and a sign-in do lie on this PC, to show that they are left out of account when OBS
  // runs elsewhere.
  const files = {
    'C:\\Data\\obs-studio\\plugins\\sendaro\\sendaro.dll': '',
    'C:\\Ann\\obs-studio\\plugin_config\\sendaro\\account.json': '{"token":"hush"}',
  };
  const plugin = onWindows({}, files, '192.168.1.20:4455');
  await plugin.refresh();
  const status = plugin.status('ann@example.com');
  // OBS answers that it doesn't know the plugin, which here means not installed. With no account
  // known, there is nothing to compare the address with.
  expect(status).toMatchObject({ installed: false, signedIn: null, sameAccount: null });
  const situation = { isLive: false, sendsOtherwise: false, isElsewhere: true, email: 'ann@example.com' };
  expect(pluginItems(status, situation, t)[0]!.detail).toContain('on another PC: run the installer there');
});
