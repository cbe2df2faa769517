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

/** Has the engine that reads chat say a line, and waits until it has made a sound of it. False when it made none. */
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
  return async (text: string): Promise<boolean> => {
    const engine = ttsEngineOf(store.settings);
    if (engine !== 'speakerbot') return Boolean((await soundOf(engine, text))?.body.length);
    await speakerBot.speakAndWait(text, { voice: store.settings.speakerBot.voice });
    return true;
  };
}
