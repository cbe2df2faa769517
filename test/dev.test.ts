/*
 * Runs the development script as a child process on a free port, with a config folder of its own,
 * and opens two of its pages in a real browser. Each page must draw something below its root,
 * report Vite's connection and log no error. Then the licenses are asked for by plain HTTP, and at
 * last the script is ended and its port must stop answering.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { startBrowser } from './browser.ts';
import { freePort } from './ports.ts';

it('pages are drawn from their sources under the policy of the built ones, and wait for changes', async () => {
  const home = mkdtempSync(join(tmpdir(), 'sendaro-dev-'));
  const port = await freePort();
  const env = { SENDARO_TEST_PORT: String(port), SENDARO_NO_WINDOW: '1', XDG_CONFIG_HOME: home };
  const dev = spawn(process.execPath, ['scripts/dev.ts'], {
    env: { ...process.env, ...env },
    stdio: 'ignore',
  });
  onTestFinished(() => void dev.kill());
  const browser = await startBrowser();
  await expect.poll(() => fetch(`http://127.0.0.1:${port}`).catch(() => null)).toBeTruthy();

  for (const path of ['/', '/?view=alertbox']) {
    const page = await browser.open('about:blank');
    const said: string[] = [];
    page.on('console', line => said.push(`${line.type()} ${line.text()}`));
    await page.goto(`http://127.0.0.1:${port}${path}`);
    // What a page that stays empty said tells why.
    const drawn = page.locator('#root > *');
    // A count of zero falls through to the console lines, so the poll goes on until the count is a
    // number, and a timeout prints those lines.
    await expect.poll(async () => (await drawn.count()) || said).toEqual(expect.any(Number));
    await expect.poll(() => said).toContain('debug [vite] connected.');
    expect(said.filter(line => line.startsWith('error'))).toEqual([]);
    await page.close();
  }
  await browser.stop();
  const licenses = await fetch(`http://127.0.0.1:${port}/licenses.txt`);
  expect(licenses.headers.get('content-type')).toContain('text/plain');
  expect(await licenses.text()).toContain('react');
  dev.kill();
  await once(dev, 'exit');
  await expect(fetch(`http://127.0.0.1:${port}`)).rejects.toThrow();
  rmSync(home, { recursive: true, maxRetries: 5 });
});
