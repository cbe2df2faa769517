/*
 * Runs the assembled server pipeline on a loopback port and checks, through raw HTTP requests,
 * what it lets through, refuses, redirects and logs. One server answers all tests: the setup
 * builds it with a few small routes and a throwaway page folder, and the control route and the
 * failure log write into two shared arrays. Both are emptied before each test, so a test finds
 * only what its own requests left there.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { request, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import express from 'express';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { t } from '../../src/i18n/node.ts';
import { failedRequests } from './failedRequests.ts';
import { createGates } from './gates.ts';
import { servePages } from './pages.ts';
import { createPipeline } from './pipeline.ts';
import { createRoute } from './router.ts';

let port: number;
let server: Server;
const distDir = mkdtempSync(join(tmpdir(), 'sendaro-dist-'));
const changes: string[] = [];
const failures: unknown[][] = [];

beforeAll(async () => {
  mkdirSync(join(distDir, 'assets'));
  writeFileSync(join(distDir, 'index.html'), '<title>Sendaro</title>');
  writeFileSync(join(distDir, 'assets', 'main-1a2b.js'), 'run()');

  const pipeline = createPipeline({
    failedRequests: failedRequests({
      noteFail: (...failure) => void failures.push(failure),
      plainHttpError: body =>
        (body as { error?: string }).error === 'fetch failed'
          ? { ...(body as object), error: 'Check your internet connection.', detail: 'fetch failed' }
          : body,
      userAgentToken: 'Electron/45.0.0',
    }),
    gates: createGates(
      {
        // Both checks read `port` when a request comes in, because the server gets its port only
        // after the gates are built. A host may leave the port out but not name a different one,
        // and its case doesn't matter.
        isOwnHost: host =>
          new RegExp(`^(127\\.0\\.0\\.1|localhost)(:${port})?$`).test(host?.toLowerCase() ?? ''),
        // Here the port is required, and the text "null", which a sandboxed frame sends as its
        // origin, doesn't match.
        isOwnOrigin: origin =>
          new RegExp(`^https?://(127\\.0\\.0\\.1|localhost):${port}$`).test(origin ?? ''),
      },
      t,
    ),
    ownBodies: { '/api/backup/restore': express.json({ limit: '20mb' }) },
    ownWindow: {},
  });
  // With `anyMethod` the route also answers a plain GET, although its key says POST; the Stream
  // Deck case depends on that.
  const control = createRoute(pipeline.app, { anyMethod: true });
  control('POST /api/chat/clear', ({ req }) => {
    changes.push(req.originalUrl);
    return { ok: true };
  });
  pipeline.app.all('/api/webhooks/kofi', (_req, res) => void res.json({ ok: true }));
  pipeline.app.post('/api/backup/restore', (req, res) => void res.json({ size: req.body.backup.length }));
  pipeline.app.get('/api/goals/:id', (_req, res) => void res.status(500).json({ error: 'fetch failed' }));
  // Has to follow the routes: the page entry answers every GET that reaches it, so a route added
  // later would get none. The port given here ends up only in the policy's `frame-ancestors`,
  // which no test reads, so it needn't be the real one.
  pipeline.close(servePages({ distDir, port: 1, buildId: 'build-1' }));

  // Port 0 lets the system pick a free one, which is read back once the server listens.
  server = pipeline.app.listen(0, '127.0.0.1');
  await new Promise(resolve => server.once('listening', resolve));
  port = (server.address() as AddressInfo).port;
});
afterAll(async () => {
  await new Promise(resolve => server.close(resolve));
  rmSync(distDir, { recursive: true });
});
beforeEach(() => {
  // Emptied in place, since the handlers built in the setup keep writing to these same arrays.
  changes.length = 0;
  failures.length = 0;
});

interface Ask {
  method?: string;
  headers?: Record<string, string>;
  body?: string;
}

/** Unlike `fetch`, it sends the headers that only a browser may set, and a path as it stands. */
function ask(path: string, { method = 'GET', headers = {}, body }: Ask = {}) {
  return new Promise<{ status: number; headers: Record<string, unknown>; text: string }>(
    (resolve, reject) => {
      // Without a shared agent each request has its own connection, so no idle one holds up
      // `server.close` at the end.
      const req = request({ port, host: '127.0.0.1', path, method, headers, agent: false }, async res => {
        const chunks: Buffer[] = [];
        for await (const chunk of res) chunks.push(chunk);
        resolve({
          status: res.statusCode ?? 0,
          headers: res.headers,
          text: Buffer.concat(chunks).toString(),
        });
      });
      req.on('error', reject);
      req.end(body);
    },
  );
}

