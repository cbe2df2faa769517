/*
 * Builds reading aloud around one speech object: the voice engines, the outside speech services,
 * the history of gifters and the watch for lost voices. Chat reaches it through three steps, of
 * which one notes the message, one answers commands and one reads. Settings come in by two ways: a
 * store listener, set up by start and removed by stop, drops silenced speech, while settingsSaved
 * makes the Speaker.bot link and the lost voices follow. The result also carries the parts that
 * other wirings use.
 */
import { speaksWords } from '#shared/alertRules.ts';
import { speechCommands } from '#shared/chatCommands/allCommands.ts';
import { removalOf } from '#shared/removal.ts';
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
import { createGifterHistory } from '../../features/speech/gifterHistory.ts';
import { createSpeech } from '../../features/speech/index.ts';
import { createLostVoices } from '../../features/speech/lostVoices.ts';
import { monsterVoices, speakerBotVoices, talkmodachiVoice } from '../../features/speech/outside/engines.ts';
import { createSpeakerBotLink } from '../../features/speech/outside/speakerBotLink.ts';
import { channelIn, END } from '../../hub/index.ts';
import { guard } from '../../lib/guard.ts';
import { runTool } from '../../lib/runTool.ts';
import { mountNativeTtsRoutes } from '../routes/nativeTts.ts';
import { mountSpeechServiceRoutes } from '../routes/speechServices.ts';
import { mountTtsControlRoutes } from '../routes/ttsControls.ts';
import { createSayAloud } from '../sayAloud.ts';
import type { Ground, Wired } from './ground.ts';
import type { wireViewers } from './viewers.ts';

/** In the order of every list. */
function createEngines({ shell, build, switches, config, services: addresses, t }: Ground) {
  // A packaged app ignores the say switch. In an unpackaged one, a set switch makes the system
  // voices act as on macOS, whatever the platform, and is passed on to them; an empty one keeps
  // the real platform.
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

/** The pages that draw alerts, and whether custom scenes play there too. */
const ALERT_PAGES = new Map([
  ['alertbox', false],
  ['alerts', true],
]);

/** Chat read aloud. */
export function wireSpeech(ground: Ground, { metrics }: Pick<ReturnType<typeof wireViewers>, 'metrics'>) {
  const { keeper, services: addresses, switches, store, hub, t } = ground;
  const { broadcast, audience, tell } = hub;
  const monster = createTtsMonster({ broadcast, addresses });
  const talkmodachi = createTalkmodachi({ broadcast, addresses });
  const speakerBot = createSpeakerBot({ t, verbose: switches.speakerBotDebug });
  const gifters = createGifterHistory({
    viewers: metrics,
    supporters: audience.supporters,
    verbose: switches.speechDebug,
  });
  const speech = createSpeech({
    store,
    keeper,
    broadcast,
    engines: createEngines(ground),
    outside: {
      ttsmonster: monsterVoices(store, monster),
      talkmodachi: talkmodachiVoice(store, talkmodachi),
      speakerbot: speakerBotVoices(store, speakerBot, t),
    },
    isFirst: hub.isFirst,
    // True if an open page draws alerts and its rules speak this event. The Map gives undefined
    // for other pages and false for 'alertbox', so the test is against undefined; a plain truth
    // test would leave 'alertbox' out.
    isSaidByAlert: event =>
      hub.pages.open().some(({ kind }) => {
        const isCombined = ALERT_PAGES.get(kind);
        return isCombined !== undefined && speaksWords(store.settings.alertBoxOverlay, event, isCombined);
      }),
    gifters,
    personOf: hub.personOf,
    viewersLanguage: ground.viewersLanguage,
    viewerWords: ground.viewerWords,
    // Counted anew at each call, so it gives 0 as soon as the hub lists no open 'ttsaudio' page.
    players: () => hub.pages.open().filter(({ kind }) => kind === 'ttsaudio').length,
    onSpeech: (moment, item) => tell('clipPlayed', moment, item),
    onMutesEnded: () => hub.broadcastSettings(),
    reply: (chat, text, message, others) =>
      hub.postChat(chat, text, {
        words: { viewer: message, others },
        kind: 'command',
        user: message.user,
        channelId: channelIn(chat, message),
        account: 'broadcaster',
        withoutBot: true,
      }),
    record: dispatch => tell('readAloud', dispatch),
    verbose: switches.speechDebug,
  });
  const { health } = speech;
  const lostVoices = createLostVoices({
    store,
    broadcast,
    t,
    listVoices: speech.listVoices,
    notifications: ground.notifications,
  });
  // This is a function, run at start and again after each save of the settings, so that the link
  // follows them.
  const followSpeakerBot = createSpeakerBotLink({ store, health, broadcast, speakerBot });

  let stopListening: (() => void) | undefined;
  const wired: Wired = {
    chatSteps: {
      'native-tts/gate': speech.noteChat,
      'native-tts'(message, said) {
        // One message can call both a music skip and a speech command; the flag lets answerCommand
        // take that into account.
        const skipsSong = said.calls('music').some(({ command }) => command.id === 'skip');
        // A truthy answer becomes END, and a falsy one is returned as it is. The answer has to be
        // a plain value, as a promise would be truthy whatever it resolves to.
        return speech.answerCommand(message, said.calls('speech'), skipsSong) && END;
      },
      speech: speech.read,
    },
    commands: () => speechCommands(store.settings),
    on: {
      shown(message) {
        if (message.kind === 'moderation') speech.noteRemoval(removalOf(message));
      },
      pageClosed: speech.notePageClosed,
      streamEnded: speech.endStream,
    },
    hello: { ttsEngineDown: health.snapshot },
    answerTool: (socket, text) =>
      guard('native-tts/wsapi', 'message handler', () => speech.api.handleMessage(socket, text)),
    routes({ route, control }) {
      mountNativeTtsRoutes({ route, control }, ground, speech);
      route('GET /api/native-tts/lost-voices', () => ({ aliasIds: lostVoices.ids() }));
      mountTtsControlRoutes(control, ground);
      mountSpeechServiceRoutes(route, { store, monster, talkmodachi, speakerBot, t });
    },
    inside: { speechEngine: health.snapshot, historicalGifters: gifters.log },
    start() {
      speech.start();
      // Other changes are ignored: keys with 'relay' alone do nothing here, while keys that
      // include 'productionMode' call dropSilenced.
      stopListening = store.onSettingsChange(keys => {
        if (['tts', 'nativeTts', 'productionMode'].some(key => keys.includes(key))) speech.dropSilenced();
      });
      followSpeakerBot();
      lostVoices.start();
    },
    settingsSaved() {
      followSpeakerBot();
      lostVoices.follow();
    },
    // stopListening is undefined if start never ran, hence the optional call. speech.stop comes
    // last and its result is returned, so that a caller can wait for it.
    stop() {
      stopListening?.();
      lostVoices.stop();
      speakerBot.disconnect();
      return speech.stop();
    },
  };
  // Its members are spread into the result, and the overlays and the preflight check take sayAloud
  // from there.
  const aloud = createSayAloud({ store, speech, monster, talkmodachi, speakerBot });
  return { ...wired, speech, speakerBot, lostVoices, ...aloud };
}
