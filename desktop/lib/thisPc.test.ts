import os from 'node:os';
import { expect, test, vi } from 'vitest';
import { isThisPc } from './thisPc.ts';

test('tells this PC, by any of its addresses, from the others in the network', () => {
  vi.spyOn(os, 'hostname').mockReturnValue('Gaming-PC.local');
  vi.spyOn(os, 'networkInterfaces').mockReturnValue({
    Ethernet: [{ address: '192.168.1.5' }, { address: 'fd00::5' }] as never,
  });
  const here = ['localhost', '127.0.0.2', '[::1]', '192.168.1.5', '[fd00::5]', 'gaming-pc', 'GAMING-PC.lan'];
  const elsewhere = [
    '192.168.1.50',
    '[fd00::10]',
    '[fd00::1]',
    'localhost.lan',
    'stream-pc',
    'stream-pc.lan',
  ];
  expect(here.filter(host => !isThisPc(host))).toEqual([]);
  expect(elsewhere.filter(isThisPc)).toEqual([]);
});
