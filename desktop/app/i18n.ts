import * as catalogs from '../../src/i18n/node.ts';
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
  function systemLanguages(): string[] {
    try {
      return shell.app.languages();
    } catch {
      return [Intl.DateTimeFormat().resolvedOptions().locale];
    }
  }

  const appLanguage = (choice: LanguageChoice | null = settings()) =>
    catalogs.resolveLanguage(choice?.language, systemLanguages());

  function overlayLanguage(choice: LanguageChoice | null = settings()): string {
    const own = choice?.overlayLanguage;
    return (own && own !== 'app' ? catalogs.matchLanguage(own) : null) ?? appLanguage(choice);
  }

  function lang() {
    try {
      return appLanguage();
    } catch {
      // The settings can't be read: the computer's languages decide.
      return appLanguage(null);
    }
  }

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
export type I18n = ReturnType<typeof createI18n>;
