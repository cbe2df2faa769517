import { readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import react from '@vitejs/plugin-react';
import { type Browser, chromium, type Page } from 'playwright-core';
import { build, type Plugin } from 'vite';
import { DEFAULTS } from '#shared/settings/index.ts';
import { findChromium } from '../../desktop/shell/chromium/find.mjs';
import { catalogs } from '../../scripts/catalogs.ts';
import { type ServedPages, serve } from '../../test/pages/serve.ts';

declare global {
  /** How often React has drawn in each place of the window: see Frame.tsx. */
  var drawn: Record<string, number>;
}

const root = join(import.meta.dirname, '..', '..');
const outDir = join(root, 'out', 'profiled');

/** What stands before the path of a module whose components count their drawings. */
const COUNTED = '\0counted:';

/** React counts its work only in a build of its own, and only where it is told to. */
const profiled: Plugin = {
  name: 'profiled',
  enforce: 'pre',
  resolveId(source, importer = '') {
    if (source === 'react-dom/client') return this.resolve('react-dom/profiling', importer);
    if (source === './Frame.tsx' && importer.endsWith('AppShell.tsx')) {
      return join(import.meta.dirname, 'Frame.tsx');
    }
    if (importer.endsWith('HomePage.tsx') && /^\.\/.*\.tsx$/.test(source)) {
      return COUNTED + join(dirname(importer), source);
    }
  },
  load(id) {
    if (!id.startsWith(COUNTED)) return;
    const file = id.slice(COUNTED.length);
    const components = readFileSync(file, 'utf8').matchAll(/^export (?:const|function) ([A-Z]\w*[a-z]\w*)/gm);
    const counted = join(import.meta.dirname, 'counted.tsx');
    return [
      `import * as plain from ${JSON.stringify(file)};`,
      `import { counted } from ${JSON.stringify(counted)};`,
      `export * from ${JSON.stringify(file)};`,
      ...[...components].map(([, name]) => `export const ${name} = counted('${name}', plain.${name});`),
    ].join('\n');
  },
};

/** The main window with a server that answers from state. */
export async function startWindow() {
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
  return {
    server,
    browser,
    async stop() {
      await browser.close();
      await server.stop();
    },
  };
}

/** One page of it, as somebody sees it who has set the app up long ago. */
export async function openPage(browser: Browser, server: ServedPages, tab: string) {
  const page = await browser.newPage({ viewport: { width: 1920, height: 1080 } });
  await page.addInitScript(
    kept => {
      for (const [name, value] of Object.entries(kept)) localStorage.setItem(name, value);
    },
    { 'sendaro.tab': tab, 'sendaro.onboarding': JSON.stringify({ v: 1, existing: true, at: 1 }) },
  );
  await page.goto(server.address);
  await page.getByRole('main').waitFor();
  return page;
}

/** What is drawn from now on, and in how many of the display's frames. */
export const countDrawings = (page: Page, seconds: number) =>
  page.evaluate(async length => {
    globalThis.drawn = {};
    let frames = 0;
    const end = performance.now() + length * 1000;
    while (performance.now() < end) {
      await new Promise(requestAnimationFrame);
      frames += 1;
    }
    return { drawn: globalThis.drawn, frames };
  }, seconds);

/** Places with how often each was drawn, in words. */
export const placesDrawn = (places: readonly [place: string, times: number][]) =>
  places.map(([place, times]) => `${place} ${times}`).join(', ') || 'not drawn';