const OTHER_SITE = { 'Sec-Fetch-Site': 'cross-site', 'Sec-Fetch-Mode': 'no-cors' };
const LINK = { 'Sec-Fetch-Site': 'cross-site', 'Sec-Fetch-Mode': 'navigate' };

test('nothing but the app and programs on this PC gets through', async () => {
  const control = '/api/chat/clear';
  const own = `http://localhost:${port}`;
  // `refused` is a part of the expected answer, or null where the request must get through with
  // 200 and `{"ok":true}`. A case without a `path` asks for the control address. "/API/chat/clear"
  // expects a redirect because routing is case sensitive: it matches no route, falls through to
  // the pages and is sent on to an address with the build's `_v`.
  const cases: [name: string, ask: Ask & { path?: string }, refused: string | null][] = [
    ['a Stream Deck key', {}, null],
    ['a program', { method: 'POST' }, null],
    ['an own page', { method: 'POST', headers: { Origin: `http://127.0.0.1:${port}` } }, null],
    ['an own page under the other name', { headers: { ...OTHER_SITE, Referer: `${own}/?view=docks` } }, null],
    ['the other name, posting', { method: 'POST', headers: { ...OTHER_SITE, Origin: own } }, null],
    ['a shouted own name', { headers: { Host: `LOCALHOST:${port}` } }, null],
    ['a name that points here', { headers: { Host: `evil.example:${port}` } }, 'forbidden host'],
    ['another port', { headers: { Host: '127.0.0.1:80' } }, 'forbidden host'],
    ['a picture of another site', { headers: OTHER_SITE }, 'forbidden: request from another website'],
    [
      'a picture whose site imitates the name',
      { headers: { ...OTHER_SITE, Referer: `http://localhost:${port}.evil.example/` } },
      'forbidden: request from another website',
    ],
    ['a link in a chat', { headers: LINK }, 'Nothing was changed'],
    [
      "a viewer's picture on an own page",
      { headers: { 'Sec-Fetch-Site': 'same-origin', 'Sec-Fetch-Dest': 'image' } },
      'a control address is no picture',
    ],
    [
      'a picture that an own page reads itself',
      { headers: { 'Sec-Fetch-Site': 'same-origin', 'Sec-Fetch-Dest': 'empty', Accept: 'image/*' } },
      'a control address is no picture',
    ],
    ['a form', { method: 'POST', headers: { Origin: 'https://evil.example' } }, 'forbidden origin'],
    ['a sandboxed frame', { method: 'POST', headers: { Origin: 'null' } }, 'forbidden origin'],
    ['another spelling', { path: '/API/chat/clear', headers: LINK }, 'Redirecting'],
    ['a tunnelled webhook', { path: '/api/webhooks/kofi', headers: { Host: 'my.tunnel.example' } }, null],
  ];
  for (const [name, { path = control, ...rest }, refused] of cases) {
    // `beforeEach` runs once per test, not per case, so the record is cleared here as well.
    changes.length = 0;
    const { status, text } = await ask(path, rest);
    if (refused) expect(text, name).toContain(refused);
    else expect([name, status, text]).toEqual([name, 200, '{"ok":true}']);
    // The text alone wouldn't show that a refused request had already run the handler. The webhook
    // and the other spelling never reach it, so they leave no change.
    if (path === control) expect(changes, name).toHaveLength(refused ? 0 : 1);
    else expect(changes, name).toEqual([]);
  }
});

test('a website that never stops knocking does not fill the log', async () => {
  const warn = vi.spyOn(console, 'warn');
  // Each knock has another address of over 5000 characters, so neither repeated lines nor their
  // length may be what keeps the log small.
  for (let knock = 0; knock < 100; knock++) {
    await ask(`/api/${knock}${'x'.repeat(5000)}`, { headers: OTHER_SITE });
  }
  expect(warn.mock.calls.length).toBeLessThan(70);
  expect(String(warn.mock.lastCall).length).toBeLessThan(500);
  // The gates stand ahead of the failed-request log, so what they refuse isn't noted as a failure.
  expect(failures).toEqual([]);
});

