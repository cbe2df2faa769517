import { connect } from 'node:net';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type StandIn, startStandIn } from '../../../test/services/standIn.ts';
import { inAddress } from '../../lib/viewersWords.ts';
import { createPageFetch } from './pageFetch.ts';

let server: StandIn;
beforeAll(async () => {
  server = await startStandIn();
});
afterAll(() => server.stop());

/** Every test server has a private address, so this one is reached through a public name. */
function fetching(addresses: Record<string, string>) {
  const port = Number(new URL(server.address).port);
  const dialled: unknown[] = [];
  const fetchPage = createPageFetch({
    lookUp: async host => [{ address: addresses[host] ?? '127.0.0.1', family: 4 }],
    createConnection(options) {
      dialled.push((options as { host?: string }).host);
      return connect(port, '127.0.0.1');
    },
  });
  return { fetchPage, dialled };
}

it('reads the beginning of a page, over a few redirects', async () => {
  const { fetchPage } = fetching({ 'api.test': '1.1.1.1' });
  server.answer('GET /hello', ({ headers }) => ({ status: 404, body: `\n  ${headers['user-agent']} \n` }));
  server.answer('GET /long', () => ({ body: '😀'.repeat(100_000) }));
  server.answer('GET /moved', () => ({ status: 302, headers: { location: '/hello' } }));
  server.answer('GET /round', () => ({ status: 302, headers: { location: '/round' } }));
  expect(await fetchPage(' http://api.test/hello ')).toBe('Sendaro Bot');
  expect(await fetchPage('http://api.test/moved')).toBe('Sendaro Bot');
  expect(await fetchPage('http://api.test/long')).toBe('😀'.repeat(200));
  server.requests.length = 0;
  expect(await fetchPage('http://api.test/round')).toBe('');
  expect(server.requests).toHaveLength(4);
});

it('reaches nothing but the internet, whatever a name or a redirect says', async () => {
  const { fetchPage, dialled } = fetching({ 'api.test': '1.1.1.1', 'inside.test': '192.168.0.1' });
  server.answer('GET /inside', () => ({ status: 307, headers: { location: 'http://inside.test/' } }));
  for (const address of [
    ...['http://inside.test/', 'http://127.0.0.1:14563/api/config', 'http://2130706433/', 'http://[::1]/'],
    ...[
      'http://localhost/',
      'ftp://api.test/',
      'http://me:secret@api.test/',
      'file:///etc/passwd',
      'api.test',
      '',
    ],
  ]) {
    expect(await fetchPage(address), address).toBe('');
  }
  expect(dialled).toEqual([]);
  expect(await fetchPage('http://api.test/inside')).toBe('');
  expect(dialled).toHaveLength(1);
});

it('lets no viewer name the host, or lead to another page', () => {
  const fill = (before: string, value: string) => before + inAddress(value, before);
  expect(fill('https://api.test/pay?to=', 'Bob&amount=500#')).toBe(
    'https://api.test/pay?to=Bob%26amount%3D500%23',
  );
  expect(fill('https://api.test/users/', '../admin')).toBe('https://api.test/users/..%2Fadmin');
  expect(fill('https://api.test/users/', '..')).toBe('https://api.test/users/');
  for (const before of ['', 'https://', 'https://api.', 'https://api.test', 'https:/\\']) {
    expect(fill(before, 'evil.test')).toBe(before);
  }
});
