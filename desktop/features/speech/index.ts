import type { Words } from '#shared/amountWords.ts';
import type { ShownMessage } from '#shared/contract/hub.ts';
import type { Broadcast } from '#shared/contract/index.ts';
import type { TtsQueueItem } from '#shared/contract/speech.ts';
import type { PlatformEvent } from '#shared/records.ts';
import { isTest } from '#shared/removal.ts';
import { own } from '#shared/settings/rules.ts';
import { engineFor, type OutsideEngineId } from '#shared/speechCatalog.ts';
import type { Named } from '#shared/viewerNames.ts';
import type { Hub, SpeechDispatch, SpeechMoment } from '../../hub/index.ts';
import type { Keeper } from '../../lib/keeper.ts';
import { createTimers } from '../../lib/timers.ts';
import type { PersonOf } from '../../platforms/index.ts';
import type { Store } from '../../store/index.ts';
import { createAliasVoices } from './alias.ts';
import { createAloud } from './aloud.ts';
import { createAnswerCommand } from './answerCommand.ts';
import { createAppVoices, type SpeechRequest } from './appVoices.ts';
import { blockedName, type Gifters } from './audience.ts';
import { createSounds } from './clipsForPages.ts';
import { createSpeechCommands } from './commands.ts';
import { createDispatch } from './dispatch.ts';
import { createEngineHealth } from './engineHealth.ts';
import { createEngines, type TtsEngine } from './engines/index.ts';
import { createEvaluateTts } from './evaluateTts.ts';
import { createOutsideSpeech, type OutsideEngine } from './outside/speak.ts';
import { createSpeechQueue } from './queue.ts';
import { createSavedClips } from './savedClips.ts';
import { withSayable } from './sayable.ts';
import { createSpeechApi } from './speechApi.ts';
import { createWithName } from './spokenName.ts';
import { createSpeechCensor, createSpokenText } from './spokenText.ts';
import { createStreamMutes } from './streamMutes.ts';
import { createVoiceGate } from './voiceGate.ts';
import { createVoiceTest } from './voiceTest.ts';
import { createWriterKey } from './writer.ts';

interface Deps {
  store: Pick<Store, 'settings' | 'updateSettings'>;
  keeper: Keeper;
  broadcast: Broadcast;
  /** The app's own engines, in the order of every list. */
  engines: readonly TtsEngine[];
  /** Speech services and programs of their own. */
  outside: Record<OutsideEngineId, OutsideEngine>;
  isFirst: Hub['isFirst'];
  isSaidByAlert: (event: PlatformEvent) => boolean;
  gifters: Gifters;
  personOf: PersonOf;
  viewersLanguage: () => string;
  viewerWords: Pick<Words, 't'>;
  /** How many pages play speech. */
  players: () => number;
  /** Lets the streamer's actions answer. */
  onSpeech: (type: SpeechMoment, item: TtsQueueItem) => void;
  /** Nobody is muted any more. */
  onMutesEnded: () => void;
  /** Answers a line as the streamer, in a chat where it was written. */
  reply: (chat: string, text: string, message: ShownMessage, others: readonly string[]) => Promise<unknown>;
  record: (dispatch: SpeechDispatch) => void;
  verbose: boolean;
}

/**
 * Reads chat aloud. A line's way through the files beside this one: `evaluateTts` chooses it by the rules of its
 * platform, `dispatch` asks the `voiceGate` and hands it to the engine that the streamer picked; of the app's own ones
 * `dispatcher` picks the voice, `queue` lists the clip, and `sounds` holds it until the page that plays speech takes it.
 */
