import { useEffect, useSyncExternalStore } from 'react';
import { isList, toText } from '#shared/settings/rules.ts';
import { createTranslations, shouldShowTranslation, type Translation } from './translations.ts';

export type { Translation };

const ENDPOINT = 'https://translate.googleapis.com/translate_a/single';

/** Answers in lists: first the sentences, each beginning with its translation, third the language of the text. */
async function translate(text: string, target: string): Promise<Translation> {
  const query = new URLSearchParams({ client: 'gtx', sl: 'auto', tl: target, dt: 't', q: text });
  const response = await fetch(`${ENDPOINT}?${query}`);
  if (!response.ok) throw new Error(`The translation service answered ${response.status}`);
  const answer: unknown = await response.json();
  const [sentences, , language] = isList(answer) ? answer : [];
  const translated = (isList(sentences) ? sentences : []).map(part => (isList(part) ? toText(part[0]) : ''));
  return { translated: translated.join(''), sourceLang: toText(language).toLowerCase() };
}

const translations = createTranslations(translate);

interface Wish {
  enabled: boolean;
  target: string;
}

/**
 * The translation to show in place of a chat line; null while there is none, or when it wouldn't tell more than the
 * line itself. `ready` came with the message.
 */
export function useMessageTranslation(text: string, { enabled, target }: Wish, ready?: Translation | null) {
  const language = (target || 'en').toLowerCase();
  const wanted = enabled && text !== '';
  const kept = useSyncExternalStore(translations.subscribe, () =>
    wanted ? translations.find(text, language) : undefined,
  );
  useEffect(() => {
    if (!wanted) return;
    if (ready) translations.keep(text, language, ready);
    else translations.ask(text, language);
  }, [wanted, text, language, ready]);

  const found = ready ?? kept;
  return wanted && found && shouldShowTranslation(text, language, found) ? found : null;
}