test('pages come fresh, their scripts from the cache', async () => {
  const first = await ask('/?view=chat&_v=old&style=a%20b');
  expect(first.status).toBe(302);
  // `_v` is replaced where it stood, between the other two values, and writing the query anew
  // turns `%20` into `+`.
  expect(first.headers.location).toBe('/?view=chat&_v=build-1&style=a+b');
  expect(first.headers['cache-control']).toBe('no-store');

  // The first is the folder's index file; the second matches no file and gets the page entry. The
  // third needs no `_v`, because addresses under "/api/" are not redirected, and an unknown one
  // still ends at the page.
  for (const path of [first.headers.location as string, '/some/overlay?_v=build-1', '/api/not-routed']) {
    const page = await ask(path);
    expect([path, page.status, page.text]).toEqual([path, 200, '<title>Sendaro</title>']);
    expect(page.headers['cache-control']).toContain('no-store');
    expect(page.headers['content-security-policy']).toContain("script-src 'self'");
  }
  const script = await ask('/assets/main-1a2b.js');
  expect(script.text).toBe('run()');
  expect(script.headers['cache-control']).toBe('public, max-age=31536000, immutable');

  // The page entry takes only GET and HEAD, so a POST to an unknown address falls through to the
  // 404.
  expect((await ask('/api/not-routed', { method: 'POST' })).status).toBe(404);
});

test.each(['//evil.example/x', '/\\evil.example/x', '/\\/\\//evil.example/x'])(
  'the fresh address of %s stays on this server',
  async path => {
    const { headers } = await ask(path);
    // Resolved the way a browser does it: a location that still began with two slashes, or a slash
    // and a backslash, would give `evil.example` as the host.
    const leadsTo = new URL(headers.location as string, `http://127.0.0.1:${port}`);
    expect(leadsTo.host).toBe(`127.0.0.1:${port}`);
  },
);

test('a failed request is worded for the streamer and logged without what it carried', async () => {
  const answer = await ask('/api/goals/7?key=live_secret', {
    headers: { 'User-Agent': 'Sendaro-OBS-Plugin/2' },
  });
  expect(answer.status).toBe(500);
  expect(JSON.parse(answer.text)).toEqual({
    error: 'Check your internet connection.',
    detail: 'fetch failed',
  });
  // The log names the route's pattern, so neither the 7 nor the key in the query gets into it, and
  // it keeps the original error instead of the reworded one.
  expect(failures).toEqual([
    ['api GET /api/goals/:id 500', 'fetch failed', { ms: expect.any(Number), from: 'obs-plugin' }],
  ]);
});

test('no answer shows a stack trace, and only the restore takes a large body', async () => {
  const json = { 'Content-Type': 'application/json' };
  // Eleven megabytes lie between the common limit of 10 and the restore's own 20, so the same body
  // passes in one place and gets 413 in the other.
  const large = JSON.stringify({ backup: 'x'.repeat(11 * 1024 * 1024) });

  const restored = await ask('/api/backup/restore', { method: 'POST', headers: json, body: large });
  expect(restored.text).toBe(`{"size":${11 * 1024 * 1024}}`);
  const foreign = { ...json, Origin: 'https://evil.example' };
  expect((await ask('/api/backup/restore', { method: 'POST', headers: foreign, body: large })).status).toBe(
    403,
  );

  // The webhook's 200,000 characters are far below the common limit but above its own 100kb, so
  // the 413 shows that the smaller limit applies first. `%ZZ` can't be decoded as a path
  // parameter, which Express itself answers with 400.
  const refusals: [string, Ask, number][] = [
    ['/api/chat/clear', { method: 'POST', headers: json, body: large }, 413],
    ['/api/chat/clear', { method: 'POST', headers: json, body: '{"key": live_secret}' }, 400],
    // Refused unread: a website could hold up the chat with what takes long to parse.
    ['/api/chat/clear', { method: 'POST', headers: foreign, body: '{"a":' }, 403],
    // Strangers reach it through a tunnel, and its secret is asked for later.
    ['/api/webhooks/kofi', { method: 'POST', headers: json, body: JSON.stringify('x'.repeat(200_000)) }, 413],
    ['/api/goals/%ZZ', {}, 400],
  ];
  for (const [path, options, status] of refusals) {
    const answer = await ask(path, options);
    expect(answer.status).toBe(status);
    expect(answer.text).not.toMatch(/node_modules|\bat .*:\d+/);
  }
  // The parser's message for the broken JSON may quote the body, so this holds only while the
  // parsers run ahead of the failed-request log.
  expect(JSON.stringify(failures)).not.toContain('live');
  expect(changes).toEqual([]);
});
