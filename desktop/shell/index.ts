import type { Shell } from './types.ts';

export * from './types.ts';

/** The shell of this process. */
export async function openShell({ headless }: { headless: boolean }): Promise<Shell> {
  if (process.versions.electron) return (await import('./electron/index.ts')).createElectronShell();
  return (await import('./chromium/index.ts')).createChromiumShell({ headless });
}
