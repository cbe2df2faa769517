import { spawnSync } from 'node:child_process';

/** Tests run what ships: the app is built once before the first of them. */
export default function build() {
  if (process.env.SENDARO_SKIP_BUILD) return;
  const done = spawnSync('vite', ['build', '--app', '--logLevel', 'warn'], {
    stdio: 'inherit',
    shell: process.platform === 'win32',
    env: { ...process.env, NODE_ENV: 'production' },
  });
  if (done.status !== 0) throw new Error('The app could not be built.');
}
