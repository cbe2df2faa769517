import { useEffect, useMemo, useSyncExternalStore } from 'react';
import { apiRequest } from '../api.ts';
import {
  createTranslations,
  readTranslation,
  shouldShowTranslation,
  type Translation,
} from './translations.ts';

/** The app asks: no page may hold the streamer's key. */
const translate = (text: string, target: string): Promise<Translation> =>
  apiRequest('POST /api/translation', { body: { text, target } });

export type { Translation };

const translations = createTranslations(translate);

interface Wish {
  enabled: boolean;
  target: string;
}

/**
 * The translation to show in place of a chat line; null while there is none, or when it wouldn't tell more than the
 * line itself. `sent` came with the message.
 */
export function useMessageTranslation(text: string, { enabled, target }: Wish, sent?: unknown) {
  const ready = useMemo(() => readTranslation(sent), [sent]);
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
