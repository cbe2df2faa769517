import { createLogKeeping } from '../../logs/logKeeping.ts';
import { mountDiagnosticsRoutes } from '../routes/diagnostics.ts';
import { createThisPc } from '../thisPc.ts';
import type { Ground, Wired } from './ground.ts';
import type { wireSpeech } from './speech.ts';

/** What the app tells of this PC, and how long its logs stay. */
export function wireThisPc(ground: Ground, { speech }: ReturnType<typeof wireSpeech>) {
  const { shell, store, build, hub, crashLogger } = ground;
  const logs = createLogKeeping({ store, dir: crashLogger.dir });
  const thisPc = createThisPc({
    store,
    build,
    hub,
    logs,
    speechEngine: speech.health.snapshot,
    userDataDir: shell.paths.userData(),
  });

  const wired: Wired = {
    routes: ({ route }) => mountDiagnosticsRoutes(route, { store, shell, thisPc, logs }),
    start: logs.start,
    stop: logs.stop,
  };
  return { ...wired, thisPc };
}
