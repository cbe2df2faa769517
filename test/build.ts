import { spawnSync } from 'node:child_process';

function build(...options: string[]) {
  const done = spawnSync('vite', ['build', '--logLevel', 'warn', ...options], {
    stdio: 'inherit',
    shell: process.platform === 'win32',
    env: { ...process.env, NODE_ENV: 'production' },
  });
  if (done.status !== 0) throw new Error('The app could not be built.');
}

/** Tests run what ships: the app is built once before the first of them, and the tests' own pages beside it. */
export default function buildAll() {
  if (process.env.SENDARO_SKIP_BUILD) return;
  build('--app');
  build('--config', 'test/ground/vite.config.ts');
}
