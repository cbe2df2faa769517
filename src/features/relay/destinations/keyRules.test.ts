/*
 * Pins the key and address rules down with literal inputs. Refusals, missing beginnings and server
 * schemes share one test, while the table below it covers cutting a key out of a pasted address.
 */
import { expect, test } from 'vitest';
import { isNoKey, isWrongServer, keyFromAddress, missingBeginning } from './keyRules.ts';

const platform = { category: 'popular' as const };
const own = { category: 'custom' as const };

test('a key that can’t be one is refused, and the key of a server of one’s own may be any word', () => {
  // Each is refused for another reason: "my channel" has 10 characters but a space, the address
  // has "://", and "ann" has 3 characters where 8 are needed.
  for (const key of ['my channel', 'https://twitch.tv/ann', 'ann'])
    expect(isNoKey(platform, key), key).toBe(true);
  for (const key of ['abcd-efgh-ijkl-mnop', 'FB-1-0-xyz?a=1&b=2', ''])
    expect(isNoKey(platform, key), key).toBe(false);
  expect(isNoKey(own, 'live')).toBe(false);
  expect(missingBeginning('twitch', 'abcd-efgh-ijkl')).toBe('live_');
  expect(missingBeginning('twitch', 'live_12_ab')).toBe('');
  // Every plain object inherits "constructor", so a lookup that didn't ask for own properties
  // would find a function here.
  expect(missingBeginning('constructor', 'abcd-efgh')).toBe('');
  const addresses = ['https://a.example', 'a.example', ' RTMP://a.example ', 'srt://a.example', ''];
  const wrong = (id: string) => addresses.map(address => isWrongServer(id, address));
  expect(wrong('custom')).toEqual([true, true, false, false, false]);
  expect(wrong('srt')).toEqual([true, true, true, false, false]);
});

test.each([
  ['rtmps://a.rtmps.youtube.com:443/live2/abcd-efgh', [], 'abcd-efgh'],
  ['rtmp://host.example/app/instance/the-key', ['rtmp://host.example/app/instance/'], 'the-key'],
  ['rtmp://host.example/app', [], null],
  ['live_123_abc', [], null],
  ['https://a.example/b/c', [], null],
])('of "%s" the key is %s', (pasted, servers, key) => {
  expect(keyFromAddress(pasted, servers)).toBe(key);
});
