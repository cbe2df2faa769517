/*
 * Lists voices and makes MP3 speech through Google's REST service. The key travels in the address,
 * which "at" builds for both calls, while the voice list is kept by that key for an hour. A clip
 * comes back as base64 inside JSON, so it has to be unpacked before it is returned as bytes.
 */
import { clamp, isNumber, itemsOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import { hasPitch } from '#shared/speechCatalog.ts';
import type { TtsEngine } from '../index.ts';
import { askService, createVoiceList, HOUR_MS, keyOf, type OnlineDeps, wordsOf } from './service.ts';
import { languageOf } from './ssml.ts';

const service = 'Google';

/** Google Cloud Text-to-Speech, with the streamer's own key. */
export function createGoogle({ addresses, t }: OnlineDeps): TtsEngine {
  const keep = createVoiceList(HOUR_MS);
  // Without the encoding, a key such as "a&key=key" would break up into two parameters; so it
  // stays one, as "a%26key%3Dkey".
  const at = (path: string, key: string) => `${addresses.googleSpeech}${path}?key=${encodeURIComponent(key)}`;

  return {
    id: 'google',
    name: 'Google Cloud TTS',
    available: true,

    async listVoices({ refresh, ...options }) {
      const key = keyOf(service, options, t);
      return keep(key, refresh, async () => {
        const { json } = await askService({
          service,
          address: at('/voices', key),
          refusal: (status, body) => t('Google voices {status}: {body}', { status, body }),
          most: 300,
        });
        // flatMap lets a voice drop out by giving an empty list. A sample rate that is missing or
        // 0 counts as 24000.
        return itemsOf(own(json(), 'voices')).flatMap(voice => {
          const name = toText(own(voice, 'name'));
          // A bare name, such as "Kore", doesn't speak (December 2025).
          if (!name.includes('-')) return [];
          return {
            id: name,
            name,
            culture: toText(itemsOf(own(voice, 'languageCodes'))[0]),
            gender: toText(own(voice, 'ssmlGender')),
            sampleRateHz: toNumber(own(voice, 'naturalSampleRateHertz')) || 24_000,
          };
        });
      });
    },

    async synthesize(text, options) {
      const { voice, rate, pitch } = options;
      const key = keyOf(service, options, t);
      if (!voice) throw new Error(t('Google voice not selected'));
      const name = toText(voice);
      // A rate of 10 gives 1 + 10 / 10 = 2, the upper limit; -5 gives 0.5, and -10 would give 0
      // but is held at 0.25. A rate or pitch of 0 is left out altogether, as is the pitch of a
      // voice for which hasPitch says no.
      const { json } = await askService({
        service,
        address: at('/text:synthesize', key),
        method: 'POST',
        json: {
          input: { text: wordsOf(text) },
          voice: { languageCode: languageOf(name), name },
          audioConfig: {
            audioEncoding: 'MP3',
            ...(isNumber(rate) && rate !== 0 && { speakingRate: clamp(1 + rate / 10, 0.25, 2) }),
            ...(isNumber(pitch) &&
              pitch !== 0 &&
              hasPitch({ engine: 'google', voice: name }) && { pitch: clamp(pitch, -20, 20) }),
          },
        },
        refusal: (status, detail) => t('Google synth {status}: {detail}', { status, detail }),
        most: 400,
      });
      const sound = toText(own(json(), 'audioContent'));
      // An answer that is no JSON ends here too: json() gives null for it instead of throwing.
      if (!sound) throw new Error(t('Google synth: missing audioContent'));
      return { body: Buffer.from(sound, 'base64'), contentType: 'audio/mpeg' };
    },
  };
}
