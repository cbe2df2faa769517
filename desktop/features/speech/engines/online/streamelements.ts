/*
 * Speaks through StreamElements without a key and offers a fixed table of voices. Listing
 * therefore asks nobody and can't fail, while synthesize puts voice and text into the query of a
 * single GET request.
 */
import type { EngineVoice } from '#shared/contract/speech.ts';
import { cut, toText } from '#shared/settings/rules.ts';
import type { TtsEngine } from '../index.ts';
import { askService, type OnlineDeps, wordsOf } from './service.ts';

/** The service fails on more. */
const LONGEST = 540;

/**
 * A blank separates the names, so no name may contain one. The keys "Male" and "Female" are passed
 * on as the gender.
 */
const VOICES: Record<string, { Male?: string; Female?: string }> = {
  'en-GB': { Male: 'Brian', Female: 'Amy Emma' },
  'en-AU': { Male: 'Russell', Female: 'Nicole' },
  'en-US': { Male: 'Joey Justin Matthew', Female: 'Ivy Joanna Kendra Kimberly Salli' },
  'en-IN': { Female: 'Raveena' },
  'ja-JP': { Female: 'Mizuki', Male: 'Takumi' },
  'ko-KR': { Female: 'Seoyeon' },
  'zh-CN': { Female: 'Zhiyu' },
  'fr-FR': { Female: 'Celine' },
  'de-DE': { Female: 'Marlene' },
  'es-ES': { Female: 'Conchita' },
  'it-IT': { Female: 'Carla' },
  'pt-BR': { Female: 'Vitoria' },
};

/**
 * "Amy Emma" under en-GB becomes two voices, both female and both en-GB, each with its name as id.
 */
const listVoices = (): EngineVoice[] =>
  Object.entries(VOICES).flatMap(([culture, byGender]) =>
    Object.entries(byGender).flatMap(([gender, names]) =>
      names.split(' ').map(name => ({ id: name, name, culture, gender })),
    ),
  );

/** StreamElements' public voices. They need no key as long as the service lets them. */
export const createStreamElements = ({ addresses }: Pick<OnlineDeps, 'addresses'>): TtsEngine => ({
  id: 'streamelements',
  name: 'StreamElements',
  available: true,
  listVoices: async () => listVoices(),
  async synthesize(text, { voice }) {
    // The text is trimmed before it is cut, so outer blanks don't use up the 540. An emoji counts
    // as two: after 539 letters it would end at 541, and it is dropped whole.
    const query = new URLSearchParams({ voice: toText(voice) || 'Brian', text: cut(wordsOf(text), LONGEST) });
    const { body, contentType } = await askService({
      service: 'StreamElements',
      address: `${addresses.streamElementsSpeech}/kappa/v2/speech?${query}`,
      refusal: (status, said) => `StreamElements ${status}: ${said}`,
      most: 200,
    });
    // As a page, its answer could do what the app's own pages may.
    return { body, contentType: /^audio\//i.test(contentType) ? contentType : 'audio/mpeg' };
  },
});
