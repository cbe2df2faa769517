/**
 * How the service's website carries a language in its addresses, so that its pages and its server choose
 * alike. English has no prefix (/pricing), the other languages have theirs (/es/pricing).
 */
import { DEFAULT_LANGUAGE, LANGUAGE_CODES, type LanguageCode } from './languages.ts';

/** English is missing on purpose. */
export const PREFIXES: Readonly<Partial<Record<LanguageCode, string>>> = Object.fromEntries(
  LANGUAGE_CODES.filter(code => code !== DEFAULT_LANGUAGE).map(code => [code, code.toLowerCase()]),
);
const languageOfPrefix = new Map(
  Object.entries(PREFIXES).map(([code, prefix]) => [prefix, code as LanguageCode]),
);

export function splitLang(path: string | null | undefined): { language: LanguageCode | null; path: string } {
  const [, prefix = '', rest = ''] = /^\/([a-z]{2}(?:-[a-z]{2})?)(\/.*)?$/s.exec(path ?? '') ?? [];
  const language = languageOfPrefix.get(prefix) ?? null;
  return { language, path: (language ? rest : path) || '/' };
}

const NO_PAGE =
  /^\/(api|web|logos|obs|internal|download\/)|^\/[^/]+\.(txt|xml|ico|png|webmanifest|json)$|\.md$/;

/** The address of a page in a language; whatever is no page of the site stays as it is. */
export function langPath(language: string, address: string): string {
  const prefix = Object.hasOwn(PREFIXES, language) ? PREFIXES[language as LanguageCode] : undefined;
  if (!prefix || !/^\/(?!\/)/.test(address)) return address;
  const end = address.search(/[?#]/);
  const path = end < 0 ? address : address.slice(0, end);
  if (splitLang(path).language || NO_PAGE.test(path)) return address;
  return `/${prefix}${address}`;
}
