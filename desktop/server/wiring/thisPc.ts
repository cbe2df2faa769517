/*
 * Builds the log retention first and hands it to the object for this PC, then returns that object
 * beside the hooks for routes, start and stop. A second strand follows streams: their start and
 * end go to the chat style usage, which reads the setting through a function and sends through
 * `usage.setting`.
 */
import { createChatStyleUsage } from '../../logs/chatStyleUsage.ts';
import { createLogRetention } from '../../logs/logRetention.ts';
import { mountDiagnosticsRoutes } from '../routes/diagnostics.ts';
import { createThisPc } from '../thisPc.ts';
import type { Ground, Wired } from './ground.ts';
import type { wireSpeech } from './speech.ts';

/** What the app tells of this PC, and how long its logs stay. */
export function wireThisPc(ground: Ground, { speech }: ReturnType<typeof wireSpeech>) {
  const { shell, store, build, hub, crashLogger, usage } = ground;
  const logs = createLogRetention({ store, dir: crashLogger.dir });
  const thisPc = createThisPc({
    store,
    build,
    hub,
    logs,
    speechEngine: speech.health.snapshot,
    userDataDir: shell.paths.userData(),
  });

  const { streamStarted, streamEnded } = createChatStyleUsage({
    // A chat page inside the app doesn't count: with one there and none outside it, this is false.
    isOnStream: () => hub.pages.open().some(({ kind, inApp }) => kind === 'chat' && !inApp),
    style: () => store.settings.chatStyle,
    send: usage.setting,
  });

  const wired: Wired = {
    on: { streamStarted, streamEnded },
    routes: ({ route }) => mountDiagnosticsRoutes(route, { store, shell, thisPc, logs }),
    start: logs.start,
    stop() {
      // Stopping also ends the usage of a stream, so `streamEnded` can be called with no stream
      // under way.
      streamEnded();
      logs.stop();
    },
  };
  return { ...wired, thisPc };
}
