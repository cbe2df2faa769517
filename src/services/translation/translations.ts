import { createListeners } from '#shared/listeners.ts';
import { isObject, toText } from '#shared/settings/rules.ts';
import { detectLanguage, otherScriptShare } from './detect.ts';

export interface Translation {
  /** Empty when there is none. */
  translated: string;
  /** The language of the text; empty when unknown. */
  sourceLang: string;
}

const NO_TRANSLATION: Translation = { translated: '', sourceLang: '' };

/** The translation that a message brought along, from whoever sent it; null without one. */
export const readTranslation = (sent: unknown): Translation | null =>
  isObject(sent)
    ? { translated: toText(sent.translated), sourceLang: toText(sent.sourceLang).toLowerCase() }
    : null;

/** Far more than are ever on screen. A stream may last for days. */
const MOST_KEPT = 2000;

/** Translated texts of this page. Each is asked for once, however many rows show it, also when that failed. */
export function createTranslations(translate: (text: string, target: string) => Promise<Translation>) {
  const kept = new Map<string, Translation>();
  const asked = new Set<string>();
  const { subscribe, tell } = createListeners();
  const keyOf = (text: string, target: string) => `${target}|${text}`;

  function keep(text: string, target: string, translation: Translation) {
    const key = keyOf(text, target);
    if (kept.has(key)) return;
    kept.set(key, translation);
    if (kept.size > MOST_KEPT) kept.delete(kept.keys().next().value!);
    tell();
  }

  return {
    find: (text: string, target: string) => kept.get(keyOf(text, target)),
    keep,
    async ask(text: string, target: string) {
      const key = keyOf(text, target);
      if (kept.has(key) || asked.has(key)) return;
      asked.add(key);
      try {
        const language = await detectLanguage(text);
        const isForeign = language !== '' && language !== target;
        keep(text, target, isForeign ? await translate(text, target) : NO_TRANSLATION);
      } catch {
        // Busy or gone: the row keeps its own text.
        keep(text, target, NO_TRANSLATION);
      }
      asked.delete(key);
    },
    subscribe,
  };
}

const LATIN_TARGETS = new Set('en es fr de pt it nl pl tr vi sv no da fi cs ro hu id ms tl'.split(' '));
/** A translation into a Latin language with more of other letters came back as it was. */
const MOST_OTHER_LETTERS = 0.4;

export function shouldShowTranslation(text: string, target: string, { translated, sourceLang }: Translation) {
  const same = (a: string, b: string) => a.trim().toLowerCase() === b.trim().toLowerCase();
  if (!translated || same(sourceLang, target) || same(translated, text)) return false;
  return !(LATIN_TARGETS.has(target.toLowerCase()) && otherScriptShare(translated) > MOST_OTHER_LETTERS);
}
