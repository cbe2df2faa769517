import catalogs from 'virtual:catalogs';
import { useSyncExternalStore } from 'react';
import { createTranslator } from './core.ts';
import { createParts } from './parts.ts';

export * from './core.ts';

const translator = createTranslator();

export const {
  t,
  tp,
  addMessages,
  getLanguage,
  setLanguage,
  onLanguageChange,
  formatNumber,
  formatDate,
  formatTime,
  formatDateTime,
  formatRelative,
} = translator;

export const { loadParts, startLanguage, withParts } = createParts(translator, catalogs);

if (typeof document !== 'undefined') {
  // Screen readers and the choice of Chinese, Japanese or Korean letter shapes follow it.
  onLanguageChange(language => {
    document.documentElement.lang = language;
  });
}

export const useLanguage = () => useSyncExternalStore(onLanguageChange, getLanguage);
