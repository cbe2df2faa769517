import * as catalogs from '../../src/i18n/node.ts';
import { orElse } from '../lib/guard.ts';
import type { Shell } from '../shell/index.ts';

interface LanguageChoice {
  language?: unknown;
  overlayLanguage?: unknown;
}

interface Deps {
  shell: { app: Pick<Shell['app'], 'languages'> };
  /** Null while there are none. */
  settings: () => LanguageChoice | null;
}

/** The languages that the streamer reads: in the app, and separately in the overlays. */
export function createI18n({ shell, settings }: Deps) {
  const systemLanguages = () =>
    orElse(null, shell.app.languages) ?? [Intl.DateTimeFormat().resolvedOptions().locale];

  /** Each text asks for it, and the system takes its time: it is asked again once the streamer chooses another one. */
  let known: { choice: unknown; language: string } | null = null;
  function appLanguage(choice: LanguageChoice | null = settings()): string {
    const wanted = choice?.language;
    if (known?.choice !== wanted || !known) {
      known = { choice: wanted, language: catalogs.resolveLanguage(wanted, systemLanguages()) };
    }
    return known.language;
  }

  function overlayLanguage(choice: LanguageChoice | null = settings()): string {
    const own = choice?.overlayLanguage;
    return (own && own !== 'app' ? catalogs.matchLanguage(own) : null) ?? appLanguage(choice);
  }

  // Without readable settings the computer's languages decide.
  const lang = () => appLanguage(orElse(null, settings));

  return {
    ...catalogs,
    systemLanguages,
    appLanguage,
    overlayLanguage,
    lang,
    /** In the app's language, unless another one is named. */
    t: (text: string, values?: catalogs.Values | null, language: string = lang()) =>
      catalogs.t(text, values, language),
    tp: (
      count: number,
      one: string,
      other: string,
      values?: catalogs.Values | null,
      language: string = lang(),
    ) => catalogs.tp(count, one, other, values, language),
  };
}
