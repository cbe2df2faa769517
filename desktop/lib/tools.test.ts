import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { gzipSync } from 'node:zlib';
import { expect, onTestFinished, test } from 'vitest';
import { askOutside, loadOutside } from './outside.ts';
import { runTool } from './runTool.ts';
import { sameSecret } from './sameSecret.ts';

/** A service for one test: its address, and its end. */
async function serve(answer: RequestListener) {
  const server = createServer(answer);
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve));
  const end = () =>
    new Promise<void>(resolve => {
      server.close(() => resolve());
      server.closeAllConnections();
    });
  onTestFinished(end);
  return { address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`, end };
}

test('a secret equals only itself, and an unset one nothing', () => {
  expect([
    sameSecret('abc', 'abc'),
    sameSecret('abd', 'abc'),
    sameSecret('', ''),
    sameSecret(null, 'a'),
  ]).toEqual([true, false, false, false]);
});

test('a tool that hangs, fails or is missing answers all the same', async () => {
  const node = (script: string) =>
    runTool(process.execPath, ['-e', script], { timeoutMs: 2000, maxOutput: 1000 });
  expect(await runTool(process.execPath, ['-e', 'console.log("hi")'])).toMatchObject({
    ok: true,
    stdout: 'hi\n',
  });
  expect(await node('setInterval(() => {}, 1000)')).toMatchObject({ ok: false });
  expect(await node('for (;;) console.log("x".repeat(1000))')).toMatchObject({ ok: false });
  expect(await runTool('no-such-tool', [])).toMatchObject({ ok: false });
});

test('an answer without an end is given up before it fills the memory, however small it was packed', async () => {
  const packed = gzipSync(Buffer.alloc(16 * 1024 * 1024));
  const { address } = await serve((_req, res) => {
    const goOn = () => !res.destroyed && res.write(packed, () => setImmediate(goOn));
    res.writeHead(200, { 'content-encoding': 'gzip' });
    goOn();
  });
  for (const ask of [askOutside, loadOutside]) {
    await expect(ask(address, { timeoutMs: Infinity })).rejects.toThrow('the answer was too long');
  }
});

test('a service that fails is answered for; one that is silent or gone never names its address', async () => {
  const { address, end } = await serve((req, res) => {
    if (req.url !== '/silent') res.writeHead(503).end('busy');
  });

  expect(await askOutside(address, { method: 'POST', json: {} })).toMatchObject({
    ok: false,
    status: 503,
    body: null,
  });
  const silent = askOutside(`${address}/silent`, { timeoutMs: 50 });
  await expect(silent).rejects.toThrow('the request timed out');
  await end();
  await expect(askOutside(`${address}/?key=secret`)).rejects.toThrow(/^ECONN[A-Z]+$/);
  await expect(askOutside('not an address?key=secret')).rejects.toThrow(/^(?!.*secret)/);
});

test('a service that quotes what it refuses gives away no key', async () => {
  const service = await serve(async (req, res) => {
    let body = '';
    for await (const chunk of req) body += chunk;
    const status = req.headers['x-wanted'] ? 200 : 401;
    res.writeHead(status).end(`no ${req.url} for ${req.headers['x-api-key']}: ${body}`);
  });
  const address = `${service.address}/voices?key=hunter-in%2Bquery&lang=en`;
  const headers = { 'X-Api-Key': 'Bearer hunter/in+the.header==' };
  for (const content of [
    { json: { userToken: 'hunter-in-json' } },
    { form: { client_secret: 'hunter-in-form' } },
  ]) {
    const question = { method: 'POST', headers, ...content };
    const said = [
      (await askOutside(address, question)).text,
      String((await loadOutside(address, question)).body),
    ];
    for (const text of said) {
      expect(text).toContain('no /voices?key=…&lang=en for Bearer …:');
      expect(text).not.toMatch(/hunter-|the\.header/);
    }
  }
  const granted = await askOutside(address, { headers: { ...headers, 'x-wanted': '1' } });
  expect(granted.text).toContain('hunter-in%2Bquery');
});
