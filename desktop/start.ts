import { openShell } from './shell/index.ts';
import { readSwitches } from './switches.ts';

const { underTest } = readSwitches();
const shell = await openShell({ headless: underTest });
const { startApp } = await import('./main.ts');
await startApp(shell);
