import react from '@vitejs/plugin-react';
import { defineConfig, type TestProjectConfiguration } from 'vitest/config';
import { catalogs } from './scripts/catalogs.ts';

// A busy machine is no failure: these only end what hangs.
const PATIENCE_MS = 900_000;

const project = (name: string, include: string[], isolate: boolean): TestProjectConfiguration => ({
  // Two small languages of the tests' own.
  plugins: [react(), catalogs('test/locales')],
  test: {
    name,
    include: include.map(place => `${place}/**/*.test.{ts,tsx}`),
    isolate,
    restoreMocks: true,
    pool: 'forks',
    // Node reads TypeScript with WebAssembly, and V8 may crash when two threads speed up the same call out of it.
    execArgv: ['--wasm-wrapper-tiering-budget=1000000000'],
    setupFiles: ['test/leaks.ts'],
    testTimeout: PATIENCE_MS,
    hookTimeout: PATIENCE_MS,
    expect: { poll: { timeout: 90_000 } },
    // CI and a streamer's own PC alike: a test never opens a browser tab or reports anything.
    env: { NODE_ENV: 'test', SENDARO_NO_BROWSER: '1' },
  },
});

export default defineConfig({
  test: {
    // What a passing test says is read by nobody.
    silent: 'passed-only',
    globalSetup: ['test/tempFolder.ts', 'test/build.ts'],
    projects: [
      // Modules of the main process keep no state of their own, so their files can share a process.
      project('main process', ['desktop', 'src/shared'], false),
      project('pages', ['src/!(shared)', 'test'], true),
    ],
  },
});
