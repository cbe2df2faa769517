/** The language in which the service's website meets a visitor. Its pages and its server ask here, so they agree. */
import {
  DEFAULT_LANGUAGE,
  LANGUAGE_CODES,
  type LanguageCode,
  matchLanguage,
  parseAcceptLanguage,
} from '../i18n/languages.ts';
import { langPath, splitLang } from '../i18n/siteLang.ts';

export const SITE_LANGUAGES = LANGUAGE_CODES;

export const LANG_COOKIE = 'sd_lang';
export const LANG_COOKIE_MAX_AGE = 31_536_000;

/** What search engines call each language. */
export const HREFLANG = Object.fromEntries(LANGUAGE_CODES.map(code => [code, code])) as Record<
  LanguageCode,
  string
>;

/** What link previews call it. */
export const OG_LOCALE: Readonly<Record<LanguageCode, string>> = {
  en: 'en_US',
  es: 'es_LA',
  'pt-BR': 'pt_BR',
  de: 'de_DE',
  fr: 'fr_FR',
  ja: 'ja_JP',
  ko: 'ko_KR',
  it: 'it_IT',
  tr: 'tr_TR',
  'zh-TW': 'zh_TW',
  pl: 'pl_PL',
  ru: 'ru_RU',
};

/** The visitor's own choice, from a cookie header or the page's cookies. */
export function cookieLanguage(cookies: string | null | undefined): LanguageCode | null {
  const value = new RegExp(`(?:^|;\\s*)${LANG_COOKIE}=([^;]*)`).exec(cookies ?? '')?.[1];
  if (!value) return null;
  try {
    return matchLanguage(decodeURIComponent(value));
  } catch {
    return matchLanguage(value);
  }
}

/** `listed`: whether search engines list the path. Its unprefixed address is then the English one. */
type Listed = (path: string) => boolean;

export const pageLanguage = (
  path: string,
  cookies: string | null | undefined,
  wanted: readonly string[],
  listed: Listed,
): LanguageCode =>
  splitLang(path).language ??
  (listed(path) ? DEFAULT_LANGUAGE : (cookieLanguage(cookies) ?? matchLanguage(wanted) ?? DEFAULT_LANGUAGE));

const BOT =
  /bot|crawl|spider|slurp|bingpreview|facebookexternalhit|embedly|quora link|outbrain|pinterest|vkshare|w3c_validator|whatsapp|telegram|discord|skype|slack|lighthouse|headless|preview|validator|archiver|feed|python|curl|wget|httpclient|go-http|java\//i;

export const isBot = (userAgent: string | null | undefined) => !userAgent || BOT.test(userAgent);

/** Where a person who speaks another language is sent from an English address; null to stay. */
export function redirectFor(
  path: string,
  cookies: string | null | undefined,
  acceptLanguage: string | null | undefined,
  userAgent: string | null | undefined,
  listed: Listed,
): string | null {
  if (isBot(userAgent) || splitLang(path).language || (path !== '/' && !listed(path))) return null;
  const language = cookieLanguage(cookies) ?? matchLanguage(parseAcceptLanguage(acceptLanguage));
  return language && language !== DEFAULT_LANGUAGE ? langPath(language, path) : null;
}
