import type { Broadcast } from '#shared/contract/index.ts';
import type { SpeechClip } from '#shared/contract/speech.ts';
import { clamp, cut, toNumber, toText } from '#shared/settings/rules.ts';
import { TALKMODACHI_LANGUAGES } from '#shared/speechCatalog.ts';
import { loadOutside } from '../../lib/outside.ts';
import type { Settings } from '../../store/index.ts';
import { createPrefetch, newClipId } from '../prefetch.ts';
import type { ServiceAddresses } from '../serviceAddresses.ts';

export const VOICE_FIELDS = ['pitch', 'speed', 'quality', 'tone', 'accent', 'intonation', 'lang'] as const;
/** As the settings hold it, or as anybody asks for it. */
export type TalkmodachiVoice = { [Field in (typeof VOICE_FIELDS)[number]]?: unknown };

type Saved = Pick<Settings['talkmodachi'], 'url'> & TalkmodachiVoice;

const TIMEOUT_MS = 20_000;
/** The text travels in an address. */
export const LONGEST = 1000;

const within = (value: unknown, min: number, max: number, usual: number) => {
  const number = toNumber(value ?? usual);
  return String(Number.isFinite(number) ? clamp(Math.round(number), min, max) : usual);
};

interface Deps {
  broadcast: Broadcast;
  addresses: Pick<ServiceAddresses, 'talkmodachi'>;
}

/** A free service with the voices of a console game's characters; streamers may run their own. */
export function createTalkmodachi({ broadcast, addresses }: Deps) {
  const prefetch = createPrefetch('talkmodachi');

  /** Where the service speaks this text. Throws when the streamer's own address is none. */
  function buildSrc(text: string, { url, ...voice }: Saved) {
    const address = new URL(`${(url || addresses.talkmodachi).replace(/\/+$/, '')}/tts`);
    const query = address.searchParams;
    query.set('text', text);
    for (const field of ['pitch', 'speed', 'quality', 'tone', 'accent'] as const) {
      query.set(field, within(voice[field], 0, 100, 50));
    }
    query.set('intonation', within(voice.intonation, 1, 4, 2));
    const lang = toText(voice.lang) || 'useng';
    if (TALKMODACHI_LANGUAGES.some(([value]) => value === lang)) query.set('lang', lang);
    return address.href;
  }

  /** Where the page finds the same clip: it never talks to the service itself. */
  function clipSrc(text: string, voice: TalkmodachiVoice) {
    const query = new URLSearchParams({ text });
    for (const field of VOICE_FIELDS) {
      if (voice[field] !== undefined) query.set(field, toText(voice[field]));
    }
    return `/api/tts/talkmodachi?${query}`;
  }

  const load = (src: string) => loadOutside(src, { timeoutMs: TIMEOUT_MS });

  return {
    buildSrc,
    clipSrc,
    load,
    /** The page is told at once, and asks while the sound is still on its way. Answers which clip it is. */
    speak(text: string, voice: Saved, about?: Partial<SpeechClip>) {
      if (!text) return undefined;
      const spoken = cut(text, LONGEST);
      const src = clipSrc(spoken, voice);
      prefetch.add(src, load(buildSrc(spoken, voice)));
      const clip = { id: newClipId('tk'), src };
      broadcast('ttsAudio', { engine: 'talkmodachi', ...clip, text, ...about });
      return clip;
    },
    prefetched: prefetch.prefetched,
  };
}
export type TalkmodachiConnector = ReturnType<typeof createTalkmodachi>;
