import { censorSegments } from '#shared/censor/index.ts';
import type { Store } from '../../store/index.ts';

/** The text as it may be spoken, by the streamer's list of bad words. */
export const createSpeechCensor = (store: Pick<Store, 'settings'>) => (text: string) => {
  const { censor } = store.settings;
  if (!censor.enabled || censor.affectTts === false) return text;
  return censorSegments(text, censor)
    .map(segment => {
      if (segment.flagged) console.log('[CENSOR]', segment.original, '->', segment.text);
      return segment.text;
    })
    .join('');
};