export function createSpeech(deps: Deps) {
  const { store, keeper, broadcast, outside, personOf, players, onSpeech, record, verbose } = deps;
  const timers = createTimers();
  const engines = createEngines(deps.engines);
  const voices = createAliasVoices(engines);
  const gate = createVoiceGate(personOf);
  const health = createEngineHealth(state => broadcast('ttsEngineDown', state));
  const queue = createSpeechQueue({
    broadcast,
    players,
    writerKey: createWriterKey(personOf),
    onTrigger(moment, item) {
      api.notePlayed(moment, item);
      onSpeech(moment, item);
    },
  });
  const sounds = createSounds(queue.giveUp);
  const savedClips = createSavedClips(keeper);
  const mutes = createStreamMutes({ store, onEnded: deps.onMutesEnded });
  const censor = createSpeechCensor(deps);
  const spokenText = createSpokenText(censor);
  const withName = createWithName({ store, censor });
  const native = createAppVoices({ engines, voices, gate, queue, sounds, savedClips, broadcast, withName });
  const speakOutside = createOutsideSpeech({ store, engines: outside, queue, timers, players });
  const { isFirst, isSaidByAlert, gifters } = deps;
  const evaluateTts = createEvaluateTts({
    store,
    isFirst,
    isSaidByAlert,
    gifters,
    personOf,
    spokenText,
    verbose,
  });
  const dispatch = createDispatch({
    store,
    broadcast,
    gate,
    native,
    speakOutside,
    health,
    record,
    withName,
    verbose,
  });

  const api = createSpeechApi({ store, native, queue, broadcast });
  const processCommand = createSpeechCommands({ store, queue, broadcast, viewerWords: deps.viewerWords });

  return {
    /** What the hub asks. */
    noteChat: gate.noteChat,
    processCommand,
    answerCommand: createAnswerCommand({ store, broadcast, processCommand, reply: deps.reply }),
    read(message: ShownMessage) {
      const request = evaluateTts(message);
      if (request) dispatch(request, message);
    },
    /** What a moderator takes away isn't spoken. */
    noteRemoval: queue.noteRemoval,
    /** Off means off, also for what waits and speaks: of a chat, of a viewer, or of tests once they are locked. */
    dropSilenced: () =>
      queue.dropChat(writer => {
        const { tts, productionMode } = store.settings;
        const rules = own(tts, writer.platform);
        return (
          (productionMode && isTest(writer.sender ?? {})) ||
          own(rules, 'enabled') === false ||
          gate.whyMuted(writer, store.settings.nativeTts) !== null ||
          blockedName({ ...writer.sender, ...writer }, own(rules, 'blockedUsers')) !== undefined
        );
      }),
    /** With the page that plays speech, its clips are gone. */
    notePageClosed(kind: string) {
      if (kind !== 'ttsaudio') return;
      for (const { id, src } of queue.snapshot()) if (src) queue.giveUp(id);
    },
    /** What counts for one stream ends with it. */
    endStream() {
      mutes.end();
      gate.reset();
    },
    api,

    /** What the pages ask. */
    spokenText,
    engines: engines.list,
    knowsEngine: (id: string) => engines.get(id) !== undefined,
    listVoices: (id: string, refresh: boolean) =>
      voices.listEngineVoices(id, store.settings.nativeTts, refresh),
    testVoice: createVoiceTest({ store, native }),
    queue,
    soundOf: sounds.soundOf,
    resetGate: gate.reset,
    clipFolder: savedClips.defaultFolder,
    health,

    /** For what the streamer's own actions say: by the same lists, and seen in the same queue. */
    forActions: {
      /** The name by which this viewer is never read. */
      blockedName: (viewer: Named & { platform: string }) =>
        blockedName(viewer, own(own(store.settings.tts, viewer.platform), 'blockedUsers')),
      aloud: createAloud({ store, censor, spokenText }),
      withName,
      withSayable,
      /** "native", or the outside engine. What names none follows the streamer's choice. */
      engineFor: (choice: string) => engineFor(choice, store.settings),
      speak: (request: SpeechRequest) =>
        native.speak({ ...request, bypassGate: true }, store.settings.nativeTts),
      speakOutside,
    },

    start: mutes.start,
    /** Ends with the last clip that is being saved. */
    stop() {
      mutes.stop();
      timers.stop();
      sounds.stop();
      return savedClips.stop();
    },
  };
}
export type Speech = ReturnType<typeof createSpeech>;
