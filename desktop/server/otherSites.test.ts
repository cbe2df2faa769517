import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Frame } from '#shared/contract/index.ts';
import { type RunningApp, startApp } from '../../test/app.ts';
import { startBrowser, type TestBrowser } from '../../test/browser.ts';
import { type StandIn, startStandIn } from '../../test/services/standIn.ts';

let app: RunningApp;
let browser: TestBrowser;
let site: StandIn;
const frames: Frame[] = [];
let socket: WebSocket;

beforeAll(async () => {
  [app, browser, site] = await Promise.all([startApp(), startBrowser(), startStandIn()]);
  await app.request('POST /api/settings', { productionMode: false });
  socket = new WebSocket(app.address.replace('http', 'ws'));
  socket.onmessage = ({ data }) => void frames.push(JSON.parse(data));
  await new Promise(resolve => socket.addEventListener('message', resolve, { once: true }));
});
afterAll(async () => {
  socket.close();
  await Promise.all([app.stop(), browser.stop(), site.stop()]);
});

const html = (body: string) => ({ headers: { 'content-type': 'text/html' }, body });

test('a page of another site changes nothing, reads nothing and frames nothing', async () => {
  const target = app.address;
  const form = `<form method="post" action="${target}/api/chat/clear"></form><script>document.forms[0].submit()</script>`;
  site.answer('GET /', () =>
    html(`
      <img src="${target}/api/chat/clear">
      <iframe name="app" src="${target}/?view=docks"></iframe>
      <iframe name="form" srcdoc='${form}'></iframe>
      <iframe name="sandboxed" sandbox="allow-scripts allow-forms" srcdoc='${form}'></iframe>`),
  );
  const page = await browser.open(site.address.replace('127.0.0.1', 'localhost'));
  const reached = await page.evaluate(async address => {
    const tries = {
      post: fetch(`${address}/api/chat/clear`, { method: 'POST', mode: 'no-cors', body: 'x=1' }).then(
        ({ type }) => type,
      ),
      // The browser asks first whether it may send this, and a control address answers every method.
      ask: fetch(`${address}/api/chat/clear`, { method: 'POST', headers: { 'x-own': '1' } }),
      read: fetch(`${address}/api/config`).then(answer => answer.text()),
      listen: new Promise((resolve, reject) => {
        const listener = new WebSocket(address.replace('http', 'ws'));
        listener.onmessage = ({ data }) => resolve(data);
        listener.onerror = () => reject(new Error('refused'));
      }),
    };
    const settled = await Promise.allSettled(Object.values(tries));
    return settled.map(one => (one.status === 'fulfilled' ? one.value : 'refused'));
  }, target);
  // A blind request gets an answer that no script can look into.
  expect(reached).toEqual(['opaque', 'refused', 'refused', 'refused']);

  await page.waitForLoadState('load');
  expect(page.frame('app')?.url()).toMatch(/^chrome-error:/);
  expect(frames.filter(({ type }) => type === 'clear')).toEqual([]);
});

test('a link from elsewhere opens overlays but controls nothing', async () => {
  site.answer('GET /chat', () => html(`<a href="${app.address}/api/chat/clear">look at this</a>`));
  const page = await browser.open(`${site.address.replace('127.0.0.1', 'localhost')}/chat`);
  await page.click('a');
  await page.waitForURL(/api\/chat\/clear/);
  expect(await page.textContent('h1')).toBe('Nothing was changed');
  expect(frames.filter(({ type }) => type === 'clear')).toEqual([]);

  // Typed or pasted, the same address works.
  await page.goto('about:blank');
  await page.goto(`${app.address}/api/chat/clear`);
  await expect.poll(() => frames.filter(({ type }) => type === 'clear')).toHaveLength(1);
});

test('a page of another site has no control address opened ahead of a click', async () => {
  const rules = { prefetch: [{ source: 'list', urls: [`${app.address}/api/chat/clear?ahead`] }] };
  site.answer('GET /ahead', () => html(`<script type="speculationrules">${JSON.stringify(rules)}</script>`));
  const before = frames.length;
  await browser.open(`${site.address.replace('127.0.0.1', 'localhost')}/ahead`);
  await expect.poll(app.log).toContain('refused a request that a browser made ahead');
  expect(frames.slice(before).filter(({ type }) => type === 'clear')).toEqual([]);
});
