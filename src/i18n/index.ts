import catalogs from 'virtual:catalogs';
import { useSyncExternalStore } from 'react';
import type { Words } from '#shared/amountWords.ts';
import { createTranslator, DEFAULT_LANGUAGE, LANGUAGES } from './core.ts';
import { createOwnWords } from './ownWords.ts';
import { createParts } from './parts.ts';

export * from './core.ts';

const translator = createTranslator();

export const { t, ownWords } = createOwnWords(translator);
export const {
  tp,
  addMessages,
  getLanguage,
  setLanguage,
  onLanguageChange,
  formatNumber,
  comma,
  formatDate,
  formatTime,
  formatDateTime,
  formatRelative,
} = translator;

export const { loadParts, startLanguage, withParts } = createParts(translator, catalogs);

let ofViewers: string | undefined;
/** In OBS it is the page's own language. */
export const viewersLanguage = () => ofViewers ?? getLanguage();

/** The viewers may read another language than the streamer does in this window. */
export async function startViewersLanguage(language: string, stillWanted: () => boolean) {
  await loadParts(language, ['common', 'app', 'overlay']);
  if (stillWanted()) ofViewers = language;
}

/**
 * For what goes on stream: what a new timer, goal or reply says until the streamer words it, and the chat overlay, which
 * the app's window draws too.
 */
export const viewerWords: Words = {
  t: (text, values) => translator.t(text, values, ofViewers),
  tp: (count, one, other, values) => translator.tp(count, one, other, values, ofViewers),
  formatNumber: (value, options) => translator.formatNumber(value, options, ofViewers),
};

/** What the streamer can choose from: the languages that this build has texts for. */
export const TRANSLATED_LANGUAGES = LANGUAGES.filter(
  ({ code }) => code === DEFAULT_LANGUAGE || `${code}/common` in catalogs,
);

if (typeof document !== 'undefined') {
  // Screen readers and the choice of Chinese, Japanese or Korean letter shapes follow it.
  onLanguageChange(() => {
    document.documentElement.lang = translator.spoken();
  });
}

/** For what both halves word, such as amounts. */
export const pageWords = { t, tp, formatNumber };

export const useLanguage = () => useSyncExternalStore(onLanguageChange, getLanguage);
