/*
 * Checks how typed settings become a WebSocket address, how connection errors become advice, and
 * how waits between attempts grow. Apart from one real socket to a silent local server, the cases
 * are plain calls. Each stands alone and shares no state.
 */
import { once } from 'node:events';
import { type AddressInfo, createServer } from 'node:net';
import { expect, test } from 'vitest';
import { WebSocket } from 'ws';
import { t } from '../../../src/i18n/node.ts';
import { buildLocalWsUrl, createProgramBackoff, describeFailure, isRefused } from './index.ts';

const failure = (code: string) => Object.assign(new Error(`connect ${code}`), { code });

test.each([
  ['', '', 'ws://127.0.0.1:4455/'],
  [' localhost ', 7580, 'ws://localhost:7580/'],
  ['192.168.1.5:1234/', '99', 'ws://192.168.1.5:1234/'],
  ['WSS://Studio-PC:1234/', '', 'wss://studio-pc:1234/'],
  ['::1', '', 'ws://[::1]:4455/'],
  ['[fe80::1]:90', '', 'ws://[fe80::1]:90/'],
  ['studio.', '', 'ws://studio.:4455/'],
])('"%s" and port "%s" is %s', (host, port, address) => {
  expect(buildLocalWsUrl(host, port, 4455)).toBe(address);
});

// An empty port means the default, but 0 is refused; 65536 is one above the highest port.
test.each([
  ['localhost/path', ''],
  ['me:secret@localhost', ''],
  ['http://localhost', ''],
  ['localhost?x=1', ''],
  ['local host', ''],
  ['a%20b', ''],
  ['localhost:65536', ''],
  ['localhost', 0],
  ['localhost', -4],
  ['localhost', 1.5],
  ['a..b', ''],
])('"%s" and port "%s" is refused', (host, port) => {
  expect(() => buildLocalWsUrl(host, port, 4455)).toThrow('Invalid local connection');
});

test('of two addresses that fail differently, the telling reason counts', () => {
  // Shaped like what Node throws when a host name has several addresses and none connects.
  const both = (...codes: string[]) => new AggregateError(codes.map(failure));
  const say = (error: Error) => describeFailure(t, 'OBS', error, { port: 4455, how: 'Turn it on.' });

  expect(isRefused(both('ECONNREFUSED', 'ECONNREFUSED'))).toBe(true);
  expect(say(both('ECONNREFUSED', 'ECONNREFUSED'))).toMatch(/^OBS isn't open.* Turn it on\.$/);
  expect(isRefused(both('ECONNREFUSED', 'ETIMEDOUT'))).toBe(false);
  expect(say(both('ECONNREFUSED', 'ETIMEDOUT'))).toContain('127.0.0.1:4455');
});

test('a PC that is off is told by its address', async () => {
  // Accepts the connection but never answers the upgrade, so the 20 ms handshake limit raises the
  // error. Without `resume()` its side might never see the end, and the wait for "close" would
  // hang.
  const silent = createServer(socket => socket.resume()).listen(0, '127.0.0.1');
  await once(silent, 'listening');
  const { port } = silent.address() as AddressInfo;
  const socket = new WebSocket(`ws://127.0.0.1:${port}`, { handshakeTimeout: 20 });
  const [error] = await once(socket, 'error');
  await once(silent.close(), 'close');
  expect(describeFailure(t, 'OBS', error, { port })).toContain(`OBS at 127.0.0.1:${port} isn't answering`);
});

test('a program that stays closed is asked ever less often', () => {
  // `next` is passed on bare, so it must work without `this`.
  const waits = createProgramBackoff(() => 0);
  const first = Array.from({ length: 12 }, waits.next);
  expect([first[0], first[9], first[11]]).toEqual([750, 90_000, 90_000]);
});
