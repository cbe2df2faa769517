/*
 * Tests how addresses and host names are told apart as private or public, and how visitors are
 * grouped under one key. Lookups are answered from a table, so no real name server is asked.
 */
import { expect, test } from 'vitest';
import { ipKey, isPrivateAddress, publicAddresses } from './netAddress.ts';

const PRIVATE = [
  ...[
    '127.0.0.1',
    '10.1.2.3',
    '100.64.0.0',
    '100.127.255.255',
    '198.19.255.255',
    '0.0.0.0',
    '255.255.255.255',
  ],
  ...['::', '::1', '::2', '::ffff:7f00:1', '::ffff:127.0.0.1', '64:ff9b::a00:1', '64:ff9b::', '::7f00:1'],
  ...['fe80::1%eth0', '[fd00::1]', 'fec0::1', 'ff02::1', '256.1.1.1', '1.2.3', 'example.com', ''],
];
const PUBLIC = [
  ...[
    '1.1.1.1',
    '100.63.255.255',
    '172.32.0.1',
    '64:ff9b::101:101',
    '::ffff:8.8.8.8',
    '2606:4700:4700::1111',
  ],
];

test('tells this PC and its network from the internet', () => {
  expect(PRIVATE.filter(address => !isPrivateAddress(address))).toEqual([]);
  expect(PUBLIC.filter(isPrivateAddress)).toEqual([]);
});

test.each([
  ['2001:db8:1:2:3:4:5:6', '2001:db8:1:2::/64'],
  ['::ffff:1.2.3.4', '1.2.3.4'],
  ['1.2.3.4', '1.2.3.4'],
])('whoever comes from %s counts as %s', (address, key) => {
  expect(ipKey(address)).toBe(key);
});

test('finds where a host on the internet is reached, and no other one', async () => {
  const answers: Record<string, string[]> = {
    'good.test': ['1.1.1.1', '2606:4700:4700::1111'],
    'mixed.test': ['1.1.1.1', '192.168.0.1'],
    'localhost.': ['1.1.1.1'],
    'printer.local': ['1.1.1.1'],
  };
  const find = async (host: string) => {
    const found = await publicAddresses(host, async name => {
      // A failed lookup has to end as an empty list, not as an error.
      if (!answers[name]) throw new Error('not found');
      return answers[name].map(address => ({ address, family: address.includes(':') ? 6 : 4 }));
    });
    return found.map(({ address }) => address);
  };
  expect(await find('good.test')).toEqual(answers['good.test']);
  expect(await find('[2606:4700:4700::1111]')).toEqual(['2606:4700:4700::1111']);
  for (const host of [
    'mixed.test',
    'localhost.',
    'printer.local',
    'none.test',
    '127.1',
    '0x7f.1',
    '2130706433',
    '',
  ]) {
    expect(await find(host)).toEqual([]);
  }
});
