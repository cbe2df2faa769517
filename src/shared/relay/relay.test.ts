import { expect, test } from 'vitest';
import { publicView, type RelayDestination, sanitize } from './destinations.ts';
import {
  nameWithPlatform,
  publicPresets,
  relayPlatformLabel,
  serverFor,
  validateDestination,
} from './presets.ts';

const destination = (fields: object) => sanitize([{ id: 'one', ...fields }])[0]!;

test('a saved list is cut before it is cleaned, and holds each id once', () => {
  const saved = Array.from({ length: 25 }, (_, index) => ({ id: index === 2 ? 'a b' : `d${index}` }));
  expect(sanitize(saved)).toHaveLength(19);
  expect(sanitize([{ id: 'a', name: 'first' }, { id: 'a' }, null, 7])).toMatchObject([{ name: 'first' }]);
  expect(sanitize('nothing')).toEqual([]);
});

test('what a destination can’t use falls back, but a platform that has shut down stays', () => {
  const odd = {
    platform: 'nonsense',
    feed: 'side',
    enabled: 'false',
    keySetAt: '1700000000000.7',
    title: ' a \n b ',
  };
  expect(destination(odd)).toMatchObject({
    platform: 'custom',
    feed: 'main',
    enabled: true,
    keySetAt: 1_700_000_000_000,
    title: 'a b',
  });
  expect(destination({ platform: 'constructor', keySetAt: -4 })).toMatchObject({
    platform: 'custom',
    keySetAt: 0,
  });
  const gone = destination({ platform: 'trovo', key: 'k' });
  expect(relayPlatformLabel(gone.platform)).toBe('Trovo');
  expect(validateDestination(gone)).toEqual(['Stopped live streaming on 30 June 2026. Remove it.']);
});

test('pages learn whether there is a key, never the key', () => {
  const views = publicView([destination({ key: 'secret' }), destination({})]);
  expect(views.map(view => view.keyConfigured)).toEqual([true, false]);
  expect(JSON.stringify(views)).not.toContain('secret');
});

test.each<[Partial<RelayDestination>, string]>([
  [{ platform: 'kick', server: 'rtmps://a.example' }, 'rtmps://a.example/app'],
  [{ platform: 'kick', server: ' rtmps://a.example:443/app/ ' }, 'rtmps://a.example:443/app'],
  [{ platform: 'kick', server: 'no address' }, 'no address'],
  [{ platform: 'rumble', server: 'rtmp://a.example' }, 'rtmp://a.example'],
  [{ platform: 'x' }, 'rtmp://va.pscp.tv:80/x'],
  [{ platform: 'custom' }, ''],
])('%o streams to "%s"', (fields, server) => {
  expect(serverFor(destination(fields))).toBe(server);
});

test.each<[Partial<RelayDestination>, string[]]>([
  [{ platform: 'twitch', key: 'k' }, []],
  [{ platform: 'custom', server: 'srt://a.example:9000' }, []],
  [{ platform: 'srt', server: 'rtmp://a.example/app' }, ['The server address must start with srt://.']],
  [
    { platform: 'custom', server: 'https://a.example' },
    ['The server address must start with rtmp:// or rtmps:// or srt://.', 'Add the stream key.'],
  ],
])('%o lacks %o', (fields, problems) => {
  expect(validateDestination(destination(fields))).toEqual(problems);
});

test('a platform that gives everyone another server says where to find it', () => {
  expect(validateDestination(destination({ platform: 'kick', key: 'k' }))[0]).toContain('Stream URL & Key');
  const presets = publicPresets();
  expect(presets).toHaveLength(33);
  for (const { id, serverRequired, serverHint } of presets) {
    if (serverRequired) expect(serverHint, id).not.toBe('');
  }
});

test.each([
  ['twitch', ' second account ', 'Twitch (second account)'],
  ['rumble', 'my RUMBLE', 'my RUMBLE'],
  ['rumble', '', 'Rumble'],
  ['custom', 'studio', 'studio'],
  ['custom', '', ''],
])('%s named "%s" is called "%s"', (platform, name, called) => {
  expect(nameWithPlatform(platform, name)).toBe(called);
});
