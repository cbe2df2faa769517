// Opens the app: installs what is missing, builds when a source changed, then starts it.
import { spawn, spawnSync } from 'node:child_process';
import { join } from 'node:path';
// Reading it installs the packages.
import { findProgram, node, root } from './program.mjs';

const [program, ...args] = await findProgram(root, join('out', 'desktop', 'start.js'));
const built = spawnSync(node, [join(root, 'scripts', 'build.ts'), 'app'], { stdio: 'inherit' });
if (built.status !== 0) process.exit(1);

const app = spawn(program, [...args, ...process.argv.slice(2)], { stdio: 'inherit' });

// npm passes a signal on to the shell between us, which dies of it and tells nobody.
const parent = process.ppid;
setInterval(() => process.ppid !== parent && app.kill('SIGTERM'), 300);
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => app.kill(signal));
app.on('exit', (code, signal) => process.exit(signal ? 1 : code));
