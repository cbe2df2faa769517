import { readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import react from '@vitejs/plugin-react';
import { type Browser, chromium } from 'playwright-core';
import { build, type Plugin } from 'vite';
import type { ChatLine } from '#shared/records.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { findChromium } from '../desktop/shell/chromium/find.mjs';
import { catalogs } from '../scripts/catalogs.ts';
import { type ServedPages, serve } from '../test/pages/serve.ts';
import type { Measure } from './run.ts';

declare global {
  /** How often React has drawn in each place of the window: see profiled/Frame.tsx. */
  var drawn: Record<string, number>;
}

const LINES = 500;
const SECONDS = 10;

const root = join(import.meta.dirname, '..');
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
      return join(import.meta.dirname, 'profiled', 'Frame.tsx');
    }
    if (importer.endsWith('HomePage.tsx') && /^\.\/.*\.tsx$/.test(source)) {
      return COUNTED + join(dirname(importer), source);
    }
  },
  load(id) {
    if (!id.startsWith(COUNTED)) return;
    const file = id.slice(COUNTED.length);
    const components = readFileSync(file, 'utf8').matchAll(/^export (?:const|function) ([A-Z]\w*[a-z]\w*)/gm);
    const counted = join(import.meta.dirname, 'profiled', 'counted.tsx');
    return [
      `import * as plain from ${JSON.stringify(file)};`,
      `import { counted } from ${JSON.stringify(counted)};`,
      `export * from ${JSON.stringify(file)};`,
      ...[...components].map(([, name]) => `export const ${name} = counted('${name}', plain.${name});`),
    ].join('\n');
  },
};

const line = (index: number): ChatLine => ({
  user: `viewer${index % 37}`,
  platform: (['twitch', 'youtube', 'kick', 'tiktok'] as const)[index % 4]!,
  text: `that was wow number ${index}, what a play!`,
  timestamp: Date.now(),
});

/** How often each place of an open page is drawn while a lively chat comes in. */
async function countDrawings(browser: Browser, server: ServedPages, tab: string) {
  const page = await browser.newPage({ viewport: { width: 1920, height: 1080 } });
  await page.addInitScript(
    kept => {
      for (const [name, value] of Object.entries(kept)) localStorage.setItem(name, value);
    },
    { 'sendaro.tab': tab, 'sendaro.onboarding': JSON.stringify({ v: 1, existing: true, at: 1 }) },
  );
  await page.goto(server.address);
  await page.getByRole('main').waitFor();
  // The first line of all is news elsewhere, too.
  server.send({ type: 'chat', message: line(0) });
  // What the window asks for and reports at its start is done by then.
  await page.waitForTimeout(7000);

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
  const counted = await counting;
  await page.close();
  return counted;
}

interface Place {
  what: string;
  /** Shows the chat. */
  chat: string;
  /** Hold it. */
  around?: readonly string[];
}

function judge(
  { what, chat, around = [] }: Place,
  { drawn, frames }: Awaited<ReturnType<typeof countDrawings>>,
) {
  const count = drawn[chat] ?? 0;
  const extra = Object.entries(drawn).filter(([place]) => place !== chat && !around.includes(place));
  return [
    {
      what: `${what}, ${LINES} chat lines in ${SECONDS} seconds, chat`,
      result: `drawn ${count} times in ${frames} frames`,
      goal: 'once per frame at most',
      ok: count > 0 && count <= frames,
    },
    {
      what: `${what}, meanwhile everything else`,
      result: extra.map(([place, times]) => `${place} ${times}`).join(', ') || 'not drawn',
      goal: 'not drawn',
      ok: extra.length === 0,
    },
  ];
}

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
  const preview = await countDrawings(browser, server, 'appearance');
  const home = await countDrawings(browser, server, 'home');
  await browser.close();
  await server.stop();
  return [
    ...judge({ what: 'window', chat: 'preview' }, preview),
    ...judge({ what: 'Home', chat: 'HomeChatFeed', around: ['page'] }, home),
  ];
}
