import { ttsEngineOf } from '#shared/speechCatalog.ts';
import type { SpeakerBotConnector } from '../connectors/speakerbot/index.ts';
import type { TalkmodachiConnector } from '../connectors/talkmodachi/index.ts';
import type { TtsMonsterConnector } from '../connectors/ttsmonster/index.ts';
import type { Speech } from '../features/speech/index.ts';
import type { Store } from '../store/index.ts';

interface Deps {
  store: Pick<Store, 'settings'>;
  speech: Pick<Speech, 'testVoice' | 'soundOf'>;
  monster: Pick<TtsMonsterConnector, 'speak' | 'prefetched'>;
  talkmodachi: Pick<TalkmodachiConnector, 'speak' | 'prefetched'>;
  speakerBot: Pick<SpeakerBotConnector, 'speakAndWait'>;
}

/** Has the engine that reads chat say a line of the streamer's, and knows what became of the last one. */
export function createSayAloud({ store, speech, monster, talkmodachi, speakerBot }: Deps) {
  async function soundOf(engine: 'native' | 'ttsmonster' | 'talkmodachi', text: string) {
    const { settings } = store;
    if (engine === 'native') {
      const spoken = speech.testVoice({ text });
      return spoken?.ok ? speech.soundOf(spoken.id) : null;
    }
    const service = engine === 'ttsmonster' ? monster : talkmodachi;
    const clip =
      engine === 'ttsmonster'
        ? monster.speak(text, settings.ttsmonster)
        : talkmodachi.speak(text, settings.talkmodachi);
    const file = clip && (await service.prefetched(clip.src));
    return file?.ok ? file : null;
  }
  async function say(engine: ReturnType<typeof ttsEngineOf>, text: string) {
    if (engine !== 'speakerbot') return Boolean((await soundOf(engine, text))?.body.length);
    await speakerBot.speakAndWait(text, { voice: store.settings.speakerBot.voice });
    return true;
  }
  /** The engine that made no sound of the last line. */
  let silent = '';

  return {
    /** Waits for the sound. False when there is none. */
    async sayAloud(text: string): Promise<boolean> {
      const engine = ttsEngineOf(store.settings);
      silent = engine;
      const isSaid = await say(engine, text);
      if (isSaid) silent = '';
      return isSaid;
    },
    /** Until the engine has spoken, or another one is in use. */
    wasSilent: () => silent === ttsEngineOf(store.settings),
  };
}
