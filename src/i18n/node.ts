import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { createTranslator, DEFAULT_LANGUAGE, LANGUAGE_CODES, PARTS, type Text, type Values } from './core.ts';

export * from './core.ts';

const isPartFile = (name: string) =>
  name.endsWith('.json') && (PARTS as readonly string[]).includes(name.split('.', 1)[0] ?? '');

function filesOf(folder: string) {
  try {
    return readdirSync(folder).filter(isPartFile).sort();
  } catch {
    // A language may have no catalogs yet.
    return [];
  }
}

/**
 * The main process's translator: callers name the language, and its catalogs are read when it is first asked
 * for.
 */
export function openCatalogs(folder: string) {
  const core = createTranslator();
  const unread = new Set<string>(LANGUAGE_CODES.filter(code => code !== DEFAULT_LANGUAGE));

  function ready(language: string) {
    if (!unread.delete(language)) return;
    for (const name of filesOf(join(folder, language))) {
      try {
        core.addMessages(language, JSON.parse(readFileSync(join(folder, language, name), 'utf8')));
      } catch (error) {
        console.warn(`[i18n] couldn't read ${language}/${name}: ${(error as Error).message}`);
      }
    }
  }

  return {
    ...core,
    t(text: Text, values?: Values | null, language: string = core.getLanguage()) {
      ready(language);
      return core.t(text, values, language);
    },
    tp(count: number, one: string, other: string, values?: Values | null, language = core.getLanguage()) {
      ready(language);
      return core.tp(count, one, other, values, language);
    },
    spoken(language: string) {
      ready(language);
      return core.spoken(language);
    },
  };
}

// The build puts the catalogs beside the program, under the same name.
export const { t, tp, spoken, formatNumber } = openCatalogs(join(import.meta.dirname, 'locales'));
