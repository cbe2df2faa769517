import react from '@vitejs/plugin-react';
import { defineConfig } from 'vitest/config';

export default defineConfig({
  plugins: [react()],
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
