import { censorSegments } from '#shared/censor/index.ts';
import type { CleanedText } from '#shared/contract/speech.ts';
import type { ReadAloudRules } from '#shared/settings/readAloud.ts';
import { toText } from '#shared/settings/rules.ts';
import { withoutUnseen } from '#shared/unseenSigns.ts';
import type { Store } from '../../store/index.ts';
import { cleanTtsText } from './cleanText.ts';

interface CensorDeps {
  store: Pick<Store, 'settings'>;
  viewersLanguage: () => string;
}

/** The text as it may be spoken, by the streamer's list of bad words. */
export const createSpeechCensor =
  ({ store, viewersLanguage }: CensorDeps) =>
  (text: string) => {
    const { censor } = store.settings;
    // A voice says "asterisk" for each star.
    const isWord = (text: string) => censor.mode !== 'censor' && /[\p{L}\p{N}]/u.test(text);
    if (!censor.enabled || censor.affectTts === false) return text;
    return censorSegments(text, censor, viewersLanguage())
      .map(segment => {
        if (!segment.flagged) return segment.text;
        console.log('[CENSOR]', segment.original, '->', segment.text);
        return isWord(segment.text) ? segment.text : ' ';
      })
      .join('')
      .replace(/\s+/g, ' ');
  };

/** What is said of a chat text, by the rules of its platform and the streamer's list of bad words. */
export const createSpokenText =
  (censor: (text: string) => string) =>
  (rules: Partial<ReadAloudRules>, typed: unknown): CleanedText => {
    const cleaned = cleanTtsText(rules, censor(withoutUnseen(toText(typed)).trim()), censor);
    if ('skip' in cleaned || cleaned.removed.length === 0) return cleaned;
    // What was taken out may have stood in the middle of a bad word.
    const text = censor(cleaned.text).trim();
    return text ? { ...cleaned, text } : { skip: 'empty', removed: cleaned.removed };
  };
export type SpokenText = ReturnType<typeof createSpokenText>;
