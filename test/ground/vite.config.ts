/*
 * Builds every script directly in this folder, except the configuration itself, as an entry of its
 * own. Output names carry no hash, so usage.ts is found as out/ground/usage.js after each build.
 * The output folder is emptied first, and all styles go into one file instead of one per entry.
 */
import { globSync } from 'node:fs';
import { join } from 'node:path';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';
import { catalogs } from '../../scripts/catalogs.ts';

const root = join(import.meta.dirname, '..', '..');

/**
 * Pages of the tests' own, in the tests' own languages: every `test/ground/<name>.tsx` becomes `<name>.js`.
 */
export default defineConfig({
  root,
  publicDir: join(root, 'src', 'public'),
  plugins: [react(), catalogs(join(root, 'test', 'locales'))],
  build: {
    outDir: join(root, 'out', 'ground'),
    emptyOutDir: true,
    target: 'chrome127',
    modulePreload: { polyfill: false },
    assetsInlineLimit: 0,
    chunkSizeWarningLimit: 5000,
    cssCodeSplit: false,
    rolldownOptions: {
      input: globSync('test/ground/*.{ts,tsx}', { cwd: root })
        .filter(file => !file.endsWith('.config.ts'))
        .map(file => join(root, file)),
      output: { entryFileNames: '[name].js', assetFileNames: 'assets/[name][extname]' },
    },
  },
});
