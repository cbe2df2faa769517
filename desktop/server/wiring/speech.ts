import { createSystemVoices } from '../../features/speech/engines/systemVoices/index.ts';
import { createSpeech } from '../../features/speech/index.ts';
import { runTool } from '../../lib/runTool.ts';
import { mountNativeTtsRoutes } from '../routes-native-tts.ts';
import { mountTtsControlRoutes } from '../routes-tts-controls.ts';
import type { Ground, Wired } from './ground.ts';

/** Chat read aloud. */
export function wireSpeech(ground: Ground) {
  const { shell, build, switches, store, hub } = ground;
  const { broadcast, outbound, audience, onSpeech, recordSpeech } = hub;
  const say = build.isPackaged() ? '' : switches.say;
  const speech = createSpeech({
    store,
    userDataDir: shell.paths.userData(),
    broadcast,
    engines: [createSystemVoices({ platform: say ? 'darwin' : process.platform, run: runTool, say })],
    outside: {},
    isEcho: outbound.echoes.isEcho,
    gifters: audience.history,
    onSpeech,
    record: recordSpeech,
    verbose: switches.speechDebug,
  });
  const { noteChat, processCommand, read, notePageClosed, health } = speech;
  hub.use({
    speech: { noteChat, processCommand, read, notePageClosed },
    speechApi: speech.api,
    hello: { ttsEngineDown: health.snapshot },
  });

  const wired: Wired = {
    routes({ route, control }) {
      mountNativeTtsRoutes({ route, control }, ground, speech);
      mountTtsControlRoutes(control, ground);
    },
    inside: { speechEngine: health.snapshot },
    stop: speech.stop,
  };
  return { ...wired, speech };
}
