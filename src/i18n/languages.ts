/** In menu order; the language menu shows the names as written. */
export const LANGUAGES = [
  { code: 'en', name: 'English' },
  { code: 'es', name: 'Español' },
  { code: 'pt-BR', name: 'Português (Brasil)' },
  { code: 'de', name: 'Deutsch' },
  { code: 'fr', name: 'Français' },
  { code: 'ja', name: '日本語' },
  { code: 'ko', name: '한국어' },
  { code: 'it', name: 'Italiano' },
  { code: 'tr', name: 'Türkçe' },
  { code: 'zh-TW', name: '繁體中文' },
  { code: 'pl', name: 'Polski' },
  { code: 'ru', name: 'Русский' },
] as const;

export type LanguageCode = (typeof LANGUAGES)[number]['code'];

export const LANGUAGE_CODES: readonly LanguageCode[] = LANGUAGES.map(({ code }) => code);
/** English has no catalog: its texts are the keys. */
export const DEFAULT_LANGUAGE: LanguageCode = 'en';

/** What a catalog file belongs to, by its name up to the first dot. */
export const PARTS = ['common', 'site', 'legal', 'dashboard', 'app', 'overlay', 'dock', 'email'] as const;
export type Part = (typeof PARTS)[number];

const base = (tag: string) => tag.split('-', 1)[0];

/** The first tag that names a supported language, exactly or by its base language: "pt-PT" gives "pt-BR". */
export function matchLanguage(wanted: unknown): LanguageCode | null {
  for (const tag of Array.isArray(wanted) ? wanted : [wanted]) {
    if (typeof tag !== 'string' || !tag) continue;
    const sought = tag.trim().replace('_', '-').toLowerCase();
    const match =
      LANGUAGE_CODES.find(code => code.toLowerCase() === sought) ??
      LANGUAGE_CODES.find(code => base(code) === base(sought));
    if (match) return match;
  }
  return null;
}

/** The language of a saved choice; "auto" follows the computer. */
export function resolveLanguage(saved: unknown, systemLanguages: readonly string[] = []): LanguageCode {
  const wanted = saved && saved !== 'auto' ? saved : systemLanguages;
  return matchLanguage(wanted) ?? DEFAULT_LANGUAGE;
}

/** The tags of an Accept-Language header, the preferred one first. */
export function parseAcceptLanguage(header: string | null | undefined): string[] {
  return (header ?? '')
    .split(',')
    .map(item => {
      const [tag = '', ...rest] = item.split(';').map(piece => piece.trim());
      const weight = rest.find(piece => piece.toLowerCase().startsWith('q='));
      return { tag, weight: weight === undefined ? 1 : Number.parseFloat(weight.slice(2)) || 0 };
    })
    .filter(({ tag, weight }) => tag && tag !== '*' && weight > 0)
    .sort((a, b) => b.weight - a.weight)
    .map(({ tag }) => tag);
}
