import type { Translate } from '#shared/platforms/capabilities.ts';
import { type RunTool, runTool } from '../../../lib/runTool.ts';
import type { Shell } from '../../../shell/index.ts';
import type { Store } from '../../../store/index.ts';
import { findInstalled } from './installed.ts';
import { launchProgram } from './launch.ts';
import { listWindowed } from './windowed.ts';

interface Deps {
  store: Pick<Store, 'settings'>;
  shell: Pick<Shell, 'openExternal' | 'openPath'>;
  t: Translate;
  platform?: NodeJS.Platform;
  run?: RunTool;
}

/** The programs that must be open while the streamer is live. */
export function createRequiredApps({ store, shell, t, platform = process.platform, run = runTool }: Deps) {
  const listed = () => store.settings.preflight.requiredApps;
  return {
    running: () => listWindowed(platform, run),
    /** Those that are installed, and not listed yet. */
    async suggestions() {
      const known = new Set(listed().map(({ exe }) => exe.toLowerCase()));
      return (await findInstalled({ platform, t })).filter(({ exe }) => !known.has(exe.toLowerCase()));
    },
    /** False for one that has no launch path. */
    async launch(id: string) {
      const path = listed().find(app => app.id === id)?.path;
      if (!path) return false;
      await launchProgram(path, { platform, shell, t });
      return true;
    },
  };
}
export type RequiredApps = ReturnType<typeof createRequiredApps>;
