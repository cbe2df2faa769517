/*
 * Sends real requests through `loadOutside` and `askOutside` to two loopback servers, which differ
 * only in port and so are two origins at home. Both note each request in `seen` before they
 * answer, so a test can read it as soon as its call settles.
 */
import { createServer, type IncomingHttpHeaders } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { askOutside, loadOutside } from './outside.ts';

const seen: { line: string; headers: IncomingHttpHeaders; body: string }[] = [];
const [service, other] = [0, 1].map(() =>
  createServer(async (req, res) => {
    let body = '';
    for await (const chunk of req) body += chunk;
    const { method, url = '', headers } = req;
    seen.push({ line: `${method} ${url}`, headers, body });
    // "/302/%2Fread" answers 302 with location "/read"; other paths get a plain 200.
    const [, status, to] = /^\/(30\d)\/(.*)$/.exec(url) ?? [];
    if (status) res.writeHead(Number(status), { location: decodeURIComponent(to!) });
    res.end('here');
  }),
) as [ReturnType<typeof createServer>, ReturnType<typeof createServer>];
const at = (server: typeof service) => `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
const redirect = (status: number, to: string) => `${at(service)}/${status}/${encodeURIComponent(to)}`;

beforeAll(async () => {
  for (const server of [service, other]) {
    await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve));
  }
});
afterAll(async () => {
  for (const server of [service, other]) await new Promise(resolve => server.close(resolve));
});
beforeEach(() => {
  seen.length = 0;
});

test('a service on the internet leads to nothing at home, and one at home not to the app itself', async () => {
  const named = loadOutside(`${at(other)}/restart`, { namedBy: 'https://1.1.1.1/speech' });
  // The refusal comes before any request goes out, so `seen` stays empty.
  await expect(named).rejects.toThrow('not on the internet');
  expect(seen).toEqual([]);

  await loadOutside(`${at(other)}/clip`, { namedBy: at(service) });
  await askOutside(redirect(302, `${at(other)}/clip`));
  // Nine characters cut off the encoded target, whose port changes with each run.
  const sites = seen.map(({ line, headers }) => [line.slice(0, 9), headers['sec-fetch-site']]);
  expect(sites).toEqual([
    ['GET /clip', 'cross-site'],
    ['GET /302/', undefined],
    ['GET /clip', 'cross-site'],
  ]);
});

test('a redirect is followed as browsers do it, and takes no sign-in to another site', async () => {
  const headers = { Authorization: 'key' };
  // 307 and 308 keep method and body, while 302 turns a POST into a GET without one. Only the last
  // target leaves the origin.
  for (const [status, to] of [
    [307, '/again'],
    [302, '/read'],
    [308, `${at(other)}/moved`],
  ] as const) {
    const answer = await askOutside(redirect(status, to), { method: 'POST', json: { a: 1 }, headers });
    expect(answer).toMatchObject({ ok: true, text: 'here' });
  }
  // Each call makes two requests, so odd indexes are the redirects' targets.
  expect(
    seen.filter((_, at) => at % 2).map(({ line, body, headers }) => [line, body, headers.authorization]),
  ).toEqual([
    ['POST /again', '{"a":1}', 'key'],
    ['GET /read', '', 'key'],
    ['POST /moved', '{"a":1}', undefined],
  ]);
  // "x" resolves against "/302/x" to that same address, so the redirect limit ends it.
  await expect(askOutside(`${at(service)}/302/x`)).rejects.toThrow('in circles');
});
