import react from '@vitejs/plugin-react';
import { defineConfig } from 'vitest/config';
import { catalogs } from './scripts/catalogs.ts';

export default defineConfig({
  // Two small languages of the tests' own.
  plugins: [react(), catalogs('test/locales')],
  test: {
    include: ['{desktop,src,test}/**/*.test.{ts,tsx}'],
    setupFiles: ['test/leaks.ts'],
    globalSetup: ['test/build.ts'],
    testTimeout: 15_000,
    hookTimeout: 30_000,
    pool: 'forks',
    // CI and a streamer's own PC alike: a test never opens a browser tab or reports anything.
    env: { NODE_ENV: 'test', SENDARO_NO_BROWSER: '1' },
  },
});
