import { viewerWords } from '../../../i18n/index.ts';

/** What the bot is to say once it is switched on by hand: words of the streamer's own, or the usual ones translated. */
export const forViewers = (words: string, ...usual: readonly string[]) =>
  usual.includes(words) ? viewerWords.t(words) : words;
