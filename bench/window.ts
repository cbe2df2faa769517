import { join } from 'node:path';
import react from '@vitejs/plugin-react';
import { chromium } from 'playwright-core';
import { build, type Plugin } from 'vite';
import type { ChatLine } from '#shared/records.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { findChromium } from '../desktop/shell/chromium/find.mjs';
import { catalogs } from '../scripts/catalogs.ts';
import { serve } from '../test/pages/serve.ts';
import type { Measure } from './run.ts';

declare global {
  /** How often React has drawn in each place of the window: see profiled/Frame.tsx. */
  var drawn: Record<string, number>;
}

const LINES = 500;
const SECONDS = 10;

const root = join(import.meta.dirname, '..');
const outDir = join(root, 'out', 'profiled');

/** React counts its work only in a build of its own, and only where it is told to. */
const profiled: Plugin = {
  name: 'profiled',
  enforce: 'pre',
  resolveId(source, importer) {
    if (source === 'react-dom/client') return this.resolve('react-dom/profiling', importer);
    if (source === './Frame.tsx' && importer?.endsWith('AppShell.tsx')) {
      return join(import.meta.dirname, 'profiled', 'Frame.tsx');
    }
  },
};

const line = (index: number): ChatLine => ({
  user: `viewer${index % 37}`,
  platform: (['twitch', 'youtube', 'kick', 'tiktok'] as const)[index % 4]!,
  text: `that was wow number ${index}, what a play!`,
  timestamp: Date.now(),
});

/** What a lively chat costs the window that the streamer has open all day. */
export async function run(): Promise<Measure[]> {
  await build({
    configFile: false,
    root: join(root, 'src'),
    publicDir: join(root, 'src', 'public'),
    logLevel: 'warn',
    plugins: [profiled, react(), catalogs(join(root, 'src', 'i18n', 'locales'))],
    build: { outDir, emptyOutDir: true, target: 'chrome127', chunkSizeWarningLimit: 5000 },
  });
  const server = await serve(outDir);
  server.answer('GET /api/config', () => ({ body: { settings: DEFAULTS.settings } }));
  const browser = await chromium.launch({ executablePath: findChromium()! });
  const page = await browser.newPage({ viewport: { width: 1920, height: 1080 } });
  await page.addInitScript(() => localStorage.setItem('sendaro.tab', 'appearance'));
  await page.goto(server.address);
  await page.getByRole('main').waitFor();
  // What the window asks for at its start has been answered by then.
  await page.waitForTimeout(4000);

  const counting = page.evaluate(async seconds => {
    globalThis.drawn = {};
    let frames = 0;
    const end = performance.now() + seconds * 1000;
    while (performance.now() < end) {
      await new Promise(requestAnimationFrame);
      frames += 1;
    }
    return { drawn: globalThis.drawn, frames };
  }, SECONDS + 1);
  for (let sent = 0; sent < LINES; sent++) {
    server.send({ type: 'chat', message: line(sent) });
    await new Promise(resolve => setTimeout(resolve, (SECONDS * 1000) / LINES));
  }
  const { drawn, frames } = await counting;
  await browser.close();
  await server.stop();

  const { preview = 0, ...others } = drawn;
  const extra = Object.entries(others).filter(([, count]) => count > 0);
  return [
    {
      what: `window, ${LINES} chat lines in ${SECONDS} seconds, chat preview`,
      result: `drawn ${preview} times in ${frames} frames`,
      goal: 'once per frame at most',
      ok: preview > 0 && preview <= frames,
    },
    {
      what: 'window, meanwhile everything else',
      result: extra.map(([place, count]) => `${place} ${count}`).join(', ') || 'not drawn',
      goal: 'not drawn',
      ok: extra.length === 0,
    },
  ];
}
