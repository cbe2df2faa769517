import { globSync } from 'node:fs';
import { basename } from 'node:path';
import { fileURLToPath } from 'node:url';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';
import { catalogs } from './scripts/catalogs.ts';
import { writeLicenses } from './scripts/licenses/index.ts';
import { olderObs } from './scripts/olderObs.ts';

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url));

/** Modules that run in a thread of their own, by their names. */
const threads = Object.fromEntries(
  globSync('desktop/**/*.thread.ts', { cwd: at('.') }).map(file => [basename(file, '.ts'), at(file)]),
);

/**
 * One run builds both halves of the app: the pages into `out/dist`, the main process into `out/desktop`. Electron and
 * plain Node start the same files.
 */
export const buildApp = (locales: string, out: string) =>
  defineConfig({
    root: at('src'),
    publicDir: at('src/public'),
    plugins: [react(), catalogs(at(locales))],
    css: { postcss: { plugins: [olderObs] } },
    environments: {
      client: {
        build: {
          outDir: at(`${out}/dist`),
          emptyOutDir: true,
          // The browser of OBS 28 to 30: nothing newer may leave the build. Functions come from `src/boot/fills.ts`.
          target: 'chrome103',
          // Phones show these pages too, and Safari has names of its own.
          cssTarget: ['chrome103', 'ios16.4'],
          // Pages run under a policy that refuses inline scripts and data addresses as scripts.
          modulePreload: { polyfill: false },
          assetsInlineLimit: 0,
          license: { fileName: 'licenses.json' },
          chunkSizeWarningLimit: 1500,
        },
      },
      desktop: {
        consumer: 'server',
        resolve: {
          // Everything is bundled but what needs its own folder at run time.
          noExternal: true,
          external: ['electron', 'playwright-core', 'bufferutil', 'utf-8-validate'],
          conditions: ['node'],
        },
        build: {
          ssr: true,
          outDir: at(`${out}/desktop`),
          emptyOutDir: true,
          target: 'node24',
          minify: false,
          sourcemap: true,
          license: { fileName: 'licenses.json' },
          rollupOptions: {
            input: { start: at('desktop/start.ts'), ...threads },
            output: { entryFileNames: '[name].js', chunkFileNames: '[name]-[hash].js' },
          },
        },
      },
    },
    builder: {
      async buildApp(builder) {
        await Promise.all(Object.values(builder.environments).map(one => builder.build(one)));
        writeLicenses(at(out));
      },
    },
  });

export default buildApp('src/i18n/locales', 'out');
