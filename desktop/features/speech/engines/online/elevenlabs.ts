/*
 * Lists voices and makes MP3 speech through ElevenLabs. Both calls start with keyOf, which throws
 * on a blank key before anything is sent, and then hand the request to askService, which turns a
 * refusal into an error in the words given here. The only state is the voice list in "keep", held
 * by each engine for itself.
 */
import { pathPart } from '#shared/pathPart.ts';
import { isNumber, itemsOf, own, toText } from '#shared/settings/rules.ts';
import { elevenModelOf } from '#shared/speechCatalog.ts';
import type { TtsEngine } from '../index.ts';
import { askService, createVoiceList, keyOf, type OnlineDeps, wordsOf } from './service.ts';

const service = 'ElevenLabs';
/** Short: the streamer may just have made a voice there. */
const VOICES_MS = 5 * 60_000;

export function createElevenLabs({ addresses, t }: OnlineDeps): TtsEngine {
  const keep = createVoiceList(VOICES_MS);

  return {
    id: 'elevenlabs',
    name: 'ElevenLabs',
    available: true,

    async listVoices({ refresh, ...options }) {
      const key = keyOf(service, options, t);
      // The key is the owner of the list: another key loads anew even within the five minutes. If
      // the load throws, nothing is stored, and an earlier list stays.
      return keep(key, refresh, async () => {
        const { json } = await askService({
          service,
          address: `${addresses.elevenLabs}/v1/voices`,
          headers: { 'xi-api-key': key },
          refusal: (status, said) => `ElevenLabs voices ${status}: ${said}`,
          most: 300,
        });
        return itemsOf(own(json(), 'voices')).map(voice => {
          const labels = own(voice, 'labels');
          return {
            id: toText(own(voice, 'voice_id')),
            name: toText(own(voice, 'name')) || t('(unnamed)'),
            culture: toText(own(labels, 'language')),
            gender: toText(own(labels, 'gender')),
            category: toText(own(voice, 'category')),
          };
        });
      });
    },

    async synthesize(text, options) {
      const { voice, modelId, stability, similarity } = options;
      const key = keyOf(service, options, t);
      if (!voice) throw new Error(t('ElevenLabs voice not selected'));
      const words = wordsOf(text);
      // The settings are tested with isNumber, not for truth, so that a stability of 0 is sent as
      // 0. Only what is no number becomes 0.5, or 0.75 for the similarity.
      const { body } = await askService({
        service,
        address: `${addresses.elevenLabs}/v1/text-to-speech/${pathPart(toText(voice))}?output_format=mp3_44100_128`,
        method: 'POST',
        headers: { 'xi-api-key': key, accept: 'audio/mpeg' },
        json: {
          text: words,
          model_id: elevenModelOf(modelId),
          voice_settings: {
            stability: isNumber(stability) ? stability : 0.5,
            similarity_boost: isNumber(similarity) ? similarity : 0.75,
          },
        },
        refusal: (status, said) => `ElevenLabs synth ${status}: ${said}`,
        most: 400,
      });
      return { body, contentType: 'audio/mpeg' };
    },
  };
}
