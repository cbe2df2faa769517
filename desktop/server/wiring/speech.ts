import { createSpeakerBot } from '../../connectors/speakerbot/index.ts';
import { createTalkmodachi } from '../../connectors/talkmodachi/index.ts';
import { createTtsMonster } from '../../connectors/ttsmonster/index.ts';
import { createAzure } from '../../features/speech/engines/online/azure.ts';
import { createEdge, loadEdgeAccess } from '../../features/speech/engines/online/edge/index.ts';
import { createElevenLabs } from '../../features/speech/engines/online/elevenlabs.ts';
import { createGoogle } from '../../features/speech/engines/online/google.ts';
import { createPolly } from '../../features/speech/engines/online/polly.ts';
import { createStreamElements } from '../../features/speech/engines/online/streamelements.ts';
import { createSystemVoices } from '../../features/speech/engines/systemVoices/index.ts';
import { createSpeech } from '../../features/speech/index.ts';
import { monsterVoices, speakerBotVoices, talkmodachiVoice } from '../../features/speech/outsideEngines.ts';
import { createSpeakerBotLink } from '../../features/speech/speakerBotLink.ts';
import { runTool } from '../../lib/runTool.ts';
import { mountNativeTtsRoutes } from '../routes/nativeTts.ts';
import { mountTtsRoutes } from '../routes/tts.ts';
import { mountTtsControlRoutes } from '../routes/ttsControls.ts';
import type { Ground, Wired } from './ground.ts';

/** In the order of every list. */
function createEngines({ shell, build, switches, config, services: addresses, t }: Ground) {
  const say = build.isPackaged() ? '' : switches.say;
  const online = { addresses, t };
  return [
    createEdge(loadEdgeAccess(shell.paths.resources(), config.EDGE_ACCESS_MODULE), online),
    createSystemVoices({ platform: say ? 'darwin' : process.platform, run: runTool, say }),
    createStreamElements(online),
    createElevenLabs(online),
    createAzure(online),
    createPolly(online),
    createGoogle(online),
  ];
}

/** Chat read aloud. */
export function wireSpeech(ground: Ground) {
  const { shell, services: addresses, switches, store, hub, t } = ground;
  const { broadcast, outbound, audience, onSpeech, tell } = hub;
  const monster = createTtsMonster({ broadcast, addresses });
  const talkmodachi = createTalkmodachi({ broadcast, addresses });
  const speakerBot = createSpeakerBot({ t, verbose: switches.speakerBotDebug });
  const speech = createSpeech({
    store,
    userDataDir: shell.paths.userData(),
    broadcast,
    engines: createEngines(ground),
    outside: {
      ttsmonster: monsterVoices(store, monster),
      talkmodachi: talkmodachiVoice(store, talkmodachi),
      speakerbot: speakerBotVoices(store, speakerBot, t),
    },
    isEcho: outbound.echoes.isEcho,
    gifters: audience.history,
    onSpeech,
    record: dispatch => tell('readAloud', dispatch),
    verbose: switches.speechDebug,
  });
  const { noteChat, processCommand, read, notePageClosed, health } = speech;
  const followSpeakerBot = createSpeakerBotLink({ store, health, broadcast, speakerBot });
  hub.use({
    speech: { noteChat, processCommand, read, notePageClosed },
    speechApi: speech.api,
    speakerBot: { isConnected: speakerBot.isConnected },
    hello: { ttsEngineDown: health.snapshot },
  });

  const wired: Wired = {
    routes({ route, control }) {
      mountNativeTtsRoutes({ route, control }, ground, speech);
      mountTtsControlRoutes(control, ground);
      mountTtsRoutes(route, { store, monster, talkmodachi, speakerBot, t });
    },
    inside: { speechEngine: health.snapshot },
    start: followSpeakerBot,
    settingsSaved: followSpeakerBot,
    stop() {
      speakerBot.disconnect();
      return speech.stop();
    },
  };
  return { ...wired, speech };
}
